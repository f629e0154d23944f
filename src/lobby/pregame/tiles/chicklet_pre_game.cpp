#include "lobby/pregame/tiles/chicklet_pre_game.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/dates.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/shared_supply_item_display.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "features/store/cost/changed_price.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/buttons/shared_toggle.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "net/pipeline/server_request.hpp"

using Tile = ChickletPreGame;

class Tile::ParentState : public StateOf<Tile> {};
class Tile::StateLocked : public ParentState {};
class Tile::StateUnlocked : public ParentState {
    void enter() override { _m->updatePayout(); }
};

const ClassInfo Tile::info("ChickletPreGame", &MonoChicklet::info, makes<Tile>(),
                           {field("_displayCost", &Tile::_displayCost),
                            field("_displayPayout", &Tile::_displayPayout),
                            field("_textBoost", &Tile::_textBoost),
                            field("_payoutNote", &Tile::_payoutNote),
                            field("_experienceBoost", &Tile::_experienceBoost),
                            field("_suppliesBoost", &Tile::_suppliesBoost),
                            field("_clubRewardsArea", &Tile::_clubRewardsArea),
                            field("_suppliesArea", &Tile::_suppliesArea),
                            field("_collectionItemArea", &Tile::_collectionItemArea),
                            field("_lockedEventArea", &Tile::_lockedEventArea),
                            field("_lockedEventText", &Tile::_lockedEventText),
                            field("_imageRewardIcon", &Tile::_imageRewardIcon),
                            field("_imageRewardIcons", &Tile::_imageRewardIcons),
                            field("_featureKey", &Tile::_featureKey),
                            field("_autoPlayArea", &Tile::_autoPlayArea),
                            field("_autoPlayNotiff", &Tile::_autoPlayNotiff),
                            field("_autoPlayNotifParent", &Tile::_autoPlayNotifParent),
                            field("_buttonPlay", &Tile::_buttonPlay),
                            field("_buttonPlayImage", &Tile::_buttonPlayImage),
                            field("_levelText", &Tile::_levelText),
                            field("_levelSpriteCanvas", &Tile::_levelSpriteCanvas),
                            field("_scaleObjects", &Tile::_scaleObjects),
                            field("_whenLastPlayed", &Tile::_whenLastPlayed),
                            field("_unlessLastPlayed", &Tile::_unlessLastPlayed),
                            field("_grayScaleItems", &Tile::_grayScaleItems),
                            field("_greyscaleItemParents", &Tile::_greyscaleItemParents),
                            field("_greyscaleEventItemParents", &Tile::_greyscaleEventItemParents),
                            field("_sharedPopupText", &Tile::_sharedPopupText),
                            field("_tutorialButtonDisabledColor", &Tile::_tutorialButtonDisabledColor),
                            field("_tutorialDefaultDisabledColor", &Tile::_tutorialDefaultDisabledColor),
                            field("_designerPointMultText", &Tile::_designerPointMultText),
                            field("_designerPointsArea", &Tile::_designerPointsArea),
                            field("_bingoStreaksArea", &Tile::_bingoStreaksArea),
                            field("_bingoStreaksAreaCanvas", &Tile::_bingoStreaksAreaCanvas),
                            field("_bingoStreaksAreaAlphaOff", &Tile::_bingoStreaksAreaAlphaOff)},
                           {method("tapPlay", &Tile::tapPlay), method("tapProgressionItem", &Tile::tapProgressionItem),
                            method("tapCurrencyItem", &Tile::tapCurrencyItem),
                            method("tapRewardItem", &Tile::tapRewardItem),
                            method("tapCollectionItem", &Tile::tapCollectionItem),
                            method("tapCapsulePreEvent", &Tile::tapCapsulePreEvent),
                            method("tapStreak", &Tile::tapStreak), method("tapAutoPlay", &Tile::tapAutoPlay)});

namespace {
void showIf(const Ref<Object>& optional, bool shown) {
    if (optional) optional->setActive(shown);
}

void turnGrey(const std::vector<Ref<Object>>& parents) {
    for (const Ref<Object>& parent : parents)
        for (Image* image : parent->getAllBelow<Image>(true)) image->setGrey(0.85f);
}

void playEventRoomTutorial() {
    const Text key = "eventRoomEnter";
    if (Helpers::settingInt(Constants::Settings::NoTutorialRoom) == 1 && Helpers::TutorialAvailable(key))
        Helpers::TriggerTutorialWithKey(key);
}
}  // namespace

// The room

