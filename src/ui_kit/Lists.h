// What stands around every long list: tabs, a search, and what is seen where there is nothing.
#pragma once

#include "ui_kit/Looks.h"

namespace ui_kit {

// A few names in a hollow, of which one is in front.
Node& TabRow(Node& parent, float height = 100);
// A name lies on a lit plate; the cover hides that and shows the name dimmed. Whoever opens a tab hides its
// cover, which may hold the button.
struct TabName {
  Ref<Node> place, cover;
};
TabName AddTab(Node& row, std::string_view title, const Tone& front = Tones::kGold);

struct SearchLine {
  Ref<Node> row;
  Ref<TextField> input;
  Ref<Button> go;
};
SearchLine AddSearchLine(Node& column, std::string_view hint);

// Over an empty list: a picture, what is missing, and what to do about it. All of it comes and goes with the
// label, which is hidden.
Label& EmptyPage(Node& list, const char* picture, std::string_view text, std::string_view advice = {});
Node& StageOf(Label& emptyPage);  // where its picture stands, or more
// The same where no answer came: a tap asks again.
struct LostPage {
  Ref<Node> node;
  Ref<Button> retry;
};
LostPage AddLostPage(Node& list, std::string_view text);

}  // namespace ui_kit
