#pragma once

#include "framework/canvas/canvas_manager.hpp"

class Button;
class Graphic;
class Label;

// The bar along the lobby's lower edge: who plays, a way to more power-ups, and a round without a story. A tutorial can
// send it away, or lift its left side above everything else.
class SharedLobbyFooter : public Component {
    REGISTERED_CLASS
public:
    static SharedLobbyFooter* Make();
    void make() {}

    void tapProfile();
    void tapBuyPowerUps();
    void tapPlay();

    void tutorialHide();
    void tutorialSlide();
    void setTopMost() { setToLayer(CanvasManager::Layer::TopMost); }
    void setToLayer(CanvasManager::Layer layer);  // a copy keeps its place meanwhile
    void returnToLobby();

private:
    void onStarted() override;
    void onDestroyed() override;

    // Authored.
    Ref<Object> _leftSide, _container;
    Ref<Graphic> _highlight;
    Ref<Button> _playButton;
    Ref<Label> _name;

    Ref<Object> _placeholder;
};
