// The clan tab: finding a clan, its chat, its page with the members, and the forms that make and change it.
#pragma once

#include <array>

#include "clans/ClanListItemView.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"

namespace clans {

class ClanMenuView : public Component {
 public:
  // --- Tabs, and what always stands above the pages
  Ref<Label> Title, Status, Connection, Unread, BannerScore;
  Ref<Node> ClanBanner;
  Ref<Button> ExploreTab, ChatTab, MembersTab, SettingsTab, CreateButton;
  Ref<Node> ExploreDarkOverlay, ChatDarkOverlay, CreateDarkOverlay;

  // --- Explore page
  Ref<Node> ExplorePanel, SearchRows;
  Ref<TextField> SearchInput;
  Ref<Button> SearchButton;
  Template<ClanListItemView> SearchTemplate;
  Ref<Label> SearchEmptyLabel;

  // --- Chat page
  Ref<Node> ChatPanel, MessageRows;
  Ref<ScrollView> MessageScroll;
  Ref<TextField> MessageInput;
  Ref<Button> SendButton;
  Ref<Label> TypingLabel;
  Template<ClanListItemView> MessageTemplate, OwnMessageTemplate, GoldenPassGiftTemplate;
  Ref<Label> PendingMembershipText;
  Ref<Button> CancelMembershipRequest;

  // --- Details window
  Ref<Node> MembersPanel, MemberRows;
  Template<ClanListItemView> MemberRowTemplate;
  Ref<Button> RefreshMembers, JoinButton, LeaveButton, CloseDetails, BlacklistTab, MoreButton,
      ShareClanButton;
  Ref<Label> DetailText, DetailName, DetailTag, DetailScore, StatMembers, StatType, StatMinimum;
  Ref<Label> DetailsNotice, DetailsEmptyLabel;
  Ref<ScrollView> DetailsMemberScroll;
  Ref<Node> DetailsLoading, PendingJoinIndicator;
  Ref<Node> BlacklistPanel, BlacklistRows, BlacklistLoading;
  Ref<Button> CloseBlacklist;

  Ref<Node> RequestsPanel, RequestRows, RequestsBadge;
  Template<Component> RequestItemTemplate;
  Ref<Button> RequestsButton, CloseRequests;
  Ref<Label> RequestsCount;

  // --- The page that makes a clan
  Ref<Node> CreatePanel, FormBanner;
  Ref<TextField> NameInput, DescriptionInput;
  Ref<Button> SaveButton, MinimumPrevious, MinimumNext;
  Ref<Label> CreateMinimumLabel;
  std::array<Ref<Toggle>, 4> CreateMinimumToggles;
  std::array<Ref<Toggle>, 3> CreateVisibilityToggles;

  // --- The sheet that changes it
  Ref<Node> FormPanel;
  Ref<TextField> SettingsName, SettingsDescription;
  Ref<Button> ChangeNameButton, SettingsSaveButton, SettingsCloseButton, SettingsMinimumPrevious,
      SettingsMinimumNext;
  Ref<Label> SettingsMinimumLabel, SettingsNotice;
  std::array<Ref<Toggle>, 4> SettingsMinimumToggles;

  // --- Asked before anything is done, and the menus of rows
  Ref<Node> ConfirmationPanel;
  Ref<Label> ConfirmationText;
  Ref<TextField> ReportReason;
  Ref<Button> ConfirmButton, CancelConfirmation, CloseConfirmation;
  Ref<Node> ContextPanel;                              // that of the popup shown last
  Ref<ClanContextMenuView> memberPopup, optionsPopup;  // one serves for both

  Ref<Node> AllianceAccessPanel;
  Ref<Label> AllianceAccessText;

  bool DesignedLayout = true;

  // Beyond the Part: emblems are pictures, and chosen among pictures.
  Ref<Image> BannerEmblemImage, DetailEmblemImage, CreateEmblemImage;
  std::array<Ref<Toggle>, 6> CreateEmblemToggles, SettingsEmblemToggles;
  std::array<Ref<Toggle>, 3> SettingsVisibilityToggles;
  Ref<Node> DetailFacts, DetailsBody;  // hidden while there are no details yet
};


// Rays and a warm light behind what stands at this place of a card; they end with the card.
Node& Splendour(Node& card, Vec2 anchor, Vec2 place, float size = 400);
// Three coats of arms side by side.
void Arms(Node& place, float size, Color tint = {1, 1, 1});
// A line of what the service has to say, where it has.
Label& NoticeLine(Node& column, std::string name);

// The parts of ClanMenuLayout, each in a file of its own.
void ClanChatLayout(Node& page, ClanMenuView& view);
void ClanCreateLayout(Node& page, ClanMenuView& view);
void ClanSettingsLayout(Node& overlays, ClanMenuView& view);
void ClanDetailsLayout(Node& overlays, ClanMenuView& view);
void ClanPopupsLayout(Node& overlays, ClanMenuView& view);

}  // namespace clans
