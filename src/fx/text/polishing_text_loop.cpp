/*
 * Writes a text on a label and sets a timer for the next, until the limit is reached. setText
 * changes only the settings and the bag. The first loopText has to come from outside; after that
 * the timer keeps calling it.
 */
#include "fx/text/polishing_text_loop.hpp"

#include "common/localization/text_label.hpp"

const ClassInfo PolishingTextLoop::info("PolishingTextLoop", &Component::info, makes<PolishingTextLoop>(),
                                        {field("_text", &PolishingTextLoop::_text),
                                         field("_randomOrder", &PolishingTextLoop::_randomOrder),
                                         field("_loops", &PolishingTextLoop::_loops),
                                         field("_duration", &PolishingTextLoop::_duration),
                                         field("_textList", &PolishingTextLoop::_textList)},
                                        {method("loopText", &PolishingTextLoop::loopText)});

void PolishingTextLoop::setText(std::vector<Text> texts, int loops, double duration, bool randomOrder) {
    _textList = std::move(texts);
    _loops = loops;
    _duration = static_cast<float>(duration);
    _randomOrder = randomOrder;
    // Replaced together with the list, so no text of the former list can still be drawn.
    _randomTextList = Bag<Text>(randomOrder ? _textList : std::vector<Text>());
}

void PolishingTextLoop::loopText() {
    // With a limit of 3, calls pass while the count is 0, 1 or 2.
    if (!_text || _textList.empty() || (_loops >= 0 && _repeatCount >= _loops)) return;
    ++_repeatCount;
    // An authored list has not gone through setText, so its bag is filled here first, and again
    // whenever it has run out.
    if (_randomOrder && _randomTextList.Count() == 0) _randomTextList = Bag<Text>(_textList);
    // The count has already been raised, so three texts in order come as 1, 2, 0, 1.
    _currentText =
        _randomOrder ? _randomTextList.Pick() : _textList[static_cast<size_t>(_repeatCount) % _textList.size()];
    TextLabelExtensions::SetTextProperties(*_text, _currentText);
    // A call from outside may come while the timer still runs; stopping it leaves a single chain
    // of calls.
    _next.stop();
    _next = afterSeconds(_duration, [this] { loopText(); });
}
