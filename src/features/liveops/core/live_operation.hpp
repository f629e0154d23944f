#pragma once

#include <algorithm>
#include <deque>
#include <optional>

#include "base/registry/class_info.hpp"
#include "data/live/row.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/keyed.hpp"
#include "framework/core/ticking_timer.hpp"

class Alert;
class MonoModal;
class Object;
class RollCall;
class ScheduledItem;
class ServerRequest;

// One entry of the server's calendar as the game plays it: an event, a pass, a sale. It is announced, starts and ends
// by the server's clock, whatever screen is open, and has the server set it up anew for the player before it is ready.
// LiveOps makes and keeps them all. A kind is a subclass that is registered with a maker, under the name by which the
// calendar asks for it.
class LiveOperation : public ScheduledOperation, public std::enable_shared_from_this<LiveOperation> {
    REGISTERED_CLASS
public:
    using Registry = Keyed<std::shared_ptr<LiveOperation>>;  // by id, in decimal

    // Makes one of the kind with this name. Throws GameError when there is no such kind.
    static void InitScheduled(std::string_view className, ScheduledItem& item, Registry& registry);
    // A kind calls the base first, and then reads its own rows and keys.
    virtual void init(ScheduledItem& item, Registry& registry);

    // Beside `onStarted` and `onEnded`. None tells of what was so already when the operation was made.
    Event<> onPreviewStart;
    Event<> onBundleReady;  // the content pack that it has waited for is there
    Event<> onReady;        // not every kind raises it: ask `hasReset` first
    Event<> onAlertUpdated;

    // What the calendar says.
    int32_t id() const override { return _id; }
    int32_t series() const override { return _series; }
    int32_t contentId() const { return _id; }
    int32_t typeId() const { return _typeId; }
    int32_t priority() const { return _priority; }
    const TypeRowPtr& thread() const { return _thread; }  // or none
    const Text& category() const { return _category; }
    const Text& objType() const { return _objType; }
    const Map& data() const { return _data; }
    ScheduledItem& scheduledBy() const { return *_scheduledBy; }
    const Keyed<TypeRowPtr>& typeRows() const { return _typeRows; }
    TypeRowPtr typeRow(std::string_view table) const;  // of those, or none
    int32_t firstTypeId() const override;
    const TypeRowPtr& liveOpTypeRow() const { return _liveOpTypeRow; }
    const std::vector<Text>& allowableFlags() const { return _allowableFlags; }
    bool isFlagAllowable(std::string_view flag) const;

    // Its time.
    int32_t startTime() const override { return _startTime; }
    int32_t endTime() const override { return _endTime; }
    int32_t promoTime() const override { return _promoTime; }
    virtual bool preview() const;
    bool active() const override;  // not yet in its first second
    bool previewed() const { return _previewed; }
    bool started() const { return _started; }
    bool ended() const override { return _ended; }
    // For a dialog that must not be cut off by the end.
    void endPauseSet() { _endPaused = true; }
    void endPauseDisable();
    bool endPaused() const { return _endPaused; }
    virtual void endTryAction();

    // The player's part in it.
    TabulonRowPtr schedulerDataRow() const;
    virtual void prepare();
    // Drops all that it knew of the one who has played until now. A kind reads its own rows anew after the base.
    virtual void changePlayer();
    void changeLanguage();
    bool hasReset() const { return _hasReset; }
    bool isReady() const { return _isReady; }
    virtual bool hasSeen() const;
    virtual bool hasUpdate() const { return false; }
    const TabulonMLPtr& reqML() const { return _reqML; }  // or none
    virtual bool canAfford() const;
    bool lobbyBundleReady() const;
    TabulonMLPtr lobbyBundleReq() const;  // none when it needs no pack

    // How it looks.
    bool display() const { return _display; }  // it has a turn in the lobby's queue
    const Map& displayContent() const { return _displayContent; }
    const std::optional<Map>& templateDisplayContent() const { return _templateDisplayContent; }
    const Text& title() const { return _title; }
    const Text& description() const { return _description; }
    const Text& buttonText() const { return _buttonText; }
    const Text& background() const { return _background; }
    const Text& banner() const { return _banner; }
    const Text& promoImage() const { return _promoImage; }
    const Text& lobbyPromo() const { return _lobbyPromo; }
    const Text& promoTemplate() const { return _promoTemplate; }
    const Text& panelTemplate() const { return _panelTemplate; }
    virtual Text getMascot() const;
    virtual Text collectableIcon() const { return {}; }
    Text getSoundEffect(std::string_view key) const;

    // Its dialogs. Each `next` is called exactly once, also when a dialog cannot be had.
    virtual void mainQueue(Action next);  // its turn in the lobby's queue
    const Text& mainQueueType() const { return _mainQueueType; }
    bool openLiveOp(std::function<void(MonoModal&)> afterMake = {});  // false when it has none
    bool modalOpened = false;                                         // for that dialog to set
    void playEducation(Action next);
    void educationPlayed() { _educationPending = false; }
    bool educationPending() const { return _educationPending; }
    int32_t getEducationId() const;

