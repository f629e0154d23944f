/*
 * Feeds a tray by calling _add with rising indices. After each block, showEnd puts a marker behind
 * the newest item, and its OnScreenChecker asks for the next block; after the last one the filler
 * takes itself off the tray's _fillers. That list owns the filler through a shared pointer, which
 * start and addBlock depend on.
 */
#include "framework/lists/lazy_filler.hpp"

#include "engine/layout/layout_element.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/root/game.hpp"

namespace {
// Calls in each frame in which its object is on the screen.
class OnScreenChecker : public Component {
public:
    Action onScreen;

private:
    void onFrame() override {
        const Object* screen = CanvasManager::GetLayer(CanvasManager::Layer::ContextOverlay);
        // Without that layer the object counts as being on the screen, so filling goes on.
        if (!screen || CanvasManager::GetLayerOf(*screen)->worldRect().contains(object().worldPosition())) onScreen();
    }
};
}  // namespace

LazyFiller::LazyFiller(MonoTray2& tray, size_t count, MonoTray2::Blocks blocks, std::function<void(size_t)> add)
    : _tray(&tray), _count(count), _blocks(blocks), _add(std::move(add)) {}

LazyFiller::~LazyFiller() {
    stop();
}

void LazyFiller::start() {
    Game::WaitOneFrame([self = weak_from_this()] {
        if (auto filler = self.lock()) filler->addBlock(filler->_blocks.first);
    });
}

void LazyFiller::stop() {
    // Also ends a loop in addBlock that is still running, when an item clears the tray.
    _next = _count;
    if (_end) _end->destroy();
}

void LazyFiller::addBlock(int size) {
    auto keep = shared_from_this();  // an item may clear the tray
    for (int i = 0; i < std::max(size, 1) && _next < _count && _tray; ++i) _add(_next++);
    if (!_tray) return;
    if (_next < _count) return showEnd();
    stop();
    // `keep` still owns the filler here, so the erase cannot destroy it during its own call.
    std::erase(_tray->_fillers, keep);
}

void LazyFiller::showEnd() {
    if (!_end) {
        _end = &Object::make("LazyFillerHolder", &_tray->object());
        _end->setSize({1, 1});
        _end->add<LayoutElement>();
        _end->add<OnScreenChecker>().onScreen = [this] { addBlock(_blocks.size); };
    }
    _end->toFront();
}
