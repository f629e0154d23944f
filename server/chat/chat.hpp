#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "server/chat/acquaintance.hpp"
#include "server/chat/push.hpp"
#include "server/chat/small_talk.hpp"
#include "server/definitions/definitions.hpp"
#include "server/http/listener.hpp"
#include "server/store/store.hpp"

// The players who are here now: what they say in rooms and to each other, and what the server wants them to know at
// once. Whoever shows a player's chat key is that player, and is led into the rooms that are open to all and to the
// player's club. Who somebody is, and which badge he wears, the server says, whatever his game claims. Rooms remember
// their last lines; the regulars join in.
class Chat {
public:
    Chat(Definitions& definitions, Store& store) : _definitions(definitions), _store(store) {}

    void welcome(const std::shared_ptr<Peer>& peer);

    void announceTables();  // everybody who is here gets the new ones
    void deliver(const Push& push);
    // The player's game has been heard from: what the regulars have said meanwhile goes out.
    void catchUp(int64_t player);
    void sayWhatIsDue();  // somebody was greeted a moment ago
    // His account has gone, and with it whatever he has said.
    void forget(int64_t player);

private:
    struct Room;
    // How much somebody may say at once; it comes back with time.
    struct Pace {
        double left, most, perSecond, at = 0;
        bool allows(double now);
    };
    struct Guest {
        std::shared_ptr<Peer> peer;
        int64_t player = 0;  // not before it has shown the key
        Text language = {};
        std::vector<std::shared_ptr<Room>> rooms = {};
        Pace speaking{5, 5, 0.7}, telling{20, 20, 2};
    };
    struct Room {
        Map info;
        int64_t club = 0;           // 0: for everybody
        bool regulars = false;      // they come here
        int64_t heardUntil = 0;     // what they have said
        std::optional<Map> answer;  // that one of them is typing
        int64_t answers = 0;
        std::deque<Value> lines = {};  // that a newcomer is shown
        std::vector<Guest*> guests = {};

        Text name() const { return Text(info["full_name"].text()); }
    };

    void tell(const Guest& guest, const Text& kind, const Map& message) const;
    void announce(const Map& message);
    void hear(Guest& guest, std::string_view text);
    void identify(Guest& guest, const Map& message);
    void join(Guest& guest, const Map& message);
    void depart(Guest& guest, const Map& message);
    void speak(Guest& guest, const Map& message);
    void passOn(Guest& guest, const Map& message);
    void leave(Guest& guest, const std::shared_ptr<Room>& room);
    void farewell(Guest& guest);

    // The room that a message means, in the player's own language or club; empty when it is not open to the player.
    std::string nameRoom(const Guest& guest, const Map& message) const;
    std::shared_ptr<Room> open(const std::string& name, const Map& message);
    std::optional<Map> write(const Guest& guest, const Room& room, const Map& message) const;
    bool belongs(const Guest& guest, const Room& room) const;
    bool isMuted(const Guest& guest, const Room& room) const;
    void say(Room& room, const Map& line);
    void catchUp(Room& room);
    void keep(const Room& room);
    // Only he hears it, in the place of his line.
    void hint(Guest& guest, const Room& room, std::string_view textKey) const;
    void welcome(Guest& guest, std::vector<Regular> friends);
    bool waveBack(Guest& guest, const std::vector<Regular>& greeted, const char* cmd);  // false: none of them is in
    Value columns(int64_t player, const char* rowSet) const;

    Definitions& _definitions;
    Store& _store;
    SmallTalk _smallTalk{_definitions, _store.objects};
    Acquaintance _acquaintance{_store.objects};
    std::vector<std::unique_ptr<Guest>> _guests;
    std::vector<std::shared_ptr<Room>> _rooms;
    std::map<int64_t, int64_t> _welcomed;  // when one of the regulars has last said hello to a player
};
