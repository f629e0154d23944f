#pragma once

#include <functional>

#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

// Base of every plate that comes by itself, tells something and goes again. Toasts take turns; each finds a place where
// it covers neither buttons nor words nor faces, and stays for as long as reading takes. One that a dialog has cut
// short comes back when the player has been free for a moment.
//
// A kind of toast fills its plate, calls `takeTurn`, and moves in `appear`. Its object is as large as what one sees.
class Toast : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static Toast* Showing();  // or none
    static bool WouldWait();  // whoever takes a turn now
    // What it tells may be settled in the dialog that cuts it short: then it stays away.
    void comeBackOnlyWhile(std::function<bool()> isNews) { _isNews = std::move(isNews); }

protected:
    enum class Manners : uint8_t {
        WaitsForQuiet,     // in a lobby, until the player looks at nothing else
        HoldsUpLobby,      // its queue waits for this, and what he looks at comes first
        ComesOverDialogs,  // it is about what he is doing there
    };
    // It stands in line from now on, and is not seen before its turn.
    void takeTurn(Manners manners = Manners::WaitsForQuiet);
    // Its turn has come. Each time it begins anew.
    virtual void appear() = 0;
    // He has gone on, but has had a look at it, perhaps in several turns. Whatever need not come back then leaves.
    virtual void wasLookedAt() {}
    // So long it has to stay.
    double readingSeconds() const;
    // It was read or answered, and won't come back.
    void hasBeenSeen() { _seen = true; }
    void leave(Action gone = {});  // for those that have no way of their own to go

    Sequence _motion;  // of this turn

    void onFrame() override;
    void onDestroyed() override;

private:
    static void callNext();
    static void callNextSoon();
    bool isDue();
    bool mayCome() const;
    void come();
    void giveWay();
    void findPlace(double seconds);

    Manners _manners = Manners::WaitsForQuiet;
    std::function<bool()> _isNews;
    bool _seen = false, _cutShort = false;
    double _busyUntil = 0;  // he was seen to look at something else
    double _shownFor = 0;   // seconds, in all its turns
    float _leastScale = 1;  // it may shrink so far to cover nothing, and is still read
    float _covers = 0;      // of what lay there when it found its place
    Vec2 _home;             // where its template puts it
    ScopedConnection _dialogs;
};
