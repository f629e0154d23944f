#include "base/text/strings.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/chapter/shared_chapter_info_page.hpp"
#include "features/progression/chapter/shared_progression_book.hpp"
#include "features/progression/chapter/shared_progression_chapter_progress.hpp"
#include "features/progression/mascot/quip_controller.hpp"
#include "features/progression/mascot/quip_motion.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "features/progression/restoring/story_ending.hpp"
#include "features/progression/restoring/story_figure.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/core/threader.hpp"
#include "fx/trails/particle_trail_creator.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/overlays.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"

using InkBook = ModalPostGameProgressionBookBase;

namespace {
constexpr double readingTime = 20;  // of a page that waits, unless he taps

const Easing& comingIn() {
    return AnimationCurveLibrary::GetCurve(AnimationEase::EaseOut);
}
const Easing& goingOut() {
    return AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1);
}

// Past a story's end the bar is full at each target of the story's own track: so many whole bars, and a part of one.
double barsPastTheEnd(const Milestone& loop, int32_t ink) {
    return std::max(0.0, static_cast<double>(ink - loop.target()) / loop.loopTarget() + 1);
}
}  // namespace

// The ink

void InkBook::animateIn() {
    Object &book = _book->object(), &bar = _chapterProgress->object(), &character = _character->object();
    _bookAway = book.worldPosition();
    _barAway = bar.anchoredPosition();
    _characterAway = character.anchoredPosition();
    if (_pastTheEnd) {
        RewardMilestones track(_story->id());
        double bars = barsPastTheEnd(track.getLastMilestone(), _story->ink() - *_magicInkCollected);
        setFill(static_cast<float>(bars - std::floor(bars)));
    }

    Sequence intro(this);
    TweenSequenceExtensions::AppendSound(intro, _bookInSound)
        .append(tween::moveTo(character, _characterOnScreenPosition, 0.5).ease(comingIn()).onComplete([this] {
            if (*MapPause || _endingOnly) return _character->perform("exciteBasic");
            _character->say(StringLocalized("story_ink_earned", {*_magicInkCollected}).value(), 2);
        }));
    ABAnimation::Anim_AngledTransitionIn(intro, book, &book, book.parent());
    intro.join(tween::moveYTo(bar, _progressBarYAnchoredPositionOnScreen, _introStartLength).ease(comingIn()));
    if (_pastTheEnd) intro.call([this] { _book->doStoryCompletePageTurn(); });
    intro.call([this] { _endingOnly ? whenAnswered(&InkBook::completeStory) : flyInk(); });

    // The room's inkwell lies below the veil: it makes way for the book.
    ModalBingoRoom* room = ModalBingoRoom::current();
    if (SharedCurrencyCounter* inkwell = room ? room->sicCurrencyCounterPostGame() : nullptr)
        tween::scaleTo(inkwell->object(), 0, _potionScaleDownDuration).ease(goingOut());
}

void InkBook::flyInk() {
    using namespace TweenSequenceExtensions;
    if (*ProgressTweenPause) return;
    constexpr float handles[3][4] = {{0, 0.5f, 0.5f, 1}, {0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, 0, 1, 0.5f}};
    Sequence flight(this), trails(this);
    for (int i = 0; auto [startX, startY, endX, endY] : handles) {
        Sequence trail = _trailCreator->animateBezierTrail(_barTip.get(), startX, startY, endX, endY);
        Object& drop = _inkDrop->copy(_inkContainer.get());
        trail.prependCall([&drop] { drop.setActive(true); })
            .insert(0, ABAnimation::bezierTweenTransform(drop, trail.duration(), _barTip->worldPosition(),
                                                         {startX, startY}, {endX, endY}))
            .call([&drop] { drop.destroy(); });
        trails.insert(0.2 * i++, AppendSound(trail, _inkLandSound));
    }
    _inkSplash->setScale(0);
    _inkSplash->setActive(true);
    AppendParticlesPlay(AppendSound(flight.speed(_inkPace), _inkBurstSound), _inkSplash->getBelow<Particles>())
        .append(tween::scaleTo(_inkSplash, 1, 0.35).ease(Ease::OutBack))
        .append(trails)
        .join(tween::scaleTo(_inkSplash, 0, 0.9).ease(Ease::InBack))
        .call([this] {
            _itemsTweened = true;
            if (!*MapPause) animateBar();
        });
}

// The bar

