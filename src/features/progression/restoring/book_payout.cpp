#include "features/progression/restoring/book_payout.hpp"

#include "common/game/deferred.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/overlays.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo BookPayout::info(
    "BookPayout", &Component::info, makes<BookPayout>(),
    {field("_group", &BookPayout::_group), field("_tokenCenter", &BookPayout::_tokenCenter),
     field("_amount", &BookPayout::_amount), field("_centerPop", &BookPayout::_centerPop),
     field("_wallet", &BookPayout::_wallet), field("_tokenReceiver", &BookPayout::_tokenReceiver),
     field("_potionABAnimationLength", &BookPayout::_potionABAnimationLength), field("_pace", &BookPayout::_pace),
     field("_toCenterSound", &BookPayout::_toCenterSound), field("_burstSound", &BookPayout::_burstSound),
     field("_flightSound", &BookPayout::_flightSound)});

int32_t BookPayout::tokensOf(TabulonML& payout, int32_t currency) {
    double sum = 0;
    for (const TabulonMLPtr& token : payout.tokens())
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
            cell && cell->rowSet() == "currencies" && Convert::integer32(cell->rowKey()) == currency)
            sum += cell->target();
    return static_cast<int32_t>(sum);
}

int32_t BookPayout::tokensOf(const Value& payout, int32_t currency) {
    TabulonMLPtr tokens = Helpers::GetZML(payout);
    return tokens ? tokensOf(*tokens, currency) : 0;
}

// The counters begin at what the player has before the book's claims, and end at the server's amounts however it ends.
void BookPayout::onCreated() {
    _walletAway = _wallet->anchoredPosition();
    if (auto* amounts = LocalInventoryManager::Instance()) amounts->resetAllLocalRows();
}

void BookPayout::onDestroyed() {
    if (auto* amounts = LocalInventoryManager::Instance()) amounts->resetAllLocalRows();
}

void BookPayout::countIn(TabulonML& payout) {
    if (auto* amounts = LocalInventoryManager::Instance()) amounts->addZmlToLocal(payout);
}

void BookPayout::holdBack(TabulonML& payout) {
    if (auto* amounts = LocalInventoryManager::Instance()) amounts->subtractZmlFromLocal(payout);
}

void BookPayout::park(ChickletProgressionMilestone& marker) {
    _floatingAtoBSequences.push_back(marker.doPayout(_tokenCenter->object().parent()));
}

void BookPayout::releaseParked() {
    for (auto& parked : std::exchange(_floatingAtoBSequences, {})) parked.triggerFinalAnimation();
}

Sequence BookPayout::present(const TabulonMLPtr& payout, Action onShown) {
    using namespace TweenSequenceExtensions;
    using enum AnimationEase;
    auto curve = AnimationCurveLibrary::GetCurve;
    Object& token = _tokenCenter->object();
    _group->setAlpha(0);
    _group->object().setActive(true);
    token.setScale(0);
    _amount->setValue(0, PolishingTextTween::AnimationMode::Never);
    _amount->overrideText("");
    _amount->object().setScale(1);

    Sequence show(this);
    show.speed(_pace).append(tween::fadeTo(_group, 1, 0.5).ease(curve(EaseOut)));
    AppendSound(show, _toCenterSound).call([this] { releaseParked(); }).wait(0.25);
    show.call([this, amount = tokensOf(*payout)] {
        _amount->setValue(amount, 0.5 / _pace, {});
        DOFlashWhite(_tokenCenter.get(), 0.75);
        _centerPop->restart();
    });
    show.append(tween::scaleTo(token, 1.25f, 0.5).ease(curve(EaseOut)))
        .append(tween::scaleTo(token, 1, 0.5).ease(curve(EaseOutElastic)))
        .call(std::move(onShown))
        .wait(1.5)
        .append(slideWalletIn());
    AppendSound(show, _burstSound).call([this, payout] { flyTokens(payout); }).wait(_potionABAnimationLength + 2);
    return show.append(slideWalletOut()).join(tween::fadeTo(_group, 0, 0.5).ease(curve(EaseIn1))).call([this] {
        _group->object().setActive(false);
    });
}

void BookPayout::flyTokens(const TabulonMLPtr& payout) {
    constexpr int32_t mostCopies = 10;
    Sequence flight;  // the copies land also when the book is closed meanwhile
    flight.speed(_pace);
    ABAnimation::CenterBurstArc(flight, _tokenCenter->sprite(),
                                {.from = _tokenCenter->object().parent(),
                                 .to = _tokenReceiver->receiverTransform(),
                                 .amount = std::min(mostCopies, tokensOf(*payout)),
                                 .duration = _potionABAnimationLength,
                                 .interval = 0.1,
                                 .radius = 110,
                                 .offset = 20,
                                 .onFirst = whileAlive(this, [this, payout] {
                                     _tokenReceiver->pulseIcon(_potionABAnimationLength, 0.1);
                                     countIn(*payout);
                                 })});
    TweenSequenceExtensions::InsertSound(flight, _potionABAnimationLength, _flightSound);
    tween::scaleTo(_tokenCenter->object(), 0, 0.2);
    tween::scaleTo(_amount->object(), 0, 0.2);
}

Sequence BookPayout::slideWalletIn() {
    return Sequence(this)
        .call([this] { _wallet->setActive(true); })
        .append(tween::moveTo(_wallet, {}, 0.5).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseOut)));
}

Sequence BookPayout::slideWalletOut() {
    return Sequence(this)
        .append(tween::moveTo(_wallet, _walletAway, 0.5).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1)))
        .call([this] { _wallet->setActive(false); });
}
