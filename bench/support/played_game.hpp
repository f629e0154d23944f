#pragma once

#include "tests/journeys/support/journey_device.hpp"
#include "tests/support/robot.hpp"

// The whole game against the practice server, as a journey has it, for a prepared player. It has just been started.
struct PlayedGame {
    static constexpr double firstMoment = 1'799'920'800;
    static void ignore(LogKind, std::string_view) {}
    static Map withoutPopUps() { return {{"users", Map{{"", Map{{"skip_main_queue_pops", 1}}}}}}; }

    PlayedGame(const std::string& player, const Map& rows) : device{server, {.player = player}, ignore} {
        server.beginNewPlayersAs(player, rows);
        launch();
    }
    void launch() {
        device.launch(firstMoment, 1);
        inside.emplace(device.world());
    }

    World outside;
    World::Enter entered{outside};
    JourneyServer server{firstMoment, ignore};
    JourneyDevice device;
    std::optional<World::Enter> inside;
    Robot robot;
};
