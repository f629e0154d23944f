/*
 * Offers more balls for a price, beside the prizes still to be won, and ends in one of two
 * callbacks. make() reads what initialize() stored, so that step has to come first; it then fills
 * the view, borrows the room's ball counter and slides everything in. Giving up slides out
 * straight away. Buying goes from the shop item's answer to sendBalls(), then afterBallsLanded(),
 * and only then slides out and calls the buyer's action.
 */
#include "room/offers/modal_add_more_balls.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "features/store/offers/shop_item.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"
#include "fx/tween/named_eases.hpp"
#include "room/balls/bingo_ball.hpp"
#include "room/counters/count_displays.hpp"
#include "room/counters/shared_bingo_ball_counter.hpp"
#include "room/prizes/chicklet_card_item_display.hpp"
#include "room/progress/fail_safe.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo ModalAddMoreBalls::info(
    "ModalAddMoreBalls", &MonoModalAnimated::info, makes<ModalAddMoreBalls>(),
    {field("_counterAnchor", &ModalAddMoreBalls::_counterAnchor), field("_content", &ModalAddMoreBalls::_content),
     field("_mascotAnchor", &ModalAddMoreBalls::_mascotAnchor),
     field("_currencyDisplay", &ModalAddMoreBalls::_currencyDisplay),
     field("_buyButtonMachine", &ModalAddMoreBalls::_buyButtonMachine),
     field("_giveUpButton", &ModalAddMoreBalls::_giveUpButton),
     field("_prizeDisplay", &ModalAddMoreBalls::_prizeDisplay), field("_itemTray", &ModalAddMoreBalls::_itemTray),
     field("_ballImages", &ModalAddMoreBalls::_ballImages), field("_fadeGroup", &ModalAddMoreBalls::_fadeGroup),
     field("_offerText", &ModalAddMoreBalls::_offerText), field("_flySound", &ModalAddMoreBalls::_flySound),
     field("_mascotOffPosition", &ModalAddMoreBalls::_mascotOffPosition),
     field("_maxItemDisplay", &ModalAddMoreBalls::_maxItemDisplay),
     field("_mascotPath", &ModalAddMoreBalls::_mascotPath)},
    {method("tapGiveUp", &ModalAddMoreBalls::tapGiveUp)});

namespace {
const DialogSample moreBallsSample("modal_add_more_balls", nullptr);
constexpr double slideSeconds = 0.5;
constexpr float counterIn = -65, mascotIn = -100;

// Wraps an amount as a one-cell "+=" change, the form in which _prizeDisplay takes a prize. Here
// it is only shown; nothing in this dialog resolves it.
TabulonMLPtr currencyGift(int32_t currency, int32_t amount) {
    return TabulonML::Make(List{Map{{"type", "cell"},
                                    {"rowSet", "currencies"},
                                    {"rowKey", std::to_string(currency)},
                                    {"column", "amount"},
                                    {"operator", "+="},
                                    {"target", amount},
                                    {"cmb", 1}}});
}
}  // namespace

void ModalAddMoreBalls::Make(Action afterBuy, Action giveUp, std::vector<CardItemPtr> remainingItems,
                             Step<ModalAddMoreBalls> initialize, const Text& key) {
    MonoModal::Make<ModalAddMoreBalls>(
        [=](ModalAddMoreBalls& offer) {
            // Runs before the caller's own step, so that the step can override what the data row
            // set, for instance with initMaxItemDisplay().
            offer.initialize(afterBuy, giveUp, remainingItems);
            if (initialize) initialize(offer);
        },
        key);
}

