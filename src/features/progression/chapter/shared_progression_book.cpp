#include "features/progression/chapter/shared_progression_book.hpp"

#include "common/audio/sound_player.hpp"
#include "common/settings/logging.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/progression/chapter/shared_chapter_info_page.hpp"
#include "features/progression/story/story.hpp"
#include "fx/tween/sequence_extensions.hpp"

using Book = SharedProgressionBook;

class Book::ParentStateTab : public MonoState {};
class Book::StateOn : public ParentStateTab {};
class Book::StateOff : public ParentStateTab {};

const ClassInfo Book::info(
    "SharedProgressionBook", &Component::info, makes<Book>(),
    {field("tabs", &Book::tabs), field("pages", &Book::pages),
     field("storyCompleteChapter", &Book::storyCompleteChapter), field("startingChapter", &Book::startingChapter),
     field("tabTappedSound", &Book::tabTappedSound), field("inkCollectionSFX", &Book::inkCollectionSFX),
     field("stampSFX", &Book::stampSFX), field("tokenCollectionSFX", &Book::tokenCollectionSFX),
     field("curruptionSfx", &Book::curruptionSfx), field("cleanseSFX", &Book::cleanseSFX), field("quill", &Book::quill),
     field("turningPage", &Book::turningPage), field("imageBook", &Book::imageBook)},
    {method("tapTab", &Book::tapTab)});

// Leafing

void Book::initialize(const std::vector<TypeRowPtr>& chapterRows) {
    _chapters = std::min({chapterRows.size(), pages.size(), tabs.size()});
    for (size_t i = 0; i < _chapters; ++i) pages[i]->init(chapterRows[i]);
    for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->object().setActive(i < _chapters);
    storyCompleteChapter->init(nullptr);
    if (auto story = chapterRows.empty() ? std::nullopt : Story::find(chapterRows.front()->id()))
        storyCompleteChapter->showEnding(*story);
    storyCompleteChapter->deselect();
    setTab(startingChapter);
}

void Book::setTab(int32_t chapterNum) {
    for (int32_t number = 1; const Ref<MonoStateMachine>& tab : tabs) {
        if (number++ == chapterNum)
            tab->toState<StateOn>();
        else
            tab->toState<StateOff>();
    }
    setChapter(chapterNum);
    afterChapterTabSelected(chapterNum);
}

void Book::setChapter(int32_t chapterNum) {
    for (int32_t number = 1; const Ref<SharedChapterInfoPage>& page : pages) {
        if (number++ == chapterNum)
            (activeChapter = page)->select();
        else
            page->deselect();
    }
}

void Book::undoFrom(int32_t chapterNum) {
    auto next = static_cast<size_t>(chapterNum);
    for (size_t page = next - 1; page < _chapters; ++page) pages[page]->undo(page >= next);
}

void Book::tapTab(int32_t chapterNum) {
    SoundPlayer::PlaySoundClip(tabTappedSound);
    setTab(chapterNum);
}

void Book::toggleTabButtons(bool interactable) {
    for (const Ref<MonoStateMachine>& tab : tabs) tab->object().get<Button>()->setEnabled(interactable);
}

// Turning

// Each page lies on those behind it, and its picture stays there until the leaf covers it.
Sequence Book::turnPage(Action halfWay) {
    constexpr double half = 0.5;
    Ref<SharedChapterInfoPage> before = activeChapter;
    activeChapter->startFlipPage();
    turningPage->setActive(true);
    turningPage->setScale(1);
    turningPage->get<Graphic>()->setAlpha(1);
    return Sequence(this)
        .append(tween::scaleXTo(turningPage, 0, half).ease(Ease::InSine))
        .call([before, halfWay = std::move(halfWay)] {
            halfWay();
            before->object().setActive(true);
        })
        .append(tween::scaleXTo(turningPage, -1, half * 0.7).ease(Ease::OutSine))
        .call([this, before] {
            if (before != activeChapter) before->deselect();
        })
        .append(tween::fadeTo(turningPage, 0, half * 0.3))
        .call([this] { turningPage->setActive(false); });
}

Sequence Book::doPageTurn() {
    auto open = static_cast<size_t>(std::ranges::find(pages, activeChapter) - pages.begin()) + 1;
    return turnPage([this, open] {
        if (open >= _chapters)
            return Helpers::LogError("Chapter Complete sequence is running when story complete should be!");
        setTab(static_cast<int32_t>(open) + 1);
        activeChapter->endFlipPage(false);
        SoundPlayer::PlaySoundClip(curruptionSfx);
    });
}

Sequence Book::doStoryCompletePageTurn() {
    return turnPage([this] {
        setTab(-1);
        storyCompleteChapter->select();
        storyCompleteChapter->endFlipPage(true);
        activeChapter = storyCompleteChapter;
    });
}

Sequence Book::unlockActiveChapter() {
    return activeChapter->unlockAnimation();
}

// Restoring

void Book::cleansePage() {
    activeChapter->cleanse();
}

// Its tip rides on the edge of the colours, and scribbles up and down.
Sequence Book::sweepQuill() {
    constexpr double lead = 0.1, appears = SharedChapterInfoPage::WipeBegins - lead;
    constexpr double sweeps = SharedChapterInfoPage::WipeEnds - SharedChapterInfoPage::WipeBegins;
    constexpr int strokes = 7;
    constexpr float stroke = 130;
    Rect picture = activeChapter->picture().worldRect();
    float half = activeChapter->picture().width() / 2;
    quill->setWorldPosition(picture.centre());
    Vec2 middle = quill->anchoredPosition();
    quill->setAnchoredPosition(middle - Vec2{half, stroke});
    quill->setScale(0);
    quill->setActive(true);
    return Sequence(this)
        .wait(lead)
        .call([this] { beforeQuillSliceAnimation(); })
        .append(tween::scaleTo(quill, 1, appears).ease(Ease::OutBack))
        .append(tween::moveXTo(quill, middle.x + half, sweeps).ease(Ease::InOutSine))
        .join(
            tween::moveYTo(quill, middle.y + stroke, sweeps / strokes).ease(Ease::InOutSine).loops(strokes, Loop::Yoyo))
        .append(tween::scaleTo(quill, 0, appears).ease(Ease::InBack))
        .call([this] {
            quill->setActive(false);
            afterQuillSliceAnimation();
        });
}

void Book::doCleanseBookAnimation() {
    using namespace TweenSequenceExtensions;
    SoundPlayer::PlaySoundClip(cleanseSFX);
    sweepQuill();
    activeChapter->cleanseAnimation();

    Sequence main(this);
    AppendSound(main, inkCollectionSFX).wait(2.7).call([this] {
        cleansePage();
        onCleanseBook();
    });
    AppendSound(main, stampSFX).call([this] {
        imageBook->setScale(1.15f);
        tween::scaleTo(imageBook, 1, 0.75).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseOutElastic));
    });
    main.wait(0.5).call([this] { activeChapter->doPayout(); }).wait(0.5);
    AppendSound(main, tokenCollectionSFX).wait(0.5).call([this] { onUpdateInventories(); });
    main.wait(1.5).call([this] { afterCleanseAnimationComplete(); });
}
