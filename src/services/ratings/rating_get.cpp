#include "services/ratings/rating_get.hpp"

#include "base/time/clock.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ratings/modal_rating.hpp"

const ClassInfo RatingGet::info("RatingGet", &Component::info, makes<RatingGet>(),
                                {field("_doNotPopupWithingSecondsOfLaunch",
                                       &RatingGet::_doNotPopupWithingSecondsOfLaunch)});

namespace {
using Answer = ModalRating::Answer;
constexpr int64_t aDay = 86400;

// In the visit to the game.
struct Visit {
    Text player;
    int32_t bingos = 0;  // when he was last in a lobby
};
PerWorld<Visit> visit;

int32_t bingosCalled() {
    TabulonRowPtr called = (*Game::Me())["stats"]->get("total_call_bingos");
    return called ? called->getInt("c") : 0;
}

Answer answerOf(const TabulonRow& personal) {
    return static_cast<Answer>(personal.getInt("rating_state"));
}

// How long after an answer the player is asked again; none: never. Who puts it off each time is asked ever more rarely.
std::optional<int64_t> restAfter(Answer answer, int32_t askings) {
    constexpr int32_t doublings = 6;
    int64_t longer = int64_t(1) << std::clamp(askings - 1, 0, doublings);
    switch (answer) {
        case Answer::NotEnjoying:
            return 3 * aDay * longer;
        case Answer::None:
        case Answer::Enjoying:
        case Answer::AllStars:
        case Answer::Later:
            return aDay * longer;
        default:
            return {};
    }
}

bool hasRated(const TabulonRow& personal) {
    return personal.getInt("rating") > 0 || personal.getInt("rating_done") == 1 ||
           personal.getLong("rating_next_popup_time") > 0;
}
}  // namespace

bool RatingGet::platformAcceptsRatings() {
    return Config::DistributionPlatform() != DistributionPlatform::FacebookCanvas;
}

void RatingGet::onStarted() {
    if (!Game::Me()) return;
    if (visit->player != Game::Me()->id()) *visit = {Game::Me()->id(), bingosCalled()};
    _comesFromBingo = bingosCalled() > std::exchange(visit->bingos, bingosCalled());
}

bool RatingGet::isTheMoment() {
    if (!platformAcceptsRatings() || !_comesFromBingo) return false;
    if (Game::Me()->isDev() && Game::Me()->getInt("dev_quick_rating") == 1) _doNotPopupWithingSecondsOfLaunch = 0;
    if (Clock::current().realTime() < _doNotPopupWithingSecondsOfLaunch) return false;
    if (TabulonMLPtr rule = Helpers::settingZML("rating_ask_req_ml"); rule && !rule->canAfford()) return false;

    TabulonRowPtr personal = Game::Me()->personal();
    Answer answered = answerOf(*personal);
    if (answered == Answer::None && hasRated(*personal)) {
        ModalRating::send(Answer::HadRated);
        return false;
    }
    std::optional<int64_t> rest = restAfter(answered, personal->getInt("rating_askings"));
    return rest && personal->getLong("rating_time") < ServerTime::Now() - *rest;
}

void RatingGet::run(Action callback) {
    if (!isTheMoment()) return callback();
    PopUp::open<ModalRating>(
        "modal_rating", [callback](ModalRating& dialog) { whenLeaving(dialog, callback); }, callback);
}
