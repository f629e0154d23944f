#pragma once

#include <deque>
#include <memory>

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "features/clubs/card/bingo_club_card.hpp"

class ActiveClubCardCell;
class BingoBall;
class Button;
class Label;
class SharedAvatar;
class SharedBingoCardClub;

// Shows on the club's card what others have called since the player last looked: each ball with its caller, or all of
// them at once. The server hears first that he has seen them.
class SharedClubDaubLog : public Component {
    REGISTERED_CLASS
public:
    using Card = std::shared_ptr<BingoClubCard>;
    static SharedClubDaubLog* Make(Card card, bool daubInstant, Action callback = {});
    static SharedClubDaubLog* MakeHiddenVersion(Card card, bool daubInstant, Action callback = {});  // without a panel

    void make(Card card, bool daubInstant, Action callback);
    void tapSkip();
    void leave();  // with the club's room

private:
    static SharedClubDaubLog* open(const Text& path, Card card, bool daubInstant, Action callback);
    void onDestroyed() override;

    void daubAll();
    void appear();
    void gather();
    void doNext();
    ActiveClubCardCell* viewOf(TabulonRow& cell) const;
    void showCaller(TabulonRow& cell);
    void throwBall(TabulonRow& cell, ActiveClubCardCell* view);
    void daub(TabulonRow& cell);
    void land(TabulonRow& cell, ActiveClubCardCell* view);
    void cleanUp();

    // Authored.
    Ref<Object> _background, _callerInfoArea, _ballPlace;
    Ref<Label> _name;
    Ref<SharedAvatar> _image;
    Ref<Button> _skipButton;
    SoundClipPtr _animateDaubSfx, _animateDaubTinkSfx;

    Card _card;
    Action _callback;
    std::deque<TabulonRowPtr> _calls;
    Ref<SharedBingoCardClub> _sharedBingoCard;
    Ref<BingoBall> _curBall;
    Sequence _curAnimation;
    int _suckThreads = 0;
    bool _skipped = false, _leaving = false;
};
