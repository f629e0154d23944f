#pragma once

#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class CraftingNode;
class MLDisplay;
class SharedInventoryToast1;

// The season's mascot in the corner of the decorating dialog: she rejoices over each new piece, and has a word to say.
class RoomHost : public Component {
    REGISTERED_CLASS
public:
    void praise();

private:
    Ref<Object> _figure, _bubble;
    TextLocalized _words;
    std::vector<Text> _quips;

    size_t _said = 0;
    Sequence _speaking;
};

// What a room gives when it is entered for the first time in a season. It needs no tap and holds nothing up.
class RoomGift : public Component {
    REGISTERED_CLASS
public:
    void fetch(const CraftingNode& room);

private:
    void onDestroyed() override;
    void show(const CraftingNode& room);
    void present();

    Ref<Object> _card;
    Ref<MLDisplay> _gift;
    Ref<SharedInventoryToast1> _wallet;

    TabulonMLPtr _shown;
    Sequence _showing;
};
