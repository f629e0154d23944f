#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "common/audio/clip_field.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class Slider;

// A choice of one to four cards along a bar, with a minus and a plus. It begins at four and remembers nothing.
class SharedCardCountSelector : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Event<> onUpdate;

    int32_t cardCount() const { return _cardCount; }
    void tapCardNum(int32_t cardNum);
    void tapIncrementCards(int32_t increment) { tapCardNum(_cardCount + increment); }

private:
    void onStarted() override;
    void updateDisplay();
    void updateButtons();

    int32_t _cardCount = 4;
    Ref<Label> _cardCountDisplay;
    Colour _hightlightColor;
    Ref<Object> _numbers;  // holds a label for each number
    Text _highLightMat, _defaultMat;
    std::vector<float> _fillPoints;
    Ref<Image> _fill;
    Ref<Button> _buttonDecrease, _buttonIncrease;
    Ref<Slider> _slider;
    SoundClipPtr _buttonPress;
};

// A room's picture for as many cards as such a selector says.
class SharedCardIconDisplay : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(BingoRoomSettingsPtr room, SharedCardCountSelector& cardCountSelector);
    void setIcon();
    static Text cardKey(int32_t cardCount);  // of a room's "icons"

private:
    Ref<Image> _icon;

    BingoRoomSettingsPtr _room;
    Ref<SharedCardCountSelector> _cardCountSelector;
    ScopedConnection _following;
};
