#include "lobby/postgame/summary/modal_post_game_summary2.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/layout/groups.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "fx/decor/rainbow_stage.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "lobby/postgame/frame/fast_forward.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"
#include "lobby/postgame/summary/chicklet_post_game_news.hpp"
#include "lobby/postgame/summary/level_progress.hpp"
#include "net/pipeline/keep_reply.hpp"

using XpSummary = ModalPostGameSummary2;

template <>
const std::vector<Field> ConvertStruct<XpSummary::CardBoostDisplay>::fields = {
    field("_boostLevel", &XpSummary::CardBoostDisplay::_boostLevel),
    field("_displayObject", &XpSummary::CardBoostDisplay::_displayObject)};

const ClassInfo XpSummary::info("ModalPostGameSummary2", &ModalPostGameStep::info, makes<XpSummary>(),
                                {field("_scoringArea", &XpSummary::_scoringArea),
                                 field("_daubRect", &XpSummary::_daubRect),
                                 field("_multiplierTransform", &XpSummary::_multiplierTransform),
                                 field("_baseMultiplierTransform", &XpSummary::_baseMultiplierTransform),
                                 field("_daubIcon", &XpSummary::_daubIcon),
                                 field("_baseMultiplerIcon", &XpSummary::_baseMultiplerIcon),
                                 field("_daubText", &XpSummary::_daubText),
                                 field("_multiplierText", &XpSummary::_multiplierText),
                                 field("_baseMultiplierText", &XpSummary::_baseMultiplierText),
                                 field("_cardBoostDisplays", &XpSummary::_cardBoostDisplays),
                                 field("_xpDiffText", &XpSummary::_xpDiffText),
                                 field("_pace", &XpSummary::_pace),
                                 field("_levelProgress", &XpSummary::_levelProgress),
                                 field("_earnedXpAreaCanvasGroup", &XpSummary::_earnedXpAreaCanvasGroup),
                                 field("_xpPillFill", &XpSummary::_xpPillFill),
                                 field("_levelImage", &XpSummary::_levelImage),
                                 field("_giftIcon", &XpSummary::_giftIcon),
                                 field("_currentXpText", &XpSummary::_currentXpText),
                                 field("_goalXpText", &XpSummary::_goalXpText),
                                 field("_levelText", &XpSummary::_levelText),
                                 field("_levelUpParent", &XpSummary::_levelUpParent),
                                 field("_levelUpGiftParent", &XpSummary::_levelUpGiftParent),
                                 field("_earnedXpAreaLowY", &XpSummary::_earnedXpAreaLowY),
                                 field("_levelUpBannerCanvasGroup", &XpSummary::_levelUpBannerCanvasGroup),
                                 field("_levelUpRewardsCanvasGroup", &XpSummary::_levelUpRewardsCanvasGroup),
                                 field("_chargeFX", &XpSummary::_chargeFX),
                                 field("_levelUpRewardsDisplay", &XpSummary::_levelUpRewardsDisplay),
                                 field("_claimRewardsButton", &XpSummary::_claimRewardsButton),
                                 field("_popCircle", &XpSummary::_popCircle),
                                 field("_smoke", &XpSummary::_smoke),
                                 field("_stage", &XpSummary::_stage),
                                 field("_toast", &XpSummary::_toast),
                                 field("_news", &XpSummary::_news),
                                 field("_newsArea", &XpSummary::_newsArea),
                                 field("_continueButton", &XpSummary::_continueButton),
                                 field("_newsSFX", &XpSummary::_newsSFX),
                                 field("_modalIntroSFX", &XpSummary::_modalIntroSFX),
                                 field("_boosterIntroSFX", &XpSummary::_boosterIntroSFX),
                                 field("_boosterTweenSFX", &XpSummary::_boosterTweenSFX),
                                 field("_xpTweenSFX", &XpSummary::_xpTweenSFX),
                                 field("_levelUpSFX", &XpSummary::_levelUpSFX),
                                 field("_levelRewardSfx", &XpSummary::_levelRewardSfx),
                                 field("_collectSFX", &XpSummary::_collectSFX)},
                                {method("tapLevelUpCollect", &XpSummary::tapLevelUpCollect),
                                 method("tapContinue", &XpSummary::tapContinue),
                                 method("tapLeave", &XpSummary::tapLeave)});

