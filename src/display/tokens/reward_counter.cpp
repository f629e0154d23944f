#include "display/tokens/reward_counter.hpp"

#include "base/text/format.hpp"
#include "engine/text/label.hpp"

const ClassInfo RewardCounter::info("RewardCounter", &Component::info, makes<RewardCounter>(),
                                    {field("_counter", &RewardCounter::_counter),
                                     field("_progressTabulonML", &RewardCounter::_progressTabulonML)},
                                    {method("forceUpdate", &RewardCounter::forceUpdate)});

void RewardCounter::onStarted() {
    if (_counter)
        for (Label* label : _counter->getAllBelow<Label>(true))
            if (!_text) _text = label;
    _progressML = _progressTabulonML.render();
    _progressML->activateEvents(20);
    _progressML->onProgress.add(this, [this](TabulonML&) { forceUpdate(); });
    forceUpdate();
}

void RewardCounter::onDestroyed() {
    if (_progressML) _progressML->dispose();
}

void RewardCounter::setTo(TabulonML* expression) {
    double progress = expression ? expression->progress() : 0;
    if (_counter) _counter->setActive(progress != 0);
    if (_text && progress != 0) _text->setText(Format::number(progress));
}
