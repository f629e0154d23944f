#include "lobby/postgame/capsules/modal_post_game_capsule.hpp"

#include "base/value/convert.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/tokens/chicklet_ml_token_supply_box.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/reward_flight.hpp"
#include "lobby/postgame/capsules/shared_post_game_capsule_intro.hpp"
#include "lobby/postgame/frame/fast_forward.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"

using CapsuleDialog = ModalPostGameCapsule;

const ClassInfo CapsuleDialog::info("ModalPostGameCapsule", &ModalPostGameStep::info, makes<CapsuleDialog>(),
                                    {field("_intro", &CapsuleDialog::_intro),
                                     field("_textTitle", &CapsuleDialog::_textTitle),
                                     field("_titleCanvasGroup", &CapsuleDialog::_titleCanvasGroup),
                                     field("_openAllCanvas", &CapsuleDialog::_openAllCanvas),
                                     field("_titleArea", &CapsuleDialog::_titleArea),
                                     field("_buttonTransform", &CapsuleDialog::_buttonTransform),
                                     field("_backingAreaTransform", &CapsuleDialog::_backingAreaTransform),
                                     field("_summaryArea", &CapsuleDialog::_summaryArea),
                                     field("_supplyCloneParent", &CapsuleDialog::_supplyCloneParent),
                                     field("_host", &CapsuleDialog::_host),
                                     field("_collectButton", &CapsuleDialog::_collectButton),
                                     field("_lowRarityCapsules", &CapsuleDialog::_lowRarityCapsules),
                                     field("_medRarityCapsules", &CapsuleDialog::_medRarityCapsules),
                                     field("_highRarityCapsules", &CapsuleDialog::_highRarityCapsules),
                                     field("_capsuleSpacing", &CapsuleDialog::_capsuleSpacing),
                                     field("_shedController", &CapsuleDialog::_shedController),
                                     field("_supplySpacing", &CapsuleDialog::_supplySpacing),
                                     field("_tray2", &CapsuleDialog::_tray2),
                                     field("_titleTweenSpeed", &CapsuleDialog::_titleTweenSpeed),
                                     field("_backingAreaTweenSpeed", &CapsuleDialog::_backingAreaTweenSpeed),
                                     field("_buttonTransformTweenSpeed", &CapsuleDialog::_buttonTransformTweenSpeed),
                                     field("_chargerTweenOnDuration", &CapsuleDialog::_chargerTweenOnDuration),
                                     field("_openLow", &CapsuleDialog::_openLow),
                                     field("_openMed", &CapsuleDialog::_openMed),
                                     field("_openHigh", &CapsuleDialog::_openHigh),
                                     field("_openAll", &CapsuleDialog::_openAll),
                                     field("_collectSuppliesTween", &CapsuleDialog::_collectSuppliesTween)},
                                    {method("tapOpenAll", &CapsuleDialog::tapOpenAll),
                                     method("tapCollect", &CapsuleDialog::tapCollect)});

namespace {
constexpr const char *capsuleKey = "modal_postgame_capsule", *supplyTable = "crafting_items";

const DialogSample capsuleSample(capsuleKey, [] {
    List supplies;
    for (int32_t id : {1, 1, 2, 9, 16, 20, 27})
        supplies.add(Helpers::CreatePayoutZML(supplyTable, id, "+=", 1)->tokens().front()->asArray());
    CapsuleDialog::Make([=](CapsuleDialog& dialog) { dialog.postGameSetup({}, Map{{"capsule_supplies", supplies}}); },
                        capsuleKey);
});

// None for a token that is no supply.
TypeRowPtr supplyOf(const TabulonMLPtr& token) {
    auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
    return cell && cell->rowSet() == supplyTable ? TypeSelect::Select(supplyTable, Value(cell->rowKey())) : nullptr;
}

CapsuleDialog::Supplies suppliesIn(const Value& reply) {
    const List* tokens = reply["capsule_supplies"].ifList();
    CapsuleDialog::Supplies supplies = TabulonML::Make(tokens ? *tokens : List())->tokens();
    std::erase_if(supplies, [](const TabulonMLPtr& token) { return !supplyOf(token) || token->target() < 1; });
    return supplies;
}

constexpr const char* tutorial = "tutorialCapsule";
bool teaches() {
    return Helpers::TutorialRow(tutorial) && Helpers::TutorialAvailable(tutorial);
}

PostGameCapsuleIntro lastRound() {
    auto* round = Context::Get<BingoInformation>();
    if (!round) return {};
    PostGameCapsuleIntro data;
    data.boostLevel = round->bingoRoomSettings()->boostLevel();
    data.bingos = Context::Get<ScoreKeeping>()->bingoTotal();
    if (BingoStreaks::doesGameContributeToStreak(data.boostLevel, round->cardAmount()))
        data.lamps = BingoStreaks::getCurrentStreakFromPregame();
    return data;
}
}  // namespace

