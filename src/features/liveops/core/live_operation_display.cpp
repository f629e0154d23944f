/*
 * Turns the type row and the schedule data of a live operation into what the player meets.
 * `setupDisplayContent` fills the texts and pictures and then has `chooseTile` decide on the lobby
 * tile; a change of language runs both again. In the lobby, `mainQueue` decides whether it is this
 * operation's turn and works through the queued steps, each of which hands control on through its
 * continuation. A path that shows nothing must still call `next`, or the lobby queue would stand
 * still. The badge is set up last, once the alert manager is ready.
 */
#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "common/game/screens.hpp"
#include "common/rules/player_room.hpp"
#include "common/templates/templates.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "features/liveops/panels/modal_live_ops_pop.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/live/schedule.hpp"
#include "services/alerts/alert_manager.hpp"

// What a player sees of a live operation: its texts and pictures, its tile, its dialogs and its badge.
namespace {
constexpr const char* standardTile = "chicklet/ChickletLiveOps";
constexpr const char* announcedFlag = "announced";

Text optionalText(const TypeRow& row, std::string_view column) {
    return row.hasColumn(column) ? row.getString(column) : Text();
}
std::optional<Map> optionalMap(const TypeRow& row, std::string_view column) {
    return row.hasColumn(column) ? row.getJsonDictionary(column) : std::nullopt;
}
}  // namespace

void LiveOperation::setupDisplayContent() {
    const TypeRow& row = *_liveOpTypeRow;
    // Copied first, because description and title are written into this map further down.
    _displayContent = optionalMap(row, "display_content").value_or(Map()).copy();
    _soundEffects = optionalMap(row, "sound_effects");
    auto shown = [this](std::string_view key) { return Convert::text(_displayContent[key]); };
    // The key in `display_content` wins as soon as it is there, even with an empty value; the
    // column counts only without it.
    _lobbyPromo = _displayContent.has("lobbyPromo") ? shown("lobbyPromo") : optionalText(row, "lobby_promo");
    _background = shown("background");
    _banner = shown("banner");
    _promoImage = shown("promoImage");
    _buttonText = shown("button_text");
    _description = row.getString("description");
    _title = row.getString("name");
    _panelTemplate = optionalText(row, "prefab");

    if (!_displayContent.has("description")) _displayContent.set("description", _description);
    _displayContent.set("title", _title);
    // A missing "display" counts as yes. Only a value that converts to 0 skips the tile, and
    // `_display` then keeps what it had.
    if (!_data.has("display") || Helpers::ToInt32(_data["display"]) != 0) chooseTile(row);
}

void LiveOperation::changeLanguage() {
    // `chooseTile` may set `_display` anew, so it is kept aside: a new language changes texts, not
    // whether the tile is in the lobby.
    bool inLobby = _display;
    if (_liveOpTypeRow && !_title.empty()) setupDisplayContent();  // not every kind shows something
    _display = inLobby;
}

// Relies on `_panelTemplate` being set already. A "chicklet_lobby" in the data beats the type row,
// and one without a row in the table throws.
void LiveOperation::chooseTile(const TypeRow& row) {
    if (_data.has("chicklet_lobby")) {
        Text key = Convert::text(_data["chicklet_lobby"]);
        TypeRowPtr tile = Helpers::GetPrefabRow(key);
        if (!tile) throw GameError("there is no tile \"" + key.string() + "\" in the table of templates");
        _promoTemplate = tile->getString("path");
        _display = true;
        return;
    }
    Text promo = optionalText(row, "promo_prefab");
    _display = !promo.empty() || !_panelTemplate.empty();
    if (!_display) return;

    // `promo` is either the path of a template or a JSON object with "prefab" and
    // "prefab_display_content". An empty one, possible when only a panel is named, and
    // "chicklet/ChickletLiveOpsIcons" both give the standard tile; another plain path is taken as
    // it is.
    Value tile = Json::read(promo);
    if (!tile.ifMap()) {
        bool standard = promo.empty() || promo == standardTile + std::string("Icons");  // as it was once called
        _promoTemplate = standard ? Text(standardTile) : promo;
        return;
    }
    if (!tile["prefab"].none()) _promoTemplate = Convert::text(tile["prefab"]);
    if (const Map* content = tile["prefab_display_content"].ifMap()) _templateDisplayContent = *content;
}

