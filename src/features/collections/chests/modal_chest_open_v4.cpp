#include "features/collections/chests/modal_chest_open_v4.hpp"

#include "common/audio/sound_player.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "lobby/postgame/rewards/post_game_chest.hpp"

using Chest = ModalChestOpenV4;

const ClassInfo Chest::info(
    "ModalChestOpenV4", &ModalItemsConverted::info, makes<Chest>(),
    {field("_chestAnimation", &Chest::_chestAnimation), field("_chestCanvasGroup", &Chest::_chestCanvasGroup),
     field("_rewardsCanvasGroup", &Chest::_rewardsCanvasGroup), field("_rewardsDisplay", &Chest::_rewardsDisplay),
     field("_toast", &Chest::_toast), field("_chestAmountText", &Chest::_chestAmountText),
     field("_chestBurstSFX", &Chest::_chestBurstSFX), field("_rewardTweenSFX", &Chest::_rewardTweenSFX)});

namespace {
const DialogSample chestSample("modal_chest_open", [] {
    TabulonMLPtr payout = TabulonML::Make(List());
    for (auto [currency, amount] : {std::pair(203, 2), {25, 5}})
        payout->merge(Helpers::CreatePayoutZML("currencies", currency, "+=", amount));
    Chest::Make([payout](Chest& dialog) { dialog.initInfo(payout, {}); });
});
}  // namespace

void Chest::Make(Step<Chest> initialization, const Text& key) {
    MonoModal::Make<Chest>(std::move(initialization), key);
}

void Chest::initInfo(const TabulonMLPtr& payout, Action callback) {
    constexpr int32_t chestOpening = 15;
    init(payout, TypeSelect::Select("item_conversions", chestOpening), std::move(callback), nullptr);
}

void Chest::init(const TypeRowPtr&, int32_t itemsConverted, const TabulonMLPtr&, const TabulonMLPtr& itemsAcquired,
                 Action callback) {
    _itemsConverted = itemsConverted;
    _callback = std::move(callback);
    _chestCount = itemsAcquired->tokens().size();
    _payout->merge(itemsAcquired);
}

void Chest::make() {
    ModalItemsConverted::make();
    _chestAmountText->setText("x" + std::to_string(_chestCount));
    _rewardsDisplay->show(_payout);
    _rewardsDisplay->object().setScale(0);
    _rewardsCanvasGroup->setAlpha(0);
    _toast->init(_payout);
    _toast->holdBackPayout();
    onClose.add(_toast.get(), &SharedInventoryToast1::resetInventory);
    Sequence(this)
        .append(_chestAnimation->drop())
        .join(_toast->animateDown(1))
        .append(_chestAnimation->open())
        .call([this] { showRewards(); });
}

void Chest::showRewards() {
    Sequence(this)
        .append(_chestAnimation->pop())
        .join(tween::fadeTo(*_rewardsCanvasGroup, 1, 0.1))
        .join(tween::scaleTo(_rewardsDisplay->object(), 1, 0.25).ease(Ease::OutBack))
        .join(tween::fadeTo(*_chestCanvasGroup, 0, 0.1))
        .join(tween::scaleTo(_chestCanvasGroup->object(), 0, 0.25))
        .wait(1.5)
        .call([this] {
            SoundPlayer::PlaySoundClip(_chestBurstSFX);
            _rewardsDisplay->aToB({.callback = whileAlive(this, [this] { finish(); }),
                                   .duration = 1,
                                   .disableOrigin = true,
                                   .center = true});
        })
        .append(tween::fadeTo(*_rewardsCanvasGroup, 0, 0.5))
        .call([this] { SoundPlayer::PlaySoundClip(_rewardTweenSFX); });
}

void Chest::finish() {
    _toast->updateInventory();
    afterSeconds(0.4, [this] { _toast->animateUp(0.75f, whileAlive(this, [this] { close(); })); });
}

void Chest::close() {
    if (Action callback = std::exchange(_callback, {})) callback();
    ModalItemsConverted::close();
}
