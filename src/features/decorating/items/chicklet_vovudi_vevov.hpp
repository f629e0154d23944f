#pragma once

#include "base/geometry/colour.hpp"
#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/template/template.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "services/alerts/alert.hpp"

class Button;
class CanvasGroup;
class ChickletMLToken2;
class Image;
class Label;
class MLDisplay;
class ModalVovudiVevov;
class Particles;
class ProgressCraftingLiveOperation;
class SharedInventoryToast1;

// One room in the decorating dialog's row of rooms, or one decoration in its room. It shows what it pays and whether
// something can be made, stays grey while it is locked or has never been made, and opens when it is tapped.
class ChickletVovudiVevov : public MonoChicklet {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLocked;
    class StateUnlocked;
    class StateLoading;

    struct Data {
        ProgressCraftingLiveOperation& op;
        const CraftingNode& node;
        ModalVovudiVevov& modal;
        bool isRoom = false;
        bool premiumEffect = false;  // it glitters once it is made
    };
    virtual void setupChicklet(const Data& data, SharedInventoryToast1* wallet);
    const CraftingNode* node() const { return _node ? &*_node : nullptr; }
    Object& picture() const;

    void tapOpenNode();
    virtual void requestAnimation();  // of its unlocking

    virtual void setPayout(const TabulonMLPtr& expression);
    virtual std::vector<ChickletMLToken2*> payoutTokens() const;
    void flyPayout(const SoundClipPtr& landing);  // to its counters; the tag stays

    void enableDim();
    void disableDim();  // a decoration that was seen in grey arrives with a flourish
    bool isDimmed() const { return _dimmed; }
    void hop();  // for joy
    void fadeTags(float alpha, double seconds);
    void setAlertReady();
    void playPremeiumVFX();

    // Moments of the recipe's dialog.
    virtual void startAnimation() {}
    virtual void craftAnimation() {}
    virtual void decorIdle() {}

protected:
    void onStarted() override;
    void onEnabled() override;
    virtual void disableDescription() {}
    virtual void openCraftingModal() {}
    virtual void animateUnlockRoom() {}
    void determineState();
    void setDescriptionText();
    bool paused() const;
    void centreTags(bool centred);  // right below it, or where they hang in its room

    Ref<ProgressCraftingLiveOperation> _op;
    std::optional<CraftingNode> _node;
    Ref<ModalVovudiVevov> _modal;
    Ref<SharedInventoryToast1> _wallet;
    bool _isRoom = false;
    bool _animating = false;  // a room that is unlocked, or a piece that is made, looks at nothing else
    TabulonMLPtr _displayPayout;
    Ref<Object> _lockedDescription;
    Ref<Object> _tags;  // a decoration's: what it pays, and its hammer

private:
    void standInRoom();
    void enterRoom();
    void updateBadges();
    void showMiniature();
    void showFinished();
    void paint(Object& art, bool dimmed, double seconds = 0) const;
    void arrive();

    // Authored.
    bool _listenChildren = false;
    Ref<Object> _imageParent;  // a decoration's image, or the place for a room's miniature
    Ref<MLDisplay> _payoutML;
    TemplateRef _completedChicklet;
    Ref<CanvasGroup> _canvasGroup;
    Ref<Object> _notifReady;  // a room's; the hammer of a decoration says as much
    Ref<Label> _readyCount;   // of its pieces, as the lobby's badge counts them
    Ref<Object> _notifNew, _lit, _finished, _waiting;
    TextLocalized _textLocked;
    Ref<Label> _name;
    Colour _unCraftedColor{0.2f, 0.2f, 0.2f, 0.5f};  // lies over the grey
    Ref<Particles> _glow, _shine;
    SoundClipPtr _roomOpenSfx, _roomDescriptionSfx, _arrivalSfx;
    Text _bundleReq;

    std::vector<Ref<Object>> _smallPieces;
    AlertPtr _vovudiVevovAlert;
    TickingTimer _t;
    ScopedConnection _setupFlag;  // waits for the season to be ready
    bool _hasPremiumEffect = false, _unlockAnimationPlayed = false, _dimmed = false;
};
