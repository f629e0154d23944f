#include "features/liveops/core/live_operation.hpp"

#include "base/log/log.hpp"
#include "common/base/conversions.hpp"
#include "common/game/deferred.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduled_item.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo LiveOperation::info("LiveOperation", nullptr, makes<LiveOperation>());

// Creation

void LiveOperation::InitScheduled(std::string_view className, ScheduledItem& item, Registry& registry) {
    const ClassInfo* kind = ClassInfo::find(className);
    if (!kind || !kind->is(info) || !kind->canMake())
        throw GameError("there is no live operation of the kind \"" + std::string(className) + "\"");
    std::shared_ptr<LiveOperation>(static_cast<LiveOperation*>(kind->make()))->init(item, registry);
}

void LiveOperation::init(ScheduledItem& item, Registry& registry) {
    readItem(item);
    startTimers();
    if (_started && !lobbyBundleReady()) listenForBundle();
    registry.set(std::to_string(_id), shared_from_this());
    LiveOps::OnGathered->add(this, &LiveOperation::setUpReferences);
    _mainQueueSteps = {popUpStep()};
    endTryAction();
}

void LiveOperation::readItem(ScheduledItem& item) {
    _scheduledBy = &item;
    _data = item.data().value_or(Map()).copy();
    _id = item.id();
    _series = item.series();
    _typeId = item.typeId();
    _thread = item.thread();
    _category = item.category();
    _startTime = Helpers::ToInt32(item.startTime());
    _endTime = Helpers::ToInt32(item.endTime());
    _promoTime = Helpers::ToInt32(_data[_data.has("preview_time") ? "preview_time" : "promoTime"]);
    _display = Helpers::ToInt32(_data["display"]) == 1;
    _priority = Helpers::ToInt32(_data["priority"]);

    if (const List* flags = _data["allowable_flags"].ifList())
        for (const Value& flag : *flags) _allowableFlags.push_back(Convert::text(flag));
    if (const Map* tables = _data["typeTables"].ifMap())
        for (auto& [table, id] : *tables) {
            if (TypeRowPtr row = TypeSelect::Select(table, id))
                _typeRows.set(table, row);
            else
                Log::error("live operation " + std::to_string(_id) + " names no row of \"" + table.string() + "\"");
        }
    if (_data.has("main_queue_type")) {
        _mainQueueType = Convert::text(_data["main_queue_type"]);
        _mainQueuePop = Convert::text(_data["main_queue_pop"]);
    }
}

// Again with each calendar: one that runs for weeks gets new children.
void LiveOperation::setUpReferences() {
    _children.clear();
    for (ScheduledItem* item : _scheduledBy->children())
        if (LiveOperation* child = LiveOps::FindItemByContentId(item->id())) _children.push_back(child);
    if (ScheduledItem* item = _scheduledBy->parent()) _parent = LiveOps::FindItemByContentId(item->id());
    if (!std::exchange(_gathered, true)) prepare();
}

TypeRowPtr LiveOperation::typeRow(std::string_view table) const {
    const TypeRowPtr* row = _typeRows.find(table);
    return row ? *row : nullptr;
}
int32_t LiveOperation::firstTypeId() const {
    return _typeRows.empty() ? 0 : _typeRows.begin()->item->id();
}
bool LiveOperation::isFlagAllowable(std::string_view flag) const {
    return std::find(_allowableFlags.begin(), _allowableFlags.end(), flag) != _allowableFlags.end();
}

// Its time

// Each timer looks at the server's clock once a second: that may be corrected, and goes on while the device sleeps.
void LiveOperation::startTimers() {
    int32_t now = ServerTime::Now();
    _started = now >= _startTime;
    _ended = _endTime < now;
    _previewed = _promoTime != 0 && now < _startTime - _promoTime;
    if (_previewed)
        _promoTimer = TickingTimer(this, 1, [this] {
            if (ServerTime::Now() < _startTime - _promoTime) return;
            _promoTimer.dispose();
            promo();
        });
    awaitStart();
    TickingTimer(this, 1, [this] {
        if (ServerTime::Now() >= _endTime)
            endTryAction();
        else if (_ended)
            resume();
    });
}

void LiveOperation::awaitStart() {
    if (ServerTime::Now() <= _startTime && !_startTimer.ticking())
        _startTimer = TickingTimer(this, 1, [this] { checkStart(); });
}

bool LiveOperation::preview() const {
    int32_t now = ServerTime::Now();
    return now < _startTime && _startTime - now < _promoTime && now < _endTime;
}
bool LiveOperation::active() const {
    int32_t now = ServerTime::Now();
    return _startTime < now && now < _endTime;
}

void LiveOperation::promo() {
    whenBundleReady([this] {
        _previewed = true;
        onPreviewStart();
    });
}

