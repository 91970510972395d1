// What the clan tab's pages and windows are made of. Each layout builds one of them and returns what its
// logic fills and listens to.
#pragma once

#include <array>

#include "clans/ClanListItemView.h"
#include "clans/ClanRows.h"
#include "platform/ui/TextField.h"
#include "social/ChatComposerView.h"

namespace clans {

struct ClanTab {
  Ref<Button> Tap;
  Ref<Node> DarkOverlay;  // while another page is in front
};

// In place of everything while clans are out of reach.
struct ClanAccessPanel {
  Ref<Node> Panel;
  Ref<Label> Text;
};
ClanAccessPanel ClanAccessLayout(Node& page);

struct ClanSearchPage {
  Ref<Node> Panel, Rows;
  Ref<TextField> Input;
  Ref<Button> SearchButton;
  Template<ClanListItemView> RowTemplate;
  Ref<Label> EmptyLabel;
};
ClanSearchPage ClanSearchLayout(Node& pages);

struct ClanChatPage {
  Ref<Node> Panel;
  Ref<Image> BannerEmblem;
  Ref<Label> Title, Connection, BannerScore;
  Ref<Button> MembersTab;    // all of the banner
  Ref<Label> RequestsCount;  // on it: those who ask to be let in
  Ref<ClanRows> Messages;
  Ref<Label> EmptyLabel, TypingLabel;
  Ref<social::ChatComposerView> Composer;
  Ref<Label> PendingMembershipText;  // in place of the messages, with the button
  Ref<Button> CancelMembershipRequest;
};
ClanChatPage ClanChatLayout(Node& pages);

struct ClanDetailsWindow {
  Ref<Node> Panel;
  Ref<ClanRows> Members;  // the first row holds what stands above them
  Ref<Image> Emblem, Landscape;
  Ref<Label> Name, Tag, Score, Text, StatMembers, StatType, StatMinimum;
  Ref<Node> Facts, Body;  // hidden while there are no details yet
  Ref<Node> Loading, PendingJoinIndicator;
  Ref<Label> EmptyLabel;
  Ref<Button> CloseButton, MoreButton, CopyTag;
  Ref<Button> JoinButton, ShareClanButton, LeaveButton, SettingsTab;
  Ref<Button> RefreshMembers, BlacklistTab, RequestsButton;
  Ref<Label> RequestsCount;
};
ClanDetailsWindow ClanDetailsLayout(Node& overlays);

// The pictures of the own clan's chat and window, drawn before either opens.
struct ClanPrelude {
  Ref<Node> Place;
  Ref<Image> Emblem, Landscape;
};
ClanPrelude ClanPreludeLayout(Node& overlays, const ClanChatPage& chat, const ClanDetailsWindow& details);

// Those who ask to join, and those who may not.
struct ClanListPopup {
  Ref<Node> Panel;
  Ref<ClanRows> Rows;
  Ref<Label> EmptyLabel, Hint;  // above the rows
};
ClanListPopup ClanRequestsLayout(Node& overlays);
ClanListPopup ClanBlacklistLayout(Node& overlays);

// The page that makes a clan, and the sheet that changes it.
struct ClanFormParts {
  Ref<Node> Panel;
  Ref<Image> Emblem;  // large, on the page only
  Ref<TextField> NameInput, DescriptionInput;
  std::array<Ref<Toggle>, 6> EmblemToggles;
  std::array<Ref<Toggle>, 3> VisibilityToggles;
  std::array<Ref<Toggle>, 4> MinimumToggles;
  Ref<Button> MinimumPrevious, MinimumNext;
  Ref<Label> MinimumLabel;
  Ref<Button> SaveButton, ChangeNameButton;  // the name's own, on the sheet only
};
ClanFormParts ClanCreateLayout(Node& pages);
ClanFormParts ClanSettingsLayout(Node& overlays);

// Asked before anything is done.
struct ClanConfirmation {
  Ref<Node> Panel;
  Ref<Label> Text;
  Ref<Button> ConfirmButton, CancelButton;
};
ClanConfirmation ClanConfirmationLayout(Node& overlays);
ClanContextMenuView& ClanContextMenuLayout(Node& overlays);
Label& ClanNoticeLayout(Node& overlays);  // a word over whatever is open

// --- Ornaments

// Rays and a warm light behind what stands at this place of a card; they end with the card.
Node& Splendour(Node& card, Vec2 anchor, Vec2 place, float size = 400);
// Three coats of arms side by side.
void Arms(Node& place, float size, Color tint = {1, 1, 1});
// Behind the arms on a clan's page stands the land that they are from.
Picture LandscapeOf(int emblem);

}  // namespace clans