bool PostGameStepCapsule::isAvailable() {
    return !suppliesIn(_bingoGameEndResult).empty();
}

// The first are opened by hand, and rare ones are a surprise.
bool PostGameStepCapsule::isMoment() {
    return teaches() || std::ranges::any_of(suppliesIn(_bingoGameEndResult), [](const TabulonMLPtr& token) {
               return ChickletPostGameCapsule::tierOf(supplyOf(token)->getInt("rarity")) ==
                      ChickletPostGameCapsule::Tier::High;
           });
}

std::vector<PostGameNews> PostGameStepCapsule::news() {
    double count = 0;
    for (const TabulonMLPtr& token : suppliesIn(_bingoGameEndResult)) count += token->target();
    return {{"ui/shed-closed", std::llround(count), StringLocalized("currency_supplies", {count}).value()}};
}

void PostGameStepCapsule::run(Action callback) {
    open<CapsuleDialog>(capsuleKey, callback, [=, this](CapsuleDialog& dialog) {
        dialog.postGameSetup(callback, _bingoGameEndResult);
        dialog.initPostGameQueue(_postGameQueue);
    });
}

// Setting up

void CapsuleDialog::Make(Step<CapsuleDialog> initialization, const Text& key) {
    MonoModal::Make<CapsuleDialog>(std::move(initialization), key);
}

void CapsuleDialog::postGameSetup(Action callback, const Value& req) {
    initPostGameResult(req).initCallBack(std::move(callback));
}

std::array<ChickletPostGameCapsule*, 3> CapsuleDialog::capsules() const {
    return {_lowRarityCapsules.get(), _medRarityCapsules.get(), _highRarityCapsules.get()};
}

bool CapsuleDialog::anyAvailable() const {
    return std::ranges::any_of(capsules(), &ChickletPostGameCapsule::available);
}

void CapsuleDialog::make() {
    ModalPostGameStep::make();
    Supplies supplies = suppliesIn(_req);
    if (supplies.empty()) return close();

    PostGameCapsuleIntro round = lastRound();
    fillCapsules(supplies, round);
    const char* title = round.bingos > 0 ? "bingo_result_bingos" : "currency_supplies";
    _textTitle->setText(StringLocalized(title, {round.bingos}).value());
    for (Object* later : {_titleArea.get(), _buttonTransform.get(), _backingAreaTransform.get(), _host.get(),
                          &_shedController->object()})
        later->setActive(false);
    _shedController->toState<StateClosed>();
    _intro->init(round, _req);
    _intro->animateIntro().call([this, lamps = round.lamps] { animateIn(lamps); });
}

