// The road between a session and its server. The app has one, through the server client; a test may put a
// whole table of sessions on a road of its own.
#pragma once

#include <string>
#include <string_view>

#include "framework/data/Value.h"
#include "framework/util/Bytes.h"
#include "server_client/core/Entity.h"

namespace sessions {

class GameSessionBase;

class SessionLink {
 public:
  virtual ~SessionLink() = default;

  // Gives the session its id and configuration, and from then on its frames. False while offline or without a
  // match.
  virtual bool Bind(GameSessionBase& session) = 0;
  virtual void Unbind(GameSessionBase& session) = 0;
  // The server has ended the match: there is nothing left to come back to.
  virtual void OnFinished() = 0;

  virtual bool IsOnline() const = 0;
  virtual std::string AccountId() const = 0;  // of this device's player
  virtual void Send(Bytes frame) = 0;
  virtual void SendCompressed(Bytes frame) { Send(std::move(frame)); }  // where the road can do that

  // Calls a procedure of an entity in the group "Manager", and tells in the way of Entity::RPC. False where
  // there is no such entity.
  virtual bool Call(std::string_view entity, std::string_view procedure, const Arguments& arguments,
                    Callback<const RPCCallBack&> onReply, float patience = kLongPatience) = 0;
};

SessionLink& ServerLink();

}  // namespace sessions
