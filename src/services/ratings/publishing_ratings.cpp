#include "services/ratings/publishing_ratings.hpp"

#include "base/life/world.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "engine/services/people/social.hpp"
#include "framework/root/game.hpp"
#include "net/commands/server_command.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

using Response = PublishingRatings::ExternalPromptResponse;

namespace {
struct Prompts {
    PublishingRatings::InternalPrompt _internalPromptMethod;
    PublishingRatings::ExternalPrompt _externalPromptMethod;
    std::function<void(int32_t)> _ratingMade;
    Text _url;
};
PerWorld<Prompts> prompts;

enum class StoreStatus { None, Later, NoThanks, Okay };

void saveStatus(StoreStatus status) {
    Map answer =
        parameters({{"distribution", Config::DistributionPlatform()}, {"status", static_cast<int32_t>(status)}});
    if (status == StoreStatus::Later) answer.set("wait_time", "1");
    ServerBase::syncRequest("PERatingSaveStatus", answer);
}

void answerExternal(Response response) {
    if (response == Response::Okay) Helpers::OpenUrl(prompts->_url);
    saveStatus(response == Response::Okay    ? StoreStatus::Okay
               : response == Response::Later ? StoreStatus::Later
                                             : StoreStatus::NoThanks);
}

// Only who has given all stars is sent to the store.
bool askExternally() {
    constexpr int64_t aDay = 86400;
    if (PublishingRatings::distributionDoesntRate() || !prompts->_externalPromptMethod) return false;
    auto status = static_cast<StoreStatus>(PublishingRatings::distributionStatus());
    bool again = status == StoreStatus::Later && PublishingRatings::distribtionWaitTime() < ServerTime::Now() - aDay;
    if (status != StoreStatus::None && !again) return false;
    prompts->_externalPromptMethod(answerExternal);
    return true;
}

bool loves() {
    constexpr int32_t many = 4;
    return PublishingRatings::rating() > many;
}

void answerInternal(int32_t stars) {
    ServerBase::syncRequest("PERatingMade", parameters({{"rating", stars}}), [](const ServerRequest&) {
        if (loves()) askExternally();
    });
    if (prompts->_ratingMade) prompts->_ratingMade(stars);
    SocialService::log("Rated", {}, stars);
}

Value answerInThisStore() {
    Value answers = Json::read(Game::Me()->defaultRow()->getString("rating_data"));
    return answers[toParameter(Config::DistributionPlatform())];
}
}  // namespace

void PublishingRatings::Start(InternalPrompt internalPromptMethod, ExternalPrompt externalPromptMethod,
                              bool /*showSimple*/, std::function<void(int32_t)> ratingMade, const Text& appStoreURL,
                              const Text& googlePlayURL) {
    bool apple = Config::DistributionPlatform() == DistributionPlatform::AppleAppStore;
    *prompts = {std::move(internalPromptMethod), std::move(externalPromptMethod), std::move(ratingMade),
                apple ? appStoreURL : googlePlayURL};
}

bool PublishingRatings::getRatings() {
    if (distributionDoesntRate()) return false;
    if (hasMadeRating()) return loves() && askExternally();
    if (!prompts->_internalPromptMethod) return false;
    prompts->_internalPromptMethod(answerInternal);
    return true;
}

bool PublishingRatings::distributionDoesntRate() {
    return Config::DistributionPlatform() == DistributionPlatform::Dev;
}
bool PublishingRatings::hasMadeRating() {
    return rating() != 0;
}
int32_t PublishingRatings::rating() {
    return Game::Me()->getInt("rating");
}
int32_t PublishingRatings::distributionStatus() {
    return Convert::integer32(answerInThisStore()["status"]).value_or(0);
}
int64_t PublishingRatings::distribtionWaitTime() {
    return Convert::integer(answerInThisStore()["wait_time"]).value_or(0);
}