void ModalAddMoreBalls::initialize(Action afterBuy, Action giveUp, std::vector<CardItemPtr> remainingItems) {
    _buyAction = std::move(afterBuy);
    _giveUpAction = std::move(giveUp);
    _remainingItems = std::move(remainingItems);

    Map row = data().value_or(Map());
    // The row's limit wins over the authored one. A value that can't be read as a number becomes
    // -1, which means no limit.
    if (row.has("max_item_display")) _maxItemDisplay = Convert::integer32(row["max_item_display"]).value_or(-1);
    // An authored path wins; the row's bundle and acronym only fill in an empty one. If there is
    // still no path, the mascot already under the anchor stays.
    if (_mascotPath.empty() && row.has("acronym"))
        _mascotPath = Format::compose(GenericMascotPath, std::array{row["bundle"], row["acronym"]});
    if (_mascotPath.empty() || !_mascotAnchor) return;
    _mascotAnchor->destroyChildren();  // the house's own
    Helpers::CreateSceneObject(_mascotPath, [](Object& mascot) { mascot.setScale(0.75f); }, _mascotAnchor.get());
}

ModalAddMoreBalls& ModalAddMoreBalls::initMaxItemDisplay(int32_t limit) {
    _maxItemDisplay = limit;
    return *this;
}

void ModalAddMoreBalls::make() {
    MonoModalAnimated::make();
    auto* information = Context::Get<BingoInformation>();
    if (!information) return close();

    _shopItem = std::make_shared<ShopItem>(
        information->bingoRoomSettings()->bingoRoomRules()->getInt("call_more_balls_shop_id"));
    if (_shopItem->cost()) _shopItem->cost()->activateEvents();
    _buyButtonMachine->setState(_shopItem->offeringType());
    _buyButtonMachine->setPrice(*_shopItem);
    _buyButtonMachine->onBuy.add(this, &ModalAddMoreBalls::tapBuyMoreBalls);
    // The text counts the authored images, and sendBalls() flies one ball for each of them, so the
    // number promised and the number seen landing both change with that list.
    _offerText.apply({_ballImages.size()});
    dressBalls();
    showRemainingPrizes();
    borrowBallCounter();
    slideIn();
}

// What it shows

void ModalAddMoreBalls::dressBalls() {
    // One ball is borrowed from the pool as a pattern for all the images and given back
    // afterwards. Without it the images keep their authored look.
    BingoBall* worn = BingoBall::fromPool(BingoBall::equippedTemplate());
    if (!worn) return;
    for (size_t i = 0; i < _ballImages.size(); ++i) {
        Object* face = _ballImages[i]->object().child("face");
        worn->dress(*_ballImages[i], face ? face->get<Image>() : nullptr, i);
    }
    worn->returnToPool();
}

// Sums up the remaining items by kind first and shows them afterwards, so each kind takes one
// place however many items it has. The order of showing is the order of importance: when
// _maxItemDisplay is short, the later kinds drop out, the tournament points first.
void ModalAddMoreBalls::showRemainingPrizes() {
    using namespace Constants::Currencies;
    std::map<int32_t, int32_t> currencies;
    std::vector<CardItemDisplayData> collection;
    int32_t bonusCells = 0;
    // Rounded up, so 1.2 counts as 2: a collection item with target 3 then adds 6. Currencies are
    // summed without it.
    auto multiplier = static_cast<int32_t>(std::ceil(
        Context::Get<BingoInformation>()->bingoRoomSettings()->bingoRoomRules()->getFloat("overall_multiplier")));
    for (const CardItemPtr& item : _remainingItems) {
        if (item->rowSet() == "lo_item_generation") {
            auto same = std::ranges::find(collection, item->rowKey(), &CardItemDisplayData::cardItemId);
            // A kind not met before is appended with amount 0, and the next line adds to new and
            // known entries alike. This keeps the kinds in the order in which they first appear.
            if (same == collection.end()) same = collection.emplace(same, item, 0);
            same->setAmount(same->amount() + item->target() * multiplier);
        } else if (item->rowSet() == "power_ups" && item->rowKey() == Constants::PowerUps::InstantWinId)
            currencies[BingosId] += item->value();
        else if (item->rowSet() == TableName && item->rowKey() == TournamentPointsId)
            ++bonusCells;
        else if (item->rowSet() == TableName)
            currencies[item->rowKey()] += item->value();
    }

    // Hands out the places, one per call. A negative limit never runs out, 0 gives none, and 2
    // gives true, true, then false. The count lives in the lambda, so all the calls below share
    // it.
    auto takePlace = [left = _maxItemDisplay]() mutable { return left < 0 || (left > 0 && left--); };
    auto showCurrency = [&](int32_t id) {
        // The amount is tested first, so that a currency with nothing to win doesn't use up a
        // place.
        if (currencies[id] > 0 && takePlace())
            _prizeDisplay->show(currencyGift(id, currencies[id]), MLDisplay::Shown::Keep);
    };
    showCurrency(BingosId);
    for (const CardItemDisplayData& kind : collection)
        if (takePlace())
            _itemTray->addDefaultChicklet<ChickletCardItemDisplay>(
                [&](auto& entry) { entry.init(kind.cardItem(), kind.amount()); });
    for (int32_t id : {ClubBallId, ChestId, MinigameId, PuzzlePieceId}) showCurrency(id);
    if (takePlace())
        _itemTray->addDefaultChicklet<ChickletCardItemDisplay>(
            [&](auto& entry) { entry.init(TournamentPointsId, pointsToWin(bonusCells), false); });
}

