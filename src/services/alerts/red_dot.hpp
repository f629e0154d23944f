#pragma once

#include "engine/scene/component.hpp"
#include "services/alerts/alert.hpp"

class Label;

// The little badge on a button or a tab that tells how much waits behind it. It shows one alert, or the sum of several:
// by their keys in its template ("shared/redDot"), or as its screen hands them over. Hidden, it is only transparent.
class RedDot : public Component {
    REGISTERED_CLASS
public:
    void setup();                      // by the keys
    void setupCustom(AlertPtr alert);  // keeps it; none hides the badge
    void updateCounter();
    void dispose();
    static Text number(int64_t count);  // as a badge has room for it

private:
    void onStarted() override;
    void onDestroyed() override { dispose(); }
    Text label() const;  // empty when there is nothing to show
    void show(const Text& label);

    bool _setUpOnStart = true;
    bool _useExclamationForOneAlert = true;
    Text _alertKey;
    std::vector<Text> _alertKeys;  // their sum, in place of the one
    Ref<Label> _count;
    int32_t _featureUnlockId = 0;  // hidden while that is locked

    AlertPtr _a;
    ScopedConnection _counts;
};
