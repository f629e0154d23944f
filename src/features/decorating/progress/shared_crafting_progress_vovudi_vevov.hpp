#pragma once

#include "engine/draw/image.hpp"
#include "features/decorating/progress/shared_crafting_progress.hpp"

class Label;
class MLDisplay;

// A plaque for a room or an area: a bar with its percentage, and what finishing it brings. It has all its views twice,
// for the premium area and for the others, and takes its ornaments from the season.
class SharedCraftingProgressVovudiVevov : public SharedCraftingProgress {
    REGISTERED_CLASS
public:
    void init(NodeType nType, const CraftingNode& node, bool isPremium, ProgressCraftingLiveOperation& op) override;
    void setInfo() override;

private:
    void reqMLProgress(TabulonML& expression) override;
    void setDefaultAssets() override;
    void setPremiumAssets() override;
    void setPillSprite();
    void setDecor(const ProgressCraftingLiveOperation& op);

    struct Views {
        Ref<MLDisplay> payout;
        Ref<Image> fillbar;
        Ref<Label> note, percent;
    };
    void use(const Views& views);

    // Authored.
    Ref<Image> _logo, _logoPremium, _fillbar, _fillbarPremium, _defaultFill, _premiumFill;
    Ref<MLDisplay> _payout, _payoutPremium;
    Ref<Label> _note, _notePremium, _percent, _percentPremium;
    Ref<Image> _decorLeft, _decorLeftPremium, _decorRight, _decorRightPremium;
    Ref<Image> _backgroundOrnamentsDefault, _backgroundOrnamentsPremium;
    SpritePtr _fillArea, _fillRoom;

    Views _current;
};

// A picture that a template's owner can place.
class CraftingOrnamentSprite : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Image* image() const { return _image.get(); }
    void setPosition(int32_t x, int32_t y);

private:
    Ref<Image> _image;
};

// The same with a template of its own.
class SharedCraftingProgressionDecoration : public CraftingOrnamentSprite {
    REGISTERED_CLASS
public:
    static SharedCraftingProgressionDecoration* Make();
    SharedCraftingProgressionDecoration* make() { return this; }
};
