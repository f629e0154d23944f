#pragma once

#include "base/value/value.hpp"
#include "bingo/flow/going_on.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ActiveCards;
class BingoRoomSettings;
class PostGameQueue;

// What a step has brought, in a line of the summary.
struct PostGameNews {
    Text picture;
    int64_t amount;
    Text words;
    Text reasons = {};  // where the amount comes from
    Text title = {};    // in place of the amount
    Text sash = {};     // what waits behind the line
    bool film = false;  // that is one
};

// One row of "post_game_steps", and the base of all their kinds; by itself it shows nothing. The queue owns it, asks it
// once whether it has anything to show, and later has it run or skip. Either ends with the call that it is given.
// Whatever a step puts off lapses with the screen: `whileAlive(this, …)`, `Sequence(this)`.
class PostGameStep : public Tracked {
public:
    PostGameStep(PostGameQueue& queue, Value req, Map data);

    virtual bool isAvailable() { return true; }
    virtual void run(Action callback) { callback(); }
    // While it runs, or in place of that. The dialog that it has opened with `open` goes.
    virtual void skipStep(Action completeCallback);

    // Where the table only wants it told. A prize or a surprise has its own screen all the same.
    virtual bool isMoment() { return true; }
    // It leads away from the round, so all else comes before it.
    virtual bool leadsAway() { return false; }
    virtual void settle() {}  // as the queue starts: does what is due without being watched
    virtual void whenSettled(Action call) { call(); }
    virtual std::vector<PostGameNews> news() { return {}; }  // as many whenever the summary asks
    virtual int32_t ownTokens() const { return 0; }          // that it has paid, beside what the round itself has
    void show(Action callback);                              // its own screen after all, or once more

    virtual void animateIn() {}
    virtual void animateOut() {}

    const Map& data() const { return _data; }
    bool hidden() const;  // it has no crumb in the frame

protected:
    // Opens the step's dialog, once nothing else lies open. One that comes after a skip never shows; without its row
    // the step is over.
    template <class T = MonoModal>
    void open(const Text& prefabKey, const Action& callback, MonoModal::Step<T> initialization);

    Text unseen() const;                     // what invites him to look at what he has skipped; empty once he has
    static const BingoRoomSettings* room();  // of the round, or none
    static bool firstRiggedGame();           // the one that a new player is led through

    Map _data;
    PostGameQueue& _postGameQueue;
    Value _bingoGameEndResult;
    bool _running = false;
    bool _skipped = false;  // since it began
    Ref<ActiveCards> _activeCards;

private:
    static bool exists(const Text& prefabKey);

    Ref<MonoModal> _modal;
};

template <class T>
void PostGameStep::open(const Text& prefabKey, const Action& callback, MonoModal::Step<T> initialization) {
    if (!exists(prefabKey)) return callback();
    auto setUp = [step = Ref(this), initialization = std::move(initialization)](T& dialog) {
        if (!step || step->_skipped) return dialog.object().destroy();
        step->_modal = &dialog;
        initialization(dialog);
    };
    bingo::whenRoundMayGoOn(whileAlive(this, [=] { MonoModal::Make<T>(setUp, prefabKey); }));
}
