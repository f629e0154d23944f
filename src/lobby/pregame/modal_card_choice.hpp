#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Label;
class MLDisplay;
class SharedCardCountSelectorV3;
class SharedStreakBlastDisplay;

// Asks with how many cards the player wants to play the first story by candlelight, shows the price, and starts the
// round.
class ModalCardChoice : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();

    void make() override;
    void choose(int32_t cards);
    void tapPlay();

private:
    // Authored.
    std::vector<Ref<Object>> _tiles;  // from one card on; each has a child "chosen" and a "fan"
    Ref<MLDisplay> _cost;
    Ref<Label> _story;
    Ref<Button> _play;
    Ref<SharedCardCountSelectorV3> _selector;
    Ref<SharedStreakBlastDisplay> _streak;

    BingoRoomSettingsPtr _room;
};
