#pragma once

#include <cstdint>
#include <memory>
#include <string>

// Reads an Ogg Vorbis file that lies in memory, in any order. Sounds may come from outside: one that is broken, too
// long or has more than two channels does not open, and damage further on reads as less sound, never as an error.
class OggReader {
public:
    // None when the bytes are no sound; `why` then tells.
    static std::unique_ptr<OggReader> open(std::shared_ptr<const std::string> bytes, std::string& why);
    ~OggReader();

    int channels() const { return _channels; }
    int rate() const { return _rate; }          // frames a second
    int64_t frames() const { return _frames; }  // as the file promises; damage may leave fewer

    // Writes up to so many frames, with one sample for each channel; 0 at the end.
    size_t read(int16_t* samples, size_t frames);
    bool seek(int64_t frame);

private:
    OggReader();

    struct File;
    std::unique_ptr<File> _file;
    int _channels = 0, _rate = 0;
    int64_t _frames = 0;
};