void Tile::initData(const TypeRowPtr& room) {
    MonoChicklet::initData(room);
    setRoomInfo(room);
    object().setName("light" + std::to_string(_room->boostLevel()));  // for whoever points at it
    showBoosts();
    showFeatures();
    showLock();
    showLastPlayed();
    endOfFrame([this] { updateDesignerPoints(); });
}

void Tile::setRoomInfo(const TypeRowPtr& room) {
    _room = std::make_shared<BingoRoomSettings>(room->id(), room->getJson("display_content"));
}

// A light multiplies most that a round brings, but not all by the same.
void Tile::showBoosts() {
    auto times = [](int32_t factor) { return "x" + Format::grouped(factor); };
    if (const Value& boost = _room->data()["boost_amount"]; _textBoost && !boost.none())
        _textBoost->setText(times(Helpers::ToInt32(boost)));
    auto show = [&](const Ref<Label>& label, std::string_view rule) {
        int32_t factor = _room->rule(rule);
        if (label) label->setText(factor > 1 ? times(factor) : "");
    };
    show(_experienceBoost, "player_xp_multiplier");
    show(_suppliesBoost, "capsule_multiplier");
}

void Tile::updateRoomLiveop(int32_t contentId) {
    _room->liveOp = LiveOps::FindItemByContentId(contentId);
}

bool Tile::autoPlayOffered() {
    TabulonMLPtr level = Helpers::settingBool("auto_play", false) ? Helpers::settingZML("auto_play_level") : nullptr;
    return level && level->canAfford();
}

void Tile::showFeatures() {
    showIf(_suppliesArea, Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::RoomsId));
    showIf(_clubRewardsArea, Game::Me()->alliance() != nullptr);
    if (_imageRewardIcon && !LiveOps::Unlocked()) _imageRewardIcon->object().setActive(false);
    showIf(_autoPlayArea, _room->boostLevel() >= FirstAutoPlayLight && autoPlayOffered());
    showIf(_autoPlayNotifParent, autoPlayOffered());

    bool events = Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::EventsId);
    bool open = events && (_featureKey == 0 || Helpers::IsFeatureUnlocked(_featureKey));
    showIf(_designerPointsArea, open && SharedDesignerPass::launched() && SalonSeason::currentPass() > 0);
    showIf(_bingoStreaksArea, open && BingoStreaks::doesGameContributeToStreak(_room->boostLevel(), 0));
    showIf(_lockedEventArea, !events);
    if (!_lockedEventArea || events) return;
    turnGrey(_greyscaleEventItemParents);
    _lockedEventText.apply({Helpers::getFeatureLevelReq(Constants::FeatureUnlocks::EventsId)});
}

void Tile::showLock() {
    TabulonMLPtr requirement = _type->getZML("req_ml");
    if (_featureKey > 0 ? Helpers::IsFeatureUnlocked(_featureKey) : requirement->canAfford())
        return void(toState<StateUnlocked>());
    _levelText.apply({Helpers::ToInt32(requirement->targetHuman())});
    toState<StateLocked>();
    if (_grayScaleItems) turnGrey(_greyscaleItemParents);
    if (_featureKey > 0 && _levelSpriteCanvas && Helpers::featureUnlockedByGamesPlayed(_featureKey))
        _levelSpriteCanvas->setAlpha(0);
}

// The light of the last round stands out, whatever its story; before any round the first one does.
void Tile::showLastPlayed() {
    TypeRowPtr last = TypeSelect::Select("bingo_rooms", Game::Me()->personal()->getInt("last_bingo_room"));
    bool own = state<StateUnlocked>() && _room->boostLevel() == (last ? last->getInt("card_boost_level") : 1);
    for (const Ref<Object>& each : _whenLastPlayed) each->setActive(own);
    for (const Ref<Object>& each : _unlessLastPlayed) each->setActive(!own);
}

// The cards

void Tile::setCardCountSelector(SharedCardCountSelectorV3* selector) {
    _cardCountSelector = selector;
    _followingCards = selector ? selector->onUpdate.add([this] { handleCardCount(); }) : Connection();
    if (selector) handleCardCount();
}

void Tile::handleCardCount() {
    setCardCount(_cardCountSelector->cardCount());
    jiggle();
}

