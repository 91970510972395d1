// The widgets of the clan tab's pages and windows. Each layout function builds one of them and returns the
// widgets that ClanMenuView fills and listens to.
#pragma once

#include <array>

#include "clans/ClanListItemView.h"
#include "clans/ClanRows.h"
#include "platform/ui/TextField.h"
#include "social/ChatComposerView.h"

namespace clans {

struct ClanTab {
  Ref<Button> Tap;
  Ref<Node> DarkOverlay;  // shown while another page is open
};

// Covers the tab while clans aren't open to the player.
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
  Ref<Label> Heading, EmptyLabel;
};
ClanSearchPage ClanSearchLayout(Node& pages);

struct ClanChatPage {
  Ref<Node> Panel;
  Ref<Image> BannerEmblem;
  Ref<Label> Title, Connection, BannerScore;
  Ref<Button> MembersTab;    // the whole banner
  Ref<Label> RequestsCount;  // on the banner: open requests to join
  Ref<ClanRows> Messages;
  Ref<Label> EmptyLabel, TypingLabel;
  Ref<social::ChatComposerView> Composer;
  Ref<Label> PendingMembershipText;  // shown with the button instead of messages
  Ref<Button> CancelMembershipRequest;
};
ClanChatPage ClanChatLayout(Node& pages);

struct ClanDetailsWindow {
  Ref<Node> Panel;
  Ref<ClanRows> Members;  // the first row holds the clan's facts and buttons
  // Where a layout has a separate list of those who are online. Its rows are of the same kinds.
  Ref<ClanRows> OnlineRows;
  Ref<Label> OnlineEmptyLabel;
  Ref<Image> Emblem, Landscape;
  Ref<Label> Name, Tag, Score, Text, StatMembers, StatType, StatMinimum;
  Ref<Node> Facts, Body;  // hidden until there are details
  Ref<Node> Loading, PendingJoinIndicator;
  Ref<Label> EmptyLabel;
  Ref<Button> CloseButton, MoreButton, CopyTag;
  Ref<Button> JoinButton, ShareClanButton, LeaveButton, SettingsTab;
  Ref<Button> RefreshMembers, BlacklistTab, RequestsButton;
  Ref<Label> RequestsCount;
};
ClanDetailsWindow ClanDetailsLayout(Node& overlays);

// Draws the pictures of the own clan's chat and window in advance, out of sight, so that both open smoothly.
struct ClanPrelude {
  Ref<Node> Place;
  Ref<Image> Emblem, Landscape;
};
ClanPrelude ClanPreludeLayout(Node& overlays, const ClanChatPage& chat, const ClanDetailsWindow& details);

// The popups with the requests to join and with the blocked players.
struct ClanListPopup {
  Ref<Node> Panel;
  Ref<ClanRows> Rows;
  Ref<Label> EmptyLabel, Hint;  // above the rows
};
ClanListPopup ClanRequestsLayout(Node& overlays);
ClanListPopup ClanBlacklistLayout(Node& overlays);

// The form of the page that creates a clan and of the popup that changes its settings.
struct ClanFormParts {
  Ref<Node> Panel;
  Ref<Image> Emblem;  // the large one, on the page only
  Ref<TextField> NameInput, DescriptionInput;
  std::array<Ref<Toggle>, 6> EmblemToggles;
  std::array<Ref<Toggle>, 3> VisibilityToggles;
  std::array<Ref<Toggle>, 4> MinimumToggles;
  Ref<Button> MinimumPrevious, MinimumNext;
  Ref<Label> MinimumLabel;
  Ref<Button> SaveButton, ChangeNameButton;  // saves only the name, in the popup only
};
ClanFormParts ClanCreateLayout(Node& pages);
ClanFormParts ClanSettingsLayout(Node& overlays);

// Asks before a command is sent; without an action it shows a message.
struct ClanConfirmation {
  Ref<Node> Panel;
  Ref<Label> Text;
  Ref<Button> ConfirmButton, CancelButton;
};
ClanConfirmation ClanConfirmationLayout(Node& overlays);
ClanContextMenuView& ClanContextMenuLayout(Node& overlays);
Label& ClanNoticeLayout(Node& overlays);  // a short message over whatever is open

// --- Ornaments

// Rays and a glow behind a picture on a card, cut off at the card's edges.
Node& Splendour(Node& card, Vec2 anchor, Vec2 place, float size = 400);
// Three coats of arms side by side.
void Arms(Node& place, float size, Color tint = {1, 1, 1});
// The background of the details window, one for each emblem.
Picture LandscapeOf(int emblem);

}  // namespace clans
