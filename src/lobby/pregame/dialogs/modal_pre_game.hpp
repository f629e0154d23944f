#pragma once

#include "framework/core/ticking_timer.hpp"
#include "lobby/pregame/dialogs/modal_room_choice.hpp"

class Button;
class ChickletPreGameRank;
class Label;
class ServerRequest;

// The choice of light and cards for a round without a story, with the time that the day's contest has left. Its row
// names the rooms ("bingo_room_group") and their template ("modal_bingo_room"), and may name art in a content pack
// ("acronym", "bundle"), tutorials, and the dialogs that explain it and sell tokens.
class ModalPreGame : public ModalRoomChoice {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPreGame> afterMake = {}, const Text& prefabKey = "modal_pregame_classic");

    void make() override;
    void processInput() override;
    void setClose(int32_t value) { _canClose = value == 1; }  // for tutorials

    void tapEducation();
    void tapDailyTouranament();
    void tapStockUp();

protected:
    void initPregameChicklet(ChickletPreGame& chicklet) override;
    Text stockUpKey() const;

    Ref<Image> _logo;

private:
    void showEventId();
    void showEventArt();
    void playTutorials();
    void askForTournament();
    void handleTournament(const ServerRequest* reply);
    void showTournamentRank(const Value& contest);
    void updateTournamentTime();

    // Authored.
    Ref<Object> _educationButton, _mascot;
    Ref<Label> _tournamentTime, _eventIdText;
    Ref<ChickletPreGameRank> _tournamentRank;  // may be none
    Ref<Button> _dailyTournamentButton;

    int32_t _tournamentEndTime = 0, _askedAt = 0;  // the server's seconds
    TickingTimer _t;
    bool _canClose = true;
};
