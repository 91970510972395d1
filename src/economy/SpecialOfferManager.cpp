#include "economy/SpecialOfferManager.h"

#include <fmt/format.h>

#include "economy/ShopManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/Links.h"

namespace economy::SpecialOfferManager {
namespace {

namespace QuarnServer = server_client::QuarnServer;
using server_client::Entity;
using server_client::EntityRef;
using server_client::Property;

constexpr const char* kRootEntity = "SpecialOffersV2";
constexpr const char* kRootGroup = "Manager";
constexpr const char* kPurchasedOffers = "PurchasedOffers";
constexpr size_t kMostOffers = 32;
constexpr int kRewardCoins = 1000, kRewardCash = 2;

struct State {
  std::optional<SpecialOfferData> offer;
  Picture picture;
  bool isPreloaded = false;
  int generation = 0;  // only the latest preload may change the others
  Download download = DownloadPicture;
};
Global<State> state;

// --- The server's campaigns

// The first of these names that the entity has.
const Property* FirstOf(const Entity& entity, std::initializer_list<std::string_view> names) {
  for (auto name : names)
    if (entity.HasProperty(name)) return &entity[name];
  return nullptr;
}

std::string TextIn(const Entity& entity, std::initializer_list<std::string_view> names) {
  const Property* property = FirstOf(entity, names);
  return property ? std::string(Trim(property->AsString())) : "";
}

// None when the button's text can't be read.
std::optional<SpecialOfferCampaign> ReadCampaign(const Entity& entity, int index) {
  SpecialOfferCampaign campaign{.CatalogIndex = index,
                                .OfferId = TextIn(entity, {"OfferId", "offerId"}),
                                .SKU = TextIn(entity, {"SKU", "sku"}),
                                .Image = TextIn(entity, {"Image", "image"}),
                                .IsOneTimePurchase = entity["IsOneTimePurchase"].AsBoolDef(true),
                                .Priority = entity["Priority"].AsInt(),
                                .ScheduleMode = TextIn(entity, {"ScheduleMode", "scheduleMode"}),
                                .StartTime = TextIn(entity, {"StartTime", "startTime"}),
                                .EndTime = TextIn(entity, {"EndTime", "endTime"}),
                                .ActiveHours = entity["ActiveHours"].AsIntDef(48),
                                .InactiveHours = entity["InactiveHours"].AsIntDef(48),
                                .RepeatCount = entity["RepeatCount"].AsInt(),
                                .RewardCoins = entity["RewardCoins"].AsIntDef(kRewardCoins),
                                .RewardCash = entity["RewardCash"].AsIntDef(kRewardCash)};
  const Property* active =
      FirstOf(entity, {"IsPanelActive", "IsPanleActive", "isPanelActive", "isPanleActive"});
  campaign.IsActive = active && active->AsBool();
  if (const Property* text = FirstOf(entity, {"btnText"}); text && !IsBlank(text->AsString())) {
    auto words = framework::LString::Parse(text->AsString());
    if (!words) return std::nullopt;
    campaign.ButtonText = words->Value();
    if (IsBlank(campaign.ButtonText)) campaign.ButtonText = words->Farsi;
  }
  return campaign;
}

std::vector<std::string> OfferNames(const std::string& list) {
  std::vector<std::string> names;
  for (size_t begin = 0; begin <= list.size();) {
    size_t end = std::min(list.find_first_of(",;\r\n", begin), list.size());
    std::string name(Trim(std::string_view(list).substr(begin, end - begin)));
    if (!name.empty() && std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
    begin = end + 1;
  }
  return names;
}

std::vector<std::string> ListedOffers(const Entity& root) {
  if (!root["IsPanelActive"].AsBool()) return {};
  std::vector<std::string> names = OfferNames(root["OfferEntities"].AsString());
  if (names.size() <= kMostOffers) return names;
  Log::Error(fmt::format("[{}] Invalid configuration: Maximum {} offer entities supported.", kRootEntity,
                         kMostOffers));
  return {};
}

std::optional<SpecialOfferData> Choose(const std::vector<SpecialOfferCampaign>& campaigns) {
  return SpecialOfferCampaign::Select(campaigns, ServerUtcNow(), HasPurchasedOffer, IsOfferProductOwned,
                                      [](const std::string& sku) { return ShopManager::IsOnSale(sku); });
}

void Finish(std::optional<SpecialOfferData> offer, const Picture& picture, const Callback<>& onComplete) {
  state->offer = std::move(offer);
  state->picture = picture;
  state->isPreloaded = true;
  onComplete();
}

}  // namespace

const std::optional<SpecialOfferData>& CachedData() { return state->offer; }
std::string OfferId() { return state->offer ? state->offer->offerId : ""; }
std::string ProductId() { return state->offer ? state->offer->productId : ""; }
const Picture& CachedSprite() { return state->picture; }
bool IsPreloaded() { return state->isPreloaded; }
DateTime ServerUtcNow() { return QuarnServer::ServerTime_utc(); }
void SetDownload(Download download) { state->download = std::move(download); }

// --- What may be bought

bool HasActiveOffer() {
  auto& offer = state->offer;
  DateTime now = ServerUtcNow();
  return offer && offer->isActive && offer->startTimeUtc <= now && now < offer->endTimeUtc &&
         !IsBlank(offer->offerId) && !IsBlank(offer->productId) && state->picture &&
         ShopManager::IsOnSale(offer->productId);
}

bool HasPurchasedOffer(const std::string& offerId) {
  if (state->offer && state->offer->offerId == offerId && state->offer->isPurchased) return true;
  auto bought = QuarnServer::ClientFlexData()["SpecialOffer"][kPurchasedOffers];
  return bought.Exist(offerId) && bought[offerId].asInt() == 1;
}

bool HasBeenPurchased() { return !IsBlank(OfferId()) && HasPurchasedOffer(OfferId()); }

bool IsOfferProductOwned(const std::string& productId) {
  return SpecialOfferOwnership::IsOwned(
      productId, ShopManager::IsOneTimeProductOwned(productId),
      QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asIntDef(-1));
}

bool CanPurchase() {
  return HasActiveOffer() && !IsOfferProductOwned(ProductId()) &&
         !(state->offer->isOneTimePurchase && HasBeenPurchased());
}

void MarkPurchasedLocally(const std::string& offerId) {
  if (IsBlank(offerId)) return;
  if (state->offer && state->offer->offerId == offerId) state->offer->isPurchased = true;
  QuarnServer::ClientFlexData()["SpecialOffer"][kPurchasedOffers][offerId].SetInt(1);
  QuarnServer::CheckSyncClientFlexData();
}

// --- Loading

void FetchSpecialOfferConfig(Callback<const std::optional<SpecialOfferData>&> onConfigLoaded) {
  auto loaded = [onConfigLoaded](const Entity&, const std::vector<EntityRef>& offers) {
    std::vector<SpecialOfferCampaign> campaigns;
    for (size_t i = 0; i < offers.size(); ++i)
      if (auto campaign = ReadCampaign(*offers[i], static_cast<int>(i)))
        campaigns.push_back(*std::move(campaign));
      else
        Log::Error(fmt::format("[{}] Invalid offer properties: btnText of {}", kRootEntity, offers[i]->name));
    onConfigLoaded(Choose(campaigns));
  };
  QuarnServer::EntityManager::RefreshList(kRootEntity, kRootGroup, kRootEntity, ListedOffers,
                                          Bind(state, loaded));
}

void PreloadSpecialOffer(Callback<> onComplete) {
  int generation = ++state->generation;
  state->isPreloaded = false;
  FetchSpecialOfferConfig(Bind(state, [generation, onComplete](const std::optional<SpecialOfferData>& found) {
    if (generation != state->generation) return onComplete();
    if (!found || !found->isActive || found->endTimeUtc <= ServerUtcNow() || IsBlank(found->imageUrl))
      return Finish(found, {}, onComplete);
    if (state->picture && state->offer && state->offer->imageUrl == found->imageUrl)
      return Finish(found, state->picture, onComplete);
    auto done = Bind(state, [generation, offer = *found, onComplete](const Picture& picture) {
      if (generation != state->generation) return onComplete();
      Finish(offer, picture, onComplete);
    });
    state->download(found->imageUrl, done);
  }));
}

void CancelPendingCampaignPreload() { ++state->generation; }

}  // namespace economy::SpecialOfferManager
