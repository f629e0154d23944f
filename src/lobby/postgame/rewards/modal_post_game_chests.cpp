#include "lobby/postgame/rewards/modal_post_game_chests.hpp"

#include "base/life/callback.hpp"
#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "framework/core/threader.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/rewards/post_game_chest.hpp"

using Chests = ModalPostGameChests;
using ChestOpen = ModalPostGameChestOpen;

const ClassInfo Chests::info(
    "ModalPostGameChests", &ModalPostGameStep::info, makes<Chests>(),
    {field("_chestAnimation", &Chests::_chestAnimation), field("_chestCanvasGroup", &Chests::_chestCanvasGroup),
     field("_counter", &Chests::_counter), field("_slotChestAmountText", &Chests::_slotChestAmountText),
     field("_chestItemPayout", &Chests::_chestItemPayout), field("_chestItemParent", &Chests::_chestItemParent),
     field("_toast", &Chests::_toast), field("_chestBurstSFX", &Chests::_chestBurstSFX),
     field("_rewardTweenSFX", &Chests::_rewardTweenSFX), field("_anchorSpacing", &Chests::_anchorSpacing),
     field("_anchorTokenScale", &Chests::_anchorTokenScale),
     field("_itemToAnchorDuration", &Chests::_itemToAnchorDuration), field("_chestInterval", &Chests::_chestInterval),
     field("_allChestsDuration", &Chests::_allChestsDuration), field("_atoBSlotDuration", &Chests::_atoBSlotDuration),
     field("_rewardsDisplay", &Chests::_rewardsDisplay)},
    {method("animateChest", &Chests::animateChest)});
const ClassInfo ChestOpen::info("ModalPostGameChestOpen", &ModalPostGameStep::info, makes<ChestOpen>(),
                                {field("_animatedChest", &ChestOpen::_animatedChest),
                                 field("_chestNumText", &ChestOpen::_chestNumText),
                                 field("_display", &ChestOpen::_display),
                                 field("_displayCanvas", &ChestOpen::_displayCanvas),
                                 field("_toast", &ChestOpen::_toast), field("_lingers", &ChestOpen::_lingers),
                                 field("_rewardSound", &ChestOpen::_rewardSound)});

namespace {
constexpr const char *chestsKey = "modal_postgame_chests", *chestOpenKey = "modal_postgame_chest_open";

Value sampleChests(std::string_view conversion) {
    List tokens;
    for (auto [currency, amount] : {std::pair{27, 100}, {9, 2}, {27, 250}})
        tokens.add(Helpers::CreatePayoutZML("currencies", currency, "+=", amount)->tokens().front()->asArray());
    return Map{{"item_conversions", Map{{Text(conversion), Map{{"items_converted", 3}, {"items_acquired", tokens}}}}}};
}
const DialogSample chestsSample(chestsKey, [] {
    OpenedChests three(sampleChests(OpenedChests::afterARound), OpenedChests::afterARound);
    Chests::Make([=](Chests& dialog) { dialog.init(three, {}); }, chestsKey);
});
const DialogSample oneChestSample("chests as one", [] {
    OpenedChests three(sampleChests(OpenedChests::afterARound), OpenedChests::afterARound);
    Chests::Make(
        [=](Chests& dialog) {
            dialog.object().add<ModalBlocker>();  // after a round it has one already
            dialog.init(three, {});
            dialog.nextFrame([&dialog] { dialog.animateChest(); });
        },
        chestsKey);
});
const DialogSample chestOpenSample(chestOpenKey, [] {
    ChestOpen::Make([](ChestOpen& dialog) { dialog.initPostGameResult(sampleChests(OpenedChests::allAtOnce)); },
                    chestOpenKey);
});

Text kindOf(const Value& token) {
    return Convert::text(token["rowSet"]).string() + "/" + Convert::text(token["rowKey"]).string();
}

Text timesText(int64_t count) {
    return StringLocalized("postgame_times", {Format::grouped(count)}).value();
}

TabulonMLPtr sumOf(const List& tokens) {
    TabulonMLPtr sum = TabulonML::Make(List());
    for (const Value& token : tokens) sum->merge(TabulonML::Make(List{token}));
    return sum;
}
}  // namespace