Tween InkBook::fillBar(float from, float to, double secondsWhenWhole) {
    auto fill = [this](float amount) { setFill(amount); };
    return tween::between(this, from, to, std::max(0.f, to - from) * secondsWhenWhole, fill).ease(Ease::Linear);
}

void InkBook::animateBar() {
    _barTip->setActive(true);
    _barParticles->play();
    if (_pastTheEnd) return animateBarPastTheEnd();
    Sequence bar(this);
    float at = _chapterProgress->progressBarFill->fillAmount();
    for (const Ref<ChickletProgressionMilestone>& marker : _milestoneChicklets) {
        if (marker->distance() > _progressBarFillFinalAmount) break;
        if (marker->distance() <= at) continue;
        bar.append(fillBar(at, marker->distance(), _progressBarFullDurationLength)).call([this, marker] {
            tween::flash(_chapterProgress->progressBarFill, 0.5).ease(goingOut());
            _payout->park(*marker);
        });
        at = marker->distance();
    }
    bar.append(fillBar(at, _progressBarFillFinalAmount, _progressBarFullDurationLength)).call([this] { barFilled(); });
}

void InkBook::animateBarPastTheEnd() {
    double secondsForOne = _progressBarFullDurationLength, secondsInAll = 2 * secondsForOne;
    RewardMilestones track(_story->id());
    const Milestone& loop = track.getLastMilestone();
    double from = barsPastTheEnd(loop, _story->ink() - *_magicInkCollected), to = barsPastTheEnd(loop, _story->ink());
    double seconds = std::min(secondsForOne, secondsInAll / std::max(1.0, to - from));
    _character->say(
        StringLocalized("story_past_the_end", {loop.loopTarget(), BookPayout::tokensOf(*loop.payout())}).value(), 3);

    Sequence bar(this);
    for (double whole = std::floor(from); whole <= to; ++whole) {
        bar.append(fillBar(static_cast<float>(std::max(0.0, from - whole)),
                           static_cast<float>(std::min(1.0, to - whole)), seconds));
        if (to - whole < 1) break;
        bar.call([this] {
            _chapterCompletePop->restart();
            SoundPlayer::PlaySoundClip(_inkLandSound);
        });
    }
    bar.call([this] { barFilled(); });
}

void InkBook::barFilled() {
    _barParticles->stop();
    if (_progressBarFillFinalAmount >= 1) return whenAnswered(&InkBook::completeChapter);
    _progressionMapComplete = true;
    if (*MapPause) return;
    Sequence(this).wait(_restAfterBar).call([this] { whenAnswered(&InkBook::payOut); });
}

// A full chapter

void InkBook::completeChapter() {
    if (_onlyEndingDue) return completeStory();
    _chapterCompletePop->restart();
    SoundPlayer::PlaySoundClip(_chapterCompleteSound);
    Sequence(this)
        .append(TweenSequenceExtensions::DOPulseAndFlash(_quill.get(), 0.4, 0.4, 0.5f, 1.2f))
        .call([this] { _book->doCleanseBookAnimation(); })
        .wait(1.7)
        .call([this] {
            List values;
            for (const Text& column : _dialogUserData) values.add(Game::Me()->defaultRow()->getString(column));
            _character->say(StringLocalized(inOwnWords(_chapterCompleteKey), values).value(), 3);
            _character->perform("exciteSpecial");
            _cheerParticles->restart();
        });
}

void InkBook::followBook() {
    _book->beforeQuillSliceAnimation.add(this, [this] { _quill->setEnabled(false); });
    _book->afterQuillSliceAnimation.add(this, [this] { _quill->setEnabled(true); });
    _book->onCleanseBook.add(this, [this] {
        _payout->slideWalletIn();
        tween::flash(_chapterProgress->progressBarFill, 0.5);
    });
    _book->onUpdateInventories.add(this, [this] {
        BookPayout::countIn(*_claim->payoutOf(_chaptersList[static_cast<size_t>(_chapter - 1)]->id()));
    });
    _book->afterCleanseAnimationComplete.add(this, [this] {
        _payout->slideWalletOut();
        awaitTap([this] { turnPage(); });
    });
}

void InkBook::turnPage() {
    if (static_cast<size_t>(_chapter) == _chaptersList.size()) return completeStory();
    _payout->releaseParked();  // the next bar is empty; the bookmarks pay at the end
    ++_chapter;
    _isNewPage = true;
    showChapter(0);
    _book->doPageTurn().onComplete([this] {
        quip(*_heroQuips, 3);  // later, the payout or the way out would cut it short
        _book->unlockActiveChapter().onComplete([this] {
            if (_progressBarFillFinalAmount > 0) return animateBar();
            Sequence(this).wait(1).call([this] { payOut(); });
        });
    });
}

