// Rate limits: what one client may do before the server holds it back, so that the evening of the others goes
// on. An honest app stays far below: the soak fails when one is ever refused. Allowances belong to accounts:
// another login brings nothing new.
#pragma once

#include <cstddef>

#include "dev_server/Allowance.h"

namespace dev_server::Limits {

// --- Messages, in bytes
// The longest message of the app is a login with 1,500; offline edits may make it longer.
constexpr size_t kLongest = 64 << 10, kLongestUsual = 8 << 10;
// Longer ones are still read, to tell the client so. Any guest, not logged in, may leave one half sent.
constexpr int32_t kLongestPacket = 256 << 10, kMostGuests = 200;
// Ten times of what `kWork` lets anybody say.
constexpr double kPacketsPerSecond = 200'000;

// --- What a client may cost: a byte that it sends is one, and so is a microsecond of work for it. A login
// with all that the menu fetches comes to 80,000, a match to 3,000 a second.
constexpr Allowance kWork{500'000, 20'000};
constexpr Allowance kGuestsWork{20'000, 0};  // enough to register and to log in
constexpr double kEachMessage = 500;
// Clients take turns. After so many seconds of them the answers go out: nobody sees a hundredth.
constexpr double kTurns = 0.005;

// --- What waits for clients, in bytes. A player who comes back after a minute at a busy table gets 300,000.
constexpr size_t kMostUnheard = 2 << 20, kMostUnheardByAll = 256 << 20;

// --- Players
// New accounts, all together. Each is kept for ever; a good evening brings one in some seconds.
constexpr Allowance kNewAccounts{500, 5};
// Wrong codes of rooms, of which there are a million. Accounts cost nothing: on their first day players have
// a few tries of their own, and then some between them.
constexpr Allowance kWrongCodes{10, 0.1}, kFirstCodes{3, 0}, kNewcomersWrongCodes{100, 1};
constexpr Allowance kTalk{20, 2};    // what is said in chats: nobody types faster
constexpr Allowance kKept{50, 0.1};  // what stays for ever or for long: orders, timers
// Reports of a match's end that isn't there: for each the referee plays the match.
constexpr Allowance kFalseEnds{3, 0.01};

}  // namespace dev_server::Limits
