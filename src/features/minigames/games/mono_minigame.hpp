#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ModalItemsReceived;

// Base of every bonus game's dialog. It asks before the player leaves, holds still while it asks, and offers another
// game after one that was played to its end. Who leaves early gets what he has won so far or, before that, his ticket.
class MonoMinigame : public MonoModal {
    REGISTERED_CLASS
public:
    void tapClose();
    void quit();
    void close() override;
    void processInput() override { tapClose(); }

    bool IsMiniGamePaused() const { return _isMiniGamePaused; }  // the player is being asked whether he wants to leave

    int32_t scratchId() const { return _scratchId; }  // of a scratch card
    void setScratchId(int32_t id) { _scratchId = id; }

protected:
    static bool offersMore();  // another game afterwards, and the quick ways through this one

    // From now on the game has its result: nobody can leave without his prizes.
    virtual void setOver();
    bool over() const { return _over; }
    void closeAfter(ModalItemsReceived* prize);  // at once when there is none to show

    int32_t _scratchId = 0;

private:
    TextLocalized _playAgainText, _exitText;
    bool _isMiniGamePaused = false, _over = false;
};
