#pragma once

#include "common/localization/text_localized.hpp"
#include "data/user/alliance.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Image;
class MonoTray2;

// Shows a club to anybody: who is in it, how it stands beside the player's own, and what it has won. It opens wherever
// a club is named, in place of the one that is open:
//     ModalClubCard::Show(clubId);
class ModalClubCard : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalClubCard> initialization, const Text& prefabKey = "modal_club_card");
    static void Show(const Text& clubId);

    void init(const Text& clubId);
    void tapBadge(int32_t id);  // of a row of "club_rewards"

private:
    class ParentState;
    class StateLoading;
    class StateLoaded;
    void load();
    void showClub();
    void compare();
    void showRewards();
    int32_t timesWon(int32_t reward) const;

    // Authored.
    Ref<Object> _them, _ourClubSpacer;  // another club than the player's; his own
    Ref<Label> _clubName, _clubDescription;
    Ref<MonoTray2> _grid2, _statsTray2;  // members; figures
    TextLocalized _clubScore, _clubCollections, _clubBallCalls, _clubCreateTime;
    // By the rewards' ids, from 1.
    std::vector<Ref<Label>> _tierCount;
    std::vector<Ref<Object>> _tierCountDisplay, _activeTiers, _activeTiersDesat;

    Text _clubId;
    Ref<Alliance> _club;
};
