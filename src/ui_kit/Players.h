// How players are shown on every screen.
#pragma once

#include "framework/data/FlexData.h"
#include "server_client/services/People.h"
#include "ui_kit/Goods.h"

namespace ui_kit {

Picture AvatarPicture(std::string_view key);  // "Avatar07"
Picture AvatarOf(const FlexData& player);     // that a player has chosen; the first one where none is known
Picture AvatarOf(const QuarnServer::Person& player);
FlexData LooksOf(std::string_view avatar);  // as services tell them: JSON, or a bare key in the worst case
Picture EmblemPicture(int index);           // of a clan, from 0

// A round picture in a ring: plain, the player's own, in the colour of a team at the table. The drawn frames
// are for those who have earned or bought them.
enum class Rim { Ring, Own, Ours, Theirs, Gold, Leaf };
// Returns the picture within the portrait, which shows whatever it is given.
Image& Portrait(Node& parent, std::string_view avatar, float size, Rim rim = Rim::Ring,
                std::string name = "Portrait");
// Several of them around what the stage shows.
struct Face {
  const char* avatar;
  float x, y, size;
};
void Faces(Node& stage, std::initializer_list<Face> faces);
// A profile's banner and the drawn frame of its portrait: richer ones for those with the golden pass.
void DressProfile(Image& banner, Image& portrait, bool premium);
// The level, on a shield at the portrait's lower edge.
Label& LevelShield(Node& portrait, std::string_view level, float size);
// Whoever is online has a green light at the portrait's edge.
Node& OnlineMark(Node& portrait, float size);

// A player's name: white, or in gold with a dark edge for those with the golden pass. It stands in a node of
// its own, as high as one line and as wide as there is room or, up to `widest`, as the name.
struct NameLabels {
  Ref<Label> plain, outline, gold;  // the gold lies on its outline: with that it comes and goes
  void Show(std::string_view name, bool premium);
};
NameLabels PlayerName(Node& parent, float size, TextAlign align = TextAlign::Start, float widest = 0);

// A row about a player, on a plate: the face, the name and below it what else is told; buttons follow.
struct PlayerRow {
  Ref<Node> row, facts;
  Ref<Image> avatar;
  Ref<Label> name;
};
PlayerRow AddPlayerRow(Node& list, const char* name, float face = 116);
Label& Level(Node& facts);  // سطح ۱۲
// At the end of the row of someone who asks: to be a friend, to join a clan.
struct Answers {
  Ref<Button> accept, reject;
};
Answers AddAnswers(Node& row, std::string accept = "Accept", std::string reject = "Reject");

}  // namespace ui_kit
