#include "tests/journeys/support/flashes.hpp"

#include <algorithm>
#include <cstdlib>

#include "base/time/clock.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/run/frame_loop.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "tests/journeys/support/offscreen.hpp"

namespace {
constexpr int blocksAcross = 32, blocksDown = 18;
constexpr size_t inAStrip = 20, afterwards = 6;
constexpr double aBlink = 0.35, slowestFrame = 0.05;

std::string openDialogs() {
    std::string names;
    for (auto& dialog : MonoModal::OpenModals())
        names += (names.empty() ? "" : "+") + std::string(dialog->object().name()) + (dialog->closing() ? "~" : "");
    return names.empty() ? "nothing" : names;
}

// The share of blocks whose three differences pass the test.
template <class Test>
float share(const Picture& before, const Picture& after, Test test) {
    int passed = 0;
    for (int y = 0; y < blocksDown; ++y)
        for (int x = 0; x < blocksAcross; ++x) {
            const uint8_t *was = before.at(x, y), *is = after.at(x, y);
            passed += test(is[0] - was[0], is[1] - was[1], is[2] - was[2]);
        }
    return static_cast<float>(passed) / (blocksAcross * blocksDown);
}

float shareThatChanged(const Picture& before, const Picture& after) {
    return share(before, after, [](int r, int g, int b) { return std::abs(r) + std::abs(g) + std::abs(b) > 60; });
}
// Or darker, when `by` is less than 0.
float shareThatIsLighter(const Picture& before, const Picture& after, int by) {
    return share(before, after, [by](int r, int g, int b) { return by > 0 ? r + g + b > by : r + g + b < by; });
}
}  // namespace

Flashes::Flashes(std::string folder)
    : _folder(std::move(folder)), _watching(FrameLoop::current().onDraw.add([this] { look(); })) {}
Flashes::~Flashes() = default;

// What was drawn last is the frame before this one.
void Flashes::look() {
    if (!_renderer || Renderer::current() != _renderer.get()) {
        _frames.clear();
        _renderer = openOffscreen();
        return;
    }
    Frame frame;
    frame.picture = _renderer->read();
    frame.dialogs = openDialogs();
    frame.time = Clock::current().gameTime();
    frame.blocks = frame.picture.resized(blocksAcross, blocksDown);
    if (!_frames.empty() && frame.time - _frames.back().time > slowestFrame) _frames.clear();  // all would be cuts
    if (!_frames.empty()) frame.changed = shareThatChanged(_frames.back().blocks, frame.blocks);
    _frames.push_back(std::move(frame));
    if (_frames.size() > inAStrip) _frames.pop_front();

    if (_framesToCome > 0) {
        if (--_framesToCome == 0) saveStrip();
    } else if (const char* what = _frames.size() == inAStrip ? fault() : nullptr) {
        _found = std::string(what) + " " + _frames[inAStrip / 2].dialogs + " to " + _frames.back().dialogs;
        if (_known.insert(_found).second) _framesToCome = afterwards;
    }
}

bool Flashes::isCut(size_t frame) const {
    return _frames[frame].changed > 0.35f;
}
bool Flashes::isCalm(size_t frame) const {
    return _frames[frame].changed < 0.12f;
}

bool Flashes::isAsBefore(size_t cut, size_t frame) const {
    return shareThatChanged(_frames[cut - 1].blocks, _frames[frame].blocks) < 0.12f;
}

const char* Flashes::fault() const {
    constexpr int much = 75, some = 90;
    size_t last = _frames.size() - 2;
    const Frame &now = _frames[last], &before = _frames[last - 1];
    if (isCut(last) && isCalm(last + 1)) {
        for (size_t cut = last - 1; cut > 0 && now.time - _frames[cut].time < aBlink; --cut)
            if (isCut(cut) && isCalm(cut - 1) && (isCalm(cut + 1) || isAsBefore(cut, last))) return "a flash from";
        for (int by : {much, -much})
            if (isCalm(last - 1) && shareThatIsLighter(before.blocks, now.blocks, by) > 0.5f) return "a jump from";
    }
    // Softly, and yet within a blink
    size_t first = last;
    while (first > 0 && now.time - _frames[first].time < aBlink) --first;
    for (size_t between = first + 1; between < last; ++between)
        for (int by : {some, -some})
            if (shareThatIsLighter(_frames[first].blocks, _frames[between].blocks, by) > 0.6f &&
                shareThatIsLighter(now.blocks, _frames[between].blocks, by) > 0.6f)
                return "a flicker from";
    return nullptr;
}

void Flashes::saveStrip() const {
    constexpr int across = 5, width = 384;
    int height = width * _frames[0].picture.height / _frames[0].picture.width;
    Picture strip(across * width, (static_cast<int>(_frames.size()) + across - 1) / across * height);
    for (int i = 0; const Frame& frame : _frames) {
        Picture small = frame.picture.resized(width, height);
        for (int y = 0; y < height; ++y)
            std::copy_n(small.at(0, y), width * small.channels, strip.at(i % across * width, i / across * height + y));
        ++i;
    }
    DesktopFolder(_folder).write(_found + ".png", strip.png());
}
