#pragma once

#include <string>

#include "server/chat/chat.hpp"
#include "server/definitions/definitions.hpp"
#include "server/http/listener.hpp"
#include "server/packs/pack_shelf.hpp"
#include "server/page/page_shelf.hpp"
#include "server/store/store.hpp"

// The practice server behind its door: speaks the game's protocol with any number of players.
class PracticeGame {
public:
    // `home` is the folder that holds "server" and "content"; the players are kept in the file `database`.
    PracticeGame(Folder& home, const std::string& database, PackShelf packs = {})
        : _packs(std::move(packs)), _definitions(home, _packs.versions()), _store(database) {}
    // With tables that were read before.
    PracticeGame(const Definitions& read, const std::string& database, PackShelf packs = {})
        : _packs(std::move(packs)), _definitions(read), _store(database) {}

    Answer answer(const Question& question);
    void welcome(const std::shared_ptr<Peer>& peer) { _chat.welcome(peer); }

    // Where it listens, "127.0.0.1:8080": clients are told.
    void setAddress(const std::string& place) { _definitions.setAddress("ws://" + place + "/"); }
    // Now and then: tables that somebody has edited reach everybody who plays.
    void refresh();

    // The game for browsers: nobody gets one without it.
    void handOutPage(PageShelf page) { _page = std::move(page); }

    // Whoever signs in for the first time begins as this player: see PreparedPlayers.
    void beginNewPlayersAs(std::string_view prepared, const Map& changes = {});

    Store& store() { return _store; }
    Definitions& definitions() { return _definitions; }

private:
    std::optional<Map> turnAway(const Map& fields, int64_t player);
    Answer letIn(std::string_view payload);
    Answer carryOut(const Question& question);

    PackShelf _packs;
    PageShelf _page;
    Definitions _definitions;
    Store _store;
    Chat _chat{_definitions, _store};
};
