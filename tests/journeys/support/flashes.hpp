#pragma once

#include <deque>
#include <memory>
#include <set>
#include <string>

#include "base/life/event.hpp"
#include "engine/assets/picture.hpp"

class Renderer;

// Watches the screen of a journey for what is there for a blink only: another picture between two, or a jump between
// dark and bright. It leaves a strip of pictures of each, once for the dialogs that are open before and after.
class Flashes {
public:
    explicit Flashes(std::string folder);
    ~Flashes();

private:
    struct Frame {
        Picture picture, blocks;  // each block is the mean of what it covers
        std::string dialogs;
        double time = 0;
        float changed = 0;  // the share of blocks that the frame before had otherwise
    };

    void look();
    const char* fault() const;  // in the frame before the last; none when there is none
    bool isCut(size_t frame) const;
    bool isCalm(size_t frame) const;
    bool isAsBefore(size_t cut, size_t frame) const;
    void saveStrip() const;

    std::string _folder;
    std::unique_ptr<Renderer> _renderer;
    std::deque<Frame> _frames;
    std::set<std::string> _known;
    std::string _found;  // its strip waits for the frames that follow
    int _framesToCome = 0;
    ScopedConnection _watching;
};
