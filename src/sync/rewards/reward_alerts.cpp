#include "base/value/contents.hpp"
#include "framework/screens/context.hpp"
#include "services/alerts/alert_manager.hpp"
#include "sync/detail/reading.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"
#include "sync/rewards/mission_sync.hpp"

// The alerts that count with a mirror of the open screen, and look for it again on each new one.
namespace {
template <class Mirror>
class AlertOfMirror : public Alert {
public:
    void refreshAlert() override {
        auto* open = Context::Get<Mirror>();
        if (!open || open == _sync.get()) return;
        _sync = open;
        _changes = listenTo(*open);
        updateCount();
    }
    void cleanUp() override { _screens.disconnect(); }

protected:
    void followScreens() {
        _screens = Game::OnContextChange->add(this, [this](Object*, Object*) { refreshAlert(); });
        refreshAlert();
    }
    virtual Connection listenTo(Mirror& mirror) = 0;

    Ref<Mirror> _sync;

private:
    ScopedConnection _screens, _changes;
};

class AlertMissions : public AlertOfMirror<MissionSync> {
public:
    explicit AlertMissions(const List& groups) {
        for (const Value& group : groups) _groups.push_back(mirrors::whole(group));
        followScreens();
    }

private:
    Connection listenTo(MissionSync& mirror) override { return recountOn(mirror.onClaimableCountChange); }
    int32_t tabulateCount() override { return _sync ? MissionSync::claimableCount(_groups) : count(); }

    std::vector<int32_t> _groups;
};

class AlertLoginRewardGroup : public AlertOfMirror<LoginRewardGroupsSync> {
public:
    explicit AlertLoginRewardGroup(TabulonRow* row) : _pRow(row) {
        if (!row) return;
        recountOn(row->onUpdate);
        followScreens();
        updateCount();
    }

private:
    Connection listenTo(LoginRewardGroupsSync& mirror) override { return recountOn(mirror.onLoginRewardGroupReady); }
    int32_t tabulateCount() override { return _pRow && ServerTime::Now() >= _pRow->getInt("next_claim_time"); }

    Ref<TabulonRow> _pRow;
};

const AlertKind rewardAlertKinds[] = {
    {Constants::Alerts::AlertMissions,
     [](const List& parameters) -> AlertPtr { return std::make_shared<AlertMissions>(listIn(parameters[0])); }},
    {Constants::Alerts::AlertLoginRewardGroup,
     [](const List& parameters) -> AlertPtr {
         auto* row = parameters[0].as<Ref<Tracked>>();
         return std::make_shared<AlertLoginRewardGroup>(row ? dynamic_cast<TabulonRow*>(row->get()) : nullptr);
     }},
};
}  // namespace
