#include "profile/ProfileSocialMedia.h"

#include "economy/ZiviveRaruManager.h"
#include "economy/ZiviveRaruUI.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "profile/CallResult.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace profile {

bool MaySaveSocialIds() {
  if (economy::ZiviveRaruManager::IsPremium()) return true;
  if (economy::ZiviveRaruUI::Instance) economy::ZiviveRaruUI::Instance->OpenBuyPassPopup();
  return false;
}

void ProfileSocialMedia::OnCreate() {
  for (size_t i = 0; i < entries.size(); ++i) {
    Listen(entries[i].open->onTap, [this, i] {
      if (isMine && entries[i].id.empty())
        OpenEditPanel(i);
      else
        OpenSocialPage(entries[i].page, entries[i].id);
    });
    Listen(entries[i].edit->onTap, [this, i] { OpenEditPanel(i); });
  }
  Listen(saveButton->onTap, [this] { SaveSocialId(); });
}

void ProfileSocialMedia::SetupProfile(bool isMyProfile, const std::string& tgId, const std::string& instaId,
                                      const std::string& rubikaId) {
  isMine = isMyProfile;
  entries[0].id = tgId;
  entries[1].id = instaId;
  entries[2].id = rubikaId;
  Show();
}

void ProfileSocialMedia::Show() {
  for (Entry& entry : entries) {
    entry.open->node.SetActive(isMine || !entry.id.empty());
    entry.edit->node.SetActive(isMine);
    entry.name->SetText(entry.id.empty() ? "ثبت نشده" : entry.id);
  }
}

void ProfileSocialMedia::OpenEditPanel(size_t entry) {
  editing = entry;
  txtEditTitle->SetText(entries[entry].editTitle);
  inputFieldId->SetText(entries[entry].id);
  AutoPanelAnimator::OpenPopup(editPanel);
}

void ProfileSocialMedia::SaveSocialId() {
  if (!MaySaveSocialIds()) return;
  Entry& entry = entries[editing];
  entry.id = Trim(inputFieldId->Text());
  Show();
  AutoPanelAnimator::ClosePopup(editPanel);
  auto answered = [this, at = editing](const RPCCallBack& result) {
    if (WasDone(result)) return;
    Log::Error(std::string("Failed to save ") + entries[at].platform + " ID. Error: " + result.Error);
    // Perhaps only the answer was lost.
    entries[at].id = QuarnServer::ProfileFlexData()["SocialMedia"][entries[at].platform].asString();
    Show();
  };
  QuarnServer::EntityManager::Call("Manager>SocialMedia", "SetSocialMedia", Bind(this, answered),
                                   {entry.platform, entry.id});
}

ProfileSocialMedia& SocialMediaLayout(Node& column, Node& popups) {
  Node& card = FillAcross(Grid(column, {.columns = 3, .cell = {0, 178}, .gap = 18, .name = "SocialMedia"}));
  return card.Add<ProfileSocialMedia>([&](ProfileSocialMedia& media) {
    using Entry = ProfileSocialMedia::Entry;
    struct Look {
      const char* icon;
      Tone tone;
    };
    constexpr Look kLooks[] = {{"Icons/Send", Tones::kTelegram},
                               {"Icons/Camera", Tones::kInstagram},
                               {"Icons/Chat", Tones::kRubika}};
    media.entries = {
        Entry{"Telegram", "آیدی تلگرام خود را وارد کنید", SocialPlatform::Telegram, {}, {}, {}, {}},
        Entry{"Instagram", "آیدی اینستاگرام خود را وارد کنید", SocialPlatform::Instagram, {}, {}, {}, {}},
        Entry{"Rubika", "آیدی روبیکا خود را وارد کنید", SocialPlatform::Rubika, {}, {}, {}, {}}};
    for (size_t i = 0; i < 3; ++i) {
      Entry& entry = media.entries[i];
      Node& tile = Column(card, {.gap = 8, .padding = {14, 20, 14, 14}, .name = entry.platform});
      Lit(tile, Tones::kDeep, 36).shadow = 0;
      RoundSign(tile, kLooks[i].icon, kLooks[i].tone, 92);
      entry.name = Sized(Note(tile, "", "Name"), 30);
      entry.name->style.maxLines = 1;
      entry.open = Tappable(Springy(tile));
      entry.edit = RoundButton(tile, "Icons/Edit", "Edit", 72);
      Pin(entry.edit->node, {0, 1}, {8, 8});
    }
    Node& panel = MakePopup(popups, "SocialIdPanel", {.title = " ", .crown = "Icons/Link"});
    media.txtEditTitle = *panel.NeedChild("Title").Get<Label>();
    media.inputFieldId = Field(panel, "", "SocialId");
    media.inputFieldId->SetLimit(64);
    media.saveButton = ActionButton(panel, "ذخیره", "SaveSocialId");
    Closable(panel);
    media.editPanel = panel;
  });
}

}  // namespace profile
