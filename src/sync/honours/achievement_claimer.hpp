#pragma once

#include <list>

#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"
#include "engine/template/template.hpp"

// The toast of an achievement; it calls when it has gone.
class IAchevementClaimed {
public:
    virtual ~IAchevementClaimed() = default;
    virtual void make(int32_t achievementId, Action done) = 0;
};

// Watches the achievements that are open to the player: those that stand alone, and the lowest level of each group that
// he has not claimed. It counts those that he has earned, and as its screen wishes claims them or only toasts them. In
// the whole game one claim or toast is under way at a time. A toast that was not seen comes again on a later screen.
class AchievementClaimer : public Component {
    REGISTERED_CLASS
public:
    enum class ClaimMode { Automatic, Manual, Hybrid };  // claims; only counts; toasts once and leaves the claim to him
    enum class StartListening { Immediate, Manual, PostMainQueue };

    AchievementClaimer();
    ~AchievementClaimer() override;

    Event<int32_t> onClaimableCountChange;
    int32_t readyCount() const { return _readyCount; }

    void startListening();
    static TypeRowPtr NextAchievementInGroup(int32_t groupId);  // none when all are claimed

private:
    class AchievementPender;

    void onCreated() override;
    void onStarted() override;
    void onDestroyed() override;

    void watchGroup(int32_t groupId);
    void afterClaimed(AchievementPender& pender);
    void onBecameAffordable() { onClaimableCountChange(++_readyCount); }
    void onBecomeUnaffordable() { onClaimableCountChange(--_readyCount); }
    void toastUnlessSeen(const TypeRowPtr& achievement);
    void showToast(int32_t achievementId, Action done);

    // Authored.
    TemplateRef _onClaimTemplate;
    float _scanFrequency = 5;
    ClaimMode _claimMode = ClaimMode::Automatic;
    StartListening _startListening = StartListening::Immediate;

    std::list<std::shared_ptr<AchievementPender>> _penders;
    int32_t _readyCount = 0;
    bool _started = false;
};
