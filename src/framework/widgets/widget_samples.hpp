#pragma once

#include "engine/text/label.hpp"
#include "framework/tabs/chicklet_tab.hpp"

// Uses the widgets that only code makes or fills: for the panels of the developer menu.
class WidgetSamples : public Component {
    REGISTERED_CLASS
public:
    void fillTabs();
    void showTab(int32_t id);
    void tell(const Text& text);  // on the panel

    void copied();  // a text that floats up
    void reward();  // … with a picture
    void points(int32_t boostLevel);
    void stamp(int32_t boostLevel);
    void call();
    void dim();  // for two seconds

private:
    void onStarted() override { fillTabs(); }
    Vec2 place() const;  // above the panel's middle, in pixels

    struct Letters : ICounted {
        int32_t count() const override { return number; }
        int32_t number = 1;
    };
    Letters _letters;
    Ref<TabControl> _tabs;
    Ref<Label> _shown;
};