namespace {
using TweenSequenceExtensions::AppendSound;
using TweenSequenceExtensions::InsertSound;
using Counting = PolishingTextTween::AnimationMode;

const DialogSample summarySample("modal_postgame_summary", nullptr);

Tween whiten(CanvasGroup& group, double seconds) {
    return tween::between(&group, 0.f, 1, seconds, [&group](float amount) { group.setOverlay({1, 1, 1, amount}); });
}
}  // namespace

bool XpSummary::CardBoostDisplay::setVisiblity(int32_t boostLevel) const {
    _displayObject->setActive(boostLevel == _boostLevel);
    return boostLevel == _boostLevel;
}

// Setting up

void XpSummary::Make(Step<XpSummary> initialization, const Text& key) {
    MonoModal::Make<XpSummary>(std::move(initialization), key);
}

void XpSummary::postGameSetUp(const Value& req, Action callback) {
    initPostGameResult(req).initCallBack(std::move(callback));
}

void XpSummary::make() {
    ModalPostGameStep::make();
    _totalXPEarned = Helpers::ToInt32(_req["player_xp"]);
    _oldLevel = Game::Me()->getLevel();
    _levelText->setValue(_oldLevel, Counting::Never);
    _giftOriginalParent = _giftIcon->object().parent();
    _levelIconOriginalParent = _levelImage->object().parent();
    for (Object* later : {&_claimRewardsButton->object(), &_levelUpBannerCanvasGroup->object()})
        later->setActive(false);
    setUpScoring();
    setUpLogo();
    setUpCurrentXpProgress(LevelProgress(_oldLevel), _totalXPEarned);
    animateIn();
}

void XpSummary::setUpScoring() {
    auto* score = Context::Get<ScoreKeeping>();
    const BingoRoomSettings* room = score ? score->settings().get() : nullptr;
    int32_t multiplier = room ? room->rule("player_xp_multiplier") : 1;
    int32_t multiplierBase = room ? room->rule("player_xp_multiplier_base") : 1;
    Helpers::SetContent(_daubIcon.get(), Game::Me()->getActiveDaubber()->getString("sprite"));
    _daubText->setText(std::to_string(score ? score->daubTotal() : 0));
    _multiplierText.apply({multiplier});
    _baseMultiplierText.apply({multiplierBase});
    _multiplierTransform->setActive(multiplier > 1);
    _baseMultiplierTransform->setActive(multiplierBase > 1);
    for (const CardBoostDisplay& light : _cardBoostDisplays) light.setVisiblity(room ? room->boostLevel() : 0);
}

// A story may put a sign of its own beside the base multiplier.
void XpSummary::setUpLogo() {
    Map own = data().value_or(Map());
    if (own.has("logo")) return Helpers::SetContent(_baseMultiplerIcon.get(), Convert::text(own["logo"]));
    if (!own.has("logo_prefab")) return;
    _baseMultiplerIcon->setEnabled(false);
    Object* logo = Helpers::CreateSceneObject(Convert::text(own["logo_prefab"]), &_baseMultiplerIcon->object());
    if (auto scale = Convert::number(own["logo_scale"]); logo && scale) logo->setScale(static_cast<float>(*scale));
}

void XpSummary::setUpCurrentXpProgress(const LevelProgress& level, int32_t earned) {
    int32_t before = std::clamp(level.reached - earned, 0, level.required);
    _currentXpText->setValue(before, Counting::Never);
    _goalXpText->setValue(level.required, Counting::Never);
    _xpPillFill->setFillAmount(level.share(before));
    // At the end of the last level no present waits, and no other level.
    for (Object* ahead : {_giftOriginalParent.get(), &_currentXpText->object(), &_goalXpText->object()})
        ahead->setActive(!level.highest);
}

