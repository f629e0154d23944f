#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class MonoTray2;
class RoomLeaderboardLiveOperation;
class SharedLeaderboard;
class SharedLeaderboardTabbed;

// The day's contest; its widget does all the work.
class ModalDailyTournamentRank : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalDailyTournamentRank> initialization = {},
                     const Text& key = "modal_daily_tournament_rank") {
        MonoModal::Make<ModalDailyTournamentRank>(std::move(initialization), key);
    }
};

// This week's league.
class ModalLeague : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make() { MonoModal::Make("modal_league"); }
    static std::vector<RoomLeaderboardLiveOperation*> operations();  // all weeks that the calendar knows
    static RoomLeaderboardLiveOperation* joined();                   // the week that he plays in now, or none
    void make() override;

private:
    Ref<SharedLeaderboard> _leaderboard;
};

// All leagues from the first to the last, with the player's own lit.
class ModalLeagueLadder : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    void make() override;

private:
    Ref<MonoTray2> _tray;
};

// A frame for a leaderboard with tabs, which the caller starts.
class ModalTabbedTournament : public MonoModal {
    REGISTERED_CLASS
public:
    static ModalTabbedTournament* Make();  // none when its template is missing
    SharedLeaderboardTabbed& leaderboard() const;

private:
    Ref<SharedLeaderboardTabbed> _leaderboard;
};
