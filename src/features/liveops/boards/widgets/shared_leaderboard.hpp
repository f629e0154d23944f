#pragma once

#include "common/localization/text_localized.hpp"
#include "features/liveops/boards/model/entries.hpp"
#include "framework/states/mono_state_machine.hpp"

class BoardList;
class Image;
class RoomLeaderboardLiveOperation;

// What stands around every board: the time that is left, and for developers the tournament's id.
class BoardWidget : public MonoStateMachine {
    REGISTERED_CLASS
protected:
    // Shows the time until then, for as long as the state lasts. Each second in which it is over calls `over`.
    void countDown(const MonoState& state, int32_t end, Action over);
    void showTournamentId(const Text& id);

    Ref<BoardList> _list;
    Ref<Object> _timer;  // if any, it only stands there while a board runs
    TextLocalized _timeLeft;
    Ref<Label> _tournamentIdText;
};

// The standings of a leaderboard's live operation, such as the league. Of several it shows the first that runs, and
// else waits for the next to start. It does nothing until `init`.
class SharedLeaderboard : public BoardWidget {
    REGISTERED_CLASS
public:
    using Operations = std::vector<RoomLeaderboardLiveOperation*>;
    void init(RoomLeaderboardLiveOperation& op) { init(Operations{&op}); }
    void init(Operations ops);
    void tapInfo();

    // Of an operation that has been joined, for a state that waits for them. After a refusal it asks again.
    using Show = std::function<void(Boards::Entries standings)>;
    static void FetchStandings(RoomLeaderboardLiveOperation& op, const MonoState& state, Show show);

protected:
    class StatePreview;
    virtual void load();
    bool chooseOperation();  // true when it runs and has been joined
    void preview();

    Operations _ops;
    RoomLeaderboardLiveOperation* _op = nullptr;

private:
    class StateLoading;
    class StateLoaded;
    static Map keysOfRows(const RoomLeaderboardLiveOperation& op);  // what they have in common
    void addLaterWeeks();
    void showHeading();

    // Authored, and optional.
    Ref<Label> _title, _leagueName;
    Ref<Image> _emblem;
};
