#include "tests/journeys/support/buying_journey.hpp"

#include "base/text/strings.hpp"
#include "base/value/json.hpp"
#include "engine/files/desktop_folder.hpp"
#include "server/definitions/short_rule.hpp"
#include "tests/support/folders.hpp"

BuyingJourney::BuyingJourney() {
    std::string prices = DesktopFolder(sourcesFolder).read("tests/journeys/support/prices.tsv").value();
    server.inside([&](PracticeGame& game) {
        for (std::string_view line : Strings::split(prices, "\n")) {
            std::vector<std::string_view> cells = Strings::split(line, "\t");
            if (cells.size() < 4 || !game.definitions().rows(cells[0]).has(cells[1])) continue;
            std::string rule = Json::write(ShortRule::read(cells[3]).value());
            game.definitions().change(cells[0], cells[1], {{cells[2], rule}});
        }
    });
}
