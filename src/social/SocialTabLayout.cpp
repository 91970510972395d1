#include "social/SocialFooterUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Popups.h"

namespace social {
namespace {

constexpr float kBar = 128;

void Bar(Node& place, SocialFooterUI& social) {
  Node& bar = Row(place, {.gap = 18, .padding = Insets::Sides(36, 0), .name = "SocialBar"});
  AtTop(bar, 4, kBar - 16);
  social.bar = bar;
  Node& tabs = Grow(TabRow(bar, 104));
  TabName global = AddTab(tabs, "گفت‌وگو"), friends = AddTab(tabs, "دوستان");
  social.globalTabShade = global.cover;
  social.friendsTabShade = friends.cover;
  global.place->name = "GlobalTab";
  friends.place->name = "FriendsTab";
  social.globalTab = Tappable(*global.place);
  social.friendsTab = Tappable(*friends.place);
  PeopleWaiting& people = AddPeopleWaiting(*friends.cover);
  Pin(people.badge->node, {0, 0.5f}, {44, 0});
  Pin(*people.dot, {1, 0.5f}, {44, 0});
  social.openVoice = RoundButton(bar, "Icons/Headphones", "OpenVoice", 104, Tones::kPurple);
}

// In place of the chat, for those who have to give a number first.
void PhoneGate(Node& page, SocialFooterUI& social) {
  Node& gate = page.AddChild("MobileNumberValidationNeededPanel").Stretch();
  Node& card = Column(gate, {.gap = 24, .padding = {56, 52, 56, 52}, .size = {924, 0}, .name = "Card"});
  card.Get<LinearGroup>()->fitHeight = true;
  Lit(card, Tones::kNight, 60);
  Node& stage = Box(card, "Stage", {760, 340});
  Halo(stage, Rgb(0x33A1B0, 0.5f), 700);
  Icon(stage, Picture::Load("Pictures/Stickers/Shah02"), {340, 340});
  Sized(Heading(card, "یک قدم تا گفت‌وگو"), 58, TextWeight::Black);
  PopupText(
      card,
      "برای این‌که همه با آرامش حرف بزنند، هر حساب باید یک شمارهٔ تلفن داشته باشد.");
  Space(card, 4);
  social.registerPhoneButton = ActionButton(card, "ثبت شماره", "RegisterPhone");
  social.phoneValidationPanel = gate;
  gate.SetActive(false);
}

}  // namespace

SocialFooterUI& SocialTabLayout(Node& place) {
  return place.Add<SocialFooterUI>([&](SocialFooterUI& social) {
    Node& global = place.AddChild("GlobalChatPanel").Stretch(0, 0, 0, kBar);
    social.globalPage = global;
    social.globalChat = GlobalChatLayout(global.AddChild("Chat").Stretch());
    PhoneGate(global, social);

    Node& friends = place.AddChild("FriendsPage").Stretch(0, 0, 0, kBar);
    social.friendsPage = friends;
    FriendsPanelLayout(friends);
    Bar(place, social);

    // A page of its own, with a bar of its own.
    social.voiceLobby = VoiceLobbyLayout(place.AddChild("Voice").Stretch());
    social.voicePage = social.voiceLobby->voicePanel;
    social.voiceLobby->activeVoiceChatCountText = Badge(social.openVoice->node, "", "VoiceRooms");
    social.backToChat = social.voiceLobby->btnClose;
  });
}

}  // namespace social
