#include <algorithm>

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/text_localized.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/gifts/returning/login_rewards_live_operation.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/refusal.hpp"
#include "fx/flight/reward_flight.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/local/local_inventory_manager.hpp"
#include "sync/rewards/login_reward_groups.hpp"

// The Visiting Week beside the Daily Gift: a stamp for each day on which the player has come, and a place for each on
// which he still can. The day's tokens are collected with the gift; only when that has gone without them they get a
// button of their own.
class SharedVisitWeek : public Component {
    REGISTERED_CLASS
    void onStarted() override;
    static TabulonRowPtr week();
    static bool due();
    static size_t daysToCome();
    void show();
    void showPlaces(size_t places);
    void collect();
    void collected(size_t day);

    // Authored.
    Ref<ModalDailyReward> _dialog;
    Ref<Object> _panel, _due, _done;
    std::vector<Ref<Object>> _stamps, _lines;  // each stamp on its place, and these in lines
    Ref<Label> _amount;
    TextLocalized _timeLeft;
    Ref<Button> _button;

    size_t _days = 0;  // that are stamped
    bool _claiming = false;
};

const ClassInfo SharedVisitWeek::info(
    "SharedVisitWeek", &Component::info, makes<SharedVisitWeek>(),
    {field("_dialog", &SharedVisitWeek::_dialog), field("_panel", &SharedVisitWeek::_panel),
     field("_due", &SharedVisitWeek::_due), field("_done", &SharedVisitWeek::_done),
     field("_stamps", &SharedVisitWeek::_stamps), field("_lines", &SharedVisitWeek::_lines),
     field("_amount", &SharedVisitWeek::_amount), field("_timeLeft", &SharedVisitWeek::_timeLeft),
     field("_button", &SharedVisitWeek::_button)},
    {method("collect", &SharedVisitWeek::collect)});

TabulonRowPtr SharedVisitWeek::week() {
    constexpr int32_t thread = 9;
    auto* running = dynamic_cast<LoginRewardsLiveOperation*>(LiveOps::FindItemByThread(thread));
    return running ? running->loginPRow() : nullptr;
}

bool SharedVisitWeek::due() {
    TabulonRowPtr mine = week();
    return mine && mine->getInt("next_reward_id") >= 0 && LoginRewardGroups::Claimable(*mine);
}

// On which he can still be stamped, also today.
size_t SharedVisitWeek::daysToCome() {
    constexpr int64_t day = 86400;
    TabulonRowPtr mine = week();
    if (!mine || mine->getInt("next_reward_id") < 0) return 0;
    int64_t next = std::max<int64_t>(mine->getLong("next_claim_time"), ServerTime::Now());
    return static_cast<size_t>(std::max<int64_t>(mine->getLong("end_time") - next + day - 1, 0) / day);
}

void SharedVisitWeek::onStarted() {
    _dialog->onCollect.add(this, &SharedVisitWeek::collect);
    eachSecond(this, [this] { show(); });
}

void SharedVisitWeek::show() {
    if (_claiming) return;
    TabulonRowPtr mine = week();
    _panel->setActive(mine != nullptr);
    if (!mine) return;
    _timeLeft.apply({timeUntil(mine->getLong("end_time"))});
    int32_t next = mine->getInt("next_reward_id"), group = LoginRewardGroups::TypeOf(*mine)->getInt("payout_group");
    _days = 0;
    for (TypeRow& reward : TypeSelect::Select("login_rewards")) {
        if (reward.getInt("group_id") == group && (next < 0 || reward.id() < next)) ++_days;
        if (reward.id() == next) _amount->setText("+" + Format::grouped(reward.getZML("payout")->targetHuman()));
    }
    for (size_t day = 0; day < _stamps.size(); ++day) _stamps[day]->setActive(day < _days);
    showPlaces(_days + daysToCome());

    bool alone = due() && _dialog->state() && _dialog->stateName() == "StateUnavailable";
    _button->object().setActive(alone);
    _due->setActive(due() && !alone);
    _done->setActive(!due());
}

void SharedVisitWeek::showPlaces(size_t places) {
    for (size_t day = 0; day < _stamps.size(); ++day) _stamps[day]->parent()->setActive(day < places);
    for (const Ref<Object>& line : _lines)
        line->setActive(std::ranges::any_of(line->liveChildren(), [](Object* place) { return place->activeSelf(); }));
}

// With the gift, in one post: before a slow line had brought a second answer, the dialog would have gone.
void SharedVisitWeek::collect() {
    if (_claiming || !due()) return;
    // What fails beside the Daily Gift gets a button of its own.
    auto answered = whileAlive(this, [this, day = _days, asked = _button->object().active()](const auto& reply) {
        bool isPaid = reply.wasSuccessful();
        auto tell = [this, day, isPaid] {
            _claiming = false;
            show();
            if (isPaid) collected(day);
        };
        _dialog->isAboutToBurst() ? void(_dialog->onCollected.add(this, tell)) : tell();
        if (!isPaid && asked && due()) apologizeForReward();  // else another tap has brought it
    });
    int32_t rowId = Convert::integer32(week()->rowKey()).value_or(0);
    _claiming = LoginRewardGroups::LoginRewardGroupClaim(rowId, answered, {}) == LoginRewardGroups::Sent;
}

void SharedVisitWeek::collected(size_t day) {
    Object& stamp = *_stamps[std::min(day, _stamps.size() - 1)];
    stamp.setScale(2.5f);
    tween::scaleTo(stamp, 1, 0.2).ease(Ease::InQuad).onComplete([] { SoundPlayer::PlaySound("daub-1"); });
    auto count = [] {
        if (auto* shown = LocalInventoryManager::Instance()) shown->resetAllLocalRows();
    };
    RewardFlight{.art = "icons/token",
                 .from = &stamp,
                 .receiver = "currency_27",
                 .copies = 5,
                 .parent = &Object::make("coins", &_dialog->object()),  // on top, but below the wheel
                 .onComplete = count}
        .start();
}
