// What belongs to the player's account: profile, letters, invites, phone number, store account.
#include "server_client/services/Firebase.h"
#include "server_client/services/GooglePlay.h"
#include "server_client/services/Inbox.h"
#include "server_client/services/Invite.h"
#include "server_client/services/Lobby.h"
#include "server_client/services/Market.h"
#include "server_client/services/PhoneNumber.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

TEST_F(ServicesTest, TheOwnProfileShowsTheLiveTree) {
  Answer("Profile.Get",
         R"({"Owner":true,"ProfileData":{"Nickname":"Sara","Avatar":"{}","IsOnline":true,"InGame":false,
    "UniqueId":"S4R4","FlexData":{"Progress":{"XP":1}},"Resource":{"Trophy":3},"ClanInfo":{}}})");
  auto profile = Ask<AccountProfile>([&](auto done) { AccountProfile::Get("acc-1001", done); });
  // The answer says Owner, so the profile must agree with the client's own tree. The XP of 1 may
  // not show in one of them alone.
  EXPECT_EQ(profile.FlexData, ProfileFlexData());
  EXPECT_EQ(profile.GetReource("Trophy"), 3);
  // The answer carries no friend state; this is the value that results then.
  EXPECT_EQ(profile.FriendState, FriendState::Requested);
  EXPECT_THAT(profile.ClanInfo.ClanId, IsEmpty());
}

TEST_F(ServicesTest, AProfileThatCannotBeReadIsAnError) {
  // The first answer has no profile at all, the second one lacks fields. Only the start of the
  // second message is fixed, so the text is searched and not compared whole.
  for (auto [answer, expected] :
       {std::pair{"{}", "Profile.Get returned no ProfileData."},
        {R"({"ProfileData":{"IsOnline":true}})", "Invalid Profile.Get response: "}}) {
    Answer("Profile.Get", answer);
    std::optional<std::string> error;
    // Exactly the error path may run: the result handler fails the test if it is called.
    AccountProfile::Get("acc-1002", Bind(*stand, [](const AccountProfile&) { FAIL(); }), Into(error));
    ASSERT_TRUE(Until([&] { return error.has_value(); }));
    EXPECT_THAT(*error, HasSubstr(expected));
  }
}

// flexData is JSON within a string, as the server sends it, so reading a letter means parsing
// twice.
constexpr const char* kLetter =
    R"({"id":"i1","fromId":"SERVER","subject":"Hi","body":"...","flexData":"{\"Gift\":{\"Coin\":5}}",
  "dateTime":"2026-12-30T08:00:00Z","isRead":false,"fromAccount":null})";

TEST_F(ServicesTest, LettersAreCountedEvenWhenNobodyReadsThem) {
  LogIn(R"({"Inbox":{"messageCount":3,"unreadMessageCount":1}})");
  // The letter has nothing but an id and could not be read. With no listener the counters still go
  // from 3 and 1 to 4 and 2, and the log has no complaint.
  Push(R"({"type":"Inbox.RawData","Data":{"Type":"NewMessage","Data":{"message":{"id":"broken"}}}})");
  EXPECT_EQ(Inbox::InboxMessages(), 4);
  EXPECT_EQ(Inbox::UnreadMessages(), 2);
  EXPECT_THAT(log, Not(Contains(HasSubstr("Inbox.RawData"))));

  Note(Inbox::OnNewMessage(), [](const InboxMessage& letter) { return letter.subject; });
  Push(R"({"type":"Inbox.RawData","Data":{"Type":"NewMessage","Data":{"message":)" + std::string(kLetter) +
       "}}}");
  EXPECT_THAT(Heard(), ElementsAre("Hi"));

  // The second letter made it 5. A refused removal leaves that number, a granted one takes it to
  // 4.
  for (auto [status, left] : {std::pair{"false", 5}, {"true", 4}}) {
    Answer("Inbox.Remove", std::string(R"({"Status":)") + status + "}");
    std::optional<bool> done;
    Inbox::Remove("i1", Bind(*stand, [&](bool removed) { done = removed; }));
    ASSERT_TRUE(Until([&] { return done.has_value(); }));
    EXPECT_EQ(Inbox::InboxMessages(), left);
  }
}

