// How players are shown on every screen.
#pragma once

#include "framework/data/FlexData.h"
#include "server_client/services/People.h"
#include "ui_kit/Goods.h"

namespace ui_kit {

Picture AvatarPicture(std::string_view key);  // "Avatar07"
Picture AvatarOf(const FlexData& player);     // the chosen one, or the first
Picture AvatarOf(const QuarnServer::Person& player);
FlexData LooksOf(std::string_view avatar);  // from the server's text: JSON, or only the key of an avatar
Picture EmblemPicture(int index);           // of a clan, from 0

// The ring around a round portrait: plain, the player's own, or in the colour of a team. Gold and Leaf are
// drawn frames, which players earn or buy.
enum class Rim { Ring, Own, Ours, Theirs, Gold, Leaf };
// Returns the picture inside the portrait.
Image& Portrait(Node& parent, std::string_view avatar, float size, Rim rim = Rim::Ring,
                std::string name = "Portrait");
// Several portraits around the picture of a stage.
struct Face {
  const char* avatar;
  float x, y, size;
};
void Faces(Node& stage, std::initializer_list<Face> faces);
// A profile's banner and the drawn frame of its portrait: richer ones for those with the golden pass.
void DressProfile(Image& banner, Image& portrait, bool premium);
// The level, on a shield at the portrait's lower edge.
Label& LevelShield(Node& portrait, std::string_view level, float size);
// A green light at the edge of the portrait: the player is online.
Node& OnlineMark(Node& portrait, float size);

// A player's name: white, or gold with a dark edge with the golden pass. Its node is one line high, and as
// wide as its group allows or, with `widest`, as wide as the name up to that.
struct NameLabels {
  Ref<Label> plain, outline, gold;  // gold is a child of outline and is hidden with it
  void Show(std::string_view name, bool premium);
};
NameLabels PlayerName(Node& parent, float size, TextAlign align = TextAlign::Start, float widest = 0);

// A row about a player: portrait, name, and facts below the name. Buttons may follow.
struct PlayerRow {
  Ref<Node> row, facts;
  Ref<Image> avatar;
  Ref<Label> name;
};
PlayerRow AddPlayerRow(Node& list, const char* name, float face = 116);
Label& Level(Node& facts);  // سطح ۱۲
// Accept and reject, at the end of the row of a request.
struct Answers {
  Ref<Button> accept, reject;
};
Answers AddAnswers(Node& row, std::string accept = "Accept", std::string reject = "Reject");

}  // namespace ui_kit
