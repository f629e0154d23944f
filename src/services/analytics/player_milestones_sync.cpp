#include "services/analytics/player_milestones_sync.hpp"

#include "common/analytics/marketing.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/services/people/social.hpp"
#include "net/commands/progress/missions.hpp"
#include "services/analytics/attribution.hpp"

const ClassInfo PlayerMilestonesSync::info("PlayerMilestonesSync", &Component::info, makes<PlayerMilestonesSync>());

namespace {
class NextMilestone : public Tracked {
public:
    bool _Active = false;

    void doNext() {
        stopWatching();
        _next = passed() < last() ? TypeSelect::Select("player_milestones", passed() + 1) : nullptr;
        if (!_next) return;
        _ml = _next->getZML("ml", 1, Game::Me());
        if (_ml->canAfford()) return submit();
        _ml->activateEvents(0);
        _ml->onProgress.add(this, [this](TabulonML& changed) {
            if (changed.canAfford()) submit();
        });
    }

private:
    static int32_t passed() { return Game::Me()->personal()->getInt("player_milestone"); }
    static int32_t last() {
        bool any = TypeSelect::Exists("player_milestones") && TypeSelect::Select("player_milestones")->count() > 0;
        return any ? TypeSelect::Select("player_milestones")->last()->id() : 0;
    }

    void submit() {
        if (_submitting || _cooldown) return;
        _submitting = true;
        SocialService::log(_next->getString("name"));
        if (Text token = AttributionSdkWrapper::TokenOf(*_next); !token.empty()) Helpers::AttributionEvent(token);
        ServerBase::PlayerMilestone(
            [this, before = passed()](const ServerRequest& reply) { afterSubmit(reply, before); });
    }

    // Without a new count the same one would be submitted for ever.
    void afterSubmit(const ServerRequest& reply, int32_t before) {
        _submitting = false;
        reply.wasSuccessful() && passed() != before ? doNext() : cooldown();
    }

    void cooldown() {
        constexpr double seconds = 10;
        _cooldown = true;
        Game::DelayedCallback([this] { _cooldown = false; }, seconds);
    }

    void stopWatching() {
        if (!_ml) return;
        _ml->onProgress.removeAll(this);
        _ml->dispose();
        _ml = nullptr;
    }

    TypeRowPtr _next;
    TabulonMLPtr _ml;
    bool _submitting = false, _cooldown = false;
};
const PerWorld<NextMilestone> nextMilestone;
}  // namespace

void PlayerMilestonesSync::onStarted() {
    if (std::exchange(nextMilestone->_Active, true)) return;
    ServerBase::OnAfterGetMe->add([] { nextMilestone->doNext(); });
    nextMilestone->doNext();
}
