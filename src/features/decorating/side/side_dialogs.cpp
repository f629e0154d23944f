#include "features/decorating/side/side_dialogs.hpp"

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "display/counters/shared_inventory.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/shared_crafting_inventory.hpp"
#include "features/decorating/side/season_art.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/widgets/shared_timer_display.hpp"

using Storage = ModalVovudiVevovInventory;
using Leftovers = ModalVovudiVevovEndConversions;
using SeasonIntro = ModalVovudiVevovIntroModal;

const ClassInfo Storage::info("ModalVovudiVevovInventory", &MonoModalAnimated::info, makes<Storage>(),
                              {field("_sharedCraftingInventory", &Storage::_sharedCraftingInventory),
                               field("_theresMoreArea", &Storage::_theresMoreArea)});
const ClassInfo Leftovers::info("ModalVovudiVevovEndConversions", &ModalItemsConverted::info, makes<Leftovers>(),
                                {field("_payoutDisplay", &Leftovers::_payoutDisplay),
                                 field("_mlDisplay", &Leftovers::_mlDisplay),
                                 field("_mascotAnchor", &Leftovers::_mascotAnchor),
                                 field("_button", &Leftovers::_button), field("_itemCount", &Leftovers::_itemCount)},
                                {method("tapOkay", &Leftovers::tapOkay)});
const ClassInfo SeasonIntro::info("ModalVovudiVevovIntroModal", &MonoModalAnimated::info, makes<SeasonIntro>(),
                                  {field("_logo", &SeasonIntro::_logo), field("_background", &SeasonIntro::_background),
                                   field("_mascot", &SeasonIntro::_mascot), field("_timer", &SeasonIntro::_timer)},
                                  {method("tapOpenVovudiVevov", &SeasonIntro::tapOpenVovudiVevov)});

namespace {
constexpr double coming = 0.25;  // and going

const DialogSample sideSamples[] = {
    {"modal_vovudi_vevov_inventory",
     [] {
         if (auto* season = ProgressCraftingLiveOperation::GetActiveLiveOp()) Storage::Make(*season);
     }},
    {"modal_rooms_leftovers",
     [] {
         Leftovers::Make(
             [](ModalItemsConverted& dialog) {
                 dialog.init(nullptr, 34, nullptr, CraftingNode(1001).nodeRow()->getZML("payout"), {});
             },
             "modal_rooms_leftovers");
     }},
};
}  // namespace

// The supplies

void Storage::Make(ProgressCraftingLiveOperation& op, Step<Storage> initialization, const Text& prefabKey) {
    MonoModal::Make<Storage>(
        [season = Ref(&op), initialization](Storage& dialog) {
            if (!season) return dialog.closeNoAnimation();
            dialog.initialize(*season);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

Storage* Storage::initialize(ProgressCraftingLiveOperation& op) {
    _op = &op;
    return this;
}

void Storage::make() {
    MonoModalAnimated::make();
    _op->onEnded.add(this, [this] { close(); });
    _sharedCraftingInventory->init(*_op, _areaId);
    // Other shelves are of another length, so it is not enough to follow the list's movements.
    eachFrame([this] { return setIndicator(_sharedCraftingInventory->hiddenBelow()), true; });
}

void Storage::setIndicator(Vec2 position) {
    _theresMoreArea->setActive(position.y > 0.01f);
}

// The leftovers

void Leftovers::init(const TabulonMLPtr& payout, const TypeRowPtr& typeRow, Action callback,
                     const ServerRequest* reply) {
    init(typeRow, reply ? Helpers::ToInt32((*reply)["items_converted"]) : 0, nullptr, payout, std::move(callback));
}

void Leftovers::init(const TypeRowPtr&, int32_t itemsConverted, const TabulonMLPtr&, const TabulonMLPtr& itemsAcquired,
                     Action callback) {
    _callback = std::move(callback);
    TabulonMLPtr payout = TabulonML::Make(List());
    for (const TabulonMLPtr& token : itemsAcquired->tokens()) payout->merge(token);
    _mlDisplay->show(payout);
    _itemCount->setText("x" + Format::grouped(itemsConverted));
    Helpers::CreateSceneObject(seasonArt(*this, "Character"), [](Object&) {}, _mascotAnchor.get());
}

void Leftovers::make() {
    ModalItemsConverted::make();
    tween::fadeTo(rootCanvasGroup(), 1, coming).from(0.f);
}

void Leftovers::tapOkay() {
    constexpr double flight = 0.8;
    if (!_button->interactable()) return;
    _button->setResting(true);
    SharedInventory::HoldBack(*_payoutDisplay->totalML(), flight);  // he has had them since he came
    _payoutDisplay->aToB({.disableOrigin = true});
    if (blocker()) blocker()->fadeBlocker(coming);
    tween::fadeTo(rootCanvasGroup(), 0, coming).onComplete([this] {
        if (_callback) _callback();
        close();
    });
}

// The intro

void SeasonIntro::Make(Step<SeasonIntro> initialization, const Text& prefabKey) {
    MonoModal::Make<SeasonIntro>(std::move(initialization), prefabKey);
}

void SeasonIntro::make() {
    MonoModalAnimated::make();
    _op = dynamic_cast<ProgressCraftingLiveOperation*>(LiveOps::FindItemByData(data().value_or(Map())));
    if (!_op) return (void)nextFrame([this] { closeNoAnimation(); });
    _timer->setCountDown(_op->endTime());
    Helpers::SetContent(_background.get(), seasonArt(*this, "FTUE_IntroArt"));
    Helpers::SetContent(_logo.get(), seasonArt(*this, "Logo"));
    Helpers::CreateSceneObject(
        seasonArt(*this, "Character"),
        [](Object& character) {
            character.setScale(0.9f);
            character.setTilt({0, 180});
        },
        _mascot.get());
}

void SeasonIntro::tapOpenVovudiVevov() {
    ContextQueue::disablePops();
    if (_op) _op->openLiveOp();
    close();
}