void LiveOperation::checkStart() {
    if (ServerTime::Now() <= _startTime) return;
    _startTimer.dispose();
    // One that was made in its very first second, or by a clock that was ahead, has started, but was not active yet.
    _started ? prepare() : start();
}

void LiveOperation::start() {
    whenBundleReady([this] {
        _started = true;
        prepare();
        onStarted();
    });
}

void LiveOperation::endPauseDisable() {
    _endPaused = false;
    endTryAction();
}
void LiveOperation::endTryAction() {
    if (!_endPaused && !_ended && ServerTime::Now() >= _endTime) end();
}
void LiveOperation::end() {
    _ended = true;
    onEnded();
}

void LiveOperation::resume() {
    _ended = false;
    onStarted();
}

// Its content pack

TypeRow* LiveOperation::lobbyBundle() const {
    TypeTablePtr packs = TypeSelect::Select("asset_bundles");
    return packs ? packs->firstWhere("name", Convert::text(_data["lobby_bundle_req"])) : nullptr;
}
TabulonMLPtr LiveOperation::lobbyBundleReq() const {
    TypeRow* pack = _data.has("lobby_bundle_req") ? lobbyBundle() : nullptr;
    return pack ? pack->getZML("req_ml") : nullptr;
}
bool LiveOperation::lobbyBundleReady() const {
    if (!_data.has("lobby_bundle_req")) return true;
    TabulonMLPtr requirement = lobbyBundleReq();
    return AssetBundleLoader::BundleExists(Convert::text(_data["lobby_bundle_req"])) && requirement &&
           requirement->canAfford();
}

void LiveOperation::whenBundleReady(Action step) {
    if (lobbyBundleReady()) return step();
    onBundleReady.add(this, once(std::move(step)));
    listenForBundle();
}
void LiveOperation::listenForBundle() {
    if (_bundleListener.connected()) return;
    _bundleListener = AssetBundleLoader::OnBundleDownloadCompleted->add(this, &LiveOperation::checkLobbyBundleLoaded);
}
void LiveOperation::checkLobbyBundleLoaded(const Text& name) {
    // A download that has failed is told of as well.
    if (name != Convert::text(_data["lobby_bundle_req"]) || !AssetBundleLoader::BundleExists(name)) return;
    _bundleListener.disconnect();
    onBundleReady();
}

// The player's part

TabulonRowPtr LiveOperation::schedulerDataRow() const {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet("scheduler_data") : nullptr;
    if (!rows) throw GameError("a live operation needs a player with \"scheduler_data\"");
    return rows->getOrCreate(_id);
}
// Also while the server is being told: who comes back at once has it explained no second time.
bool LiveOperation::hasSeen() const {
    return Convert::flag((*schedulerDataRow())["has_seen"]).value_or(false) ||
           ServerRequest::IsAsked("LiveOpsEducationSeen", {{"schedulerId", _id}}) ||
           ServerRequest::IsAsked("SchedulerSetFlag", {{"schedulerId", _id}, {"flag", "has_seen"}});
}
bool LiveOperation::canAfford() const {
    return !_reqML || _reqML->canAfford();
}

void LiveOperation::changePlayer() {
    _hasReset = _isReady = _resetAsked = _mainQueueComplete = _alertAsked = false;
    _resetPause = 0;
    _mainQueueSteps = {popUpStep()};
    _alert = _alertList = nullptr;
    _alerts.clear();
}

void LiveOperation::prepare() {
    setReset();
}
void LiveOperation::setReset() {
    _hasReset = schedulerDataRow()->getInt("has_reset") > 0;
}

void LiveOperation::resetWith(const std::function<void(Reply)>& send) {
    setReset();
    if (_hasReset || !active()) return ready(nullptr);
    if (std::exchange(_resetAsked, true)) return;  // its parent prepares it too, while the command is on its way
    send(whileAlive(this, [this](const ServerRequest& reply) {
        _resetAsked = false;
        ready(&reply);
        if (!_hasReset) tryAgainLater();
    }));
}

// Whatever belongs to it stays locked until then. A server that goes on refusing is asked less and less often.
void LiveOperation::tryAgainLater() {
    constexpr double atFirst = 5, atMost = 300;
    _resetPause = std::clamp(2 * _resetPause, atFirst, atMost);
    Game::DelayedCallback(whileAlive(this,
                                     [this] {
                                         if (!_hasReset && active()) prepare();
                                         awaitStart();  // it was asked for too early, by a clock that was ahead
                                     }),
                          _resetPause);
}

void LiveOperation::ready(const ServerRequest*) {
    setReset();
    if (!_hasReset) return;
    if (active()) alertInit();
    for (LiveOperation* child : _children)
        if (child->active() && !child->_hasReset) child->prepare();
    onReady();
    _isReady = true;
}
