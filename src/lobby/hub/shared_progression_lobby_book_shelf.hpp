#pragma once

#include "engine/motion/tween.hpp"
#include "framework/states/mono_state_machine.hpp"

class Puppet;

// The shelf on which the lobby's books stand, with the library behind it and Tilde on top. It lies below everything
// else on the screen, and is as long as an odd number of books that fit between the lobby's side columns. Which books
// it holds is the lobby's affair.
class SharedProgressionLobbyBookShelf : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedProgressionLobbyBookShelf* Make();
    void make() {}

    float chickletWidth() const { return _chickletWidth; }
    // How much is seen of what stands so far from the middle: nothing beyond the shelf's ends.
    float visibilityAt(float distance) const;
    // Puts what stands before the first book and behind the last to these places, counted from the middle.
    void placeEnds(float before, float after);
    bool withinReach() const;  // nothing lies between it and a finger

    void slideIn(int from);  // with other books: -1 from the left, 1 from the right
    void setBirdFlying(bool flying);

private:
    void onStarted() override;
    int booksOnEachSide() const;

    // Authored.
    Ref<Object> _touchLayer, _board, _row, _before, _after;
    Ref<Puppet> _bird;
    float _chickletWidth = 482;
    float _columnWidth = 230;

    bool _birdFlies = false;
    Tween _birdMotion;
};
