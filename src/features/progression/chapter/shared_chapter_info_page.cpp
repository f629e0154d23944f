#include "features/progression/chapter/shared_chapter_info_page.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/progression/story/story.hpp"
#include "fx/tween/sequence_extensions.hpp"

using Page = SharedChapterInfoPage;

class Page::StateCorrupted : public MonoState {};
class Page::StateCleansed : public MonoState {};
class Page::StateClaimed : public MonoState {};
class Page::StateUnclaimed : public MonoState {};
class Page::StateEmpty : public MonoState {};

class Page::ParentState : public StateOf<Page> {
public:
    virtual void select() = 0;
    void enter() override { select(); }
};

class Page::StateLocked : public ParentState {
    void select() override {
        _m->showSwitch(false);
        _m->wordsGroup->setAlpha(0);
        _m->lockedText->setActive(true);
        _m->rewardsClaimStateMachine->toState<StateEmpty>();
        _m->showLook(Look::Faded);
    }
};

class Page::StateUnlocked : public ParentState {
    void select() override {
        _m->showSwitch(_m->isChapterCompleted);
        _m->wordsGroup->setAlpha(1);
        _m->lockedText->setActive(false);
        if (_m->isChapterCompleted) {
            _m->rewardsClaimStateMachine->toState<StateClaimed>();
            _m->showLook(Look::Restored);
        } else {
            _m->rewardsClaimStateMachine->toState<StateUnclaimed>();
            _m->showLook(Look::Faded);
        }
    }
};

const ClassInfo Page::info("SharedChapterInfoPage", &MonoStateMachine::info, makes<Page>(),
                           {field("rewardDisplay", &Page::rewardDisplay),
                            field("claimedRewardDisplay", &Page::claimedRewardDisplay),
                            field("chapterCorruptedState", &Page::chapterCorruptedState),
                            field("rewardsClaimStateMachine", &Page::rewardsClaimStateMachine),
                            field("corruptedImage", &Page::corruptedImage),
                            field("cleansedImage", &Page::cleansedImage),
                            field("returningImage", &Page::returningImage),
                            field("wetEdge", &Page::wetEdge),
                            field("numberText", &Page::numberText),
                            field("titleText", &Page::titleText),
                            field("storyText", &Page::storyText),
                            field("toggleKnob", &Page::toggleKnob),
                            field("rightPageGroup", &Page::rightPageGroup),
                            field("wordsGroup", &Page::wordsGroup),
                            field("lock", &Page::lock),
                            field("lockedText", &Page::lockedText),
                            field("stamp", &Page::stamp),
                            field("leftPage", &Page::leftPage),
                            field("corruptionToggleContainer", &Page::corruptionToggleContainer),
                            field("unlockSfx", &Page::unlockSfx),
                            field("pageTurnSfx", &Page::pageTurnSfx),
                            field("toggleButtonSfx", &Page::toggleButtonSfx)},
                           {method("tapShowCorruption", &Page::tapShowCorruption),
                            method("tapShowPurified", &Page::tapShowPurified)});

void Page::init(const TypeRowPtr& chapterRow) {
    isChapterCompleted =
        !chapterRow || Game::Me()->getRowSet("crafting_recipes")->getOrCreate(chapterRow->id())->getInt("crafts") > 0;
    if (!chapterRow) return void(toState<StateUnlocked>());

    if (std::optional<Story> story = Story::find(chapterRow->id())) showChapter(*story, *chapterRow);
    rewardDisplay->show(chapterRow->getZML("payout"));
    claimedRewardDisplay->show(chapterRow->getZML("payout"));
    if (chapterRow->getZML("unlock_ml")->canAfford())
        toState<StateUnlocked>();
    else
        toState<StateLocked>();
}

void Page::undo(bool locked) {
    isChapterCompleted = false;
    if (locked)
        toState<StateLocked>();
    else
        toState<StateUnlocked>();
}

void Page::showChapter(const Story& story, const TypeRow& chapter) {
    int32_t number = chapter.getInt("node_sequence");
    numberText->setText(StringLocalized("story_chapter_of", {number, int32_t(story.chapters().size())}).value());
    titleText->setText(chapter.getString("name"));
    _opening = chapter.getString("description");
    _ending = chapter.getString("ending");
    showPicture(story.chapterPicture(number));
}

