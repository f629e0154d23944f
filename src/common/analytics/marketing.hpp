#pragma once

#include "base/value/value.hpp"

// Events for those who advertise the game: how players came to it, what they bought, and how far they got.
namespace Helpers {
Text AttributionToken();  // this build's
void AttributionEvent(const Text& token);
void AttributionRevenueEvent(double revenue, const Text& currency, const Text& transactionId);

// To the social network. These add their own parameter to the caller's.
void LogFacebookLevelEvent(float level, Map parameters = {});
void LogFacebookTutorialEvent(const Text& contentData, Map parameters = {});

// A name that the analytics services accept: "3 stars!" is "fire_3_stars".
std::string ToAnalyticsSafeName(std::string_view name);
}  // namespace Helpers
