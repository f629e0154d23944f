#include "features/decorating/side/modal_node_completed3.hpp"

#include "base/text/characters.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/progress/payout_view.hpp"
#include "features/decorating/progress/shared_vovudi_vevov_progress.hpp"
#include "features/decorating/side/season_art.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/receivers.hpp"
#include "sync/looks/customization_sync.hpp"

using Completed = ModalNodeCompleted3;

const ClassInfo Completed::info(
    "ModalNodeCompleted3", &MonoModal::info, makes<Completed>(),
    {field("_textTitle", &Completed::_textTitle), field("_rewardEntranceSfx", &Completed::_rewardEntranceSfx),
     field("_rewardSfx", &Completed::_rewardSfx), field("_roomCompleteSfx", &Completed::_roomCompleteSfx),
     field("_mascotAnchor", &Completed::_mascotAnchor), field("_payoutDisplay", &Completed::_payoutDisplay),
     field("_rewardImageGroup", &Completed::_rewardImageGroup), field("_buttonGroup", &Completed::_buttonGroup),
     field("_titleGroup", &Completed::_titleGroup), field("_buttonDone", &Completed::_buttonDone),
     field("_inventoryToast", &Completed::_inventoryToast), field("_hudParent", &Completed::_hudParent),
     field("_rewardPop", &Completed::_rewardPop)},
    {method("tapCollect", &Completed::tapCollect), method("hurry", &Completed::hurry)});

namespace {
const DialogSample completedSample("modal_node_completed", [] {
    if (auto* season = ProgressCraftingLiveOperation::GetActiveLiveOp())
        Completed::Make(*season, *season->getActiveRoomNode(), {}, {}, {}, "modal_node_completed");
});
}  // namespace

void Completed::Make(ProgressCraftingLiveOperation&, const CraftingNode& node, Action pause, Action callback,
                     Step<Completed> initialization, const Text& prefabKey) {
    MonoModal::Make<Completed>({}, prefabKey, [=](Completed& dialog) {
        dialog.initialize(node, pause, callback);
        if (initialization) initialization(dialog);
    });
}

Completed* Completed::initialize(const CraftingNode& node, Action pause, Action callback) {
    _pause = std::move(pause);
    _callback = std::move(callback);
    _payout = node.nodeRow()->getZML("payout");
    SoundPlayer::PlaySoundClip(_roomCompleteSfx);
    Helpers::CreateSceneObject(
        seasonArt(*this, "Character"), [](Object& character) { SharedMascot::Cheer(character); }, _mascotAnchor.get());
    _textTitle.apply({Characters::upper(node.nodeRow()->getString("name"))});
    _payoutDisplay->show(_payout);
    animateSetup();
    return this;
}

void Completed::animateSetup() {
    _buttonGroup->setInteractable(false);  // it comes and goes in its colours
    for (auto& group : {_rewardImageGroup, _titleGroup, _buttonGroup}) group->setAlpha(0);
    if ((_headerOwner = ModalVovudiVevov::Open())) {
        _headerOwner->progressInfo()->object().setParent(_hudParent.get(), Placement::KeepWorld);
        _headerOwner->progressInfo()->onCraftAnimation();
    }
    Vec2 rest = _mascotAnchor->anchoredPosition();
    _mascotAnchor->setAnchoredPosition(rest - Vec2{0, _mascotAnchor->height()});
    Sequence(this)
        .wait(4)
        .call([this] { returnHeader(); })
        .wait(0.7)
        .append(tween::moveTo(_mascotAnchor, rest, 0.8).ease(Ease::OutBack))
        .call([this] {
            _rewardPop->restart();
            SharedMascot::Cheer(*_mascotAnchor);
            if (_rewardEntranceSfx) SoundPlayer::PlaySoundClip(_rewardEntranceSfx);
        })
        .append(tween::fadeTo(_rewardImageGroup, 1, 1))
        .join(tween::fadeTo(_titleGroup, 1, 1))
        .join(tween::fadeTo(_buttonGroup, 1, 1))
        .call([this] {
            Tweens::current().setSpeed(1);
            _buttonGroup->setInteractable(true);
        });
}

void Completed::hurry() {
    constexpr double speed = 5;
    if (!_buttonDone->answers()) Tweens::current().setSpeed(speed, this);
}

void Completed::returnHeader() {
    Ref<ModalVovudiVevov> owner = std::exchange(_headerOwner, nullptr);
    if (owner && owner->progressInfo())
        owner->progressInfo()->object().setParent(owner->headerParent(), Placement::KeepWorld);
}

void Completed::tapCollect() {
    if (!_buttonDone->answers()) return;
    _buttonGroup->setInteractable(false);
    _inventoryToast->init(PayoutView::withoutLooks(*_payout));
    _inventoryToast->holdBackPayout();
    for (auto* receiver : object().getAllBelow<AtoBReceiverAnimator>())
        receiver->setAnimatorPriority(receiver->priority() + 1);
    Sequence(this)
        .append(tween::fadeTo(_buttonGroup, 0, 0.5))
        .join(tween::fadeTo(_titleGroup, 0, 0.5))
        .join(_inventoryToast->animateDown(1))
        .call([this] {
            aToBTokens();
            SoundPlayer::PlaySoundClip(_rewardSfx);
        })
        .wait(1.2)
        .call([this] {
            if (_pause) _pause();
            _inventoryToast->updateInventory();
        })
        .wait(1.5)
        .append(_inventoryToast->animateUp(1))
        .join(tween::fadeTo(&rootCanvasGroup(), 0, 1))
        .call([this] { complete(); });
}

void Completed::aToBTokens() {
    for (auto* item : _payoutDisplay->object().getAllBelow<ChickletMLToken2>())
        if (PayoutView::isLook(*item->token()))
            item->fadeRootCanvas(2.5f);
        else
            item->atob({.disableOrigin = true, .centerBurst = true});
}

void Completed::complete() {
    if (TypeRowPtr look = TypeSelect::Select("customizations", PayoutView::firstLook(*_payout))) {
        if (auto* looks = Context::Get<CustomizationSync>()) looks->clearGroup(look->getInt("group"));
        ModalUnlockedCollections::Make({look->id()}, look->getInt("group"), std::exchange(_callback, {}));
    }
    close();
}

// However early that comes, the decorating dialog gets its header back and goes on.
void Completed::close() {
    returnHeader();
    Action callback = std::exchange(_callback, {});
    if (_payout) SharedInventoryToast1::ResetAmounts(*_payout);
    MonoModal::close();
    if (callback) callback();
}
