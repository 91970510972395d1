#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace social {
namespace {

// What each row tells of a player, and a tap on it opens; `fill` adds the rest.
template <class Item>
Item& ItemRow(Node& list, const char* name, auto fill) {
  PlayerRow player = AddPlayerRow(list, name);
  Node& row = *player.row;
  return row.Add<Item>([&](Item& item) {
    item.avatarImage = player.avatar;
    item.nameText = player.name;
    item.levelText = Level(*player.facts);
    item.openProfileButton = Tappable(Springy(row));
    fill(item, row, *player.facts);
  });
}

FriendItemUI& FriendRow(Node& list, bool invites) {
  return ItemRow<FriendItemUI>(list, "Friend", [&](FriendItemUI& item, Node& row, Node&) {
    item.onlineIndicator = OnlineMark(*item.avatarImage->node.Parent(), 32);
    if (invites)
      item.inviteButton =
          PriceButton(row, "دعوت", nullptr, "Invite", {.height = 92, .width = 196, .tone = Tones::kSea});
    item.chatButton = RoundButton(row, "Icons/Chat", "Chat", 96, Tones::kTeal);
    item.unreadDotIndicator = UnreadDot(item.chatButton->node, {0, 1}, {2, 2});
    if (invites) return;
    // Rarely wanted, so it stands back.
    item.removeButton = BareButton(row, "Icons/RemoveFriend", "Remove", {Theme::kTouch - 20, Theme::kTouch},
                                   46, Theme::kTextSoft.WithAlpha(0.6f));
  });
}

RequestItemUI& RequestRow(Node& list) {
  return ItemRow<RequestItemUI>(list, "Request", [](RequestItemUI& item, Node& row, Node&) {
    Answers answers = AddAnswers(row);
    item.acceptButton = answers.accept;
    item.rejectButton = answers.reject;
  });
}

SearchResultItemUI& ResultRow(Node& list) {
  return ItemRow<SearchResultItemUI>(list, "Result", [](SearchResultItemUI& item, Node& row, Node& facts) {
    facts.Get<LinearGroup>()->gap = 16;
    item.statusText = Sized(Note(facts, "", "Status"), 29);
    item.uniqueIdText = Sized(Note(facts, "", "UniqueId"), 29, TextWeight::Regular);
    item.addButton = PriceButton(row, "", nullptr, "Add", {.height = 92, .width = 268, .tone = Tones::kSea});
  });
}

Node& List(Node& tab) {
  return *ScrollList(tab, {.gap = 16, .padding = {36, 30, 36, 12}, .across = Align::Stretch}).content;
}

Node& Page(Node& place, const char* name) {
  return Column(place, {.gap = 0, .across = Align::Stretch, .name = name});
}
Node& Tab(Node& place, const char* name) { return Page(place, name).Stretch(0, 0, 0, 116); }

void FriendsList(Node& page, bool invites) {
  page.Get<LinearGroup>()->padding = Insets::Sides(36, 0);
  page.Add<FriendsTabUI>([&](FriendsTabUI& tab) {
    RecycledList& list = LongList(page, 16, "List");
    list.margin = 12;
    list.ahead = 3;  // their portraits are drawn before anybody sees them
    tab.friendsList = list;
    tab.row = [invites](Node& parent) -> FriendItemUI& { return FriendRow(parent, invites); };
    tab.emptyMessageText =
        EmptyPage(page, "Pictures/Stickers/Anar01", "", "در «جستجو» دوستانتان را با نام یا شناسه پیدا کنید");
  });
}

void Search(Node& tab, bool invites) {
  tab.Add<SearchTabUI>([&](SearchTabUI& search) {
    SearchLine line = AddSearchLine(tab, "نام یا شناسهٔ بازیکن");
    line.row->Get<LinearGroup>()->padding = {36, 16, 36, 12};
    search.searchInput = line.input;
    search.searchButton = line.go;
    search.friendsList = Grow(Page(tab, "FriendsList"));
    FriendsList(*search.friendsList, invites);
    Node& results = Grow(Page(tab, "Results"));
    search.resultsPanel = results;
    search.messageText = Sized(Note(results, "", "Message"), 36);
    search.nobodyText = EmptyPage(results, "Pictures/Stickers/Anar04", "کاربری یافت نشد",
                                  "نام یا شناسه را یک بار دیگر ببینید");
    search.resultsContainer = List(results);
    search.row = ResultRow;
  });
}

}  // namespace

FriendsPanelUI& FriendsPanelLayout(Node& place, bool invites) {
  return place.Add<FriendsPanelUI>([&](FriendsPanelUI& panel) {
    Node& bar = TabRow(place, 92);
    AtTop(bar, 12, 92, 36);
    auto tab = [&](const char* title, const char* name) -> Button& {
      Node& cover = *AddTab(bar, title, Tones::kSlate).cover;
      cover.name = name;
      return Tappable(cover);
    };
    panel.friendsTabBtn = tab("دوستان من", "FriendsTabButton");
    panel.requestsTabBtn = tab("درخواست‌ها", "RequestsTabButton");
    panel.searchTabBtn = tab("جستجو", "SearchTabButton");
    panel.requestsBadgeText = Badge(*panel.requestsTabBtn->node.Parent(), "", "RequestsBadge");
    Pin(panel.requestsBadgeText->node, {0, 1}, {8, -14});

    panel.friendsTab = Tab(place, "FriendsTab");
    FriendsList(*panel.friendsTab, invites);
    Node& requests = Tab(place, "RequestsTab");
    requests.Add<RequestsTabUI>([&](RequestsTabUI& tab) {
      tab.requestsContainer = List(requests);
      tab.row = RequestRow;
      tab.emptyMessageText = EmptyPage(
          requests, "Pictures/Stickers/Pik06", "درخواستی وجود ندارد",
          "هر کس بخواهد با شما دوست شود، این‌جا دیده می‌شود");
      LostPage lost = AddLostPage(requests, "دریافت درخواست‌ها ناموفق بود");
      tab.lostState = lost.node;
      tab.retryButton = lost.retry;
    });
    panel.requestsTab = requests;
    Node& search = Tab(place, "SearchTab");
    Search(search, invites);
    panel.searchTab = search;
  });
}

PeopleWaiting& AddPeopleWaiting(Node& place) {
  return place.Add<PeopleWaiting>([&](PeopleWaiting& people) {
    people.badge = Badge(place, "", "PeopleWaiting");
    people.badge->minSize = 18;  // "99+"
    people.badge->node.SetActive(false);
    people.dot = UnreadDot(place, {}, {});
    people.dot->SetActive(false);
  });
}

FriendsPanelUI& FriendsPopupLayout(Node& screen) {
  Node& popup = MakePopup(screen, "FriendsPopup", {.title = "دعوت از دوستان", .height = 1570, .side = 0});
  FriendsPanelUI& panel = FriendsPanelLayout(Grow(FillAcross(Box(popup, "Place", {}))), true);
  Closable(popup);
  FriendsButtonUI::Popup = popup;
  return panel;
}

}  // namespace social
