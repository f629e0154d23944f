#pragma once

#include "base/life/found.hpp"
#include "data/types/type_row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;
class MLDisplay;
class MonoTray2;
class ServerRequest;
class SharedAvatarRound;

// Somebody who came by the player's link, and what that has brought.
class ChickletReferredPerson : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const Kept<TabulonRow>& row);
    void tapName();

private:
    void onStarted() override;
    void showPrizes();

    // Authored.
    Ref<MonoTray2> _tray;
    Ref<Label> _name, _date;
    Ref<SharedAvatarRound> _avatar;

    Kept<TabulonRow> _row;
    ScopedConnection _following;
};

// One of the rewards for him. A tap claims it, or tells what it is for.
class ChickletReferredPersonPrize : public MonoChicklet {
    REGISTERED_CLASS
public:
    enum class Status { NotReady, Ready, Collected };
    struct ReferredPerson {
        Status status;
        int32_t userId;
        TypeRowPtr rewardType;
    };
    void init(const ReferredPerson& person);
    void tapMe();

    class StateNotReached;
    class StateReached;
    class StateClaimed;

private:
    Ref<MLDisplay> _payout;  // authored
    ReferredPerson _person{};
};

// A reward in the list of all.
class ChickletReferralRewards : public MonoChicklet {
    REGISTERED_CLASS
public:
    void setRewardRow(const TypeRowPtr& row);

private:
    // Authored.
    Ref<Label> _textDescription;
    Ref<MLDisplay> _payout;
};