void Page::showEnding(const Story& story) {
    numberText->setText(StringLocalized("story_state_restored").value());
    titleText->setText(story.title());
    _ending = story.row()->getString("ending");
    showPicture(story.chapterPicture(int32_t(story.chapters().size())));
}

void Page::showPicture(const Text& source) {
    for (const Ref<Image>& image : {corruptedImage, returningImage, cleansedImage})
        Helpers::SetContent(image.get(), source);
}

void Page::showLook(Look look) {
    bool restored = look == Look::Restored;
    if (restored)
        chapterCorruptedState->toState<StateCleansed>();
    else
        chapterCorruptedState->toState<StateCorrupted>();
    storyText->setText(restored ? _ending : _opening);
    float way = std::abs(toggleKnob->anchoredPosition().x);
    toggleKnob->setAnchoredPosition({restored ? way : -way, 0});
}

// Without it the picture moves to the middle of its page.
void Page::showSwitch(bool shown) {
    constexpr float higher = 64;
    corruptionToggleContainer->setActive(shown);
    leftPage->setAnchoredPosition({0, shown ? 0 : -higher});
}

void Page::select() {
    object().setActive(true);
    rightPageGroup->setAlpha(1);
    if (auto* current = state<ParentState>()) current->select();
}

Object& Page::picture() const {
    return cleansedImage->object();
}

// Restoring

Sequence Page::cleanseAnimation() {
    constexpr double wipes = WipeEnds - WipeBegins;
    float half = returningImage->object().width() / 2;
    wetEdge->setAnchoredPosition({-half, 0});
    return Sequence(this)
        .wait(WipeBegins)
        .call([this] { wetEdge->setActive(true); })
        .append(tween::fillTo(returningImage, 1, wipes).ease(Ease::InOutSine))
        .join(tween::moveXTo(wetEdge, half, wipes).ease(Ease::InOutSine))
        .join(tween::fadeTo(wetEdge, 1, 0.2))
        .append(tween::fadeTo(wetEdge, 0, 0.4))
        .call([this] { wetEdge->setActive(false); });
}

// The words follow later than the picture: he may still be reading.
void Page::cleanse() {
    showLook(Look::Restored);
    storyText->setText(_opening);
    Sequence(this)
        .wait(1.75)
        .append(tween::fadeTo(wordsGroup, 0, 0.25))
        .call([this] { storyText->setText(_ending); })
        .append(tween::fadeTo(wordsGroup, 1, 0.25));
    returningImage->setFillAmount(0);
    stamp->setScale(2.4f);
    tween::scaleTo(stamp, 1, 0.18).ease(Ease::InCubic);
}

void Page::doPayout() {
    rewardDisplay->aToB({.disableOrigin = true});
    rewardsClaimStateMachine->toState<StateClaimed>();
}

// Turning and opening

void Page::startFlipPage() {
    tween::fadeTo(rightPageGroup, 0, 0.1);
    SoundPlayer::PlaySoundClip(pageTurnSfx);
}

void Page::endFlipPage(bool storyComplete) {
    if (storyComplete) {
        rewardsClaimStateMachine->toState<StateEmpty>();
        showSwitch(false);
    } else {
        showLook(Look::Faded);
        lockedText->setActive(false);  // it opens now
    }
    rightPageGroup->setAlpha(1);
}

Sequence Page::unlockAnimation() {
    constexpr double opening = 0.5, reading = 2.25;
    Sequence sequence(this);
    TweenSequenceExtensions::AppendSound(sequence, unlockSfx);
    return sequence.append(tween::shakeRotation(lock, opening, {.strength = {14, 14}, .vibrato = 16}))
        .insert(opening, tween::scaleTo(lock, 0, 0.25).ease(Ease::InBack))
        .insert(opening, tween::fadeTo(wordsGroup, 1, 0.25))
        .call([this] { toState<StateUnlocked>(); })
        .wait(reading - 0.25);
}

void Page::tapShowCorruption() {
    showLook(Look::Faded);
    SoundPlayer::PlaySoundClip(toggleButtonSfx);
}

void Page::tapShowPurified() {
    showLook(Look::Restored);
    SoundPlayer::PlaySoundClip(toggleButtonSfx);
}