TEST_F(ServicesTest, AnActionChangesItsLetter) {
  Answer("Inbox.GetList", std::string(R"({"Items":[)") + kLetter + "]}");
  auto letters = *Ask<std::optional<std::vector<InboxMessage>>>([&](auto done) { Inbox::Get(1, 20, done); });
  // A reference, not a copy, because Action changes the very letter it was called on.
  InboxMessage& letter = letters.at(0);
  EXPECT_TRUE(letter.IsFromServer());
  EXPECT_EQ(letter.flexData["Gift"]["Coin"].asInt(), 5);

  Answer("Inbox.ActionMessage",
         R"({"Data":{"outputFlexData":{"Coin":5},"updatedMessage":{"id":"other","fromId":"x",
    "subject":"Taken","flexData":"{}","dateTime":"2026-12-31T08:00:00Z","isRead":true}}})");
  std::optional<FlexData> output;
  letter.Action("Claim", {}, Into(output));
  // The temporary copy is destroyed at the end of this statement, so its answer finds no letter to
  // change. Settle below lets that answer arrive before the test goes on.
  InboxMessage(letter).Action("Claim");  // gone before the answer comes
  ASSERT_TRUE(Until([&] { return output.has_value(); }));
  Settle();
  EXPECT_EQ((*output)["Coin"].asInt(), 5);
  EXPECT_EQ(letter.subject, "Taken");
  // The updated message says "other", but a letter keeps its own id while subject and read mark
  // are taken over.
  EXPECT_EQ(letter.id, "i1");
  EXPECT_TRUE(letter.isRead);

  // An empty reply gives no letter, not a letter with empty fields.
  Answer("Inbox.Get", "{}");
  auto none = Ask<std::optional<InboxMessage>>([&](auto done) { Inbox::Get("i9", done); });
  EXPECT_FALSE(none.has_value());
}

TEST_F(ServicesTest, InvitedPlayersAndTheInviter) {
  constexpr const char* kAli =
      R"({"Nickname":"Ali","AccountId":"acc-1002","DateTime":"2026-12-01T10:00:00Z"})";
  LogIn(std::string(R"({"InvitedMemebers":[)") + kAli + R"(],"Inviter":)" + kAli + "}");
  Push(std::string(R"({"type":"Invite","subType":"OnInvitedUser","Data":)") + kAli + "}");
  // One member came with the login and one by push. Both are the same account, and the list does
  // not merge them.
  EXPECT_THAT(Invite::InvitedMembers(), SizeIs(2));
  // A login without the list empties it, whereas a missing inviter leaves the known one in place.
  LogIn("{}");
  EXPECT_THAT(Invite::InvitedMembers(), IsEmpty());
  EXPECT_EQ(Invite::MyInviter()->Nickname, "Ali");
}

TEST_F(ServicesTest, NothingOfOnePlayerStaysForTheNext) {
  LogIn(R"({"Inviter":{"Nickname":"Ali","AccountId":"acc-1002","DateTime":"2026-12-01T10:00:00Z"}})");
  Push(R"({"type":"Lobby.Set","Data":{"Members":[]}})");
  Firebase::SetToken("push-1");
  Answer("Purchase.PreOrder", R"({"Success":true,"Order":{"OrderId":"o1","BeginTime":"2026-12-31T12:00:00Z",
      "EndTime":"2026-12-31T13:00:00Z","ProductId":"gem1","State":"UnFinished","PurchaseToken":"",
      "Store":"Cafebazaar","Consumed":false,"ProductFlexData":"{}"}})");
  Ask<Market::Purchase>([](auto done) { Market::PreOrder({.ProductId = "gem1"}, {}, done); });
  // A login that brings no other account id keeps inviter, lobby and purchases.
  LogIn("{}");  // the same player
  EXPECT_TRUE(Invite::MyInviter() && CurrentLobby());
  EXPECT_THAT(Market::purchases(), SizeIs(1));
  // Cleared so that the token found below can only have been sent with the next login.
  stand->messages.clear();
  LogIn(R"({"AccountId":"acc-1002"})");
  EXPECT_FALSE(Invite::MyInviter() || CurrentLobby());
  EXPECT_THAT(Market::purchases(), IsEmpty());
  std::string told;
  for (auto& message : stand->messages) told += WriteJson(message);
  // The push token was set before the change of player and is told to the server again for the new
  // one.
  EXPECT_THAT(told, HasSubstr(R"({"type":"Firebase.SetToken","Data":{"Token":"push-1"}})"));
}

