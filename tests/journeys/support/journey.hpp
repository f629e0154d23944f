#pragma once

#include <gmock/gmock.h>

#include <source_location>

#include "framework/dialogs/mono_modal.hpp"
#include "tests/journeys/support/flashes.hpp"
#include "tests/journeys/support/journey_device.hpp"
#include "tests/support/robot.hpp"

// A test that plays like a person: the real game, content and practice server in one process, on a fake clock. Whatever
// goes wrong in one of its steps fails the test at the caller's line, and so does any error line of game or server.
// tests/journeys/README.md shows how to write one.
class Journey : public testing::Test {
protected:
    using Where = std::source_location;
    static constexpr double minute = 60, hour = 60 * minute, day = 24 * hour;
    static constexpr double firstMoment = 1'799'920'800;  // Thursday, 14 January 2027, 10:00 UTC

    Journey();
    ~Journey() override;

    // Starts the game on a new device and waits for the lobby. Once more: a second player, who is played from
    // then on.
    JourneyDevice& begin(const std::string& player, Where where = Where::current());
    JourneyDevice& begin(JourneyStart start = {}, Where where = Where::current());
    void playOn(JourneyDevice& other);
    JourneyDevice& device() { return *_device; }
    // Kills the game and starts it again, so much later. The device keeps its files, the server its store.
    void restart(double secondsAway = 0, Where where = Where::current());

    void restartAndStay(double secondsAway = 0);  // at the loading screen
    // Through loading and welcome, as a guest. `restart` does it, and `begin` unless it is told not to wait.
    void reachLobby(Where where = Where::current());
    // A newcomer, through the opening story to the question whether he knows bingo.
    void enterAsGuest(Where where = Where::current());

    // So long, and then until no dialog is on its way in or out.
    void run(double seconds);
    bool waitFor(const std::function<bool()>& condition, double seconds = 10, Where where = Where::current());
    // The game lies in the background for so long, at no cost. Before `begin` it moves the first moment.
    void pass(double seconds);
    double now();

    void cutConnection() { device().setOnline(false); }
    void restoreConnection() { device().setOnline(true); }

    // These wait until a finger would meet it and it answers, and scroll to it if they must. A path's first name may
    // stand anywhere. A text is the whole text of a label, or its key, which serves in every language.
    bool tap(std::string_view path, Where where = Where::current());
    bool tapText(const Text& text, Where where = Where::current());
    // Without waiting or failing: the first of these that answers, or none.
    bool tapAnyText(std::initializer_list<const char*> texts);
    bool tapGreenButton();  // the uppermost one that answers; false when there is none
    void back() { robot.press(Key::Back); }
    // Does what a tutorial asks for now: taps where its hand points, or anywhere when somebody waits for that with what
    // he says. When neither comes within this time, the green button is tapped; false when there is none.
    bool followHand(double seconds = 10, Where where = Where::current());
    // Goes on so until no tutorial runs any more, and gives how many taps it took.
    int followTutorial(double seconds = 120, Where where = Where::current());

    // Ways that several journeys take.
    void openSettings();                                  // from the lobby
    void connectAccount(Where where = Where::current());  // the social network's, of which all devices have the same
    void rename(const std::string& name);                 // where there is a button for it
    // Reads this message and taps "Okay". By itself it is the one that says that a reward did not come.
    void dismiss(const Text& message = "mission_claim_fail", Where where = Where::current());

    // Lets things come to rest, then fails for all that a player would find wrong with the screen. Leaves a picture in
    // the folder JOURNEY_PICTURES.
    void look(const std::string& name, double rest = 0.8, Where where = Where::current());
    // Lets so many seconds pass, and leaves a strip of pictures through them. Nothing is judged.
    void film(const std::string& name, double seconds, int pictures);
    std::vector<std::string> faults();  // of the screen as it is now
    bool shows(const Text& text);       // or its key; a part of a label is enough
    std::string textAt(std::string_view path);
    // The newest dialog, if it is of this kind and not on its way out.
    template <class T = MonoModal>
    T* dialog() {
        auto all = MonoModal::OpenModals();
        T* newest = all.empty() ? nullptr : dynamic_cast<T*>(all.back().get());
        return newest && !newest->closing() ? newest : nullptr;
    }

    // Sends a command as this player, through the game, and gives the reply.
    Value send(const Text& command, const Map& parameters = {}, Where where = Where::current());
    // The player in the server's store.
    StoredObjects::Name me();
    Value stored(std::string_view rowSet, std::string_view key = "") { return server.row(me(), rowSet, key); }
    int64_t storedAmount(int currency);

    // An error line with these words must have come since the last look, and is forgiven.
    void expectError(std::string_view words, Where where = Where::current());
    std::vector<std::string> takeErrors() { return std::exchange(_errors, {}); }

    // Gives the name of the file; none without a folder, or when this machine cannot draw.
    static const char* picturesFolder();  // JOURNEY_PICTURES
    std::string savePicture(const std::string& name, const char* folder = picturesFolder());

private:
    void hear(std::string_view who, LogKind kind, std::string_view line);
    void launch();
    bool tapOneOf(const std::function<std::vector<Object*>()>& find, const std::string& what, Where where);
    void tapLikeAPerson(const Object& target);
    void fail(const std::string& what, Where where);

    std::vector<std::string> _errors;
    double _time = firstMoment;
    uint64_t _launches = 0;
    int _looks = 0;
    Vec2 _lastTap;
    double _lastTapTime = 0;
    World _world;  // while no game runs
    World::Enter _outside{_world};

protected:
    JourneyServer server;
    Robot robot;

private:
    std::vector<std::unique_ptr<JourneyDevice>> _devices;
    JourneyDevice* _device = nullptr;
    std::optional<World::Enter> _inside;
    std::unique_ptr<Flashes> _flashes;  // of the game that was started last
};