// Reckons as if all the available daubs were made. With 10 daubs at 5 points and 2 bonus cells at
// 20 it is 50 + 40 = 90; the two doublings multiply, so both together make it 360.
int32_t ModalAddMoreBalls::pointsToWin(int32_t bonusCells) const {
    auto* information = Context::Get<BingoInformation>();
    auto* score = Context::Get<ScoreKeeping>();
    int32_t points = information->availableDaubCount() * score->xpPerDaub() + bonusCells * score->xpPerBonusCellPrize();
    return points * (information->daubDoubleXP() ? 2 : 1) * (information->daubDoublePayout() ? 2 : 1);
}

// It stands above the veil meanwhile, and goes back however the dialog ends.
void ModalAddMoreBalls::borrowBallCounter() {
    SharedBingoBallCounter* counter = SharedBingoBallCounter::Instance();
    if (!counter) return;
    _ballCounter = &counter->object();
    // Parent and index have to be read before the counter moves, as they describe its old place.
    _counterParent = _ballCounter->parent();
    _counterIndex = _ballCounter->siblingIndex();
    _ballCounter->setParent(_counterAnchor.get(), Placement::KeepWorld);
    onClose.add(this, &ModalAddMoreBalls::returnBallCounter);
}

void ModalAddMoreBalls::returnBallCounter() {
    // Nothing was borrowed, or the counter or its old parent is gone: there is no place to go back
    // to.
    if (!_ballCounter || !_counterParent) return;
    _ballCounter->setParent(_counterParent.get(), Placement::KeepWorld);
    // After the parent, since the index counts among that parent's children.
    _ballCounter->setSiblingIndex(_counterIndex);
}

// Coming and going

void ModalAddMoreBalls::slideIn() {
    tween::moveXTo(_mascotAnchor, mascotIn, slideSeconds).from(_mascotOffPosition).ease(Ease::OutBack, 1.1);
    tween::moveYTo(_currencyDisplay, counterIn, slideSeconds).from(-counterIn).ease(Ease::OutBack, 1.1);
    tween::moveXTo(_content, 0, slideSeconds).from(object().width()).ease(Ease::OutBack, 1.1);
}

// All four movements run together for half a second. The dialog closes before the callback is
// called, so the callback must not count on it still being open.
void ModalAddMoreBalls::slideOut(Action then) {
    Sequence(this)
        .append(tween::moveXTo(_mascotAnchor, _mascotOffPosition, slideSeconds).ease(Ease::InBack, 1.1))
        .join(tween::moveYTo(_currencyDisplay, -counterIn, slideSeconds)
                  .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1)))
        .join(tween::scaleTo(_content, 0, slideSeconds).ease(Ease::InBack, 1.1))
        .join(tween::fadeTo(_fadeGroup.get(), 0, slideSeconds).ease(Ease::InQuad))
        .onComplete([this, then = std::move(then)] {
            close();
            if (then) then();
        });
}