// The round's XP

// Who has skipped ahead only wants to know what he has won.
void XpSummary::animateIn() {
    if (_queue && _queue->skipped()) {
        _scoringArea->object().setActive(false);
        return doNext();
    }
    _levelProgress->setAnchoredPosition({0, -object().height()});
    Sequence sequence(this);
    AppendSound(sequence.speed(_pace), _modalIntroSFX)
        .append(tween::moveYTo(_levelProgress, 0, 0.5).ease(Ease::OutCubic));
    sequence.insert(0.25, animateXpEarned()).call([this] { doNext(); });
}

Sequence XpSummary::animateXpEarned() {
    Sequence sequence(this);
    double at = 0;
    for (Object* factor : {_daubRect.get(), _baseMultiplierTransform.get(), _multiplierTransform.get()}) {
        if (!factor->activeSelf()) continue;
        factor->setScale(0);
        InsertSound(sequence, at, _boosterIntroSFX).insert(at, tween::scaleTo(factor, 1, 0.5).ease(Ease::OutBack));
        at += 0.1;
    }
    AppendSound(sequence.wait(0.5), _boosterTweenSFX)
        .append(tween::scaleTo(_scoringArea->object(), 0, 0.5).ease(Ease::InBack))
        .join(whiten(*_scoringArea, 0.25).delay(0.2));
    return sequence.call([this] {
        _xpDiffText->animateScrollUpAndFade({Format::grouped(_totalXPEarned)});
        tween::flash(*_xpPillFill, 0.5);
    });
}

void XpSummary::doNext() {
    LevelProgress level(_oldLevel);
    if (!level.canRise()) {
        fillBar(level);
        return tellNews();
    }
    // The bar does not wait for the server.
    Sequence filling = fillBar(level);
    auto answered = [this, filling, stopWaiting = WaitingVeil::cover(&object())](const ServerRequest& reply) mutable {
        stopWaiting();
        auto kept = keepReply(reply);
        filling.active() ? void(filling.onComplete([this, kept] { afterLevelUp(*kept); })) : afterLevelUp(reply);
    };
    Game::Me()->levelUp(whileAlive(this, answered), Helpers::ServerAdditionalParameters(true));
}

Sequence XpSummary::fillBar(const LevelProgress& level) {
    int32_t shown = std::min(level.reached, level.required);
    Sequence sequence(this);
    return AppendSound(sequence.speed(_pace), _xpTweenSFX)
        .append(tween::fillTo(*_xpPillFill, level.share(shown), 1))
        .join(_currentXpText->setValue(shown, Counting::Always, {}, 1));
}

// A new level

void XpSummary::afterLevelUp(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) return tellNews();
    _levelUpRewardML = Helpers::ServerRequestPayout(reply);
    if (_queue) _queue->levelUpReward = _levelUpRewardML;
    _toast->init(_levelUpRewardML);
    levelUpAnimation(Helpers::ToInt32(reply["new_level"]));
}

void XpSummary::levelUpAnimation(int32_t newLevel) {
    Object &star = _levelImage->object(), &gift = _giftIcon->object();
    star.setParent(_levelUpParent.get(), Placement::KeepWorld);
    gift.setParent(_levelUpGiftParent.get(), Placement::KeepWorld);
    _levelUpBannerCanvasGroup->object().setActive(true);
    _levelUpBannerCanvasGroup->setAlpha(0);
    Sequence sequence(this);
    AppendSound(sequence, _levelRewardSfx)
        .append(tween::moveLocalTo(star, {}, 0.5))
        .join(tween::scaleTo(star, 1, 0.5))
        .join(tween::fadeTo(*_earnedXpAreaCanvasGroup, 0, 0.5))
        .join(tween::moveLocalTo(gift, {}, 0.5))
        .join(tween::scaleTo(gift, 1, 0.5))
        .call([this, newLevel] {
            setUpCurrentXpProgress(LevelProgress(newLevel), 0);
            _earnedXpAreaCanvasGroup->object().setAnchoredPosition({0, _earnedXpAreaLowY});
            _stage->intro();
            _stage->clouds();
        });
    sequence.append(tween::fadeTo(*_levelUpBannerCanvasGroup, 1, 0.25)).join(levelUpImageBurst(newLevel));
}