void Tile::setCardCount(int32_t cards) {
    _cardCount = cards;
    _cost = _type->getZML("cost_ml", static_cast<float>(cards));
    if (!_displayCost->ChickletTemplateDefault())
        _displayCost->setChickletTemplateDefault(Helpers::settingString("pregame_cost_chicklet_fallback", {}));
    updateCostDisplay();
    if (state<StateUnlocked>()) updatePayout();
    if (const Value& note = _room->data()["pre_game_payout_note"]; _payoutNote && !note.none())
        _payoutNote->setText(StringLocalized(Convert::text(note), {cards}).value());
    if (_bingoStreaksAreaCanvas) _bingoStreaksAreaCanvas->setAlpha(cards == 1 ? _bingoStreaksAreaAlphaOff : 1);
    updateDesignerPoints();
}

void Tile::updateCostDisplay() {
    if (!_cost) return;
    _displayCost->clear(true);
    _displayCost->show(_cost);
}

void Tile::updatePayout() {
    if (!_displayPayout) return;
    Value payout = _room->data()["pre_game_payout_display"];
    if (payout.none() && _type->hasColumn("payout")) payout = _type->getRaw("payout");
    TabulonMLPtr shown = payout.none() ? nullptr : Helpers::ZMlHuman(TabulonML::Make(payout, float(_cardCount)));
    _displayPayout->clear(true);
    if (!shown || shown->target() <= 0) return;
    _displayPayout->show(shown);
    // All events count in one currency, but each has a picture of its own for it. It needs no second one below.
    auto* finds = _displayPayout->object().getBelow<ChickletMLToken2>();
    if (!finds || _rewardArt.empty()) return;
    int32_t amount = finds->amount() * (_boosterRuns ? 2 : 1);
    finds->overrideContent(_rewardArt, Format::grouped(amount), amount);
    if (_imageRewardIcon) _imageRewardIcon->object().setActive(false);
}

void Tile::updateDesignerPoints() {
    if (!_designerPointMultText || !_designerPointsArea || !_designerPointsArea->activeSelf()) return;
    _designerPointMultText->setText("+" + std::to_string(SalonSeason::pointsOfRound(_cardCount, _room->boostLevel())));
}

void Tile::jiggle() {
    constexpr std::pair<float, double> phases[] = {{0.85f, 0.07}, {1.2f, 0.14}, {0.85f, 0.14}, {1, 0.07}};
    _s.kill();
    _s = Sequence(this);
    double at = 0;
    for (auto [scale, seconds] : phases) {
        for (const Ref<Object>& each : _scaleObjects)
            _s.insert(at, tween::scaleTo(each, scale, seconds).ease(Ease::InOutCubic));
        at += seconds;
    }
}

// What else it shows

void Tile::setUpAutoToggle(SharedToggle* toggle) {
    _toggle = toggle;
    if (!toggle || !_autoPlayNotiff) return;
    _followingToggle = toggle->onStateChanged.add([this](MonoState*, MonoState* before) {
        if (before) jiggle();
        enableAutoPlayArea(_toggle->isOn());
    });
}

void Tile::enableAutoPlayArea(bool on) {
    showIf(_autoPlayNotiff, on);
}

void Tile::setCollectionItemArea(bool shown) {
    showIf(_collectionItemArea, shown);
}

int32_t Tile::supplyCount() const {
    auto* supplies = object().getBelow<SharedSupplyItemDisplay>();
    return supplies ? supplies->supplyCount() : 0;
}

void Tile::showSupplies(Object& tiles) {
    using Season = ProgressCraftingLiveOperation;
    auto supplies = Season::GetChickletSupplies(Season::Sort::LackingFirst);
    int32_t next = 0;
    for (Tile* tile : tiles.getAllBelow<Tile>()) {
        if (tile->supplyCount() == 0) continue;
        tile->object().getBelow<SharedSupplyItemDisplay>()->initSupplyItems(supplies, next);
        next += tile->supplyCount();
    }
}

void Tile::updateRewardArt(const Value& picture) {
    auto fill = [&](const Ref<Image>& image) {
        if (!image) return;
        Helpers::SetContent(image.get(), picture);
        image->object().setActive(true);
    };
    fill(_imageRewardIcon);
    std::ranges::for_each(_imageRewardIcons, fill);
    _rewardArt = Convert::text(picture);
    _booster.start(whileAlive(this, [this](int32_t secondsLeft) {
        bool runs = secondsLeft > 0;
        if (std::exchange(_boosterRuns, runs) != runs && _cardCount > 0) updatePayout();
    }));
    if (state<StateUnlocked>()) updatePayout();
}

void Tile::tapProgressionItem() {
    tapCurrencyItem(Constants::Currencies::MagicInk);
}

void Tile::tapRewardItem(int32_t currency) {
    ModalCurrencyInfo::Make({.rowId = currency, .picture = _rewardArt});
}