TEST_F(ServicesTest, ThePhoneNumberChangesWhenTheServerAgrees) {
  LogIn(R"({"phoneNumber":"09120000000","isVerifyPhoneNumber":true})");
  // Gives both requests the same verdict, waits for the result of the call and returns number and
  // state as one text, so that each expectation below shows both at once.
  auto ask = [this](bool success, auto call) {
    for (auto name : {"PhoneNumber.SetPhoneNumber", "PhoneNumber.SetVerifyCode"})
      Answer(name, success ? R"({"Success":true,"Error":""})" : R"({"Success":false,"Error":"no"})");
    auto result = Ask<PhoneNumber::Result>([&](auto done) { call(done); });
    return PhoneNumber::phoneNumber() + (PhoneNumber::isVerifyPhoneNumber() ? " verified" : "");
  };
  auto set = [](auto onResult) { PhoneNumber::SetPhoneNumber("0935", onResult); };
  auto verify = [](auto onResult) { PhoneNumber::SetVerifyCode("1234", onResult); };
  EXPECT_EQ(ask(false, set), "09120000000 verified");
  // The steps build on each other: a refused number changes nothing, an accepted one replaces the
  // old and loses its "verified", and only an accepted code brings that back.
  EXPECT_EQ(ask(true, set), "0935");
  EXPECT_EQ(ask(false, verify), "0935");
  EXPECT_EQ(ask(true, verify), "0935 verified");
  // The verified mark is missing, so the number is dropped: neither "0912" nor the earlier "0935"
  // may remain, and the login succeeds all the same.
  LogIn(R"({"phoneNumber":"0912"})");  // half of it is no reason to stay offline
  EXPECT_EQ(PhoneNumber::phoneNumber(), "");
}

TEST_F(ServicesTest, ARefusedStoreAccountIsNotConnectedButRemembered) {
  // An answer of nullopt keeps the stand silent, so this sign-in never hears its result. The next
  // login reports the store account, and that is enough to count as connected.
  stand->answers["GooglePlay.SignIn"] = [](auto&) { return std::nullopt; };
  GooglePlay::SignIn("a@b.c", "g1");
  LogIn(R"({"GooglePlay":{"Exist":true,"Email":"a@b.c","UserId":"g1"}})");
  EXPECT_TRUE(GooglePlay::IsConnect()) << "only the answer was lost";
  Answer("GooglePlay.SignIn", R"({"Success":false})");
  Ask<GooglePlay::Result>([&](auto done) { GooglePlay::SignIn("new@b.c", "g2", done); });
  EXPECT_FALSE(GooglePlay::IsConnect());
  // The refused address is not taken over; the last one known to the server stays readable.
  EXPECT_EQ(GooglePlay::CurrentEmail(), "a@b.c");
}

TEST_F(ServicesTest, TheAccountBehindAStoreAccountLogsInNext) {
  Answer("GooglePlay.FindAccount", R"({"Exist":true,"LoginToken":"tok-secret-9",
    "ProfileData":{"Nickname":"Old","IsOnline":false,"InGame":false}})");
  auto account =
      Ask<GooglePlay::AccountInfo>([&](auto done) { GooglePlay::FindAccount("a@b.c", "g1", done); });
  // Logging in to the found account takes over its token and leaves the present login, so the wait
  // is for going offline.
  account.Login();
  EXPECT_TRUE(Until([] { return !IsOnline(); }));
  EXPECT_EQ(LoginToken(), "tok-secret-9");
  // The token came inside an ordinary answer, and even so it must not get into the log.
  EXPECT_THAT(log, Not(Contains(HasSubstr("tok-secret"))));
}

}  // namespace
}  // namespace server_client
