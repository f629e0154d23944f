#include <cmath>

#include "engine/motion/fade.hpp"
#include "fx/bars/polishing_leveling_bar.hpp"

using BarTween = PolishingLevelingBar::BarTween;

void BarTween::run(int xpStart, int xpEnd) {
    _xpEnd = xpEnd;
    _levelEnd = _bar.xpToLevel(xpEnd);
    _runs.emplace_back([callback = _callback] {
        if (Action complete = *callback) complete();
    });
    if (_runs.size() > 1) {  // goes on from where it is
        _tween.kill();
        return doNext();
    }
    _xpStart = xpStart;
    _levelCurrent = _levelStart = _bar.xpToLevel(xpStart);
    _tweenSpeed = _bar.tweenSpeed();
    _bar.setXP(xpStart);
    doNext();
}

void BarTween::doNext() {
    _levelCurrentXPMin = _bar.levelMinXP(_levelCurrent);
    _levelNextXPMin = _bar.levelMinXP(_levelCurrent + 1);
    if (_levelCurrent == _bar.maxLevel() && _levelEnd >= _levelCurrent) return holdAtTop();

    bool last = _levelCurrent == _levelEnd;
    float target = last ? _bar.xpToLevelProgress(_xpEnd) : _levelCurrent < _levelEnd ? 1 : 0;
    _tween = tween::between(&_bar, fill(), target, _tweenSpeed, [this](float now) {
        setFill(now);
        if (!_levelNextXPMin) return;
        int from = _levelCurrentXPMin.value_or(0);
        auto gained = static_cast<int>(std::floor(now * static_cast<float>(*_levelNextXPMin - from)));
        _bar.setInternalText(from + gained, *_levelNextXPMin);
    });
    _tween.onComplete([this, last] { last ? end() : afterFill(); });
}

// There is no next level to fill up to: the bar stays full while the points run up.
void BarTween::holdAtTop() {
    setFill(1);
    int from = _levelCurrentXPMin.value_or(0);
    _tween = tween::between(&_bar, from, _xpEnd, _tweenSpeed, [this](int now) { _bar.setInternalText(now, now); });
    _tween.ease(Ease::Linear).onComplete([this] { end(); });
}

void BarTween::afterFill() {
    bool up = _levelCurrent < _levelEnd;
    setFill(up ? 0 : 1);
    _levelCurrent += up ? 1 : -1;
    onLevelChange(_levelCurrent);
    doNext();
}

void BarTween::end() {
    _bar.setXP(_xpEnd);
    for (Promise& run : std::exchange(_runs, {})) run();
}

void BarTween::dispose() {
    _tween.kill();
    _runs.clear();
}

float BarTween::fill() const {
    return _bar.foreground() ? _bar.foreground()->fillAmount() : 0;
}
void BarTween::setFill(float amount) {
    if (_bar.foreground()) _bar.foreground()->setFillAmount(amount);
}
