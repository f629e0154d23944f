#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/tween.hpp"
#include "features/passes/missions/mission_view.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class CanvasGroup;
class LayoutElement;
class ModalBingoPassV2;
class MonoTray2;
class ServerRequest;

// One mission in the list of the Story Pass. When it is done the row is a button; claimed, its reward flies off, and it
// slides out and comes back at the end of the list, ticked.
class ChickletBingoPassMission2 : public MonoChicklet {
    REGISTERED_CLASS
public:
    Event<> missionClaimSuccess;  // when the reward has landed

    void init(const TypeRowPtr& mission, const Text& icon, MonoTray2& parentTray, ModalBingoPassV2& modal);
    void determineState();
    void tapClaim();

    const TypeRowPtr& missionTypeRow() const { return _missionTypeRow; }
    bool isClaimable() const;
    bool isClaimed() const;

private:
    class StateProgress;
    class StateClaimable;
    class StateQueue : public MonoState {};
    class StateProcessClaim;
    class StateComplete;

    bool isDue() const;
    float shiftLocalXValue() const { return 2 * object().width(); }

    // Authored.
    Ref<MissionView> _view;
    Ref<Image> _icon;
    TextLocalized _timeLeft;
    Ref<Button> _inset;
    Ref<Object> _spinner;
    Ref<CanvasGroup> _canvasGroup, _subject;  // the whole row, and what pales once it is claimed
    Ref<LayoutElement> _layoutElement;
    SoundClipPtr _claimSfx, _rewardSfx, _progressGainSfx, _slideOutSfx;

    TypeRowPtr _missionTypeRow;
    Ref<MonoTray2> _parentTray;
    Ref<ModalBingoPassV2> _modal;
};
