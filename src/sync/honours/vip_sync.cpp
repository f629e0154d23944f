/*
 * Turns VIP points into levels. A change of points, the start of the screen or the screen's queue
 * leads to a check; if the points suffice, the server is asked for one level. When it grants this,
 * the celebration and the authored listeners run, and after the last of them has reported back the
 * check is made again. _busy spans that whole round, so rounds never overlap, and
 * _mainQueueRunning decides whether the next check belongs to the queue or stands alone.
 */
#include "sync/honours/vip_sync.hpp"

#include "common/game/session.hpp"
#include "data/ml/functions.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/core/threader.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo VipSync::info("VipSync", &Component::info, makes<VipSync>(),
                              {field("_vipCurrencyId", &VipSync::_vipCurrencyId),
                               field("_isPartOfMainQueue", &VipSync::_isPartOfMainQueue),
                               field("_listenForVipLevelUp", &VipSync::_listenForVipLevelUp),
                               field("_onLevelUpTemplate", &VipSync::_onLevelUpTemplate),
                               field("_onLevelUpAction", &VipSync::_onLevelUpAction)});

void VipSync::onStarted() {
    if (!_listenForVipLevelUp || !Game::Me() || !TypeSelect::Exists("vips")) return;
    // Celebrations that were missed are made up for first. With 3 due and level 5 he is shown 3, 4
    // and 5, and the stored value goes to 4, 5 and then 0 as they end.
    if (int32_t due = Game::Me()->personal()->getInt(thanksDue))
        for (int32_t level = due; level <= levelId(); ++level) celebrate(level, [] {});
    if (!_isPartOfMainQueue) checkForLevel();
    // Not the row itself: he has none before his first points.
    (*Game::Me())["currencies"]->onUpdate.add(this, [this](TabulonRow* row) { pointsUpdated(*row); });
}

void VipSync::pointsUpdated(TabulonRow& row) {
    // On a screen with a main queue, points gained before the queue is through are left for
    // mainQueue() to find, so no celebration starts ahead of its turn.
    if (row.getInt("type") == _vipCurrencyId && (!_isPartOfMainQueue || _doneMainQueue)) checkForLevel();
}

// Rising

void VipSync::checkForLevel() {
    if (canLevelUp()) levelUp();
}

void VipSync::levelUp() {
    // A call during a round is dropped without loss: after a granted level the end of the round
    // checks again, and it also carries on a queue that has started meanwhile.
    if (std::exchange(_busy, true)) return;
    ServerBase::VipLevelUp(
        whileAlive(this, [this](const ServerRequest& reply) { afterLevelUp(reply.wasSuccessful()); }));
}

// After a refusal nothing is asked until the points change.
void VipSync::afterLevelUp(bool granted) {
    if (!granted) {
        _busy = false;
        // The queue is let go even though points may still suffice; otherwise a refusal would hold
        // the screen up.
        return endMainQueue();
    }
    // The count starts at 1 for this method itself, which gives it back in its last line. Without
    // that hold a celebration that ends at once would finish the round before the listeners had
    // claimed. With two listeners the count reaches 4: this method, the celebration and one for
    // each listener.
    auto shows = std::make_shared<Threader>(1, whileAlive(this, [this] {
                                                _busy = false;
                                                _mainQueueRunning ? mainQueue2() : checkForLevel();
                                            }));
    Action endThread = [shows] { shows->release(); };
    shows->claim();
    celebrate(levelId(), endThread);
    // The loop works on a copy, so the authored binding keeps its own arguments.
    for (Binding listener : _onLevelUpAction) {
        // Must come before the claim: an empty binding would never release it, and _busy would
        // stay set.
        if (!listener.target) continue;
        shows->claim();
        listener.arguments = List{levelId(), Value::box(endThread)};
        listener();
    }
    endThread();
}

// A celebration goes with its screen, as when he has paid for his next round and plays it at once. Until he has seen
// it, it comes again.
void VipSync::celebrate(int32_t level, Action done) {
    auto found = _onLevelUpTemplate.get();
    auto* show = found ? found->copy().get<IVipLevelUpTemplate>() : nullptr;
    if (!show) return done();
    show->make(level, [level, done = std::move(done)] {
        // Written before done(), which may start the next level. A value above 0 makes onStarted()
        // resume there.
        ServerBase::SettingPersonal(thanksDue, level < levelId() ? Text(std::to_string(level + 1)) : Text("0"));
        done();
    });
}

void VipSync::mainQueue(Action callback) {
    _mainQueueRunning = true;
    _mainQueueCallback = std::move(callback);
    mainQueue2();
}

void VipSync::mainQueue2() {
    if (!_isPartOfMainQueue)
        Log::warning("You should turn on \"is part of main queue\" on the VipSync module of the context");
    canLevelUp() ? levelUp() : endMainQueue();
}

void VipSync::endMainQueue() {
    if (!std::exchange(_mainQueueRunning, false)) return;
    _doneMainQueue = true;
    // The callback is taken out before it is called, so it may itself start mainQueue() with a new
    // one.
    if (Action next = std::exchange(_mainQueueCallback, {})) next();
}

// Questions

int32_t VipSync::points() const {
    TabulonRowPtr row = (*Game::Me())["currencies"]->get(_vipCurrencyId);
    return row ? row->getInt("amount") : 0;
}

int32_t VipSync::levelId() {
    return Game::Me()->getInt("vip_level");
}

TypeRowPtr VipSync::level() {
    return TypeSelect::Select("vips", levelId());
}

int32_t VipSync::targetLevel() const {
    // The start value lies below real levels, so canLevelUp() says no when no row is affordable.
    // With rows 1, 2 and 3 at 0, 100 and 500 points, 250 points give 2; the order of the rows does
    // not matter.
    int32_t target = -9999;
    for (TypeRow& vip : TypeSelect::Select("vips"))
        if (vip.getInt("points") <= points()) target = std::max(target, vip.id());
    return target;
}

bool VipSync::isActive() {
    // The last second still counts: when vip_until equals the server's time he is active although
    // timeLeft() is 0.
    return Game::Me()->getInt("vip_until") >= ServerTime::Now();
}

int32_t VipSync::timeLeft() {
    return std::max(0, Game::Me()->getInt("vip_until") - ServerTime::Now());
}

std::optional<double> VipSync::getPerkImpact(int32_t perkId) {
    TypeRowPtr perk = isActive() ? TypeSelect::Select("vip_perks", perkId) : nullptr;
    // An empty result means that the perk does not apply, which callers can tell from an impact of
    // 0.
    if (!perk || levelId() < perk->getInt("min_level")) return std::nullopt;
    return Functions::run(perk->getRaw("impact_func"), levelId());
}
