#pragma once

#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"

class MonoTray2;
class ScrollView;

// Brings panels, rows of buttons and lists in and out with one of the game's stock transitions, one object after the
// other or all at once. It can begin by itself; the exit is started by whoever closes the panel. Callbacks come exactly
// once, whatever is destroyed meanwhile.
class PolishingTransition : public Component {
    REGISTERED_CLASS
public:
    enum class EnterAnimations : uint8_t { PopIn, SlideIn };
    enum class ExitAnimations : uint8_t { PopOut, SlideOut };
    enum class TargettingScenario : uint8_t { Self, Children, TargetList, Chicklets };  // the last: items of a tray

    void playEnter(Action callback = {}, double delay = 0);
    void playExit(Action callback = {}, double delay = 0);  // also holds the scroll views still until the next enter
    // "PopIn", "PopOut", "SlideIn" or "SlideOut"; the variant "All At Once" leaves out the stagger.
    void playByName(const Text& name, Action callback = {}, double delay = 0, const Text& variant = {});

    // For the tray's notice: all items that come in one frame enter together.
    void onChickledAdded(Object* item);

protected:
    void onCreated() override;
    void onStarted() override;

private:
    struct Moved {
        Ref<Object> object;
        float place = 0;  // across, when it is at rest
        Tween tween{};
        bool away = false;
    };
    void enter() { playEnter(); }
    void exit() { playExit(); }
    std::vector<Object*> targetList() const;
    Tween move(const Text& name, Object& target);

    // Authored.
    TargettingScenario targettingScenario = TargettingScenario::Children;
    std::vector<Ref<Object>> targets;
    EnterAnimations enterTransition = EnterAnimations::PopIn;
    Text enterVariant;
    bool autoPlay = true;
    float autoPlayDelay = 0;
    ExitAnimations exitTransition = ExitAnimations::PopOut;
    Text exitVariant;

    Ref<MonoTray2> _tray2;
    bool _trayPending = false;
    std::vector<Ref<ScrollView>> _scrollRects;
    std::vector<Moved> _moved;
};
