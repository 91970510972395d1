#include "tools/soak/Player.h"

#include "platform/time/Clock.h"
#include "table/ThrowableNetworkManager.h"

namespace soak {

using namespace match;

void Player::Play(DoviGameSession& session) {
  int own = session.MyPlayerIndex();
  if (!session.HasSessionStarted() || session.IsCatchingUp() || own < 0 || session.HasGivenUp(own)) return;
  double now = Clock::Time();
  if (isRogue && now >= disturbsAt) {
    disturbsAt = now + 0.5 + Draw(50) * 0.1;
    Disturb(session);
  }
  if (isSilent || now < actsAt) return;
  actsAt = now + 0.3 + Draw(20) * 0.1;
  if (session.IsBot(own)) return session.RequestReturnFromAfk();
  Act(session);
  if (Draw(40) == 0) session.RequestSendQuickChat(Draw(12));
  if (Draw(60) == 0)
    table::ThrowableNetworkManager::BuyAndThrowItem(
        "tomato", (own + 1 + Draw(3)) % 4,
        Bind(session, [&session, own] { session.RequestThrowItem((own + 1) % 4, "tomato"); }), {},
        *session.Link);
}

void Player::Act(DoviGameSession& session) {
  int own = session.MyPlayerIndex();
  if (session.IsLocalBidTurn()) {
    const IAuction& auction = *session.CurrentAuction();
    session.RequestPlaceBid(auction.CanPass() && Draw(3) ? Auction::PassBid : auction.MinimumBid());
  }
  if (session.IsLocalKittyTurn()) {
    CardList hand = session.Players()[own].Hand;
    std::shuffle(hand.begin(), hand.end(), random);
    session.RequestDiscardKitty(CardList(std::span(hand.data(), static_cast<size_t>(session.KittySize()))));
  }
  if (session.CurrentPhase() == GamePhase::ChoosingTrump && session.HakemIndex() == own) {
    if (session.SupportsReDeal() && Draw(5) == 0) session.RequestReDeal();
    session.RequestChooseTrump(Draw(4));  // waits while a new deal is on its way
  }
  if (session.CanUseLocalCardInteractions())
    if (CardList cards = session.GetPlayableCardsForPlayer(own); !cards.empty())
      session.RequestPlayCard(cards[Draw(cards.size())].Id());
  if (session.CanLocalZodarPlay() && (Draw(3) || !session.CanLocalZodarCall())) {
    auto hand = session.Zodar()->GetHand(own);
    session.RequestZodarPlay(hand.first(std::min<size_t>(hand.size(), 1 + Draw(3))));
  } else if (session.CanLocalZodarCall()) {
    session.RequestZodarCall();
  }
}

void Player::Disturb(DoviGameSession& session) {
  int32_t seat = Draw(6) - 1, number = Draw(10) ? Draw(56) - 2 : static_cast<int32_t>(random());
  auto call = [&](std::string_view method, const Arguments& arguments) {
    session.NetCall(method, arguments);
  };
  switch (Draw(13)) {
    case 0: return call("Net_PlaceBid", {seat, Draw(2) ? 5 * Draw(40) : number});
    case 1: return call("Net_DiscardKitty", {seat, std::to_string(number) + ",3,17,20"});
    case 2: return call("Net_ChooseTrump", {Draw(6) - 1});
    case 3: return call("Net_ReDeal", {});
    case 4: return call("Net_PlayerSuspended", {seat, Draw(2) == 0});
    case 5: return call("Net_ForceGiveUp", {seat});
    case 6: return call("Net_SendQuickChat", {seat, number});
    case 7: return call("Net_ThrowItem", {seat, Draw(6) - 1, std::string("\xff<b>")});
    case 8: return call("Net_ZodarPlay", {seat, session.ZodarActionSeq(), number, Draw(20), -1});
    case 9: return call("Net_ZodarCallLiar", {seat, session.ZodarActionSeq() - Draw(2)});
    case 10: {
      Bytes payload(static_cast<size_t>(Draw(40)));
      for (uint8_t& byte : payload) byte = static_cast<uint8_t>(random());
      if (!payload.empty()) payload[0] = 1;
      return session.SendSessionObjectPayload(Draw(3), payload);
    }
    case 11: return call("Net_PlayCard", {std::string("seat"), number});
    default: return call("Net_PlayCard", {seat, number});
  }
}

}  // namespace soak