Sequence XpSummary::levelUpImageBurst(int32_t level) {
    Object &star = _levelImage->object(), &rewards = _levelUpRewardsDisplay->object();
    rewards.setScale(0);
    _levelUpRewardsDisplay->show(_levelUpRewardML);

    // It charges …
    Sequence sequence(this);
    sequence.append(tween::scaleTo(star, 1.25f, 0.5))
        .join(tween::fadeTo(*_chargeFX, 1, 0.2))
        .join(tween::shakePosition(star, 0.5, {.vibrato = 30}).delay(0.5))
        .join(tween::overlayTo(*_levelImage, Colour::white, 1, 1))
        .join(tween::fadeTo(*_chargeFX, 0, 0.2).delay(0.8));
    if (level > _oldLevel + 1)
        sequence.call([this, level] { _levelText->setValue(level, Counting::Always, {}, 0.5); }).wait(0.5);

    // … bursts, and the gift becomes the rewards …
    AppendSound(sequence, _levelUpSFX).call([this, level] {
        _levelText->setValue(level, Counting::Never);
        _popCircle->playCustom("medium", false);
        _stage->burst();
    });
    sequence.append(tween::turnTo(star, -10, 0.2))
        .join(tween::scaleTo(star, 1.45f, 0.2))
        .join(tween::overlayTo(*_levelImage, 0, 0.25))
        .join(tween::overlayTo(*_giftIcon, Colour::white, 1, 0.25))
        .join(tween::fadeTo(*_giftIcon, 0, 0.3))
        .join(tween::scaleTo(rewards, 1, 0.3).ease(Ease::OutBack))
        .call([this] { setCollectDuration(); });

    // … and it dances.
    return sequence.append(tween::turnTo(star, 10, 0.15).ease(Ease::InOutCubic).loops(6, Loop::Yoyo))
        .join(tween::scaleTo(star, 1.25f, 0.2))
        .append(tween::scaleTo(star, 1, 0.3).ease(Ease::InQuad))
        .join(tween::turnTo(star, 0, 0.2))
        .call([this] { sendLevelImageHome(); })
        .append(tween::fadeTo(*_earnedXpAreaCanvasGroup, 1, 0.5));
}

// Its likeness stays under the rainbow.
void XpSummary::sendLevelImageHome() {
    _smoke->playCustom("intro", false);
    Object& likeness = _levelImage->object().copy(_levelUpParent.get());
    likeness.getBelow<PolishingTextTween>()->setValue(_levelText->value(), Counting::Never);
    for (auto [picture, home] : {std::pair{_levelImage, _levelIconOriginalParent}, {_giftIcon, _giftOriginalParent}}) {
        picture->object().setParent(home.get());
        picture->object().setLocalPosition({});
        picture->setColour(Colour::white);
        picture->setOverlay({1, 1, 1, 0});
    }
}

void XpSummary::setCollectDuration() {
    Object& claim = _claimRewardsButton->object();
    claim.setActive(true);
    tween::scaleTo(claim, 1, 0.3).from(Vec2{}).ease(Ease::OutBack);
    float duration = Helpers::settingFloat(Constants::Settings::PostGameLevelCollectDuration);
    _timer = TickingTimer(this, 1, [this, duration, elapsed = 0.f]() mutable {
        if (isOnTop() && ++elapsed >= duration) tapLevelUpCollect();
    });
}

void XpSummary::tapLevelUpCollect() {
    if (std::exchange(_rewardsCollected, true)) return;
    _timer.dispose();
    _claimRewardsButton->object().setActive(false);
    _levelUpRewardsCanvasGroup->setTakesTaps(false);
    _toast->holdBackPayout();
    Sequence sequence(this);
    AppendSound(sequence.append(_toast->animateDown(0.35f)), _collectSFX).call([this] {
        _levelUpRewardsDisplay->aToB({.callback = whileAlive(this, [this] { updateCurrencies(); })});
    });
    sequence.append(tween::fadeTo(*_levelUpRewardsCanvasGroup, 0, 0.25));
}

