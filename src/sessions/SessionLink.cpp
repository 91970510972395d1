#include "sessions/SessionLink.h"

#include "server_client/core/QuarnServer.h"
#include "sessions/GameSessionBase.h"

namespace sessions {
namespace {

class ThroughServerClient final : public SessionLink {
 public:
  bool Bind(GameSessionBase& session) override {
    return QuarnServer::HasGameSession() && QuarnServer::BindSession(session);
  }
  void Unbind(GameSessionBase& session) override { QuarnServer::UnBuindSession(session); }
  void OnFinished() override { QuarnServer::SetHasGameSession(false); }
  bool IsOnline() const override { return QuarnServer::IsOnline(); }
  std::string AccountId() const override { return QuarnServer::AccountId(); }
  void Send(Bytes frame) override { QuarnServer::Send(std::move(frame), false, true); }
  void SendCompressed(Bytes frame) override { QuarnServer::Send(std::move(frame), true, true); }
  bool Call(std::string_view entity, std::string_view procedure, const Arguments& arguments,
            Callback<const RPCCallBack&> onReply, float patience) override {
    EntityRef found = QuarnServer::EntityManager::GetEntity(entity, "Manager");
    if (found) found->RPC(procedure, std::move(onReply), arguments, patience);
    return found != nullptr;
  }
};

}  // namespace

SessionLink& ServerLink() {
  static ThroughServerClient link;
  return link;
}

}  // namespace sessions