Text LiveOperation::getMascot() const {
    return Convert::text(_data.has("mascot") ? _data["mascot"] : _displayContent["mascot"]);
}
Text LiveOperation::getSoundEffect(std::string_view key) const {
    return _soundEffects ? Convert::text((*_soundEffects)[key]) : Text();
}

// Its turn in the lobby

void LiveOperation::mainQueue(Action next) {
    if (ContextQueue::popsDisabled() || (_reqML && !_reqML->canAfford())) return next();
    bool first = !_mainQueueComplete;
    bool due = _mainQueueType == "Always" || (_mainQueueType == "SessionLaunchOnly" && first) ||
               (_mainQueueType == "EventLaunchOnly" && first && !announced() && active());
    if (!due) return next();
    // Set only when it was due. An "EventLaunchOnly" operation that is not active yet passes its
    // turn and can still come up in a later round, while after this line only "Always" is due
    // again.
    _mainQueueComplete = true;
    mainQueueAction(std::move(next), first);
}

// Who has found it by himself needs no announcement. Who has read one has not seen it yet: it is still new to him.
bool LiveOperation::announced() const {
    return hasSeen() || Convert::flag((*schedulerDataRow())[announcedFlag]).value_or(false);
}

void LiveOperation::mainQueueAction(Action next, bool sessionLaunch) {
    if (_mainQueueSteps.empty()) return next();
    // Taken out of the list before it runs, since a step may call back at once and so enter this
    // method again for the following one.
    auto step = std::move(_mainQueueSteps.front());
    _mainQueueSteps.pop_front();
    step(once(whileAlive(this, [this, next, sessionLaunch] { mainQueueAction(next, sessionLaunch); })));
}

void LiveOperation::popUp(Action next) {
    if (_mainQueuePop.empty() || !(active() || preview())) return next();
    auto setUp = [this, next](ModalLiveOpsPop& dialog) {
        dialog.init(*this, next);
        // Written from within the set-up, so a dialog that could not be created does not count as
        // announced.
        if (_mainQueueType == "EventLaunchOnly") ServerBase::SchedulerSetFlag(_id, announcedFlag, 1);
    };
    PopUp::open<ModalLiveOpsPop>(_mainQueuePop, setUp, next);
}

// Its own dialogs

bool LiveOperation::openLiveOp(std::function<void(MonoModal&)> afterMake) {
    if (!_data.has("modal")) return false;
    Text dialog = Convert::text(_data["modal"]);
    Action open = [=] { MonoModal::Make(dialog, afterMake); };
    Game::inLobby() ? Helpers::LoadFullScreenBundles(dialog, open) : open();  // its rounds have brought its packs
    return true;
}

void LiveOperation::playEducation(Action next) {
    // `next` goes to two places below, the closing of the dialog and the failure to open it;
    // `once` lets just the first call through.
    next = once(std::move(next));
    if (hasSeen() || ContextQueue::Running() || !_data.has("modal_education")) return next();
    _educationPending = true;
    PopUp::open<MonoModal>(
        Convert::text(_data["modal_education"]), [next](MonoModal& dialog) { whenLeaving(dialog, next); },
        [this, next] {
            educationPlayed();
            next();
        });
}

int32_t LiveOperation::getEducationId() const {
    return Helpers::ToInt32(_data["education"]);
}

// Its badge

void LiveOperation::alertInit() {
    // The flag is set when asking, not when the manager answers, so repeated calls in between
    // register nothing twice.
    if (!std::exchange(_alertAsked, true)) AlertManager::whenInitialized(this, [this] { setUpAlert(); });
}

void LiveOperation::setUpAlert() {
    createAlert();
    if (!_alert) return;
    // With sub-alerts the badge follows a group alert, named "42_liveop" for id 42, instead of its
    // own `_alert`.
    if (!_alerts.empty()) _alertList = AlertManager::GetOrCreateAlert(std::to_string(_id) + "_liveop", _alerts);
    (_alertList ? _alertList : _alert)->onUpdate.add(this, [this] { onAlertUpdated(); });
}

void LiveOperation::createAlert() {
    _alert = std::make_shared<Alert>();
    _alert->init(0);
}
