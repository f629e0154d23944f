#include "features/progression/shelf/story_book.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/draw/canvas_group.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"

const ClassInfo StoryBook::info("StoryBook", &MonoChicklet::info, nullptr,
                                {field("container", &StoryBook::container),
                                 field("contentParent", &StoryBook::contentParent)},
                                {method("tapLockedBook", &StoryBook::tapLockedBook),
                                 method("tapPlay", &StoryBook::tapPlay)});
const ClassInfo SharedStoryBookComingSoon::info("SharedStoryBookComingSoon", &StoryBook::info,
                                                makes<SharedStoryBookComingSoon>(),
                                                {field("onTapSound", &SharedStoryBookComingSoon::onTapSound)});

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

void SharedStoryBookComingSoon::bookSelected() {
    isSelected = true;
    if (modal) modal->disableInputBlocker();
}

void SharedStoryBookComingSoon::tapLockedBook() {
    if (!isSelected) comeToTheMiddle();
    SoundPlayer::PlaySound(onTapSound);
}
