#pragma once

#include "data/types/type_row.hpp"
#include "data/user/user.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "framework/states/mono_state_machine.hpp"

// Base of what shows a look as it is when somebody wears it: each kind does one of these two, or both. Until it is told
// about somebody, it is about the player who is signed in.
class SharedCustomization : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Listen = SharedAvatarRound::Listen;
    virtual void init(User& who, int32_t customizationId, Listen listen) {
        (void)who, (void)customizationId, (void)listen;
    }
    virtual void init(User& who, Listen listen) { (void)listen, _who = &who; }
    void setFill();  // takes all of its parent's room

protected:
    User* who() const;
    Ref<User> _who;
};

// What somebody wears in one slot. A tap leads to the looks of that slot.
class SharedActiveCustomizationDisplay : public SharedCustomization {
    REGISTERED_CLASS
public:
    static SharedActiveCustomizationDisplay* Make(int32_t slotNum);
    void make(int32_t slotNum) { _slotNum = slotNum; }
    void tapCustomizationShop();

private:
    void onStarted() override;
    void show();

    // Authored.
    Ref<Image> _image;
    int32_t _slotNum = 1;

    ScopedConnection _slotChanges;
};

// A ball of a set.
class SharedBallDisplay : public SharedCustomization {
    REGISTERED_CLASS
public:
    static SharedBallDisplay* Make();
    void init(User& who, int32_t customizationId, Listen listen) override;

private:
    // Authored.
    Ref<Image> _ball;
    Ref<Object> _spinner;  // until the ball is there; may be left out
};

// Somebody's picture in a frame: in this one, or in his own.
class SharedProfileFrame : public SharedCustomization {
    REGISTERED_CLASS
public:
    static SharedProfileFrame* Make(User& who, int32_t customizationId);
    void init(User& who, int32_t customizationId, Listen listen) override;
    void init(User& who, Listen listen) override;

private:
    Ref<SharedAvatarRound> _avatar;  // authored
};
