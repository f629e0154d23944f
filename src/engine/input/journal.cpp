#include "engine/input/journal.hpp"

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"

void InputJournal::record() {
    _start = Clock::current().frameNumber();
    _listening = Input::current().onAct.add([this](const InputAct& act) {
        List line{Clock::current().frameNumber() - _start,
                  static_cast<int>(act.kind),
                  act.touch.id,
                  static_cast<int>(act.touch.phase),
                  act.touch.position.x,
                  act.touch.position.y,
                  act.touch.moved.x,
                  act.touch.moved.y,
                  static_cast<int>(act.key),
                  act.down,
                  act.text};
        _text += Json::write(line) + "\n";
    });
}

bool InputJournal::play(const std::string& text) {
    std::vector<Entry> acts;
    for (std::string_view line : Strings::split(text, "\n")) {
        if (line.empty()) continue;
        Value parts = Json::read(line);
        const List* list = parts.ifList();
        if (!list || list->size() != 11) return false;
        auto number = [&](size_t i) { return static_cast<float>(parts[i].number()); };
        InputAct act;
        act.kind = static_cast<InputAct::Kind>(parts[1].integer());
        act.touch = {static_cast<int>(parts[2].integer()),
                     static_cast<Touch::Phase>(parts[3].integer()),
                     {number(4), number(5)},
                     {number(6), number(7)}};
        act.key = static_cast<Key>(parts[8].integer());
        act.down = parts[9].flag();
        act.text = std::string(parts[10].text());
        acts.push_back({parts[0].integer(), std::move(act)});
    }
    _acts = std::move(acts);
    _next = 0;
    _start = Clock::current().frameNumber();
    return true;
}

void InputJournal::beginFrame() {
    int64_t frame = Clock::current().frameNumber() + 1 - _start;
    for (; playing() && _acts[_next].frame <= frame; ++_next) Input::current().report(_acts[_next].act);
}
