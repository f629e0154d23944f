#include "features/progression/shelf/story_book.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "fx/tween/named_eases.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"

const ClassInfo StoryBook::info("StoryBook", &MonoChicklet::info, nullptr,
                                {field("container", &StoryBook::container),
                                 field("contentParent", &StoryBook::contentParent)},
                                {method("tapLockedBook", &StoryBook::tapLockedBook),
                                 method("tapPlay", &StoryBook::tapPlay)});

using Parcel = SharedStoryBookComingSoon;

const ClassInfo Parcel::info("SharedStoryBookComingSoon", &StoryBook::info, makes<Parcel>(),
                             {field("cover", &Parcel::cover), field("blurbContainer", &Parcel::blurbContainer),
                              field("onTapSound", &Parcel::onTapSound)},
                             {method("colorize", &Parcel::colorize)});

void StoryBook::setModal(ModalLobbyProgressionBase* lobby) {
    modal = lobby;
}

void StoryBook::setScale(float scale) {
    float back = 1 - scale, light = 1 - back * 0.56f;
    contentParent->setScale(scale);
    contentParent->setAnchoredPosition({0, back * 40});
    contentParent->get<CanvasGroup>()->setColour({light, light, light, 1});
}

void StoryBook::comeToTheMiddle() {
    if (modal) modal->goToBook(static_cast<int>(object().siblingIndex()));
}

void Parcel::initPrefabData(const Text& prefabKey) {
    StoryBook::initPrefabData(prefabKey);
    blurbContainer->setScale(0);
}

void Parcel::colorize(bool showColored) {
    cover->setGrey(showColored ? 0 : 1);
}

Tween Parcel::showBlurb() {
    blurbContainer->setActive(true);
    return tween::scaleTo(blurbContainer, 1, 0.25)
        .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseAntElastic1));
}

Tween Parcel::hideBlurb() {
    return tween::scaleTo(blurbContainer, 0, 0.25)
        .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseAntElastic1));
}

void Parcel::bookSelected() {
    isSelected = true;
    if (modal) modal->disableInputBlocker();
}

void Parcel::tapLockedBook() {
    if (!isSelected) comeToTheMiddle();
    SoundPlayer::PlaySound(onTapSound);
}
