/*
 * Claims conversion goals for the player and reports each successful claim to the attribution and
 * analytics services. The first component whose queue is done, or that has none, sets up watchers
 * that are shared and do not belong to it. There is one PlayerConversion for each goal still open:
 * it follows the progress of its requirement, sends the claim when that is met, and reports only
 * after the server has agreed. When the player changes, the watchers are dropped and made anew.
 */
#include "services/analytics/player_conversion_sync.hpp"

#include "common/analytics/marketing.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/services/insight/analytics.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/progress/things.hpp"
#include "services/analytics/attribution.hpp"

const ClassInfo PlayerConversionSync::info("PlayerConversionSync", &Component::info, makes<PlayerConversionSync>());

class PlayerConversionSync::PlayerConversion : public Tracked {
public:
    PlayerConversion(TypeRowPtr type, TabulonRowPtr row)
        : _row(std::move(row)),
          _attributionToken(AttributionSdkWrapper::TokenOf(*type)),
          _appAnalyticsEvent(type->hasColumn("app_analytics_event") ? type->getString("app_analytics_event") : Text()),
          _type(std::move(type)),
          _ml(_type->getZML("req_ml", static_cast<float>(count()), Game::Me())),
          _maxConversions(_type->getInt("max_conversions")) {
        _ml->activateEvents(0);
        _ml->onProgress.add(this, [this](TabulonML&) { checkCanAfford(); });
        // A requirement that is already met may raise no progress, so it is checked once by hand.
        checkCanAfford();
    }
    ~PlayerConversion() override { stop(); }

private:
    int32_t count() const { return _row->getInt("conversion_count"); }

    void checkCanAfford() {
        // -1 means no limit. With a limit of 3, a count of 2 can still be claimed and a count of 3
        // ends the watching.
        if (_maxConversions != -1 && count() >= _maxConversions) return stop();
        if (_ml->canAfford()) convert();
    }

    void convert() {
        // Progress may be raised again before the server answers; the flag keeps a second claim
        // from going out.
        if (std::exchange(_processing, true)) return;
        ServerBase::PlayerConversionClaim(
            _type->id(), whileAlive(this, [this](const ServerRequest& reply) { afterUpdateRequest(reply); }));
    }

    void afterUpdateRequest(const ServerRequest& reply) {
        _processing = false;
        // After a failed claim the watcher still listens, so the next progress tries again.
        if (!reply.wasSuccessful()) return;
        stop();
        forceAttributionEvent(_attributionToken);
        if (!_appAnalyticsEvent.empty()) forceAppAnalyticsEvent(_appAnalyticsEvent);
    }

    // Runs a second time from the destructor after a successful claim, so both calls must bear
    // being repeated.
    void stop() {
        _ml->onProgress.removeAll(this);
        _ml->dispose();
    }

    // The order of these fields matters, as they are initialised in it: the two texts must be read
    // from `type` before `_type` takes it over, and `_ml` needs both `_row` and `_type`.
    TabulonRowPtr _row;
    Text _attributionToken, _appAnalyticsEvent;
    TypeRowPtr _type;
    TabulonMLPtr _ml;
    bool _processing = false;
    int32_t _maxConversions = -1;
};

namespace {
struct WatchedConversions {
    bool _Active = false;
    int32_t player = 0;
    std::vector<std::unique_ptr<PlayerConversionSync::PlayerConversion>> all;

    void watch() {
        player = Game::playersSoFar();
        all.clear();
        TabulonRowSet* rowSet = (*Game::Me())["player_conversions"];
        if (!rowSet || !TypeSelect::Exists("player_conversions")) return;
        for (TypeRow& type : TypeSelect::Select("player_conversions")) {
            TabulonRowPtr row = rowSet->getOrCreate(type.id());
            int32_t most = type.getInt("max_conversions");
            if (most == -1 || row->getInt("conversion_count") < most)
                all.push_back(std::make_unique<PlayerConversionSync::PlayerConversion>(type.shared(), row));
        }
    }
    void followPlayer() {
        // The event may come again for the same player; comparing the numbers then keeps the
        // watchers and the claims they have under way.
        if (player != Game::playersSoFar()) watch();
    }
};
const PerWorld<WatchedConversions> watchedConversions;
}  // namespace

void PlayerConversionSync::onCreated() {
    if (watchedConversions->_Active) return;
    _queue = object().get<ContextQueue>();
    if (!_queue || _queue->completed()) return setup();
    _queue->onQueueComplete.add(this, &PlayerConversionSync::setup);
}

// A screen that was left before its queue had ended leaves this to the next.
void PlayerConversionSync::setup() {
    if (_queue) _queue->onQueueComplete.removeAll(this);
    // Several screens may have waited for their queues: the first to get here sets the flag, and
    // the others leave.
    if (std::exchange(watchedConversions->_Active, true)) return;
    watchedConversions->watch();
    // The handler captures no component, so it goes on working after the screen that set it up has
    // gone.
    ServerBase::OnAfterGetMe->add([] { watchedConversions->followPlayer(); });
}

void PlayerConversionSync::forceAttributionEvent(const Text& token) {
    if (Config::HardwarePlatform() != HardwarePlatform::WebGL && !Helpers::AttributionToken().empty())
        AttributionSdkWrapper::TrackEvent(token);
}

void PlayerConversionSync::forceAppAnalyticsEvent(const Text& eventName) {
    AnalyticsService::log(eventName);
}
