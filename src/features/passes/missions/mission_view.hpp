#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "engine/draw/image.hpp"
#include "engine/scene/component.hpp"

class Label;
class MLDisplay;

// The face of a mission, the same in every list and panel: what it asks, how far the player is, and what it pays. It
// follows his progress, and claims nothing.
class MissionView : public Component {
    REGISTERED_CLASS
public:
    MissionView() : Component(Steps::None) {}

    static Text wordsOf(const TypeRow& mission, std::string_view column);  // with its target filled in

    void show(const TypeRowPtr& mission);
    bool done() const { return _requires && _requires->canAfford(); }
    Event<> onDone;  // with each change of his progress that leaves it so
    MLDisplay* payout() const { return _payout.get(); }

private:
    void showProgress();

    // Authored.
    Ref<Label> _words, _amount;
    Text _wordsColumn = "name";
    Ref<Image> _fill;
    Colour _underWay, _complete;  // of the fill
    Ref<MLDisplay> _payout;

    TabulonMLPtr _requires;
};
