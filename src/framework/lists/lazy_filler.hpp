#pragma once

#include "framework/lists/mono_tray2.hpp"

// Adds a long list to a tray in blocks: the first with the next frame, each further one in a frame in which the list's
// end is on the screen. That end is an object of its own, behind the newest item.
class LazyFiller : public std::enable_shared_from_this<LazyFiller> {
public:
    LazyFiller(MonoTray2& tray, size_t count, MonoTray2::Blocks blocks, std::function<void(size_t)> add);
    ~LazyFiller();

    void start();
    void stop();

private:
    void addBlock(int size);
    void showEnd();

    Ref<MonoTray2> _tray;
    size_t _next = 0, _count;
    MonoTray2::Blocks _blocks;
    std::function<void(size_t)> _add;
    Ref<Object> _end;
};
