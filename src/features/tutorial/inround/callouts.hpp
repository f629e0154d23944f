#pragma once

#include "bingo/card/card_interface.hpp"
#include "bingo/room/views.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ActiveCards;
class BingoBallCaller;
class BingoEnder;
class ScoreKeeping;
class SharedTutorialDialog;

// Two dialogs of the tutorials' rounds that nobody sees until something happens on the player's cards. Then Tilde stops
// calling, and somebody has a word to say about it.

// Waits for a bingo: the first, or a later one. The balls go on when the player has tapped on.
class ModalBingoCallout : public MonoModal, public IRoundDialog {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalBingoCallout> initialization, const Text& key);
    static void tutorialCreate(int32_t id);  // by its row in "prefabs"

    void make() override;
    void close() override;
    void afterSet();  // the button

private:
    void onCreated() override;
    void onStarted() override;
    void checkBingo(IBingoCard& card, IBingoCard::BingoStatus status, IBingoCard::BingoReason reason,
                    int32_t bingoPoints);
    void speak();
    void animateAndResume();

    // Authored.
    Ref<SharedTutorialDialog> _dialogObject;
    int32_t _speakerId = 1;
    Text _localizationKey;
    double _delay = 0;  // seconds in which the bingo is celebrated first
    Text _tutorialTrackingName;
    Ref<Object> _animationBlocker;  // over the cards
    bool _disableUntilStart = true;
    int32_t _bingoNumCallout = 1;
    Ref<Object> _buttonContinue;
    double _exitWaitTime = 10;
    bool _exitDefault = false;  // the words leave by themselves after that time

    int32_t _bingosAquired = 0;
    Ref<BingoEnder> _ender;
    Ref<ActiveCards> _activeCards;
    Ref<BingoBallCaller> _ballCaller;
    Ref<ScoreKeeping> _scoreKeeping;
    bool _gameEnded = false;
};

// Waits for the first thing that the player finds on a card, says its line and closes.
class ModalItemCallout : public MonoModal, public IRoundDialog {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalItemCallout> initialization, const Text& key);
    static void tutorialCreate(int32_t id);

    void make() override;
    void close() override;

private:
    void onCreated() override;
    void onCardItemClaimed();
    void afterSet();
    void animateAndDestroy();

    // Authored.
    Ref<SharedTutorialDialog> _dialogObject;
    Text _localizationKey;
    double _delay = 2;  // seconds for reading
    bool _disableUntilStart = true;

    Ref<ActiveCards> _activeCards;
    Ref<BingoBallCaller> _bingoBallCaller;
    bool _spoke = false;  // more finds meanwhile must not keep the balls waiting
};
