#pragma once

#include "common/localization/text_localized.hpp"
#include "display/counters/shared_inventory_rows.hpp"
#include "framework/states/mono_state_machine.hpp"

class MonoModal;

// What the displays of the reading glasses have in common: an icon that is grey while the player has none, and a label
// that counts their time down or asks him to get some.
class DaubHighlightFace : public MonoStateMachine {
    REGISTERED_CLASS
protected:
    class StateWithout;
    class StateCountdown;

    virtual void tick() = 0;  // each second of the countdown
    bool timeRemains() const;
    void showText(const Text& text);
    void showCountdown(int32_t endTime);
    Tween countUp(int32_t endTime, double seconds);  // from no time at all
    bool appearsAtOnce() const { return !_started && !_tweenOnStart; }

    // Authored.
    Ref<Label> _highlightText;
    TextLocalized _highlightTextBuy;
    Ref<Image> _highlightIcon;
    bool _tweenOnStart = false;

    int32_t _highlightEndtime = 0;
    bool _started = false;
};

// The reading glasses that the player has: the time that is left, or the rounds. A tap tells what they are; its
// button, and "Get More" when he has none, lead to the shop.
class SharedDaubHighlightDisplay : public DaubHighlightFace {
    REGISTERED_CLASS
public:
    void init(TabulonML& ml);  // as it was before this reward of time
    void updateToCurrentTime();
    void fillHighLighttimeAnim();
    void tapMoreBoosts();
    void tapDescription();
    void tapCounter();
    virtual void hideShopButton();
    bool tutorialHighlighter = false;  // the filling has been seen

private:
    class StateInactive;
    class StateActiveTime;
    class StateActiveGame;
    void onStarted() override;
    void tick() override;
    void determineState();

    // Authored.
    Ref<Object> _shopButton;
    bool _showShopButton = true;

    bool _startedByInit = false;
    Ref<MonoModal> _shop;  // the one it has opened, until that closes
};

// Shows the time alone, for whoever knows when it ends.
class SharedDaubHighlightStateDisplayer : public DaubHighlightFace {
    REGISTERED_CLASS
public:
    void initialize();
    void determineState(int32_t endTime);
    void fillHighLighttimeAnim(int32_t endTime) { countUp(endTime, 1); }

private:
    class StateInactive;
    class StateActive;
    void tick() override { determineState(_highlightEndtime); }
};

// The glasses among the player's counters: it follows the column that holds their end.
class SharedDaubHighlightDisplay1 : public SharedInventoryTabulonRow {
    REGISTERED_CLASS
public:
    static constexpr int32_t CurrencyRow = 100;

    void initialize() override;
    void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) override;
    void fillHighLighttimeAnim();
    void tapMoreBoosts();
    void tapDescription();
    void hideShopButton();
    bool tutorialHighlighter = false;

private:
    // Authored.
    Ref<SharedDaubHighlightStateDisplayer> _highlightDisplay;
    Ref<Object> _shopButton;
};
