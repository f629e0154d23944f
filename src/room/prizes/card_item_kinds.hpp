#pragma once

#include "room/prizes/shared_card_item.hpp"

class AnimationSequenceSkeleton;

// A prize that counts several times in a brighter light: it glows in that light's colour, and says how often.
class SharedCardItemBoosted : public SharedCardItem {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/sharedCardItemBoosted", item); }
    Sequence animateReachedCell() override;

protected:
    void createPopUp() override;

private:
    class StateNoBoost;
    class StateSuper;
    class StateMega;
    class StateEpic;
    class StateLegendary;
};

// What the room collects, such as ink: it flies to the room's counter, once for each time that it counts.
class SharedCardItemPremiumMilestone : public SharedCardItemBoosted {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/sharedCardItemPremiumMilestone", item); }

private:
    void onCreated() override;
    void createPopUp() override;
    void flyToCounter();

    // Authored.
    SoundClipPtr _collectionSound;
    std::vector<Ref<Image>> _boostImages;

    bool _isPlayed = false;
};

// The item that a lesson asks for: it flies to the bubble that counts them.
class SharedCardItemTutorial : public SharedCardItem {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/sharedMilestoneCellPrize", item); }
    Sequence animateClaimed() override;
};

// What the hat and the things from it have in common: they appear over the whole cell, in a burst of stars.
class CardItemByMagic : public SharedCardItem {
    REGISTERED_CLASS
protected:
    Sequence appear(double tintFadesAt, double fadeIn, Action atPeak = {});
    void burst(const Text& clip);

private:
    // Authored.
    Ref<AnimationSequenceSkeleton> _witchBurstEffect;
    Colour _witchImageColor;
    float _fadeOutDuration = 0.2f;
};

// The streak's hat: daubed, it scatters more prizes over its card.
class SharedCardItemWitchHat : public CardItemByMagic {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/SharedCardItemWitchHat", item); }
    Sequence animateReachedCell() override { return appear(0.25, 0.5); }
    Sequence animateClaimed() override;

private:
    void createWitchHatItems();

    // Authored.
    float _daubInterval = 1;
    SoundClipPtr _collectSoundEffect;
};

// One of those prizes.
class SharedCardItemWitchHatDrop : public CardItemByMagic {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/SharedCardItemWitchHatDrop", item); }
    Sequence animateReachedCell() override;
    Sequence animateClaimed() override;
};
