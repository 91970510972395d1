// The one special offer that is shown now: chosen from the server's campaigns, with its picture at hand.
#pragma once

#include <functional>

#include "economy/SpecialOfferCampaign.h"
#include "platform/draw/Picture.h"
#include "platform/objects/Callback.h"

namespace economy::SpecialOfferManager {

const std::optional<SpecialOfferData>& CachedData();
std::string OfferId();  // both empty without an offer
std::string ProductId();
const Picture& CachedSprite();
bool IsPreloaded();
DateTime ServerUtcNow();

bool HasActiveOffer();
bool HasBeenPurchased();
bool CanPurchase();
// "ziviveraru2" counts as owned as long as nobody knows better.
bool IsOfferProductOwned(const std::string& productId);
bool HasPurchasedOffer(const std::string& offerId);
void MarkPurchasedLocally(const std::string& offerId);

// Looks what is on offer and loads its picture. Calls back once, if the server answers at all; of several
// only the latest changes anything.
void PreloadSpecialOffer(Callback<> onComplete = {});
void CancelPendingCampaignPreload();
void FetchSpecialOfferConfig(Callback<const std::optional<SpecialOfferData>&> onConfigLoaded);

// How pictures come here, as DownloadPicture brings them unless a test does.
using Download = std::function<void(const std::string& address, Callback<const Picture&> done)>;
void SetDownload(Download download);

}  // namespace economy::SpecialOfferManager