OpenedChests::OpenedChests(const Value& reply, std::string_view conversion) {
    const Value& record = reply["item_conversions"][conversion];
    if (const List* acquired = record["items_acquired"].ifList()) tokens = *acquired;
    count = tokens.empty() ? 0 : Convert::integer32(record["items_converted"]).value_or(0);
}

// Other steps come first, and the game may be closed meanwhile.
bool PostGameStepChests::isAvailable() {
    OpenedChests chests(_bingoGameEndResult, OpenedChests::afterARound);
    if (chests.count > 0) LeftBehind::keepUntilSeen(chests.tokens);
    return chests.count > 0;
}

void PostGameStepChests::run(Action callback) {
    OpenedChests chests(_bingoGameEndResult, OpenedChests::afterARound);
    open<Chests>(chestsKey, callback, [=](Chests& dialog) { dialog.init(chests, callback); });
}

void PostGameStepChests::skipStep(Action completeCallback) {
    LeftBehind::hasBeenSeen();
    PostGameStep::skipStep(std::move(completeCallback));
}

std::vector<PostGameNews> PostGameStepChests::news() {
    if (!_postGameQueue.hasMore(*this)) return {};
    int32_t count = OpenedChests(_bingoGameEndResult, OpenedChests::afterARound).count;
    return {{.picture = "icons/chest-closed",
             .amount = count,
             .words = StringLocalized("currency_chests", {count}).value(),
             .sash = unseen()}};
}

// Chest after chest

void Chests::Make(Step<Chests> initialization, const Text& key) {
    MonoModal::Make<Chests>(std::move(initialization), key);
}

void Chests::init(const OpenedChests& chests, Action callback) {
    initCallBack(std::move(callback));
    _tokens = chests.tokens;
    for (const Value& token : _tokens)
        if (!std::ranges::count(_kinds, kindOf(token))) _kinds.push_back(kindOf(token));
}

void Chests::make() {
    ModalPostGameStep::make();
    if (_tokens.empty()) return close();
    _toast->init(sumOf(_tokens));
    _toast->holdBackPayout();
    onClose.add(_toast.get(), &SharedInventoryToast1::resetInventory);
    _slotChestAmountText->setText(timesText(static_cast<int64_t>(_tokens.size())));
    animateSlotLikeChests();
}

// Many chests come quicker.
void Chests::animateSlotLikeChests() {
    double interval = std::min(_chestInterval, _allChestsDuration / static_cast<double>(_tokens.size()));
    _show = Sequence(this).append(_chestAnimation->drop()).append(_chestAnimation->open());
    for (size_t chest = 0; chest < _tokens.size(); ++chest)
        _show
            .call([this, chest] {
                countDown(_tokens.size() - chest - 1);
                createAndAnimateItem(_tokens[chest]);
            })
            .wait(interval);
    _show.append(_toast->animateDown(0.35f)).wait(_itemToAnchorDuration).call([this] { animateToInventory(); });
}

void Chests::animateChest() {
    Object& rewards = _rewardsDisplay->object();
    _show.kill();
    _chestItemParent->setActive(false);
    _rewardsDisplay->show(sumOf(_tokens));
    rewards.setScale(0);
    Action landed = whileAlive(this, [this] { finish(); });
    _show = Sequence(this)
                .append(_chestAnimation->drop())
                .join(_toast->animateDown(0.5f))
                .append(_chestAnimation->open())
                .append(tween::scaleTo(rewards, 1, 0.25).ease(Ease::OutBack))
                .append(tween::fadeTo(*_chestCanvasGroup, 0, 0.5))
                .join(tween::scaleTo(_chestCanvasGroup->object(), 0, 0.5).ease(Ease::InBack))
                .wait(1.5)
                .call([this, landed] {
                    SoundPlayer::PlaySoundClip(_rewardTweenSFX);
                    _rewardsDisplay->aToB({.callback = landed, .disableOrigin = true});
                })
                .append(tween::fadeTo(rewards, 0, 0.5))
                .call([this] { _toast->updateInventory(); });
}

void Chests::countDown(size_t left) {
    if (left == 0) return void(tween::fadeTo(*_counter, 0, 0.15));
    _slotChestAmountText->setText(timesText(static_cast<int64_t>(left)));
    tween::scaleTo(_counter->object(), 1, 0.15).from(Vec2{1.25f, 1.25f});
}

