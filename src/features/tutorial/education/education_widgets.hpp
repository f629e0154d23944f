#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class LiveOperation;
class SharedPopupText;

// Parts of an education's pages that show the game's own numbers. They read what the row of their dialog says, and fill
// themselves.

// One room with what it brings, and from which level on it can be played.
class ChickletEducationBingoRoom2 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t bingoRoomId);
    void tapCapsulePreEvent();

    class StateLocked;
    class StateUnlocked;

private:
    void onStarted() override;
    bool open() const;
    void showRewards(int multiplier);
    void setEventState();
    void setDesignerPoints();

    // Authored.
    Ref<Label> _xpMultiplier, _numberOfRewards, _numberOfClubBalls, _unlockText;
    Ref<Image> _rewardIcon;
    Ref<Label> _rewardName;  // only the first names what the rows bring
    Ref<Object> _clubBallArea;
    MaterialPtr _grayScaleMat;
    std::vector<Ref<Object>> _greyscaleEventItemParents;
    Ref<Object> _lockedEventArea;
    Ref<SharedPopupText> _sharedPopupText;
    Ref<Object> _designerPointsArea;
    Ref<Label> _designerPointMultText;

    BingoRoomSettingsPtr _roomSettings;
};

// A card for each room of the dialog's "bingo_room_group", as far as there are cards.
class SharedEducationBingoRoomGroup2 : public MonoStateMachine {
    REGISTERED_CLASS
private:
    void onStarted() override;

    std::vector<Ref<ChickletEducationBingoRoom2>> chicklets;  // authored
    Ref<MonoModal> _myModal;                                  // the one around it when none is named
};

// Says from which level on there are events.
class SharedEducationCapsule : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateEventsLocked;
    class StateEventsUnlocked;

private:
    void onStarted() override;

    TextLocalized _eventUnlockDescription;  // authored
};

// Names what an event has the player daub, and the looks that he can earn there.
class SharedEducationPremiumMilestoneInstructions : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
    static Text itemName(const Map& data);

    // Authored.
    Ref<MonoModal> _myModal;
    TextLocalized _textDaubItems, _textEarnCustomizations;
    Text _textDaubItemsAddOn;
};

// Base of one step of a list of instructions.
class ChickletEducationInstruction : public MonoChicklet {
    REGISTERED_CLASS
public:
    virtual void setInfo(int32_t id, const Map& step, LiveOperation* liveOp) { (void)id, (void)step, (void)liveOp; }
    virtual void setInfo(int32_t id, const Map& step) { (void)id, (void)step; }
};
