/*
 * Writes figures about screen switches, drawing and memory into labels. The switch display listens
 * to an event while it is enabled, whereas the other two read fresh figures on every frame. All
 * three format their text through one free function, which passes over unset labels, so a template
 * may leave out figures it does not want.
 */
#include "framework/dev/overlay/profilers.hpp"

#include "base/text/format.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/platform/memory_use.hpp"
#include "framework/root/game.hpp"

const ClassInfo ContextLoadProfiler::info("ContextLoadProfiler", &Component::info, makes<ContextLoadProfiler>(),
                                          {field("contextInfoLabel", &ContextLoadProfiler::contextInfoLabel)});
const ClassInfo DrawCallProfiler::info("DrawCallProfiler", &Component::info, makes<DrawCallProfiler>(),
                                       {field("_drawCallCountDisplay", &DrawCallProfiler::_drawCallCountDisplay),
                                        field("_totalBatchCountDisplay", &DrawCallProfiler::_totalBatchCountDisplay),
                                        field("_setPassCallsDisplay", &DrawCallProfiler::_setPassCallsDisplay)});
const ClassInfo MemoryProfiler::info("MemoryProfiler", &Component::info, makes<MemoryProfiler>(),
                                     {field("totalMemoryDisplay", &MemoryProfiler::totalMemoryDisplay),
                                      field("totalReservedDisplay", &MemoryProfiler::totalReservedDisplay),
                                      field("systemMemoryDisplay", &MemoryProfiler::systemMemoryDisplay)});

namespace {
void show(const Ref<Label>& label, std::string_view pattern, const List& values) {
    if (label) label->setText(Format::compose(pattern, {values.begin(), values.end()}));
}
}  // namespace

void ContextLoadProfiler::onEnabled() {
    _switches = Game::OnContextChange->add([this](Object*, Object*) { show(); });
    // Shown at once as well, since screens may have been switched while this was disabled and not
    // listening.
    show();
}

void ContextLoadProfiler::show() {
    // The event's arguments are ignored in favour of this record, so that enabling and switching
    // share one path. The `::` below is needed because the member `show` hides the free function
    // of that name.
    const Game::ContextLoadInfo& last = Game::LastContextChangeInfo();
    ::show(contextInfoLabel, "From: {0}\nTo: {1}\nTime: {2:0.00}", {last.fromContext, last.toContext, last.loadTime});
}

void DrawCallProfiler::onFrame() {
    // Without a renderer the labels keep their last text.
    if (!Renderer::current()) return;
    const Renderer::Statistics& last = Renderer::current()->statistics();
    show(_drawCallCountDisplay, "Draw Calls: {0}", {last.batches});
    show(_totalBatchCountDisplay, "Batches: {0}", {last.batches});
    show(_setPassCallsDisplay, "Set Pass Calls: {0}", {last.shaders});
}

void MemoryProfiler::onFrame() {
    // Taken once, so that the three labels describe the same moment. Megabytes come from an
    // integer division and are cut, not rounded: 1572864 bytes, one and a half, show as 1.
    MemoryUse now = MemoryUse::now();
    show(totalMemoryDisplay, "Total Used Memory: {0} MB", {convertToMegabytes(now.used)});
    show(totalReservedDisplay, "Total Reserved Memory: {0} MB", {convertToMegabytes(now.reserved)});
    // Zero means that there is no figure to show. The other pattern has no placeholder, so the
    // value passed along with it does not appear.
    show(systemMemoryDisplay, now.resident ? "System Used Memory: {0} MB" : "System Used Memory: N/A on platform",
         {convertToMegabytes(now.resident)});
}
