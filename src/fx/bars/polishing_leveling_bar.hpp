#pragma once

#include "data/ml/tabulon_ml_string.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/tween.hpp"
#include "engine/text/label.hpp"
#include "framework/core/promise.hpp"

class TypeRow;

// Shows the player's points as a level and the way to the next one. When they grow across levels, the bar fills again
// and again, from level to level. What levels there are, and where each begins, is in a definition table.
class PolishingLevelingBar : public Component {
    REGISTERED_CLASS
public:
    enum class InternalDisplay : uint8_t { Detailed, Percent, Currency };  // 1500/2000, 45.67 %, $12.34/$50.00

    // Runs the bar from one number of points to another. When they change again on the way, it goes on from where it
    // is; the completion still comes once for each run, also when the bar ends before.
    class BarTween : public Tracked {
    public:
        explicit BarTween(PolishingLevelingBar& bar) : _bar(bar) {}
        void run(int xpStart, int xpEnd);
        BarTween& setOnComplete(Action callback) {
            *_callback = std::move(callback);
            return *this;
        }
        void dispose();
        Event<int> onLevelChange;

    private:
        void doNext();
        void holdAtTop();
        void afterFill();
        void end();
        float fill() const;
        void setFill(float amount);

        PolishingLevelingBar& _bar;
        int _xpStart = 0, _xpEnd = 0;
        int _levelStart = 0, _levelEnd = 0, _levelCurrent = 0;
        std::optional<int> _levelCurrentXPMin, _levelNextXPMin;
        Tween _tween;
        std::shared_ptr<Action> _callback = std::make_shared<Action>();
        float _tweenSpeed = 0.5f;
        std::vector<Promise> _runs;  // that wait for the end
    };

    PolishingLevelingBar();

    void setXP(int xp);  // at once
    void tweenTo(int xp) { _barTween.run(_xp, xp); }
    BarTween& barTween() { return _barTween; }
    int xp() const { return _xp; }  // during a run still those at its start
    int level() const { return xpToLevel(_xp); }
    Image* foreground() const { return _foreground.get(); }
    float tweenSpeed() const { return _tweenSpeed; }  // seconds for each level

    // What the table says. None where it has no such level.
    int xpToLevel(int xp) const;
    float xpToLevelProgress(int xp) const;
    std::optional<int> xpNeededForLevel(int level) const;
    std::optional<int> levelMinXP(int level) const { return xpNeededForLevel(level); }
    std::optional<int> xpNeededForNextLevel(int xp) const;
    int maxLevel() const;

    void setLevelText(const Text& text);
    void setInterNalTextValue(const Text& text);
    void setInternalText(int numerator, int denominator);

protected:
    void onCreated() override;
    void onDestroyed() override;

private:
    void onTweenLevelChange(int level);
    void showLevelOfRule();
    Text topLevelText(int xp) const;
    TypeRow* rowAt(int xp) const;
    static float share(int xp, std::optional<int> from, std::optional<int> to);

    // Authored.
    Text _typeTableName, _typeTableXPColumn, _typeTableLevelColumn = "id";
    Ref<Label> _internalTextPro, _levelTextPro;
    InternalDisplay _internalDisplay = InternalDisplay::Detailed;
    Ref<Image> _foreground;
    TabulonMLString _tabulonMLProgress, _tabulonMLCurrentLevel;
    float _tweenSpeed = 0.5f;

    int _xp = 0;
    BarTween _barTween;
    TabulonMLPtr _zml, _zmlLevel;
};