void Tile::tapCollectionItem() {
    if (_collectionItemId > 0) getItemInfo(_collectionItemId, "lo_item_generation");
}

void Tile::tapCapsulePreEvent() {
    if (_sharedPopupText) _sharedPopupText->animateScrollUpAndFade();
}

void Tile::tapStreak() {
    ModalMessage::Make(StringLocalized("streak_rule"));
}

void Tile::tapAutoPlay() {
    ModalMessage::Make(StringLocalized("auto_play_rule"));
}

void Tile::getItemInfo(int32_t id, const Text& table) {
    ModalCurrencyInfo::Make({.rowId = id, .rowSet = table});
}

// Play

void Tile::togglePlayButton(bool on) {
    _buttonPlayImage->setInteractable(on);
}

void Tile::restPlayButton(double seconds) {
    togglePlayButton(false);
    afterSeconds(seconds, [this] { togglePlayButton(true); });
}

void Tile::setButtonDisabledColor() {
    _buttonPlayImage->setColour(_tutorialButtonDisabledColor);
}

void Tile::setButtonDisabledDefault() {
    _buttonPlayImage->setColour(_tutorialDefaultDisabledColor);
}

void Tile::tapPlay() {
    if (_started || !_cost) return;
    if (TypeRowPtr now = tellChangedPrice(*_type, "cost_ml", _cardCount)) {
        _type = now;
        return setCardCount(_cardCount);
    }
    if (_cost->canAfford()) return play();

    *SharedVovudiVevovToast::DisableTapCreate = true;
    Action giveUp = [] { *SharedVovudiVevovToast::DisableTapCreate = false; };
    Action goOn = [giveUp, self = Ref(this)] {
        giveUp();
        if (self) self->play();
    };
    bool beginner = Helpers::settingInt(Constants::Settings::FTUERiggedProgression) == 1 &&
                    Helpers::settingZML(FtueRiggedStockupML, 1)->canAfford();
    if (beginner)
        ResolveML(_cost, goOn, giveUp, {}, Helpers::settingString(FtueRiggedStockupKey));
    else
        ResolveML(_cost, goOn, giveUp, _shopStockup);
}

Action Tile::pauseDialog(double seconds) {
    auto* dialog = object().getAbove<MonoModal>();
    return dialog ? dialog->interactabilityPause(seconds) : Action([] {});
}

void Tile::play() {
    constexpr int32_t beforeARound = 1, beforeAnEventRound = 2;
    constexpr double patience = 10;
    if (!Game::inLobby()) return startGame();

    if (eventPregame) playEventRoomTutorial();
    bool free = _displayCost->chicklets().empty();
    if (free && !_room->liveOp && _room->data()["roll_call"].none()) return startGame();
    Action goOn = whileAlive(this, [this, resume = pauseDialog(patience)] {
        resume();
        startGame();
    });
    RollCallLocation::Make(_room->liveOp ? beforeAnEventRound : beforeARound, goOn, &object())->fire();
}

// The round must find auto play as the switch shows it.
SharedToggle* Tile::unsavedToggle() const {
    SharedToggle* toggle = _toggle.get();
    if (_autoPlayArea)
        if (auto own = _autoPlayArea->getAllBelow<SharedToggle>(true); !own.empty()) toggle = own.front();
    bool differs = toggle && toggle->state() && toggle->isOn() != Game::Me()->personal()->getBool("auto_play");
    return differs ? toggle : nullptr;
}

void Tile::startGame() {
    if (_started || !Context::Get<BingoPrepare>()) return;
    _started = true;
    togglePlayButton(false);
    if (!_autoPlayArea) OnPlay();
    Action order = whileAlive(this, [this, resume = pauseDialog(0)] { orderRound(resume); });
    SharedToggle* toggle = unsavedToggle();
    toggle ? toggle->sendStateToServer(WaitingVeil::until(order)) : order();
}

void Tile::orderRound(Action resumeDialog) {
    int32_t cards = _cardCount;
    if (!_cardCountSelector && _room->liveOp)
        if (const Value* fixed = _room->liveOp->data().find("set_card_amount")) cards = Helpers::ToInt32(*fixed);
    auto answered = [this, resumeDialog](const ServerRequest* reply) {
        if (reply && reply->wasSuccessful()) return;
        _started = false;
        togglePlayButton(true);
        resumeDialog();
    };
    Context::Get<BingoPrepare>()->playBingoCore(cards, _room, whileAlive(this, answered));
}
