#pragma once

#include "engine/draw/image.hpp"

// Shows pictures one after the other in an image: named runs of frames, each with the time that all of them take.
class SpriteAnimation : public Component {
    REGISTERED_CLASS
public:
    struct Run {
        Text name;
        std::vector<SpritePtr> frames;
        float seconds = 1;
        bool loops = false;
    };

    void addRun(Run run) { stop(), _runs.push_back(std::move(run)); }
    const Run* run(std::string_view name) const;
    float duration(std::string_view name) const;  // 0 when there is none

    // The action runs when the last frame has had its time, or at once, with a log line, when there is no such run.
    bool play(const Text& name, Action onEnd = {});
    void stop() { _playing = nullptr; }
    bool playing() const { return _playing != nullptr; }
    size_t frame() const { return _frame; }

protected:
    void onCreated() override;
    void onFrame() override;

private:
    void show(size_t frame);

    // Authored.
    Ref<Image> _image;  // the own object's when none is named
    std::vector<Run> _runs;
    Text _playsAtStart;

    const Run* _playing = nullptr;
    double _time = 0;
    size_t _frame = 0;
    Action _onEnd;
};

template <>
struct ConvertType<SpriteAnimation::Run> : ConvertStruct<SpriteAnimation::Run> {};
