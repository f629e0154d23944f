#pragma once

#include "features/liveops/core/live_operation.hpp"

// Names the look that the lobby has for a while: a row of "lobby_variants", with the pre-game dialog that goes with it
// and perhaps a "background" that the lobby lays over its own and art for the screens that lead there.
class LobbyLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;
    void create(int32_t lobbyVariant);  // another row; the pre-game dialog stays

    const TypeRowPtr& lobbyVariant() const { return _lobbyVariant; }  // or none
    const Text& pregame() const { return _pregame; }
    Text background() const { return named("background"); }  // a template's path, or empty
    Text loadingArt() const { return named("loading_art"); }
    Text welcomeArt() const { return named("welcome_art"); }
    Text playlist() const { return named("playlist"); }  // of the welcome; empty: the usual one
    int32_t opId() const { return _opId; }               // of the operation that it dresses the lobby for

private:
    Text named(std::string_view column) const;

    TypeRowPtr _lobbyVariant;
    Text _pregame;
    int32_t _opId = 0;
};
