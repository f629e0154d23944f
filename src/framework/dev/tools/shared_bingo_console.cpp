#include "framework/dev/tools/shared_bingo_console.hpp"

#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedBingoConsole::info("SharedBingoConsole", &Component::info, makes<SharedBingoConsole>(),
                                         {field("_text", &SharedBingoConsole::_text),
                                          field("_page", &SharedBingoConsole::_page)},
                                         {method("tapTouchToggle", &SharedBingoConsole::tapTouchToggle),
                                          method("close", &SharedBingoConsole::close)},
                                         {function("Make", &SharedBingoConsole::Make)});

SharedBingoConsole* SharedBingoConsole::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedBingoConsole");
    auto* console = made ? made->get<SharedBingoConsole>() : nullptr;
    return console ? &console->make() : nullptr;
}

void SharedBingoConsole::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    Log::onLine().add(this, [this](LogKind, std::string_view line) {
        constexpr size_t most = 60;
        _lines.emplace_back(line);
        if (_lines.size() > most) _lines.pop_front();
        _changed = true;
    });
}

void SharedBingoConsole::onFrame() {
    object().toFront();
    if (!std::exchange(_changed, false) || !_text) return;
    std::string all;
    for (const std::string& line : _lines) (all += '\n') += line;
    _text->setTypedText(all);
}

void SharedBingoConsole::tapTouchToggle() {
    if (!_page) return;
    _page->setTakesTaps(!_page->takesTaps());
    _page->setAlpha(_page->takesTaps() ? 0.8f : 0.4f);
}

void SharedBingoConsole::close() {
    object().destroy();
}
