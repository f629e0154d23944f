#pragma once

#include "data/ml/tabulon_ml_string.hpp"
#include "engine/motion/tween.hpp"
#include "engine/text/label.hpp"

class CanvasGroup;

// The counter of every screen: it runs from the old number to the new one and writes it on a label, between a prefix
// and a suffix. It can follow a rule, so that it shows what the player has, and hide its panel as long as that is
// nothing.
class PolishingTextTween : public Component {
    REGISTERED_CLASS
public:
    enum class AnimationMode : uint8_t {
        Default,  // all but the very first value
        Never,
        Always,
    };

    // Counts to the value; the callback comes once, when it is there, also when this has gone meanwhile.
    // A count that was still running no longer shows, but calls back in its own time.
    Tween setValue(double value, AnimationMode mode = AnimationMode::Default, Action callback = {},
                   std::optional<double> duration = {});
    Tween setValue(double value, double duration, Action callback) {
        return setValue(value, AnimationMode::Default, std::move(callback), duration);
    }
    double value() const { return _value; }  // what it shows now, without the offset
    // Of the next counts that name none of their own.
    double duration() const { return _duration; }
    void setDuration(double seconds);
    float offset() const { return _offset; }
    void setOffset(float offset);  // added to what is shown

    void setText(const Text& prefix, const Text& suffix);  // from the next writing on
    void overrideText(const Text& text);                   // until then
    void forceRawText(const Text& text);                   // the same, as it stands
    Label* textMesh() const { return _text.get(); }

    // The rule that it follows.
    void setZml(TabulonMLPtr rule);
    void setMLSource(const Text& rule) { _tabulonMLSourceString.ml = rule; }     // before it starts
    void setMLSource(TabulonMLPtr rule) { _tabulonMLSource = std::move(rule); }  // before it starts
    void zmlAutoUpdateOn();
    void zmlAutoUpdateOff() { _zmlListenForChanges = false; }
    bool zmlAutoUpdate() const { return _zmlListenForChanges; }
    void updateZmlValue(Action callback = {});

    // From tables: a number, or the tokens of a rule.
    void process(const Value& value);

protected:
    void onStarted() override;
    void onEnabled() override;
    void onDestroyed() override;

private:
    void follow(TabulonMLPtr rule);
    void update();
    std::string format(double value) const;
    void showOrHideGroup(double shown);

    // Authored.
    Ref<Label> _text;
    bool _tweenFirst = false;
    Ease _ease = Ease::Linear;
    int _decimalPlaces = 0;
    bool _thousandSeparator = true, _numberToHuman = false;
    Text _prefix, _suffix;
    TabulonMLString _tabulonMLSourceString;
    bool _zmlListenForChanges = true, _hideCanvasGroupIfZero = false, _updateOnEnable = true;

    double _value = 0, _duration = 0.25;
    float _offset = 0;
    bool _firstSet = false, _hiddenCanvasGroup = false, _started = false;
    int _count = 0;  // of values set; only the newest writes
    TabulonMLPtr _tabulonMLSource, _zml;
    ScopedConnection _progress;
    Tween _tween;
};
