#include "profile/EditProfilePanelUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"

namespace profile {
namespace {

Node& Part(Node& panel, std::string_view title, const char* icon) {
  Node& part =
      Column(panel, {.gap = 20, .padding = {32, 30, 32, 24}, .across = Align::Stretch, .name = "Part"});
  FillAcross(part);
  Lit(part, Tones::kDeep, 40).shadow = 0;
  Node& head = Row(part, {.gap = 16, .name = "Head"});
  Icon(head, Picture::Load(icon), {44, 44}).color = kPaleGold;
  Sized(Body(head, title), 38, TextWeight::Bold);
  return part;
}

TextField& SocialId(Node& part, const char* icon, const Tone& tone, std::string_view title,
                    const char* name) {
  Node& row = Row(part, {.gap = 18, .name = "SocialId"});
  Node& disc = Box(row, "Disc", {92, 92});
  Lit(disc, tone, 30).shadow = 0;
  Icon(disc, Picture::Load(icon), {48, 48});
  TextField& field = Field(row, title, name);
  Grow(field.node).Get<LayoutItem>()->height = 96;
  return field;
}

}  // namespace

EditProfilePanelUI& EditProfileLayout(Node& screen) {
  Node& panel = MakePopup(screen, "EditProfilePanel", {.title = "ویرایش پروفایل", .side = 36});
  return panel.Add<EditProfilePanelUI>([&](EditProfilePanelUI& editor) {
    EditProfilePanelUI::Instance = editor;
    Node& stage = Box(panel, "Stage", {500, 290});
    Halo(stage, Theme::kAccentBright.WithAlpha(0.4f), 560);
    editor.currentAvatarImage = Portrait(stage, "", 270, Rim::Own);
    Node& portrait = *editor.currentAvatarImage->node.Parent();
    editor.btnEditAvatar = SignedButton(portrait, "Icons/Camera", "تغییر", "EditAvatar",
                                        {.height = 76, .width = 220, .tone = Tones::kTeal});
    Pin(editor.btnEditAvatar->node, {0.5f, 0}, {0, -22});

    Node& name = Part(panel, "نام نمایشی", "Icons/Player");
    editor.usernameInput = Field(name, "۳ تا ۱۲ حرف", "Username");
    editor.btnSubmitUsername = PriceButton(name, "", nullptr, "SubmitUsername", {.height = 112});
    editor.submitUsernameText = TextOf(*editor.btnSubmitUsername);

    Node& ids = Part(panel, "آیدی‌های من", "Icons/Link");
    editor.telegramInput = SocialId(ids, "Icons/Send", Tones::kTelegram, "آیدی تلگرام", "Telegram");
    editor.instagramInput = SocialId(ids, "Icons/Camera", Tones::kInstagram, "آیدی اینستاگرام", "Instagram");
    editor.rubikaInput = SocialId(ids, "Icons/Chat", Tones::kRubika, "آیدی روبیکا", "Rubika");
    editor.btnSaveSocialIds = SignedButton(ids, "Icons/Crown", "ذخیرهٔ آیدی‌ها",
                                           "SaveSocialIds", {.height = 112, .tone = Tones::kTeal});

    editor.successMessageText = Toast(panel, "", Tones::kGreen, "Success");
    // At 3:4 there is no room further down.
    Pin(*editor.successMessageText->node.Parent(), {0.5f, 0}, {0, -60});
    editor.btnClose = CloseButton(panel);
  });
}

}  // namespace profile
