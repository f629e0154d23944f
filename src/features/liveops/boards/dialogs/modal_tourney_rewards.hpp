#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class BoardList;
class Button;
class Image;
class MLDisplay;

// What the player has won in contests and leagues that are over, to be claimed one by one or all at once; and on a
// second tab the top players.
class ModalTourneyRewards : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalTourneyRewards> initialization = {}, const Text& key = "modal_tournament_rewards") {
        MonoModal::Make<ModalTourneyRewards>(std::move(initialization), key);
    }
    void make() override;

    // What he has won since he was here last, all at once. A single prize comes with its contest and his place in it;
    // of several, the league's does.
    static void handOverNew(Action next);

    void tapRecentTourneys();
    void tapTopPlayers();
    void tapInfo();
    void tapRefresh();
    void tapClaimAll();

private:
    class StateLoading;
    class StateRecentTourneys;
    class StateLoadingRefresh;
    class StateTopPlayers;
    bool busy() const;
    void showTabs(bool history);

    // Authored.
    TextLocalized _textTitleTopPlayers, _textTitleTournaments;
    Ref<Object> _noParticipation, _tabArea;
    Ref<Object> historyTab, topPlayersTab, _historyTabResting, _topPlayersTabResting;
    Ref<Button> _claimAllButton;
    Ref<BoardList> _trayTopPlayers2, _trayTournamentRewards2;

    Value _topPlayersObj;
};

// One row of the player's "tournament_prizes". Its entry is that row's "tournament_id".
class ChickletTourneyReward : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const Map& entry) override;
    void fillChickletData(const TabulonRowPtr& row);
    void tapClaim();
    void tapView();

private:
    class StateLoading;
    class StateClaim;
    class StateNoReward;
    class StateClaimed;
    void showContest();
    void chooseState();

    // Authored.
    TextLocalized _textRank, _textEndTime, _textPromotion;
    Ref<Label> _contestName;
    Ref<MLDisplay> _payoutDisplay;
    Ref<Image> _tierImage;

    TabulonRowPtr _row;
    ScopedConnection _updates;
};
