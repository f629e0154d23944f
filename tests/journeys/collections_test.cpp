#include "features/collections/looks/customizations.hpp"
#include "tests/journeys/support/journey.hpp"

using CollectionsJourney = Journey;

TEST_F(CollectionsJourney, OnlyLooksThatWereWonAreWorn) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 11}}, "customizations": {"5": null},
                                            "currencies": {"2": {"type": 2, "amount": 9000}}})"});
    const struct {
        const char* command;
        Map parameters;
        int code;
    } steps[] = {
        {"DauberEquip", {{"typeId", 5}}, 0},
        {"CustomizationUnlock", {{"customizationId", 5}}, 0},
        {"CustomizationSetValue", {{"customizationId", 5}, {"key", "unlocked"}, {"value", 1}}, 0},
        {"LevelUp2", {}, 1},
        {"DauberEquip", {{"typeId", 5}}, 1},
        {"CustomizationSetValue", {{"customizationId", 5}, {"key", "seen_unlocked"}, {"value", 1}}, 1},
        {"CustomizationUnlock", {{"customizationId", 102}}, 1},
        {"DauberEquip", {{"typeId", 102}}, 0},
        {"CustomizationEquip", {{"customizationId", 102}, {"customizationSlotId", 2}}, 1},
    };
    for (auto& [command, parameters, code] : steps)
        EXPECT_EQ(send(command, parameters)["code"], Value(code)) << command;
    restart(hour);
    EXPECT_EQ(Customizations::getCustomization(1)->id(), 5);
    EXPECT_EQ(Customizations::getCustomization(2)->id(), 102);
    EXPECT_FALSE(Customizations::customizationUnlocked(6));
}
