#include "clans/ClanAccessClient.h"
#include "clans/ClanMenuView.h"
#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/text/Utf.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Players.h"

namespace clans {
namespace {

using economy::CurrencyManager::Coin;

constexpr std::array<double, 4> kMinimumOptions{0, 500, 1000, 2000};
constexpr double kNoOption = -1;

// A value that is none of the options leaves every toggle off.
void SelectMinimum(std::array<Ref<Toggle>, 4>& toggles, double value) {
  toggles[0]->group->allowOff = !std::ranges::count(kMinimumOptions, value);
  for (size_t i = 0; i < toggles.size(); ++i) toggles[i]->SetOn(kMinimumOptions[i] == value, false);
}

ClanForm FormOf(const ClanSummary& clan) {
  return {clan.Name, clan.Description, clan.MinimumScore, clan.Visibility, clan.EmblemIndex};
}

template <size_t kCount>
void Select(std::array<Ref<Toggle>, kCount>& toggles, int chosen) {
  for (size_t i = 0; i < kCount; ++i) toggles[i]->SetOn(static_cast<int>(i) == chosen, false);
}

void Fill(ClanFormParts& form, const ClanForm& clan) {
  form.NameInput->SetText(clan.name);
  form.DescriptionInput->SetText(clan.description);
  Select(form.EmblemToggles, clan.emblem);
  Select(form.VisibilityToggles, static_cast<int>(clan.visibility));
  SelectMinimum(form.MinimumToggles, clan.minimum);
}

}  // namespace

const char* VisibilityName(ClanVisibility visibility) {
  return visibility == ClanVisibility::Public    ? "عمومی"
         : visibility == ClanVisibility::Private ? "خصوصی"
                                                 : "بسته";
}

const char* RoleName(ClanRole role) {
  constexpr const char* kNames[] = {"مالک", "مدیر", "عضو", "در انتظار تأیید", "عضو"};
  return kNames[std::clamp(static_cast<int>(role), 0, 4)];
}

void ClanMenuView::WireForms() {
  auto wire = [this](ClanForm& choice, ClanFormParts& form) {
    for (size_t i = 0; i < form.EmblemToggles.size(); ++i)
      Listen(form.EmblemToggles[i]->onChange, [this, &choice, i](bool on) {
        if (!on) return;
        choice.emblem = static_cast<int>(i);
        ShowChoices();
      });
    for (size_t i = 0; i < form.VisibilityToggles.size(); ++i)
      Listen(form.VisibilityToggles[i]->onChange, [&choice, i](bool on) {
        if (on) choice.visibility = static_cast<ClanVisibility>(i);
      });
    for (size_t i = 0; i < form.MinimumToggles.size(); ++i)
      Listen(form.MinimumToggles[i]->onChange, [this, &choice, &form, i](bool on) {
        if (!on) return;
        choice.minimum = kMinimumOptions[i];
        SelectMinimum(form.MinimumToggles, choice.minimum);
        ShowChoices();
      });
    auto step = [this, &choice, &form](double by) {
      return [this, &choice, &form, by] {
        choice.minimum = std::max(0.0, choice.minimum + by);
        SelectMinimum(form.MinimumToggles, kNoOption);
        ShowChoices();
      };
    };
    Listen(form.MinimumPrevious->onTap, step(-100));
    Listen(form.MinimumNext->onTap, step(100));
  };
  wire(newClan, createForm);
  wire(settings, settingsForm);
  Listen(createForm.SaveButton->onTap, [this] { SaveNew(); });
  Listen(settingsForm.SaveButton->onTap, [this] { SaveSettings(false); });
  Listen(settingsForm.ChangeNameButton->onTap, [this] { SaveSettings(true); });
  Listen(details.SettingsTab->onTap, [this] { OpenSettings(); });
}

void ClanMenuView::ShowChoices() {
  createForm.MinimumLabel->SetText(Amount(static_cast<int64_t>(newClan.minimum)));
  createForm.Emblem->SetPicture(EmblemPicture(newClan.emblem));
  settingsForm.MinimumLabel->SetText(Amount(static_cast<int64_t>(settings.minimum)));
}

// --- A new clan

void ClanMenuView::OpenCreate() {
  if (!service || OwnClan() || page == kCreate) return;
  newClan = {};
  Fill(createForm, newClan);
  TextOf(*createForm.SaveButton).SetText(Amount(ClanAccessClient::CreateCostCoin()));
  ShowChoices();
  ShowPage(kCreate);
}

Task<> ClanMenuView::SaveNew() {
  if (!service || service->Busy() || !allowed || std::exchange(isAskingPrice, true)) co_return;
  RenderCreateButton();
  co_await ClanAccessClient::Refresh();  // reads the current price
  isAskingPrice = false;
  SetAllianceAccess(ClanAccessClient::Allowed(), ClanAccessClient::Message());
  RenderCreateButton();
  if (!allowed || !service || page != kCreate || !foreground) co_return;  // the player has left the page
  TextOf(*createForm.SaveButton).SetText(Amount(ClanAccessClient::CreateCostCoin()));
  ClanCommand command{.LocalAccountId = service->AccountId(),
                      .QuotedCost = ClanAccessClient::CreateCostCoin(),
                      .Operation = ClanOperation::Create,
                      .Name = std::string(Trim(createForm.NameInput->Text())),
                      .Description = std::string(Trim(createForm.DescriptionInput->Text())),
                      .Visibility = newClan.visibility,
                      .MinimumScore = newClan.minimum,
                      .EmblemIndex = newClan.emblem};
  Confirm("مطمئنی می‌خواهی اتحاد ایجاد کنی؟",
          Bind(this, [this, command] { Execute(command); }));
}

void ClanMenuView::RenderCreateButton() {
  createForm.SaveButton->SetInteractable(IsReady() && !isAskingPrice);
}

bool ClanMenuView::MayPay(const ClanCommand& command) {
  if (command.LocalAccountId != service->AccountId()) {
    Confirm("حساب کاربری تغییر کرده است؛ ساخت اتحاد دوباره تأیید شود.");
    return false;
  }
  bool hasName = Utf16Length(command.Name) > 1;  // the service reports shorter names
  if (!hasName || Coin() >= command.QuotedCost) return true;
  ShowCreateCoinShortage(command);
  return false;
}

Task<> ClanMenuView::AfterCreate(ClanCommand command) {
  const std::string code = ClanAccessClient::LastCreateCode();
  auto coins = ClanAccessClient::LastCreateCoinBalance(), cash = ClanAccessClient::LastCreateCashBalance();
  if (code == "PriceChanged") {
    co_await ClanAccessClient::Refresh();
    TextOf(*createForm.SaveButton).SetText(Amount(ClanAccessClient::CreateCostCoin()));
    Confirm("هزینهٔ ساخت تغییر کرده است؛ ساخت اتحاد دوباره تأیید شود.");
  } else if (code == "InsufficientCoin" && (coins || Coin() < command.QuotedCost)) {
    ShowCreateCoinShortage(command, coins, cash);
  } else if (code == "InsufficientCoin") {  // the balance shown here is out of date
    economy::CurrencyManager::Refresh(Bind(this, [this, command] {
      if (!allowed || !service || service->AccountId() != command.LocalAccountId) return;
      if (Coin() < command.QuotedCost)
        ShowCreateCoinShortage(command);
      else
        ShowNotice("موجودی به‌روز شد؛ ساخت اتحاد دوباره تأیید شود.");
    }));
  } else {
    economy::CurrencyManager::Refresh();
    if (!OwnClan() && !service->Notice().empty()) Confirm(service->Notice());
  }
}

void ClanMenuView::ShowCreateCoinShortage(const ClanCommand& command, std::optional<int32_t> coins,
                                          std::optional<int32_t> cash) {
  if (!foreground) return;  // the player has left the tab
  auto& shortage = economy::NotEnoughCurrencyManager::Instance;
  if (!shortage) return Confirm("پنل کمبود موجودی در صحنه تنظیم نشده است.");
  confirmation.Panel->SetActive(false);
  shortage->HandleCoinShortage(
      command.QuotedCost,
      Bind(this,
           [this, command](int32_t amount) {
             economy::CurrencyManager::ExchangeCashForCoin(
                 amount,
                 Bind(this,
                      [this, command] {
                        if (service && service->AccountId() == command.LocalAccountId) Execute(command);
                      }),
                 Bind(this, [this](const std::string& error) { ShowNotice(error); }));
           }),
      {}, coins, cash);
}

// --- The own clan's settings

void ClanMenuView::OpenSettings() {
  if (!service || service->Busy() || !service->CanManage()) return;
  settings = oldSettings = FormOf(*OwnClan());
  Fill(settingsForm, settings);
  ShowChoices();
  AutoPanelAnimator::OpenPopup(settingsForm.Panel);
}

// The save button also sends the name in the field.
void ClanMenuView::SaveSettings(bool nameOnly) {
  if (!IsReady() || !service->CanManage()) return;
  Confirm(nameOnly ? "نام اتحاد تغییر داده شود؟" : "تنظیمات جدید ذخیره شود؟", Bind(this, [this, nameOnly] {
            if (!OwnClan()) return;
            settings.name = settingsForm.NameInput->Text();
            settings.description = settingsForm.DescriptionInput->Text();
            // What wasn't touched stays as it is: another leader may have changed it meanwhile.
            ClanForm form = FormOf(*OwnClan());
            auto take = [&](auto choice) {
              if (settings.*choice != oldSettings.*choice) form.*choice = settings.*choice;
            };
            take(&ClanForm::name);
            if (!nameOnly) {
              take(&ClanForm::description);
              take(&ClanForm::minimum);
              take(&ClanForm::visibility);
              take(&ClanForm::emblem);
            }
            Execute({.Operation = ClanOperation::Settings,
                     .Name = form.name,
                     .Description = form.description,
                     .Visibility = form.visibility,
                     .MinimumScore = form.minimum,
                     .EmblemIndex = form.emblem});
          }));
}

}  // namespace clans
