#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class BoardList;
class Button;
class Image;
class MonoTray2;
class ServerRequest;

// How one tournament has ended, with arrows to the one before and the one after.
class ModalTournamentResults : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalTournamentResults> initialization, const Text& key = "modal_tournament_results") {
        MonoModal::Make<ModalTournamentResults>(std::move(initialization), key);
    }
    void initialize(int32_t tournamentId);
    void tapLeft() { initialize(_tournamentId - 1); }
    void tapRight() { initialize(_tournamentId + 1); }

private:
    void gotInfo(int32_t tournamentId, const ServerRequest& reply);
    void showTitle(const ServerRequest& reply);
    void buttonsInteractable(bool on);

    // Authored.
    Ref<BoardList> _list;
    Ref<Label> _text;
    Ref<Button> _leftButton, _rightButton;
    Ref<Object> _loader;

    int32_t _tournamentId = 0, _lowest = 0;  // the one that is shown, and the oldest that can be
};

// What each ribbon and each tier of the daily contest counts for the top players.
class ModalTopPlayerBreakdown : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();
    void make() override;

private:
    Ref<MonoTray2> _tray;
};

class ChickletTopPlayerBreakdown : public MonoChicklet {
    REGISTERED_CLASS
public:
    void setBreakdownRow(const TypeRowPtr& row);

private:
    Ref<Image> _icon;
    Ref<Label> _textName;
    TextLocalized _textPoints;
};
