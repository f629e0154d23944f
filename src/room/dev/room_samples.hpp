#pragma once

#include "engine/scene/component.hpp"

class BingoCardGlintAnimation;
class Label;
class SharedToggle;

// The panel of the developer menu that starts rounds: with any number of cards, by any light, and of every kind.
class RoundSamples : public Component {
    REGISTERED_CLASS
public:
    void setCards(int32_t cards);
    void setLight(int32_t light);
    void setEvent(bool event);
    void toggleLayout();
    void mix();                   // the volumes that the settings have for rounds
    void play(const Text& kind);  // as its button is called

private:
    void onStarted() override { show(); }
    void show();

    Ref<Label> _chosen, _layout;
    Ref<SharedToggle> _autoPlay;
    int32_t _cards = 2, _light = 1;
    bool _event = false;
};

// The panel with those parts of a room that none of today's rooms has.
class RoomPartSamples : public Component {
    REGISTERED_CLASS
public:
    void bingos(int32_t count);
    void readyGo();
    void glint();

private:
    Ref<Object> _stage;
    Ref<BingoCardGlintAnimation> _glint;
};