// Answers

void ModalAddMoreBalls::setButtonsInteractable(bool interactable) {
    _buyButtonMachine->setInteractable(interactable);
    _giveUpButton->setInteractable(interactable);
}

void ModalAddMoreBalls::tapGiveUp() {
    // Both buttons go dead before the slide, so that a second tap can't start another one or a
    // purchase.
    setButtonsInteractable(false);
    slideOut(_giveUpAction);
}

void ModalAddMoreBalls::tapBuyMoreBalls() {
    if (_purchaseInProgress) return;
    TabulonMLPtr cost = _shopItem->cost();
    // A cost the player can't meet goes to ResolveML and the tap ends there. The buttons stay
    // live, so he can tap again afterwards.
    if (cost && !cost->canAfford()) return void(ResolveML(cost));

    _purchaseInProgress = true;
    setButtonsInteractable(false);
    _buyButtonMachine->setBuying(true);
    // Read before the purchase and carried along in the callback; an item without a cost counts as
    // 0.
    auto price = static_cast<int32_t>(cost ? cost->targetHuman() : 0);
    // whileAlive ties both callbacks to the dialog. The first leaves the buttons dead and the
    // purchase marked as running, because the dialog goes away once the balls have landed; the
    // second undoes both for another try.
    _shopItem->buy(whileAlive(this, [this, price](const TabulonMLPtr&, const ServerRequest&) { sendBalls(price); }),
                   whileAlive(this, [this] {
                       _purchaseInProgress = false;
                       _buyButtonMachine->setBuying(false);
                       setButtonsInteractable(true);
                   }));
}

// Reports the price and writes the log at once, then lets the balls fly. The displays count up
// with the landings, not with the purchase.
void ModalAddMoreBalls::sendBalls(int32_t pricePaid) {
    Context::Get<ActiveCards>()->player().updateClubPointsSpent(pricePaid);
    Context::Get<BingoGameLogger>()->triggerLog();
    if (auto* mascot = object().getBelow<SkeletonCharacterAnimation>()) mascot->playExciteOnStart();

    SoundPlayer::PlaySoundClip(_flySound);
    Sequence all(this);
    double at = 0;
    for (const Ref<Image>& image : _ballImages) {
        Airborne ball = image->object();
        Sequence flight(this);
        // Part of the flight, so each ball rises to the top layer only when its own turn comes.
        flight.call([ball] {
            TransformExtensions::SetCanvasLayer(*ball.get(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
        });
        // Without a borrowed counter the balls fly to the dialog itself.
        ABAnimation::Anim_BurstSuck(flight, *ball.get(), _ballCounter ? _ballCounter.get() : &object(), 0.5);
        flight.call([ball] {
            if (auto* display = BingoOthersDisplay::Instance()) display->addMoreBalls(1);
            if (auto* counter = SharedBingoBallCounter::Instance()) counter->addMoreBalls(1);
            ball.land();
        });
        // exchange returns the old time and stores the next, so the flights start at 0, 0.2, 0.4
        // seconds and so on.
        all.insert(std::exchange(at, at + 0.2), flight);
    }
    all.onComplete([this] { afterBallsLanded(); });
}

void ModalAddMoreBalls::afterBallsLanded() {
    if (auto* shown = LocalInventoryManager::Instance())
        shown->resetLocalRow("currencies", {Constants::Currencies::PinkTicketId});
    // The action is copied into the callback, which doesn't touch the dialog, as it runs after
    // close(). The progress bar is brought up to date last, after the buyer's action.
    slideOut([bought = _buyAction] {
        if (bought) bought();
        if (auto* bar = SharedBingoRoomBallProgress::Instance()) bar->forceUpdateBallProgress();
    });
}
