#include "palace/PalaceControls.h"
#include "platform/ui/WayBack.h"
#include "shell/menu/MenuWidgets.h"
#include "shell/menu/ProfilePalaceDrawer.h"
#include "shell/menu/ProfileUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace shell {

namespace {

// The banner with the portrait half below it.
void Card(Node& column, ProfileUI& profile) {
  constexpr float kWidth = 1008, kBanner = kWidth / 3, kPortrait = 300;
  Vec2 size{kWidth, kBanner + kPortrait / 2 + 14};
  Node& head = Fitted(FillAcross(Box(column, "Head", size)), size);
  profile.bannerImage = Icon(head, {}, {kWidth, kBanner}, "Banner");
  Pin(profile.bannerImage->node, {0.5f, 1});
  profile.avatarImage = Portrait(head, "", kPortrait, Rim::Gold);
  profile.avatarImage->node.Parent()->SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 0});
  profile.nicknameText = Sized(Title(column, "", "Nickname"), 64, TextWeight::Black);
}

void NameEditor(Node& column, ProfileUI& profile) {
  Node& line = FillAcross(Row(column, {.gap = 18, .name = "NameLine"}));
  profile.nicknameLine = line;
  profile.nicknameInput = Field(line, "نام تازه (یک بار رایگان)", "NicknameInput");
  profile.nicknameInput->SetLimit(20);
  Grow(profile.nicknameInput->node).Get<LayoutItem>()->height = 112;
  profile.nicknameConfirmButton = PriceButton(line, "ذخیرهٔ نام", nullptr, "ConfirmNickname",
                                              {.height = 112, .width = 260, .tone = Tones::kSea});
  profile.renameButton = SignedButton(column, "Icons/Edit", "تغییر نام", "Rename",
                                      {.height = 96, .width = 400, .tone = Tones::kSlate});
}

void Avatars(Node& column, ProfileUI& profile) {
  Node& grid = Grid(column, {.columns = 6, .name = "Avatars"});
  grid.Add<ResponsiveGridWidth>([](ResponsiveGridWidth& cells) {
    cells.columns = 6;
    cells.verticalSpacingPercent = 0.13f;
  });
  FillAcross(grid);
  for (int i = 1; i <= 12; ++i) {
    std::string key = std::string(i < 10 ? "Avatar0" : "Avatar") + std::to_string(i);
    Node& picture = Portrait(grid, key, 148, Rim::Ring, key).node;
    Node& avatar = *picture.Parent();
    avatar.Add<TouchSurface>();
    Node& lock = RoundSign(avatar, "Icons/Lock", Tones::kNight, 48);
    Node& mark = Box(avatar, "Mark", {48, 48});
    Lit(mark, Tones::kGreen, 24).shadow = 8;
    AddSign(mark, Sign::Kind::Check, 24);
    for (Node* sign : {&lock, &mark}) Pin(*sign, {1, 0});
    profile.faces.push_back({key, Tappable(Springy(avatar)), picture, lock, mark});
  }
}

void Drawer(Node& screen, ProfilePalaceDrawer& drawer, Node& node) {
  constexpr float kTile = 112;
  Surface& ground = Sheet(node, {Rgb(0x1B5664), Rgb(0x0B2530)});
  ground.look.border = 4;
  ground.look.borderColor = kGoldEdge;
  Node& tiles = node.AddChild("Tiles").SetAnchor({0.5f, 1}).SetPivot({0.5f, 1}).SetPosition({0, -124});
  tiles.SetSize({16 * kTile, 24 * kTile}).Add<RawImage>([](RawImage& pattern) {
    pattern.SetPicture(Picture::Load("Pictures/Palace/Tile"));
    pattern.SetPart({0, 0, 16, 24});
    pattern.color = Rgb(0xFFE58A, 0.09f);
    pattern.takesTouches = false;
  });
  Node& head = Row(node, {.gap = 20, .padding = Insets::Sides(36, 0), .name = "Head"});
  AtTop(head, 14, 100);
  Gild(Sized(Heading(head, "قصر من"), 54, TextWeight::Black));
  Space(head);
  drawer.arrowButton = LeadsBack(SignButton(head, Sign::Kind::Up, "Arrow"));
  drawer.arrowIcon = drawer.arrowButton->node.Need("Sign");
  Node& place = node.AddChild("Palace").Stretch(0, 0, 0, 116);
  drawer.palaceInput = place.Add<FadeGroup>();
  palace::PalaceController& controller = palace::PalaceViewLayout(place, screen);
  auto& touches = *place.GetInChildren<palace::PalaceInteraction>();
  drawer.onClosed.Add(Bind(controller, [&controller, &touches] {
    touches.Cancel();
    controller.SetEditMode(false);
  }));
}

}  // namespace

ProfileUI& ProfilePageLayout(Node& screen) {
  Node& page = Backdrop(screen, "ProfilePage");
  page.SetActive(false);
  page.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::SlideUp;
  return page.Add<ProfileUI>([&](ProfileUI& profile) {
    Node& area = page.AddChild("Area").Stretch(0, 0, 0, kDeviceStrip);
    Node& content = area.AddChild("Profile").Stretch();
    auto& input = content.Add<FadeGroup>();
    profile.backButton = PageBar(content, "پروفایل من");
    Node& bar = *profile.backButton->node.Parent();
    profile.recordButton = RoundButton(bar, "Icons/Medal", "Record", Theme::kTouch, Tones::kTeal);
    ScrollView& scroll =
        ScrollList(content, {.gap = 24, .padding = {36, 600, 36, 8}, .name = "ProfileScroll"});
    scroll.node.Stretch(0, 0, 0, 120);
    Card(*scroll.content, profile);
    NameEditor(*scroll.content, profile);
    Avatars(*scroll.content, profile);
    profile.socialMedia = profile::SocialMediaLayout(*scroll.content, page);

    Node& drawer = area.AddChild("PalaceDrawer");
    drawer.Add<ProfilePalaceDrawer>([&](ProfilePalaceDrawer& palace) {
      palace.profileScroll = scroll;
      palace.profileInput = input;
      Drawer(page, palace, drawer);
    });
  });
}

}  // namespace shell
