#pragma once

#include <deque>

#include "engine/scene/component.hpp"

class ActiveBingoCardCell;
class BingoEnder;
class BingoInformation;
class Image;
class SharedTutorialDialog;

// In a tutorial's room nothing may be missed: when the balls have run out and called numbers are still open, this holds
// the end back, says so, and points at one of them after another until all are daubed.
class SharedBingoRoomFailSafe : public Component {
    REGISTERED_CLASS
public:
    void animateOutDialog();  // the player has read it
    void disableHighlights();

protected:
    void onCreated() override;
    void onStarted() override;
    virtual void setUp();
    virtual void continueGame();

    Ref<BingoEnder> _ender;

private:
    void handleOutOfBalls();
    void showDialog();
    void setTap();
    void pointAtNext();
    void pointAt(ActiveBingoCardCell& target);
    void setCellsTakeTaps(bool take);

    // Authored.
    bool _pauseForItems = false, _hidePromptUntilStart = true;
    Ref<Object> _bubble, _blocker, _pointer, _continueButton;  // the first is only copied
    Text _dialogText;                                          // its key
    std::vector<Text> _dialogUserData;                         // columns of the player's own row, for the text's values

    Ref<BingoInformation> _information;
    Ref<SharedTutorialDialog> _dialog;
    std::deque<Ref<ActiveBingoCardCell>> _targets;
    Action _releaseEnd;
    ScopedConnection _outOfBalls;
};

// A bar of the balls that were called so far.
class SharedBingoRoomBallProgress : public SharedBingoRoomFailSafe {
    REGISTERED_CLASS
public:
    static SharedBingoRoomBallProgress* Instance();  // or none
    void forceUpdateBallProgress();

private:
    void onCreated() override;
    void setUp() override;

    Ref<Image> _progressFill;
};

// A bar of the bingos that a tutorial asks for. The round ends soon after it is full.
class SharedBingoRoomBingoProgress : public SharedBingoRoomFailSafe {
    REGISTERED_CLASS
public:
    static SharedBingoRoomBingoProgress* Instance();  // or none
    Event<> missionComplete;

private:
    void onCreated() override;
    void onStarted() override;
    void setUp() override;
    void countBingos();

    Ref<Image> _progressFill;
    int32_t _bingosNeeded = 1;

    int32_t _currentBingos = 0;
    ScopedConnection _waitingForPlay;
};
