#pragma once

#include "engine/scene/component.hpp"

class Image;

// The lobby's way into a dialog of the contests: the one with this key.
class ContestButton : public Component {
    REGISTERED_CLASS
public:
    void tapOpen();

private:
    Text _modalKey;
};

// The same for the league, with the emblem of his. It shows from the moment that he plays in one.
class LeagueButton : public ContestButton {
    REGISTERED_CLASS
private:
    void onStarted() override;
    void update();

    Ref<Object> _button;
    Ref<Image> _emblem;
    Text _shownEmblem;
};
