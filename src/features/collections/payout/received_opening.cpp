// The ways to open a ModalItemsReceived.
#include "base/log/log.hpp"
#include "common/rules/payouts.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/counters/shared_inventory.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "net/pipeline/server_request.hpp"

using Received = ModalItemsReceived;

namespace {
// In which a dialog sleeps. It ends with the call that would wake that: another one may play by then.
struct Bed {
    Ref<Object> object;
    ~Bed() {
        if (object && !World::current().ending()) object->destroy();
    }
};
}  // namespace

Received* Received::Make(const TabulonMLPtr& payout, Options options) {
    return open("modal/modalItemsReceived", payout, std::move(options));
}
Received* Received::Make(const ServerRequest& req, Action pause) {
    return Make(Helpers::ServerRequestPayout(req), {.resumeUpdate = std::move(pause), .req = &req});
}
Received* Received::Make(int32_t id, std::string_view typeTable, Action resumeUpdate, bool atob) {
    TypeRowPtr row = TypeSelect::Select(typeTable, id);
    if (!row) Log::error("there is no row " + std::to_string(id) + " in " + std::string(typeTable) + " to pay out");
    return Make(row ? row->getZML("payout") : nullptr, {.resumeUpdate = std::move(resumeUpdate), .atob = atob});
}
Received* Received::MakeBingoPass(const TabulonMLPtr& payout, Options options) {
    return open("modal/modalItemsReceivedBingoPass", payout, std::move(options));
}

Received* Received::Open() {
    return findDialog<Received>();
}

// What a late reply has paid sleeps until the player is free, and whoever waits for its end waits as long.
Received* Received::open(const Text& path, const TabulonMLPtr& payout, Options options) {
    auto bed = std::make_shared<Bed>();
    if (ServerRequest::PutOff([bed] { Wake(*bed->object); })) {
        bed->object = &Object::make("late");
        bed->object->setActive(false);
        bed->object->survive();
    }
    Object* made = Helpers::CreateSceneObject(path, bed->object.get());
    auto* modal = made ? made->get<Received>() : nullptr;
    if (modal)
        modal->present(payout ? payout : TabulonML::Make(List()), std::move(options));
    else if (options.resumeUpdate)
        options.resumeUpdate();
    return modal;
}

void Received::Wake(Object& asleep) {
    for (auto* modal : asleep.getAllBelow<Received>(true)) {
        modal->object().setParent(nullptr);
        modal->appear();
    }
}

Received* Received::MakeRestore(const TabulonMLPtr& payout, Action resumeUpdate, bool atob) {
    auto* modal = open("modal/modalItemsRestored", payout, {.resumeUpdate = std::move(resumeUpdate), .atob = atob});
    if (modal && !modal->closing()) modal->holdPurse();
    return modal;
}

void Received::holdPurse() {
    _purseRises = SharedInventory::HoldBack(*_payout);
    OnModalOpen->add(this, [this](MonoModal&) { _purseRises(); });  // a shop above it counts what he pays
}

Received* Received::MakeTutorialPayout(const Text& tutorialKey) {
    TypeRow* tutorial = TypeSelect::Select("tutorials")->firstWhere("key_name", tutorialKey);
    if (!tutorial) throw GameError("there is no tutorial " + tutorialKey.string() + " to pay out");
    TabulonMLPtr present = tutorial->getZML("payout");
    Received* modal = Make(present);
    if (!modal || modal->closing()) {
        present->pay();  // there is nothing to show, but it is owed all the same
        return modal;
    }
    modal->_tutorialZML = present;
    modal->setPause([modal] { modal->flagTutorialPause(); });
    modal->onClose.add([modal] { modal->_tutorialPayoutComplete = true; });
    modal->setLayer(CanvasManager::Layer::DoNotDestroy);
    if (modal->blocker()) modal->blocker()->setBlockerBehindModal();
    return modal;
}

void Received::flagTutorialPause() {
    _tutorialZML->pay();
    _tutorialPauseComplete = true;
}
