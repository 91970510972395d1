// Selects the special offer to show now from the server's campaigns, and loads its picture.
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
// The golden pass ("ziviveraru2") counts as owned until the server has said that it isn't.
bool IsOfferProductOwned(const std::string& productId);
bool HasPurchasedOffer(const std::string& offerId);
void MarkPurchasedLocally(const std::string& offerId);

// Selects the offer and loads its picture, then calls back. If called again meanwhile, only the latest call
// changes the cached offer.
void PreloadSpecialOffer(Callback<> onComplete = {});
void CancelPendingCampaignPreload();
void FetchSpecialOfferConfig(Callback<const std::optional<SpecialOfferData>&> onConfigLoaded);

// Replaces DownloadPicture in tests.
using Download = std::function<void(const std::string& address, Callback<const Picture&> done)>;
void SetDownload(Download download);

}  // namespace economy::SpecialOfferManager
