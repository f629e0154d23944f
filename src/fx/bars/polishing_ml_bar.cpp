/*
 * Shows how far a rule has come, as a filled image and, where there is a label, as text. The rule
 * is rendered on creation, from the authored string or from a setting; its progress events then
 * lead to onProgress, which moves the fill, rewrites the text and changes the state when the bar
 * becomes full or stops being so.
 */
#include "fx/bars/polishing_ml_bar.hpp"

#include "base/text/format.hpp"
#include "common/format/numbers.hpp"
#include "common/settings/settings.hpp"
#include "engine/motion/fade.hpp"

class PolishingMLBar::StateNotFull : public StateOf<PolishingMLBar> {};
class PolishingMLBar::StateFull : public StateOf<PolishingMLBar> {};

namespace {
using Source = PolishingMLBar::ZMLSource;
const EnumNames<Source> sourceNames("PolishingMLBar.ZMLSource",
                                    {{"String", Source::String}, {"Settings", Source::Settings}});
}  // namespace

const ClassInfo PolishingMLBar::info(
    "PolishingMLBar", &MonoStateMachine::info, makes<PolishingMLBar>(),
    {field("_zmlSource", &PolishingMLBar::_zmlSource), field("_zmlString", &PolishingMLBar::_zmlString),
     field("_settingTypeId", &PolishingMLBar::_settingTypeId), field("_text", &PolishingMLBar::_text),
     field("_inPercent", &PolishingMLBar::_inPercent), field("_foreground", &PolishingMLBar::_foreground)});

void PolishingMLBar::onCreated() {
    MonoStateMachine::onCreated();
    _zml = _zmlSource == ZMLSource::Settings ? TabulonML::Make(Value(Helpers::settingString(_settingTypeId)))
                                             : _zmlString.render();
    _zml->activateEvents();
    _zml->onProgress.add(this, [this](TabulonML&) { onProgress(); });
    float progress = _zml->progressPercentHuman();
    // The first fill is set at once; later ones glide there in onProgress.
    if (_foreground) _foreground->setFillAmount(progress);
    writeText();
    if (progress == 1)
        toState<StateFull>();
    else
        toState<StateNotFull>();
}

void PolishingMLBar::onDestroyed() {
    MonoStateMachine::onDestroyed();
    if (_zml) _zml->dispose();
}

void PolishingMLBar::onProgress() {
    float progress = _zml->progressPercentHuman();
    tween::fillTo(_foreground, progress, 0.25);
    writeText();
    // The present state is asked too, so going from 0.4 to 0.6 stays in StateNotFull and does not
    // enter it again.
    if (progress == 1 && state<StateNotFull>())
        toState<StateFull>();
    else if (progress < 1 && state<StateFull>())
        toState<StateNotFull>();
}

void PolishingMLBar::writeText() {
    if (!_text) return;
    double progress = _zml->progressHuman(), target = _zml->targetHuman();
    // A target of 0 counts as reached and gives 100, which also avoids a division by zero; 3 of 12
    // gives 25, or "3/12" without percent.
    if (_inPercent)
        _text->setText(Helpers::Percent(Format::general(target != 0 ? progress / target * 100 : 100)));
    else
        _text->setText(Format::general(progress) + "/" + Format::general(target));
}
