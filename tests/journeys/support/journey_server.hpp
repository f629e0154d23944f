#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/log/log.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/net/http.hpp"
#include "server/practice_game.hpp"

// The practice server of a journey, in a world of its own and without a wire: on the journey's clock, with seeded
// chance and a store in memory. It notes the commands that reach it, and has the mishaps that a test asks for.
class JourneyServer {
public:
    static constexpr const char* address = "http://127.0.0.1:1";

    // `log` hears every line of the server and of its commands.
    JourneyServer(double utc, std::function<void(LogKind, std::string_view)> log);
    ~JourneyServer();

    // Mishaps, each for the next time that this command comes, alone or in a batch.
    static constexpr const char* anyCommand = "";
    void refuseNext(const Text& command, int code = 0);  // it is not carried out
    // It is carried out, but the game does not hear so. The game tries four times before it asks the player.
    void loseNextReply(const Text& command, int times = 1);
    void delayNextReply(const Text& command, double seconds);
    void delayNextPost(const Text& command, double seconds);  // it reaches the server so much later
    void setDelay(double seconds) { _delay = seconds; }       // of every reply to commands, from now on
    // The commands of those mishaps that have not happened.
    std::vector<Text> awaited() const;
    void forgetMishaps() {
        _mishaps.clear();
        _delay = 0;
    }

    // What has arrived, repeats too: the names in their order, or the parameters of each with this name.
    std::vector<std::string> commands() const;
    std::vector<Map> commands(std::string_view name) const;
    void forgetCommands() { _commands.clear(); }
    // Hears the commands of each post as it has been answered, in the server's world.
    void onAnswered(std::function<void(const List& commands)> listener) { _onAnswered = std::move(listener); }

    // What is stored. A row is its columns, or none; the rows of a set are a map by their keys.
    Value row(const StoredObjects::Name& object, std::string_view rowSet, std::string_view key = "");
    Map rows(const StoredObjects::Name& object, std::string_view rowSet);
    // Changes these columns, as if it had happened elsewhere: devices hear of it with their next reply.
    void setRow(const StoredObjects::Name& object, std::string_view rowSet, std::string_view key, const Map& columns);

    // Changes the tables, for devices that start from now on.
    void setDefinition(std::string_view table, int32_t id, const Map& columns);
    void setSetting(std::string_view name, const Value& value);  // which may be new
    // For all else, in the server's world.
    void inside(const std::function<void(PracticeGame&)>& call);
    void seed(uint64_t seed);
    // The processor's time that it has taken, in milliseconds. For measurements.
    double worked() const { return _worked; }

    // For devices.
    void setTime(double utc);
    void beginNewPlayersAs(std::string_view prepared, const Map& rows);
    struct Delivery {
        HttpReply reply;
        double seconds = 0;
    };
    Delivery answer(const HttpRequest& request);
    double secondsOnItsWay(const HttpRequest& request);

private:
    class Work;
    struct Mishap {
        enum class Kind { Refusal, Loss, Delay, LatePost };
        Kind kind;
        Text command;
        double amount = 0;  // the code, or the seconds
    };
    std::optional<Mishap> takeMishap(Mishap::Kind kind, const Value& command);
    Answer answerRefusing(Question question, const List& parts);

    World _world;
    DesktopFolder _packs;
    std::optional<PracticeGame> _game;
    std::vector<Map> _commands;
    std::function<void(const List& commands)> _onAnswered;
    std::vector<Mishap> _mishaps;
    double _delay = 0;
    std::set<std::string> _unheard;           // keys of posts whose reply got lost
    std::map<std::string, Answer> _refusals;  // by the post's key
    double _worked = 0;
};
