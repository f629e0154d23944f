#pragma once

#include <deque>

#include "base/log/log.hpp"
#include "engine/text/label.hpp"

class CanvasGroup;

// The engine's log on the screen, above everything; its newest lines, since it may stand there all day. Its switch
// lets touches through, so that one can play on beneath it.
class SharedBingoConsole : public Component {
    REGISTERED_CLASS
public:
    static SharedBingoConsole* Make();
    SharedBingoConsole& make() { return *this; }
    void tapTouchToggle();
    void close();

private:
    void onStarted() override;
    void onFrame() override;

    Ref<Label> _text;
    Ref<CanvasGroup> _page;  // without the switch, which can always be tapped
    std::deque<std::string> _lines;
    bool _changed = false;
};
