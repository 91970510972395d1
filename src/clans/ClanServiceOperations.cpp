#include <cmath>

#include "clans/ClanService.h"
#include "economy/ProgressManager.h"
#include "platform/text/Utf.h"
#include "social/ChatShadowBan.h"

namespace clans {
namespace {

constexpr double kPatience = 15;  // seconds, for a whole operation

}  // namespace

Task<> ClanService::Run(Operation operation, bool showBusy) {
  if (!online) {
    Fail("اتصال به سرور برقرار نیست.");
    co_return;
  }
  if (busy) {
    if (showBusy) Fail("درخواست قبلی هنوز در حال انجام است.");
    co_return;
  }
  busy = true;
  int version = sessionVersion;
  if (showBusy) notice = kWaiting;
  Changed();
  auto outcome = co_await operation(session.Linked(kPatience)).Settled();
  if (sessionVersion != version) co_return;
  if (outcome) {
    if (showBusy || !outcome->empty()) notice = *outcome;
  } else {
    notice =
        outcome.IsCancelled()
            ? "پاسخ به‌موقع دریافت نشد؛ پیش از تکرار، وضعیت اتحاد را بررسی کنید."
            : "درخواست انجام نشد؛ دوباره اتصال را بررسی کنید.";
  }
  busy = false;
  Changed();
}

// --- Search. The scores are fetched afterwards, by ReadScores.

Task<> ClanService::Search(std::string text, int page) {
  return Run([=, this](Cancellation stop) { return SearchNow(text, std::max(1, page), stop); }, true);
}

Task<std::string> ClanService::SearchNow(std::string text, int page, Cancellation stop) {
  auto found = co_await gateway->Search(std::string(Trim(text)), page, stop);
  if (!found.Success) co_return found.Error;
  std::exchange(searchScores, session.Linked()).Cancel();
  searchResults = std::move(found.Value);
  searchPage = page;
  preview.reset();
  for (ClanSummary& clan : searchResults) clan.ScorePending = true;
  scoresMissing = true;
  co_return searchResults.empty() ? "اتحادی پیدا نشد." : "";
}

void ClanService::ReadScores() {
  if (std::exchange(scoresMissing, false)) RefreshSearchScores(sessionVersion, searchScores);
}

Task<> ClanService::RefreshSearchScores(int version, Cancellation stop) {
  constexpr size_t kAtOnce = 4;
  std::vector<std::string> ids;
  for (const ClanSummary& clan : searchResults) ids.push_back(clan.Id);
  for (size_t i = 0; i < ids.size() && !stop.IsCancelled() && sessionVersion == version; i += kAtOnce) {
    std::vector<Task<>> group;
    for (size_t k = i; k < std::min(i + kAtOnce, ids.size()); ++k) group.push_back(ReadScore(ids[k], stop));
    co_await WaitForAll(group);
  }
}

Task<> ClanService::ReadScore(std::string id, Cancellation stop) {
  std::optional<double> score;
  if (snapshot.Clan && snapshot.Clan->Id == id && snapshot.Clan->TotalScore > 0) {
    score = snapshot.Clan->TotalScore;
  } else {
    auto details = co_await gateway->Details(id, stop.Linked(kPatience)).Settled();
    if (stop.IsCancelled()) co_return;
    if (details && details->Success) score = details->Value.Clan->TotalScore;
  }
  for (ClanSummary& clan : searchResults) {
    if (clan.Id != id) continue;
    clan.ScorePending = false;
    clan.ScoreUnavailable = !score;
    clan.TotalScore = score.value_or(clan.TotalScore);
  }
  Changed();
}

// --- Details

Task<> ClanService::ShowDetails(std::string id) {
  if (id.empty()) co_return;
  co_await Run([=, this](Cancellation stop) { return ShowDetailsNow(id, stop); }, true);
}

Task<std::string> ClanService::ShowDetailsNow(std::string id, Cancellation stop) {
  auto details = co_await gateway->Details(id, stop);
  if (!details.Success) co_return details.Error;
  preview = std::move(details.Value);
  co_return "";
}

Task<> ClanService::RefreshDetails() {
  if (!snapshot.Clan || !online || busy) co_return;
  co_await Run([this](Cancellation stop) { return RefreshDetailsNow(stop); }, false);
}

Task<std::string> ClanService::RefreshDetailsNow(Cancellation stop) {
  int version = clanVersion;
  auto before = std::pair(snapshot.Clan, snapshot.Members);
  auto details = co_await gateway->Details(clanId, stop);
  if (clanVersion != version) co_return "";
  if (!details.Success) co_return details.Error;
  ClanSnapshot& read = details.Value;
  snapshot.Blocked = std::move(read.Blocked);
  // Details takes seconds, since it reads every member's profile: changes pushed meanwhile are newer.
  if (std::pair(snapshot.Clan, snapshot.Members) != before) {
    snapshot.Clan->Capacity = read.Clan->Capacity;
    co_return "";
  }
  if (const ClanMember* me = snapshot.FindMember(accountId); me && !read.FindMember(accountId))
    read.Members.push_back(*me);
  snapshot.Clan = std::move(read.Clan);
  snapshot.Members = std::move(read.Members);
  co_return "";
}

// --- Commands

Task<> ClanService::Execute(ClanCommand command) {
  if (std::string error = Validate(command); !error.empty()) {
    Fail(error);
    co_return;
  }
  co_await Run([=, this](Cancellation stop) { return ExecuteNow(command, stop); }, true);
}

Task<std::string> ClanService::ExecuteNow(ClanCommand command, Cancellation stop) {
  using enum ClanOperation;
  ClanOperation operation = command.Operation;
  int version = clanVersion;
  if (operation == Join)
    if (std::string error = co_await CheckJoin(command.TargetId, stop); !error.empty()) co_return error;

  // Shadow messages exist only on this device.
  if (command.TargetId.starts_with("shadow_")) {
    if (operation == DeleteMessage) social::ChatShadowBan::Forget("clan:" + clanId, command.TargetId);
  } else {
    auto result = co_await gateway->Execute(command, stop);
    co_await stop.Check();
    bool isOutAlready = operation == Leave && clanVersion != version;  // thrown out while asking
    if (!result.Success && !isOutAlready) co_return result.Error;
  }
  if (operation != Create && operation != Join && operation != Leave && clanVersion != version)
    co_return "درخواست انجام شد؛ عضویت اتحاد تغییر کرده است.";
  if (operation == Block)
    if (std::string error = co_await RemoveBlocked(command.TargetId, stop); !error.empty()) co_return error;
  if (operation == DeleteMessage) messages.Remove(command.TargetId);
  Synchronize();
  OperationSucceeded(operation);
  co_return operation == ReportMessage || operation == ReportClan ? kReported : "";
}

Task<std::string> ClanService::CheckJoin(std::string id, Cancellation stop) {
  auto details = co_await gateway->Details(id, stop);
  if (!details.Success) co_return details.Error;
  if (details.Value.Blocks(accountId)) co_return kBlocked;
  if (details.Value.Clan->MinimumScore > economy::ProgressManager::Trophy())
    co_return "کاپ کافی برای پیوستن به این اتحاد ندارید.";
  co_return "";
}

// Kicks a blocked player whom the server has left in the clan.
Task<std::string> ClanService::RemoveBlocked(std::string id, Cancellation stop) {
  int version = clanVersion;
  auto details = co_await gateway->Details(clanId, stop);
  if (clanVersion != version) co_return "عضویت اتحاد تغییر کرده است.";
  if (!details.Success) co_return "کاربر مسدود شد؛ بررسی خروج او از اتحاد انجام نشد. " + details.Error;
  const ClanMember* member = details.Value.FindMember(id);
  if (!member || member->Role == ClanRole::Exited) co_return "";
  auto kicked = co_await gateway->Execute({.Operation = ClanOperation::Kick, .TargetId = id}, stop);
  co_return kicked.Success ? "" : "کاربر مسدود شد، اما اخراج انجام نشد: " + kicked.Error;
}

// --- Rules. The first one that fails gives the error.

std::string ClanService::Validate(ClanCommand& command) const {
  using enum ClanOperation;
  switch (command.Operation) {
    case Create:
    case Settings:
      if (std::string error = ValidateForm(command); !error.empty()) return error;
      break;
    case ReportClan:
      return IsBlank(command.TargetId) || IsBlank(command.Reason) ? "اتحاد و دلیل گزارش را مشخص کنید." : "";
    case Join:
      if (preview && preview->Clan->Id == command.TargetId && preview->Blocks(accountId)) return kBlocked;
      break;
    default: break;
  }
  if (command.Operation == Create || command.Operation == Join)
    return snapshot.Clan ? "ابتدا از اتحاد فعلی خارج شوید." : "";
  if (!snapshot.Clan) return "عضو اتحاد نیستید.";
  switch (command.Operation) {
    case Settings:
    case Unblock: return CanManage() ? "" : "اجازهٔ این عملیات را ندارید.";
    case DeleteMessage: {
      auto message = std::ranges::find(Messages(), command.TargetId, &ClanMessage::Id);
      bool may = message != Messages().end() && (message->SenderId == accountId || CanManage());
      return may ? "" : "اجازهٔ حذف این پیام را ندارید.";
    }
    case ReportMessage: return IsBlank(command.Reason) ? "دلیل گزارش را بنویسید." : "";
    case ChangeRole:
    case Kick:
    case Block: return ValidateMember(command);
    default: return "";
  }
}

std::string ClanService::ValidateForm(ClanCommand& command) const {
  if (command.EmblemIndex && (*command.EmblemIndex < 0 || *command.EmblemIndex > 5))
    return "نماد اتحاد نامعتبر است.";
  command.Name = std::string(Trim(command.Name));
  size_t length = Utf16Length(command.Name);
  if (length < 2 || length > 32) return "نام اتحاد باید بین ۲ تا ۳۲ کاراکتر باشد.";
  if (Utf16Length(command.Description) > 300) return "توضیحات حداکثر ۳۰۰ کاراکتر است.";
  if (!std::isfinite(command.MinimumScore) || command.MinimumScore < 0) return "حداقل امتیاز نامعتبر است.";
  return "";
}

std::string ClanService::ValidateMember(const ClanCommand& command) const {
  const ClanMember* target = snapshot.FindMember(command.TargetId);
  if (!target || target->Id == accountId) return "عضو موردنظر قابل مدیریت نیست.";
  if (command.Operation != ClanOperation::ChangeRole)
    return CanManage() ? "" : "اجازهٔ مدیریت این عضو را ندارید.";
  if (command.Role == ClanRole::Owner && target->Role != ClanRole::Admin)
    return "مالکیت فقط به مدیر اتحاد قابل واگذاری است.";
  if (target->Role == ClanRole::Pending && command.Role == ClanRole::Member && snapshot.Clan->IsFull())
    return "ظرفیت اتحاد تکمیل است.";
  return ClanPermissions::CanAssign(Role(), target->Role, command.Role) ? ""
                                                                        : "اجازهٔ تغییر این نقش را ندارید.";
}

}  // namespace clans