    // Its badge; none until it is ready, or somebody has asked for it, and the alerts are there.
    void alertInit();
    const std::shared_ptr<Alert>& alert() const { return _alert; }
    const std::shared_ptr<Alert>& alertList() const { return _alertList; }  // the sum of `alerts`, if it has any
    const std::vector<std::shared_ptr<Alert>>& alerts() const { return _alerts; }

    // Its family.
    LiveOperation* parent() const { return _parent; }
    const std::vector<LiveOperation*>& children() const { return _children; }
    template <class T>
    T* getChildOp() const;
    template <class T>
    std::vector<T*> getChildrenOps() const;
    template <class T>
    std::vector<T*> getChildOps() const;  // the earliest first
    static bool sortStartTime(const LiveOperation* x, const LiveOperation* y) { return x->_startTime < y->_startTime; }
    std::vector<std::shared_ptr<RollCall>> getChildRollCalls(int32_t locationId);
    void modalOpenRollCall(Action next, Object* anchor);

protected:
    virtual void promo();
    virtual void start();
    virtual void end();
    virtual void resume();  // it was ended too early, by a clock that was ahead

    virtual void setReset();
    // The end of the reset: with the server's reply, or with none when nothing had to be asked.
    virtual void ready(const ServerRequest* request);
    // All that `prepare` has to do for a kind that the server resets: `send` sends its command with that callback.
    using Reply = std::function<void(const ServerRequest&)>;
    void resetWith(const std::function<void(Reply)>& send);
    void tryAgainLater();  // the server has refused to prepare it

    virtual void setupDisplayContent();  // from `_liveOpTypeRow`
    virtual void mainQueueAction(Action next, bool sessionLaunch);
    virtual void createAlert();
    void leaveLobby() { _display = false; }

    TypeRowPtr _liveOpTypeRow;
    TabulonMLPtr _reqML;
    Text _objType;
    bool _hasReset = false, _isReady = false;
    Map _displayContent;
    Text _title, _description, _buttonText;
    Text _promoTemplate;
    Text _mainQueueType = "NotSet";
    using QueueStep = std::function<void(Action next)>;
    std::deque<QueueStep> _mainQueueSteps;  // each runs once
    std::shared_ptr<Alert> _alert;
    std::vector<std::shared_ptr<Alert>> _alerts;

private:
    void readItem(ScheduledItem& item);
    void startTimers();
    void setUpReferences();
    void awaitStart();
    void checkStart();
    void whenBundleReady(Action step);
    void listenForBundle();
    void checkLobbyBundleLoaded(const Text& name);
    TypeRow* lobbyBundle() const;
    void chooseTile(const TypeRow& row);
    QueueStep popUpStep() { return std::bind_front(&LiveOperation::popUp, this); }
    void popUp(Action next);
    bool announced() const;
    void setUpAlert();

    ScheduledItem* _scheduledBy = nullptr;
    Map _data;
    int32_t _id = 0, _series = 0, _typeId = 0, _priority = 0;
    TypeRowPtr _thread;
    Text _category;
    Keyed<TypeRowPtr> _typeRows;
    std::vector<Text> _allowableFlags;
    LiveOperation* _parent = nullptr;
    std::vector<LiveOperation*> _children;
    bool _gathered = false;

    int32_t _startTime = 0, _endTime = 0, _promoTime = 0;
    bool _previewed = false, _started = false, _ended = false, _endPaused = false;
    TickingTimer _promoTimer, _startTimer;
    bool _resetAsked = false;
    double _resetPause = 0;  // before the server is asked once more
    Connection _bundleListener;

    bool _display = false;
    std::optional<Map> _soundEffects, _templateDisplayContent;
    Text _background, _banner, _promoImage, _lobbyPromo, _panelTemplate;
    Text _mainQueuePop;
    bool _mainQueueComplete = false, _educationPending = false;

    bool _alertAsked = false;
    std::shared_ptr<Alert> _alertList;
};

template <class T>
std::vector<T*> LiveOperation::getChildrenOps() const {
    std::vector<T*> found;
    for (LiveOperation* child : _children)
        if (T* fits = dynamic_cast<T*>(child)) found.push_back(fits);
    return found;
}

template <class T>
T* LiveOperation::getChildOp() const {
    std::vector<T*> found = getChildrenOps<T>();
    return found.empty() ? nullptr : found.front();
}

template <class T>
std::vector<T*> LiveOperation::getChildOps() const {
    std::vector<T*> found = getChildrenOps<T>();
    std::stable_sort(found.begin(), found.end(), sortStartTime);
    return found;
}
