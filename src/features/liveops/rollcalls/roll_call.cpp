#include "features/liveops/rollcalls/roll_call.hpp"

#include <unordered_set>

#include "base/log/log.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/templates.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "engine/template/template.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/live/schedule.hpp"

namespace {
// Those that the server has counted, while the player left before he could see them. They may come once more.
const PerPlayer<std::unordered_set<Text>> countedUnseen;

void note(const std::string& line) {
    Helpers::Log(line, Constants::HelperLogCategories::RollCalls);
}
}  // namespace

RollCall::RollCall(TypeRowPtr row, int32_t locationId)
    : RollCallLimits(row),
      _callData(row->getJsonDictionary("roll_call_data").value_or(Map()).copy()),
      _triggerLocation(locationId) {
    if (TabulonRowSet* seen = Game::MyRows("roll_calls")) _pRow = seen->get(row->id());
}

bool RollCall::namesLocation(const TypeRow& row, int32_t locationId) {
    std::vector<int32_t> locations = Helpers::ConvertToIntList(row.getJsonList("active_locations").value_or(List()));
    return std::find(locations.begin(), locations.end(), locationId) != locations.end();
}

int32_t RollCall::priority() const {
    return _callData.has("priority") ? Helpers::ToInt32(_callData["priority"]) : row()->getInt("priority");
}
bool RollCall::isAvailable() const {
    return row()->getZML("active")->canAfford();
}
void RollCall::dispose() {
    if (_createdObject) _createdObject->destroy();
}

// Whether it shows

void RollCall::rollCallAttempt(Object* anchor, Action next, Action done, Action onStart, Action onCreate) {
    if (onStart) onStart();
    note("Roll Call ID: " + row()->idText().string());
    log(" Trying to play.");
    auto pass = [&](const char* why) {
        note(row()->idText().string() + ": " + row()->getString("name").string() + why);
        next();
    };
    if (!isAvailable()) return pass(" roll call forced show: active flag false.");
    if (!checkForAsset()) return pass(" roll call failed: missing asset.");

    Verdict verdict = judge(_pRow.get(), (*SessionsPops)[getKey()]);
    bool isCounted = countedUnseen->erase(getKey()) > 0 && verdict != Verdict::Show && reqML()->canAfford();
    if (isCounted) verdict = Verdict::Show;
    if (verdict == Verdict::OnlyCount) ServerBase::RollCall(row()->id());
    if (verdict == Verdict::Pass) log(" will not call.");
    if (verdict != Verdict::Show) return next();

    _locationAnchor = anchor;
    _screen = Game::Context();
    _continueCallback = std::move(next);
    _callCallback = std::move(done);
    _callbackCreate = std::move(onCreate);
    if (!tracked() || isCounted) return call();
    log(" calling server.");
    if (!row()->getBool("no_server_wait"))
        return ServerBase::RollCall(row()->id(), [self = shared_from_this(), before = MonoModal::OpenModals()](
                                                     const ServerRequest& reply) { self->doCall(reply, before); });
    ServerBase::RollCall(row()->id());
    call();
}

bool RollCall::checkForAsset() const {
    if (rollCallType() != RollCallTypes::PrefabKey) return true;
    Text key = Convert::text(_callData["prefab_key"]);
    TypeRowPtr prefab = Helpers::GetPrefabRow(key);
    if (!prefab) {
        Log::error("Roll Call Failed: prefab not found " + key.string());
        return false;
    }
    Text path = prefab->getString("path");
    return path.view().starts_with('[') || Template::find(path);
}

void RollCall::doCall(const ServerRequest& reply, const std::vector<Ref<MonoModal>>& before) {
    if (!reply.wasSuccessful()) {
        log(" server error " + std::to_string(reply.code()) + " will not call.");
        return pass();
    }
    // What was meant for the lobby must not turn up behind the curtain or in the middle of a round, nor over what he
    // has opened meanwhile.
    ModalScreenTransition::whenAway([self = shared_from_this(), before] {
        auto come = [self] {
            bool screenLeft = self->_screen.assigned() && !self->_screen;
            if (screenLeft) countedUnseen->insert(self->getKey());
            screenLeft || !self->isAvailable() ? self->pass() : self->call();
        };
        whenNothingOpen(come, before);
    });
}

void RollCall::pass() {
    _callCallback = nullptr;
    std::exchange(_continueCallback, {})();
}

// Its dialog

void RollCall::call() {
    log(" Call Start.");
    ++(*SessionsPops)[getKey()];
    _callData.set("row_id", row()->id());
    // The callbacks hold the location, which holds this: they move on to the dialog.
    auto answered = std::make_shared<bool>(false);
    auto answer = [answered](Action& callback) -> Action {
        return [answered, callback = std::exchange(callback, {})] {
            if (!std::exchange(*answered, true)) callback();
        };
    };
    Action done = answer(_callCallback), failed = answer(_continueCallback);

    Text type = rollCallType();
    if (type == RollCallTypes::Make) return callMake(done, failed);
    if (type == RollCallTypes::Prefab) {
        auto setUp = [self = shared_from_this(), done](RollCallModal& dialog) {
            self->_createdObject = &dialog.object();
            dialog.init(self->_callData, done, self->_locationAnchor.get());
        };
        return PopUp::open<RollCallModal>(Convert::text(_callData["prefab"]), setUp, failed);
    }
    if (type == RollCallTypes::PrefabKey) {
        Text key = Convert::text(_callData["prefab_key"]);
        log(" Create Prefab: " + key.string());
        PopUp::open<MonoModal>(key, [done](MonoModal& dialog) { whenLeaving(dialog, done); }, failed);
        if (_callbackCreate) _callbackCreate();
        return;
    }
    Log::error("there are no roll calls of the type \"" + type.string() + "\"");
    failed();
}

void RollCall::callMake(const Action& done, const Action& failed) {
    bool made = guard("roll call", [&] {
        Text name = Convert::text(_callData["class"]);
        const ClassInfo* dialogs = ClassInfo::find(name);
        const Method* make = dialogs ? dialogs->function("Make") : nullptr;
        if (!make || make->signature() != RollCallDone::makeSignature)
            throw GameError("\"" + name.string() + "\" cannot be opened by a roll call");
        Value dialog = (*make)(
            nullptr, {_callData, Value::box(RollCallDone{done}), ConvertType<Ref<Object>>::write(_locationAnchor)});
        if (auto* component = ConvertType<Component*>::read(dialog, nullptr)) _createdObject = &component->object();
    });
    if (!made) failed();
}
