#pragma once

#include "common/audio/clip_field.hpp"
#include "common/game/per_player.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class LiveOperation;

// On how many cards the player wants to play: a button for each number. The tiles of a dialog follow it with their
// prices. It begins with his last choice, or else with the cards of his last round.
class SharedCardCountSelectorV3 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static inline const PerPlayer<int32_t> CardCountLocal;  // the last choice since the game started, or 0

    Event<> onUpdate;  // he has chosen another number

    int32_t cardCount() const { return _cardCount; }
    void updateCardCount();  // begins anew, and tells nobody
    void tapCardNum(int32_t cardNum);

    // Other pictures for the buttons; what there is no button for is left out.
    void setCardImages(const TypeRow& row);
    void setCardImages(const LiveOperation& operation);
    void setCardNumLocks(int32_t cardUnlocked);  // more than so many cannot be chosen

    // For tutorials.
    void jiggleCard(int32_t cardNum);
    static void playAnim(Object* target, int32_t jiggleAmount);
    void setTopMost() { setToLayer(CanvasManager::Layer::TopMost); }
    void setToLayer(CanvasManager::Layer layer);
    void loopTutorialTransforms();
    void returnToLobby();

private:
    void onCreated() override;
    void showCount();
    void stopPulse();

    // Authored; the lists have an entry for each number of cards.
    std::vector<Ref<Object>> _backgrounds, _cardLocks, _tutorialLoopButtonTransforms, _cardIcons;
    std::vector<Ref<Image>> _images;
    std::vector<Ref<Button>> _cardButtons;
    SoundClipPtr _cardSelectSound;
    float _scaleUpSize = 1.25f, _scaleDefaultSize = 1, _scaleUpDuration = 1;

    int32_t _cardCount = 0;
    Sequence _loopSeq;
    Ref<Object> _parent, _placeholder;  // while it is lifted
    size_t _siblingIndex = 0;
};
