#pragma once

#include "common/settings/constants.hpp"
#include "engine/draw/material.hpp"
#include "framework/states/mono_state_machine.hpp"

class Label;
class LiveOperation;
class RedDot;
class SharedPopupText;

// The lobby's way into decorating: grey with its level while that is locked, and then a button whose badge counts all
// that can be done there. In a quiet moment it also shows what the last season's leftovers have brought.
class SharedProgressionVovudiVevovEvents : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Rows of "prefabs", each with a season's "scheduler_id", its "modal_prefab", and the "active_ml" that makes it the
    // one to open.
    void getKeys(List keys);
    void setUpAlerts();
    void onEventEnded();

    void tapMe();
    void openVovudiVevov();
    void setButtonTutorialHighlight(int32_t enable);

    class StateLoading;
    class StateUnlocked;
    class StateLocked;

private:
    void onCreated() override;
    void onFrame() override;
    Text dialogKey() const;

    Ref<Label> _levelReq;
    Ref<RedDot> _alert;
    MaterialPtr _greyScaleMat;
    Ref<SharedPopupText> _lockedPopupText;
    Ref<Object> _tutorialHighlight;
    int32_t _featureUnlockId = Constants::FeatureUnlocks::EventsId;

    List _chickletKeys;
    std::vector<Ref<LiveOperation>> _featuredEventLiveOps;
    Map _currentVVTemplateData;
    std::vector<ScopedConnection> _following;
};