Vec2 Chests::anchorOf(const Text& kind) const {
    auto place = static_cast<float>(std::ranges::find(_kinds, kind) - _kinds.begin());
    return {(place - static_cast<float>(_kinds.size() - 1) / 2) * _anchorSpacing, 0};
}

void Chests::createAndAnimateItem(const Value& token) {
    _chestItemPayout->show(TabulonML::Make(List{token}));
    if (_chestItemPayout->chicklets().empty()) return;
    Ref<Object> item = _chestItemPayout->chicklets().front();
    _chestItemPayout->removeChicklet(item.get());
    item->setParent(_chestItemParent.get());
    item->setWorldPosition(_chestItemPayout->object().worldPosition());
    item->setScale(0);

    _chestAnimation->pop();
    SoundPlayer::PlaySoundClip(_chestBurstSFX);
    auto [gathered, first] = _mlTokensPopped.try_emplace(kindOf(token), item->get<ChickletMLToken2>());
    Sequence sequence(this);
    sequence.append(tween::scaleTo(item, 1, 0.3).ease(Ease::OutBack))
        .join(tween::moveBy(item, {0, 90}, 0.3))
        .append(tween::moveLocalTo(item, anchorOf(kindOf(token)), _itemToAnchorDuration))
        .join(tween::scaleTo(item, first ? _anchorTokenScale : 0.15f, _itemToAnchorDuration));
    if (first) return;
    sequence.call([this, item, sum = gathered->second] {
        sum->updateAmountText(item->get<ChickletMLToken2>()->amount());
        tween::scaleTo(sum->object(), _anchorTokenScale, 0.2).from(Vec2{1.2f, 1.2f} * _anchorTokenScale);
        item->destroy();
    });
}

void Chests::animateToInventory() {
    LeftBehind::hasBeenSeen();
    SoundPlayer::PlaySoundClip(_rewardTweenSFX);
    auto landing = std::make_shared<Threader>(1, whileAlive(this, [this] { finish(); }));
    for (auto& [kind, item] : _mlTokensPopped) {
        landing->claim();
        item->atob(
            {.callback = [landing] { landing->release(); }, .duration = _atoBSlotDuration, .disableOrigin = true});
    }
    Sequence(this)
        .append(tween::fadeTo(*_chestItemParent, 0, 0.3))
        .wait(static_cast<double>(_atoBSlotDuration))
        .call([this] { _toast->updateInventory(); })
        .append(tween::fadeTo(*_chestCanvasGroup, 0, 0.5))
        .call([landing] { landing->release(); });
}

void Chests::finish() {
    Sequence(this).append(_toast->animateUp(0.3f)).call([this] { close(); });
}

// All at once

void ChestOpen::Make(Step<ChestOpen> initialize, const Text& key) {
    MonoModal::Make<ChestOpen>(std::move(initialize), key);
}

void ChestOpen::make() {
    ModalPostGameStep::make();
    OpenedChests chests(_req, OpenedChests::allAtOnce);
    if (chests.count == 0) return close();
    _display->show(sumOf(chests.tokens));
    _toast->init(_display->totalML());
    onClose.add(_toast.get(), &SharedInventoryToast1::resetInventory);
    _displayCanvas->setAlpha(0);
    _chestNumText->setText(timesText(chests.count));
    _chestNumText->object().parent()->setActive(chests.count > 1);
    Sequence(this).append(_animatedChest->drop()).append(_animatedChest->open()).call([this] { onOpenChest(); });
}

void ChestOpen::onOpenChest() {
    Action landed = whileAlive(this, [this] {
        _toast->updateInventory();
        Sequence(this).wait(_lingers ? 2 : 1).call([this] { close(); });
    });
    _toast->holdBackPayout();
    Sequence sequence(this);
    sequence.append(tween::fadeTo(*_displayCanvas, 1, 0.5)).join(_animatedChest->pop());
    sequence.append(_toast->animateDown(0.5f)).wait(_lingers ? 1.5 : 0);
    TweenSequenceExtensions::AppendSound(sequence, _rewardSound)
        .call([this, landed] { _display->aToB({.callback = landed, .disableOrigin = true}); })
        .append(tween::fadeTo(*_displayCanvas, 0, 0.3));
}
