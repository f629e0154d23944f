#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class ChickletEventRoomCardBase;
class LayoutElement;
class MonoTray2;

// The events of these days as a row of cards on a shelf. Its data lists the cards' keys: those of
// "premium_milestone_prefab_keys" show as soon as their conditions are met, those of "room_leaderboard_prefab_keys"
// wait behind a tile. While a card's own dialog is open, the list answers nobody.
class ModalLimitedEvents : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLimitedEvents> initialization = {}, const Text& prefabkey = "modal_limited_events");
    static ModalLimitedEvents* Open();  // or none
    void make() override;
    void tapShowHiddenEvents();

private:
    using Cards = std::vector<Ref<ChickletEventRoomCardBase>>;

    void onFrame() override;
    void onDestroyed() override;
    std::vector<Text> keysOf(std::string_view list) const;
    Cards initializeChicklets(const std::vector<Text>& keys);
    void handleActiveProgress(TabulonML& condition);
    void checkChickletCountLayout();

    // Authored.
    Ref<MonoTray2> _eventRoomTray;
    Ref<Object> _showAdditionalEventChicklet;
    Ref<LayoutElement>
        _maskLayoutElement;  // keeps the row as wide as the screen, so that few cards stand in its middle

    std::vector<Text> _hiddenLeaderBoardPrefabKeys;
    struct Waiting {
        TabulonMLPtr condition;
        Text key;  // empty once it has its card
    };
    std::vector<Waiting> _inactivePrefabKeys;
    Cards _chicklets;  // without those from behind the tile
    int32_t chickletCounter = 0;
    Action _unfreeze;
};
