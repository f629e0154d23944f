#pragma once

#include "features/liveops/panels/live_ops_panel1.hpp"

class BoardList;
class Image;
class RoomLeaderboardLiveOperation;

// A leaderboard as a page in the carousel of events: a countdown before it starts, then its standings. In a contest of
// clubs, a player without one is sent to find one.
class ChickletEventLeaderboardPanel : public LiveOpsPanel1 {
    REGISTERED_CLASS
public:
    void tapAction();
    void tapClub();
    void onFocus() override;        // the emblem greets
    Text heading() const override;  // the league's name, as soon as he plays in one

private:
    class StateLoading;
    class StateLoaded;
    class StateNotStarted;
    class StateLeaderboard;  // these two are of `_clubStateMachine`
    class StateNotInClub;
    void onStarted() override;
    bool lacksClub() const;
    void showEmblem();
    void closeCarousel();

    // Authored.
    Ref<BoardList> _list;
    Ref<Object> _buttonPlay;
    Ref<MonoStateMachine> _clubStateMachine;
    Ref<Image> _promoImage;
    TextLocalized _textActionNotInClub, _textDescriptionProgression, _textDescription, _startTimeNS;

    RoomLeaderboardLiveOperation* _roomLeaderboardOp = nullptr;
};
