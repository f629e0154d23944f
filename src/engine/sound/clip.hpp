#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class OggReader;

// A recorded sound, shared by all who play it. Short ones are decoded once, as far as they have been heard; long ones
// are decoded anew while they play. What comes from a file can be unloaded and is read again when needed.
class SoundClip {
public:
    static std::shared_ptr<SoundClip> fromFile(std::string name);  // none without such a file
    static std::shared_ptr<SoundClip> fromBytes(std::string name, std::string bytes);
    static std::shared_ptr<SoundClip> missing(std::string name);  // ends as soon as it begins
    ~SoundClip();

    const std::string& name() const { return _name; }
    double length() const { return _rate ? static_cast<double>(_frames) / _rate : 0; }  // seconds; 0 until it is played
    int rate() const { return _rate; }
    int64_t frames() const { return _frames; }

    // For whoever unloads: this one will be wanted again soon.
    bool keepLoaded() const { return _keepLoaded; }

    bool loaded() const { return _bytes != nullptr; }
    bool waits();  // its file is still on its way
    void unload();

private:
    friend class ClipReader;
    struct Decoded;

    explicit SoundClip(std::string name) : _name(std::move(name)) {}
    bool load();
    bool isLong() const;
    std::unique_ptr<OggReader> open();

    std::string _name, _file;
    std::shared_ptr<const std::string> _bytes;
    std::shared_ptr<Decoded> _decoded;  // short ones only
    int _rate = 0;
    int64_t _frames = 0;
    bool _keepLoaded = false, _broken = false;
};

// One listener's way through a clip, in stereo.
class ClipReader {
public:
    ClipReader(SoundClip& clip, int64_t frame);
    ~ClipReader();

    // Fewer frames than wanted only at the end, which a loop doesn't have.
    size_t read(int16_t* stereo, size_t frames, bool loop);
    bool hasReady(size_t frames) const;  // so many, or all that are left, without decoding

private:
    size_t readOn(int16_t* stereo, size_t frames);

    std::shared_ptr<SoundClip::Decoded> _decoded;
    std::unique_ptr<OggReader> _stream;
    int64_t _frame = 0, _end = 0;
};