void XpSummary::updateCurrencies() {
    _toast->updateInventory();
    Sequence(this).wait(0.75).call([this] {
        _toast->animateUp(0.4f);
        tween::fadeTo(*_levelUpBannerCanvasGroup, 0, 0.4);
        tween::fadeTo(*_levelUpParent, 0, 0.4);
        tellNews();
    });
}

// The news

void XpSummary::tellNews() {
    constexpr double apart = 0.1, reading = 5;
    double at = 0.2;
    Sequence sequence(this);
    for (PostGameStep* step : _queue ? _queue->listed() : std::deque<PostGameStep*>())
        for (size_t next = 0; const PostGameNews& news : step->news()) {
            size_t number = next++;
            if (news.amount < 1) continue;
            auto* line = _news->addDefaultChicklet<ChickletPostGameNews>();
            bool more = _queue->hasMore(*step);
            line->show(news, more);
            _lines.push_back([=] {
                if (PostGameNews now = step->news()[number]; now.amount > 0) line->show(now, more);
            });
            // He taps on where he has skipped ahead, and would not see what it was.
            if (more && !news.title.empty()) _continueButton->setSpends(true);
            line->object().add<CanvasGroup>().setTakesTaps(more);
            line->onTap.add(this, [=, this] { showMore(*step); });
            line->object().setScale(0);
            InsertSound(sequence, at, _newsSFX);
            sequence.insert(at, tween::scaleTo(line->object(), 1, 0.3).ease(Ease::OutBack));
            at += apart;
        }
    fitNews();
    if (_news->object().children().empty()) return void(sequence.wait(1.4).call([this] { exit(); }));

    _newsArea->setActive(true);
    tween::fadeTo(_newsArea->get<CanvasGroup>(), 1, 0.4).from(0.f);  // as a new level's rainbow goes
    sequence.call([this] {
        _continueButton->object().setActive(true);
        tween::scaleTo(_continueButton->object(), 1, 0.3).from(Vec2{}).ease(Ease::OutBack);
    });
    // Nobody reads quicker because the game does.
    if (!FastForward::chosen()) return;
    sequence.wait(reading * FastForward::speed()).call([this] {
        if (FastForward::chosen()) tapContinue();  // else he wants more time to read
    });
}

// Many are a little smaller, so that all stand in one row across the screen.
void XpSummary::fitNews() {
    Object& row = _news->object();
    float spacing = row.get<Row>()->spacing(), needed = spacing;
    for (Object* line : row.children()) needed += line->width() + spacing;
    row.setScale(std::min(object().width() / needed, 1.f));
}

// A film may have changed what there is to tell, and one look may show what several lines offer.
void XpSummary::showMore(PostGameStep& step) {
    if (_leaving || rootCanvasGroup().alpha() < 1) return;
    rootCanvasGroup().setTakesTaps(false);
    tween::fadeTo(rootCanvasGroup(), 0, 0.25);
    _queue->showTold(step, whileAlive(this, [this] {
                         for (const Action& tellAnew : _lines) tellAnew();
                         rootCanvasGroup().setTakesTaps(true);
                         tween::fadeTo(rootCanvasGroup(), 1, 0.25);
                     }));
}

// Leaving

void XpSummary::tapContinue() {
    if (!_leaving && rootCanvasGroup().takesTaps()) exit();
}

void XpSummary::exit() {
    _leaving = true;
    _continueButton->object().setActive(false);
    tween::fadeTo(rootCanvasGroup(), 0, 0.3);
    Sequence(this)
        .speed(_pace)
        .append(tween::moveYTo(_levelProgress, -object().height(), 0.5).ease(Ease::InCubic))
        .call([this] { close(); });
}

void XpSummary::tapLeave() {
    Helpers::leave();
}