// Those that hold something stand together in the middle.
void CapsuleDialog::fillCapsules(const Supplies& supplies, PostGameCapsuleIntro& round) {
    using Tier = ChickletPostGameCapsule::Tier;
    std::array<Supplies, 3> tiers;
    for (const TabulonMLPtr& token : supplies) {
        int32_t rarity = round.capsuleRarities.emplace_back(supplyOf(token)->getInt("rarity"));
        tiers[static_cast<size_t>(ChickletPostGameCapsule::tierOf(rarity))].push_back(token);
    }
    const SoundClipPtr sounds[] = {_openLow, _openMed, _openHigh};
    auto filled = static_cast<float>(3 - std::ranges::count_if(tiers, &Supplies::empty));
    float x = (1 - filled) * _capsuleSpacing / 2;
    for (size_t tier = 0; tier < tiers.size(); ++tier) {
        ChickletPostGameCapsule* capsule = capsules()[tier];
        capsule->initChicklet(
            tiers[tier], round.boostLevel, static_cast<Tier>(tier), sounds[tier], [this] { toRewardScreen(); },
            [this, capsule] { displayTierRewards(capsule->supplies()); });
        capsule->object().setAnchoredPosition({x, capsule->object().anchoredPosition().y});
        if (capsule->available()) x += _capsuleSpacing;
    }
    round.commonCapsule = _lowRarityCapsules->capsuleVisualTransform();
    round.rareCapsule = _medRarityCapsules->capsuleVisualTransform();
    round.epicCapsule = _highRarityCapsules->capsuleVisualTransform();
}

void CapsuleDialog::animateIn(int32_t lamps) {
    auto grow = [](Object& part, Vec2 from, double seconds) {
        part.setActive(true);
        part.setScale(from);
        return tween::scaleTo(part, 1, seconds).ease(Ease::OutBack, 1);
    };
    _host->setActive(true);
    Sequence sequence(this);
    sequence.append(grow(*_backingAreaTransform, {1, 0}, _backingAreaTweenSpeed))
        .join(grow(*_titleArea, {}, _titleTweenSpeed))
        .join(grow(_shedController->object(), {}, _titleTweenSpeed))
        .join(tween::moveYTo(_host, -_host->height(), _backingAreaTweenSpeed).from());
    for (ChickletPostGameCapsule* capsule : capsules()) sequence.insert(0.1, capsule->animateIn());
    if (lamps >= BingoStreaks::SuperChargerStreak)
        sequence.insert(0.2, _intro->tweenSuperChargeOn())
            .wait(_chargerTweenOnDuration)
            .append(_intro->tweenSuperChargerApply());
    sequence.call([this, grow] {
        grow(*_buttonTransform, {}, _buttonTransformTweenSpeed);
        offerCapsules();
    });
}

void CapsuleDialog::offerCapsules() {
    showChoice(true);
    if (_queue) _queue->giveWay(false);
    bool taught = teaches();
    if (!taught && !FastForward::chosen()) return;
    _openAllCanvas->object().setActive(false);
    if (taught) return Helpers::TriggerTutorialWithKey(tutorial);
    for (ChickletPostGameCapsule* capsule : capsules()) capsule->toggleButtonInteractable(false);
    Sequence(this).wait(0.5).call([this] { tapOpenAll(); });
}

// Opening

void CapsuleDialog::showChoice(bool shown) {
    _choosing = shown;
    _openAllCanvas->setTakesTaps(shown);
    for (CanvasGroup* group : {_openAllCanvas.get(), _titleCanvasGroup.get()})
        tween::fadeTo(group, shown ? 1 : 0, 0.25);
    if (shown) std::ranges::for_each(capsules(), &ChickletPostGameCapsule::FadeIn);
}

void CapsuleDialog::toRewardScreen() {
    showChoice(false);
    std::ranges::for_each(capsules(), &ChickletPostGameCapsule::animateOpenSequence);
}

void CapsuleDialog::tapOpenAll() {
    if (!_choosing) return;
    showChoice(false);
    SoundPlayer::PlaySoundClip(_openAll);
    Supplies all;
    Sequence sequence(this);
    for (ChickletPostGameCapsule* capsule : capsules()) {
        if (!capsule->available()) continue;
        sequence.insert(0, capsule->animateOpen());
        capsule->opened = true;
        all.insert(all.end(), capsule->supplies().begin(), capsule->supplies().end());
    }
    sequence.call([this, all] {
        for (ChickletPostGameCapsule* capsule : capsules()) capsule->object().setActive(false);
        displayTierRewards(all);
    });
}

CapsuleDialog::Supplies CapsuleDialog::sortNewTokens(Supplies tokens) {
    std::ranges::stable_sort(tokens, {}, [](const TabulonMLPtr& token) {
        TypeRowPtr supply = supplyOf(token);
        TabulonRowPtr mine = Game::Me()->getRowSet(supplyTable)->get(supply->id());
        return std::tuple(mine && mine->getInt("seen") == 1, -supply->getInt("rarity"), -supply->id());
    });
    return tokens;
}

