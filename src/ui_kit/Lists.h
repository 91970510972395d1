// What long lists have in common: tabs, a search line, and what an empty or missing list shows.
#pragma once

#include "ui_kit/Looks.h"

namespace ui_kit {

// A row of tabs, one of which is selected.
Node& TabRow(Node& parent, float height = 100);
// A tab is drawn as selected, under a cover that shows it as not selected. To select it, hide the cover. The
// tab's button may sit on the cover.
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

// For an empty list: a picture, a text and advice. Show and hide all of it through the returned label, which
// is hidden at first.
Label& EmptyPage(Node& list, const char* picture, std::string_view text, std::string_view advice = {});
Node& StageOf(Label& emptyPage);  // the place of its picture
// The same for a list that could not be loaded, with a button to try again.
struct LostPage {
  Ref<Node> node;
  Ref<Button> retry;
};
LostPage AddLostPage(Node& list, std::string_view text);

}  // namespace ui_kit
