#pragma once

#include <optional>

#include "data/live/row.hpp"
#include "engine/scene/component.hpp"
#include "engine/template/binding.hpp"
#include "engine/template/template.hpp"

// Raises the player's VIP level when his points allow it, one level at a time and each with its celebration, and
// answers what that level is worth.
class VipSync : public Component {
    REGISTERED_CLASS
public:
    // Shows a level, and calls when it has done so.
    class IVipLevelUpTemplate {
    public:
        virtual ~IVipLevelUpTemplate() = default;
        virtual void make(int32_t levelId, Action done) = 0;
    };

    void mainQueue(Action callback);  // a step for the screen's queue: calls when no level is left to gain
    void checkForLevel();

    static int32_t levelId();
    static TypeRowPtr level();  // of "vips"
    int32_t points() const;
    int32_t targetLevel() const;  // what his points are enough for; far below 0 for none
    bool canLevelUp() const { return levelId() < targetLevel(); }

    // Of his "personal" row: the first level for which he has not been thanked yet, or 0.
    static constexpr const char* thanksDue = "vip_thanks_due";

    static bool isActive();
    static int32_t timeLeft();
    static std::optional<double> getPerkImpact(int32_t perkId);

private:
    void onStarted() override;
    void pointsUpdated(TabulonRow& row);
    void levelUp();
    void afterLevelUp(bool granted);
    void celebrate(int32_t level, Action done);
    void mainQueue2();
    void endMainQueue();

    // Authored.
    int32_t _vipCurrencyId = 0;
    bool _isPartOfMainQueue = false, _listenForVipLevelUp = true;
    TemplateRef _onLevelUpTemplate;
    Bindings _onLevelUpAction;  // each gets the level, and a boxed Action to call when it is done

    bool _busy = false, _doneMainQueue = false, _mainQueueRunning = false;
    Action _mainQueueCallback;
};
