#pragma once

#include <functional>

#include "base/value/text.hpp"

// Another way to ask for stars: first inside the game, and whoever gives all of them also for the store. Both screens
// are the caller's. The server keeps the answer for each store.
namespace PublishingRatings {
enum class ExternalPromptResponse { NoThanks, Later, Okay };

using InternalPrompt = std::function<void(std::function<void(int32_t stars)> answer)>;
using ExternalPrompt = std::function<void(std::function<void(ExternalPromptResponse)> answer)>;

void Start(InternalPrompt internalPromptMethod, ExternalPrompt externalPromptMethod, bool showSimple,
           std::function<void(int32_t stars)> ratingMade, const Text& appStoreURL, const Text& googlePlayURL);
bool getRatings();  // whether it has asked something

bool distributionDoesntRate();
bool hasMadeRating();
int32_t rating();
int32_t distributionStatus();  // 0: not asked in this store yet
int64_t distribtionWaitTime();
inline constexpr bool isSimple = false;
}  // namespace PublishingRatings