// The way out

// The bookmarks of all chapters pay at once.
void InkBook::payOut() {
    Action leave = [this] {
        Sequence(this).wait(_restAfterBar / 3).call([this] { tryAnimateOut([this] { close(); }); });
    };
    TabulonMLPtr payout = _claim->milestonePayouts();
    if (BookPayout::tokensOf(*payout) <= 0) {
        _payout->releaseParked();
        return leave();
    }
    auto hail = [this] {
        if (!_pastTheEnd) quip(*_finalPayoutQuips, 2);  // there are no bookmarks
    };
    _payout->present(payout, hail).onComplete([this, leave] { playChapterCompleteTutorials(leave); });
}

void InkBook::playChapterCompleteTutorials(Action next) {
    List due = tutorials("chapter_complete_tutorials");
    if (due.empty()) return next();
    auto both = std::make_shared<Threader>(2, whileAlive(this, std::move(next)));
    Action ended = [both] { both->release(); };
    Helpers::TriggerTutorials(due, ended, [ended](bool) { ended(); });
    Sequence(this).wait(_chapterCompleteDelay).call(ended);
}

void InkBook::completeStory() {
    if (!_story->isRestored()) return payOut();  // the server has not agreed: the ending comes another time
    onEnding();
    setLayer(CanvasManager::Layer::TopMost);
    // Else he has seen what the chapters pay. This round's ink may reach past the end.
    TabulonMLPtr payout = _endingOnly ? _claim->wholePayout() : _claim->milestonePayouts();
    if (!_endingOnly) payout->merge(_claim->payoutOf(_story->id()));

    Sequence end(this);
    if (BookPayout::tokensOf(*payout) > 0)
        end.append(_payout->present(payout, [this] {
            _character->say(StringLocalized("story_end_pays").value(), 2);
            _character->perform("exciteSpecial");
        }));
    else
        _payout->releaseParked();
    end.call([this] {
        _book->doStoryCompletePageTurn().wait(1).call([this] {
            _ending->play(*_story, _book->activePage()->picture(),
                          [this] { awaitTap([this] { animateOut([this] { leaveAfterStory(); }); }); });
        });
    });
}

bool InkBook::mustTap() const {
    TabulonMLPtr newcomer = Helpers::settingZML("progression_tap_to_continue_req");
    return _askedFor || (newcomer && newcomer->canAfford());
}

void InkBook::awaitTap(Action next) {
    _onTap = std::move(next);
    if (!mustTap()) _reading = Sequence(this).wait(readingTime).call([this] { tapAdvance(); });
    onPrompt(true);
    _tapAdvanceButton->setInteractable(true);
    _prompt.kill();
    _prompt = tween::fadeTo(_tapToContinue, 1, 0.5);
}

void InkBook::tapAdvance() {
    if (!_onTap) return;
    _reading.kill();
    _tapAdvanceButton->setInteractable(false);
    _prompt.kill();
    _prompt = tween::fadeTo(_tapToContinue, 0, 0.25);
    onPrompt(false);
    std::exchange(_onTap, {})();
}

void InkBook::tryAnimateOut(Action next) {
    Action leave = [this, next] { animateOut(next); };
    _isNewPage || mustTap() ? awaitTap(leave) : leave();
}

void InkBook::animateOut(Action next) {
    Sequence outro(this);
    TweenSequenceExtensions::AppendSound(outro, _bookOutSound)
        .append(tween::moveTo(_chapterProgress->object(), _barAway, 0.5).ease(goingOut()))
        .join(tween::moveTo(_character->object(), _characterAway, 0.5).ease(goingOut()));
    ABAnimation::Anim_AngledTransitionOut(outro, _book->object(), &_book->object(), _bookAway);
    outro.insertCall(0.6, std::move(next));  // all has gone by then, though the book still swings
}

void InkBook::quip(QuipController& quips, double seconds) {
    std::optional<StringLocalized> quip = quips.getQuip(false);
    if (!quip) return;
    Text key = inOwnWords(quip->localizationsKey());
    _character->say(StringLocalized(key, {Game::Me()->name()}).value(), seconds, QuipMotion::clipOf(key));
}

Text InkBook::inOwnWords(const Text& key) const {
    return Strings::replace(key, "replace", "s" + std::to_string(_story->number()));
}
