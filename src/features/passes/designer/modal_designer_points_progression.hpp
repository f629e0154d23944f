#pragma once

#include "framework/dialogs/mono_modal.hpp"

class Image;
class LiveOperation;
class RoomLeaderboardLiveOperation;
class SharedDesignerPointsProgress;
class SharedLeaderboardTabbed;

// The boards of a season's style points, and beside them a word about the one that is chosen.
class SharedDesignerPointsLeaderboard : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedDesignerPointsLeaderboard* Make();
    void init(std::vector<RoomLeaderboardLiveOperation*> ops, int32_t tournamentId);  // those only count in a club
    void setLimit(int32_t limit);                                                     // -1: all rows

private:
    // Authored.
    Ref<SharedLeaderboardTabbed> _designerPointsLeaderboard;
    Ref<Object> _educationClubPanel, _educationGlobalPanel;

    ScopedConnection _tabChanges;
    bool _everybodyChosen = false;  // though the club has a board
};

// The levels of a season of decorating on one tab, and its boards on another. Its row in "prefabs" names the season's
// dialog, and that names the track.
class ModalDesignerPointsProgression : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(LiveOperation* op, const Map& dict, Step<ModalDesignerPointsProgression> initialization,
                     const Text& prefabKey);

    void make() override;
    void tapProgress();
    void tapLeaderboard();
    void setTournamentLoadActive(bool active);

private:
    class StateProgress;
    class StateLeaderboard;

    void showEducation(const Map& settings);

    // Authored.
    Ref<SharedDesignerPointsProgress> _sharedDesignerPointsProgress;
    Ref<SharedDesignerPointsLeaderboard> _designerPointsLeaderboard;
    Ref<Image> _educationEarn1, _educationEarn2, _educationClub1;
    Ref<Object> _tournamentTab, _tournamentLoad;  // the second may be none

    Ref<LiveOperation> _op;
    Map _params;
};
