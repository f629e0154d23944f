#pragma once

#include "engine/motion/ease.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/states/mono_state_machine.hpp"

class BonusGameButton;
class Grid;

// The lobby's side menu: slides in from the right edge with the doors that have no place around the shelf. Its own
// button, its veil and the back key close it.
class SharedProgressionLobbyMenu : public MonoStateMachine, public IBackReceiver {
    REGISTERED_CLASS
public:
    enum class MenuOpenState { Opened, Opening, Closed };  // Opening: on its way, in either direction

    static SharedProgressionLobbyMenu* Make();
    void make() {}

    void tapMenu();                                                       // opens or closes; nothing while it slides
    bool isOpen() const { return _menuOpened != MenuOpenState::Closed; }  // or on its way
    bool takesBackKey() const override { return isOpen(); }
    void processBackInput() override { tapMenu(); }

    bool makeWay();  // for what one of its doors opens, or for a lesson; false when it is leaving already

    void tapTournament() { open("modal_tournament_rewards"); }
    void tapDailyRank() { open("modal_daily_tournament_rank"); }
    void tapMiniGames();
    void tapSettings() { open("modal_settings"); }
    void tapDailySpin();
    void tapPuzzles();
    void tapMessages();
    void tapNews() { open("modal_news"); }
    void tapGifts();
    void tapLeague();
    void tapDevTestCustomization();  // shows a look as if it had been won

private:
    void onStarted() override;
    void onFrame() override;
    float hiddenX() const;
    void slide(bool opens);
    void nameGifts();
    void open(const Text& prefabKey);

    // Authored.
    Ref<Object> _container, _veil, _rect, _otto;
    Ref<Grid> _tiles;
    Ref<Object> _supportAlert;  // answers of the help desk and prizes for invited friends
    Ref<Label> _supportMessageCount, _giftsName;
    Ref<BonusGameButton> _minigameButton;
    float _postitionX = 5;
    Ease _easeInOut = Ease::OutSine;

    MenuOpenState _menuOpened = MenuOpenState::Closed;
    bool _slidesIn = false;
};