void CapsuleDialog::displayTierRewards(const Supplies& tokens) {
    _summaryArea->setActive(true);
    _tray2->clear();
    _displayedTokens.clear();
    TabulonMLPtr payout = TabulonML::Make(List());
    for (const TabulonMLPtr& token : sortNewTokens(tokens)) {
        payout->merge(token);
        for (double left = std::nearbyint(token->target()); left > 0; --left)
            _displayedTokens.push_back(_tray2->addDefaultChicklet<ChickletMLTokenSupplyBox>([&](auto& item) {
                item.setToken(std::static_pointer_cast<TabulonMLLeaf>(token));
                item.getGridPos(*_supplyCloneParent);
            }));
    }
    layOutSupplies();

    if (_queue) _queue->giveWay(false);
    _collectButton->object().setActive(true);
    float seconds = Helpers::settingFloat(Constants::Settings::PostGameCapsuleCollectDuration);
    _timer = TickingTimer(this, 1, [this, left = seconds]() mutable {
        if (isOnTop() && --left <= 0) tapCollect();
    });
    nextFrame([payout] {
        *SharedVovudiVevovToast::DisableTapCreate = true;
        ProgressCraftingLiveOperation::TryShowToast(payout);
        *SharedVovudiVevovToast::DisableTapCreate = false;  // there may be no toast that would clear it
    });
}

// However many they are, they fill the panel: with each further row they are smaller, and more stand in it.
void CapsuleDialog::layOutSupplies() {
    auto mostIn = [](int rows) { return rows * 27 / 10; };
    auto count = static_cast<int>(_displayedTokens.size());
    int fitting = 2;
    while (fitting * mostIn(fitting) < count) ++fitting;
    _summaryArea->setScale(2 / static_cast<float>(fitting));

    int rows = (count + mostIn(fitting) - 1) / mostIn(fitting), columns = (count + rows - 1) / std::max(rows, 1);
    for (int i = 0; i < count; ++i) {
        int row = i / columns, inRow = std::min(columns, count - row * columns);
        _displayedTokens[static_cast<size_t>(i)]->object().setAnchoredPosition(
            {_supplySpacing.x * static_cast<float>(2 * (i % columns) + 1 - inRow) / 2,
             _supplySpacing.y * static_cast<float>(rows - 1 - 2 * row) / 2});
    }
}

// Collecting

void CapsuleDialog::tapCollect() {
    if (_displayedTokens.empty()) return;
    _timer.dispose();
    _shedController->toState<StateOpen>();
    _collectButton->object().setActive(false);
    _supplyCloneParent->destroyChildren();
    SoundPlayer::PlaySoundClip(_collectSuppliesTween);
    Sequence sequence(this);
    double interval = std::min(0.06, 0.3 / static_cast<double>(_displayedTokens.size()));
    for (const Ref<ChickletMLTokenSupplyBox>& item : std::exchange(_displayedTokens, {}))
        sequence.wait(interval).call([item] {
            RewardFlight{.art = item->sprite(),
                         .from = item->object().worldPosition(),
                         .receiver = "shedIcon",
                         .spread = 0,
                         .size = 120}
                .start();
            tween::scaleTo(item->object(), 0, 0.2);
        });
    sequence.wait(0.8).call([this] { afterCollect(); });
}

void CapsuleDialog::afterCollect() {
    _shedController->toState<StateClosed>();
    _summaryArea->setActive(false);
    if (anyAvailable()) return showChoice(true);
    Sequence(this)
        .append(tween::scaleYTo(_backingAreaTransform, 0, _backingAreaTweenSpeed).ease(Ease::InBack, 1))
        .join(tween::scaleTo(_shedController->object(), 0, _backingAreaTweenSpeed).ease(Ease::InBack))
        .join(tween::moveYTo(_host, -_host->height(), _backingAreaTweenSpeed).ease(Ease::InQuad))
        .call([this] { close(); });
}
