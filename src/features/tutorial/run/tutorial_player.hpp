#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "engine/scene/component.hpp"
#include "features/tutorial/run/tutorial.hpp"

namespace Zolvane::Tutorial {
// Lets a screen or a dialog play a tutorial without code of its own: when a rule holds, perhaps only once for each
// player, and after the tutorial that another one of these is playing. The tutorial is killed when its object goes.
class TutorialPlayer : public Component {
    REGISTERED_CLASS
public:
    static TutorialPlayer* CurrentlyPlaying();  // or none

    void play();
    void flagSeen();

private:
    void onStarted() override;
    void onDestroyed() override;
    void onComplete(bool success);
    Tutorial* asset();
    Text seenColumn();
    bool seen();
    void when(const Text& rule, TabulonMLPtr& watched, void (TutorialPlayer::*then)());

    Text tutorial;                  // "tutorials/firstRound"
    Text doPlayMLString = "[]";     // empty: only `play` starts it
    Text doNotPlayMLString = "[]";  // from then on it counts as seen
    bool playOnlyOnce = true;
    Text payOnStart = "[]", payOnComplete = "[]";  // also when the start is refused
    bool useTutorialQueue = true;

    TutorialPtr _asset;
    TabulonMLPtr _doPlayML, _doNotPlayML;
};
}  // namespace Zolvane::Tutorial
