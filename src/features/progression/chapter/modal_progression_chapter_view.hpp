#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Image;
class SharedProgressionBook;
class SharedProgressionChapterProgress;

// A story to read, chapter by chapter, with the bar of the open chapter below the book. Its row names the story
// ("story_recipe_node") and the chapters' tracks ("reward_milestone_ids"). A restored story has its Play here, which
// leads to the row's "pre_game_prefab": on the shelf only the last story keeps one.
class ModalProgressionChapterView : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalProgressionChapterView> initialization, const Text& prefabKey);

    bool offersPlay = true;  // not for who comes from the choice of cards

    void make() override;
    void tapClose() { close(); }
    void tapPlay();

private:
    void handleUpdateProgressBarWithChapter(int32_t chapter);
    void fillChapterProgressBar(int32_t chapter, int32_t trackId);

    // Authored.
    Ref<SharedProgressionChapterProgress> sharedChapterProgress;
    Ref<SharedProgressionBook> progressionChapterBook;
    Ref<Image> _background;
    Ref<Object> _play;

    int32_t _storyId = 0;
    List chapterList;  // the ids of their tracks
};
