#include "fx/typing/teletype.hpp"

#include <cmath>

#include "base/text/characters.hpp"
#include "base/time/clock.hpp"
#include "common/localization/text_label.hpp"
#include "engine/text/label.hpp"
#include "engine/text/line_break.hpp"
#include "framework/root/game.hpp"

const ClassInfo Teletype::info("Teletype", &MonoStateMachine::info, makes<Teletype>(),
                               {field("charactersPerSecond", &Teletype::charactersPerSecond),
                                field("autoPlay", &Teletype::autoPlay),
                                field("autoPlayDelay", &Teletype::autoPlayDelay),
                                field("regularPlayDelay", &Teletype::regularPlayDelay),
                                field("_richLabelText", &Teletype::_richLabelText)},
                               {method("play", &Teletype::playText), method("endNow", &Teletype::endNow)});

namespace {
constexpr size_t all = SIZE_MAX;
}

class Teletype::StateIdle : public StateOf<Teletype> {};
class Teletype::StateWaiting : public StateOf<Teletype> {};

class Teletype::StateTyping : public StateOf<Teletype> {
public:
    void setText(Label& label, Promise callback) {
        _callback = std::move(callback);
        _label = &label;
        // As a person counts: an accent or a joined emoji comes with what it belongs to.
        auto& characters = label.layout().characters();
        auto belongs = [](char32_t code) { return Characters::joins(code) || LineBreak::invisible(code); };
        for (size_t i = 1; i <= characters.size(); ++i)
            if (i == characters.size() || (!belongs(characters[i].code) && characters[i - 1].code != joiner))
                _ends.push_back(i);
    }
    void onFrame() override {
        _delta += Clock::current().frameTime();
        auto shown = static_cast<size_t>(std::max(0.0, _delta * _m->charactersPerSecond + 1e-6));
        if (shown < _ends.size() && _label) {
            _label->setVisibleCharacters(shown > 0 ? _ends[shown - 1] : 0);
            return;
        }
        if (_label) _label->setVisibleCharacters(all);
        Promise callback = _callback;
        toState<StateIdle>();
        callback();
    }

private:
    static constexpr char32_t joiner = 0x200d;
    Ref<Label> _label;
    std::vector<size_t> _ends;  // of each element, in characters
    double _delta = 0;
    Promise _callback;
};

void Teletype::onCreated() {
    MonoStateMachine::onCreated();
    if (!_richLabelText) _richLabelText = object().get<Label>();
    toState<StateIdle>();
    if (!autoPlay || !_richLabelText) return;
    _richLabelText->setVisibleCharacters(0);
    Text text = _richLabelText->text();
    Game::DelayedCallback(whileAlive(this, [this, text] { play(text); }), autoPlayDelay);
}

// The whole text is there from the beginning, so that everything around it has its size at once.
void Teletype::play(const Text& text, Action callback) {
    _awaited.drop();
    Promise done(std::move(callback));
    _awaited = done.handle();
    auto* waiting = toState<StateWaiting>();
    if (!_richLabelText) return;
    _richLabelText->setVisibleCharacters(0);
    TextLabelExtensions::SetTextProperties(*_richLabelText, text);
    Game::DelayedCallback(whileAlive(waiting,
                                     [this, done] {
                                         auto* typing = _richLabelText ? toState<StateTyping>() : nullptr;
                                         if (typing) typing->setText(*_richLabelText, done);
                                     }),
                          regularPlayDelay);
}

void Teletype::endNow() {
    if (!isTyping()) return;
    _awaited.drop();
    if (_richLabelText) _richLabelText->setVisibleCharacters(all);
    toState<StateIdle>();
}

bool Teletype::isTyping() const {
    return state<StateTyping>() != nullptr;
}
bool Teletype::isIdle() const {
    return state<StateIdle>() != nullptr;
}
