#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "lobby/pregame/dialogs/modal_room_choice.hpp"

class Button;
class Label;
class Story;

// The choice of light and cards for a round in a story: its scene and its music, Mr. Ombry, and a star for each
// chapter. Its row names the story ("story_recipe_node") and, by chapter, the template of the rooms
// ("chapter_bingo_rooms"). Tutorials that are due come before Play answers, and the lobby waits for them.
class ModalProgressionPreGame : public ModalRoomChoice {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLoading;
    class StatePreGame;

    // When the story's packs are there.
    static void Make(Step<ModalProgressionPreGame> initialization, const Text& prefabKey);

    void make() override;
    void close() override;
    void processInput() override;  // not while a tutorial has switched the close button off
    void tapClose() { close(); }
    void tapInfo();
    void tapOpenChapterView();
    void openSalesPack(int32_t prefabId);
    void fillProgressStarsDisplay(int32_t index, float fill);

    // For tutorials.
    static inline const PerWorld<bool> pauseTutorials;
    static void setTutorialPause(int32_t set) { *pauseTutorials = set == 1; }
    void tapCloseDailyRewardTutorial();
    void highlightInfoBar();
    void setDefaultInfoBar();
    void disableCloseButton();
    void enableCloseButton();
    void setCardBlocker();

private:
    void initPregameChicklet(ChickletPreGame& chicklet) override;
    Story story() const;
    void showStory(const Story& story);
    void makeRooms(int32_t chapter);

    void playTutorials();
    void playListedTutorial();
    void holdForTutorial();
    void enableChickletButtons();

    // Authored.
    std::vector<Ref<Image>> _chapterFillStars;  // each lies on its pale twin, which is its parent
    Ref<Label> _title, _chapter;
    Ref<Image> _villain;  // where he stands
    int32_t _collectionItemId = 0;
    SoundClipPtr _closeSound;
    Ref<Button> _closeButton;
    Ref<CanvasGroup> _cardBlocker;
    Ref<Object> _chapterSelectBlocker, _infoParent, _infoParentHighlight, _infoBar, _infoButton;
    Ref<Object> _salesPack;  // for who knows the shop

    TypeRowPtr _activeBingoHallRow;
    std::optional<LobbyPause> _lobbyPause;  // while a tutorial plays
};
