#include "profile/Friendship.h"

#include "platform/objects/Global.h"
#include "platform/text/TextBlock.h"
#include "server_client/services/People.h"
#include "ui_kit/Say.h"

namespace profile {

using QuarnServer::FriendState;
namespace Friends = QuarnServer::Friends;

namespace {

Global<char> waiting;

std::string WhatHappened(Friendship step, const std::string& accountId, const Friends::Result& result) {
  if (!result.State) return "انجام نشد. دوباره تلاش کنید.";
  std::string nickname = QuarnServer::People::Now(accountId, QuarnServer::Person()).Nickname,
              name = nickname.empty() ? "این بازیکن" : IsolateName(nickname);
  if (*result.State == FriendState::Accepted) return "حالا با " + name + " دوست هستید";
  if (*result.State == FriendState::Requested) return name + " به شما درخواست دوستی داده است";
  if (*result.State == FriendState::RequestPending) return "درخواستتان به " + name + " رسیده است";
  if (step == Friendship::End) return name + " دیگر میان دوستانتان نیست";
  if (step == Friendship::TakeBack) return "درخواستتان دیگر منتظر پاسخ نبود";
  return name + " درخواستش را پس گرفته است";
}

}  // namespace

void Change(Friendship step, const std::string& accountId, Callback<bool> done) {
  constexpr decltype(&Friends::SendFriendRequest) kCalls[] = {
      Friends::SendFriendRequest, Friends::CancellFriendRequest, Friends::AcceptFriendRequest,
      Friends::RejectFriendRequest, Friends::RemoveFriend};
  kCalls[static_cast<size_t>(step)](accountId,
                                    Bind(waiting, [step, accountId, done](const Friends::Result& result) {
                                      bool isDone = result.status == Friends::Result::Status::Successful;
                                      if (!isDone) Say(WhatHappened(step, accountId, result));
                                      done(isDone);
                                    }));
}

}  // namespace profile
