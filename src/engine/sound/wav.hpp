#pragma once

#include <cstdint>
#include <cstdio>
#include <string>

// Writes 16-bit stereo sound as a WAV file. The file is complete when this ends.
class WavFile {
public:
    WavFile(const std::string& path, int rate);
    ~WavFile();
    WavFile(const WavFile&) = delete;
    WavFile& operator=(const WavFile&) = delete;

    bool good() const { return _file != nullptr; }
    void write(const int16_t* stereo, size_t frames);

private:
    void writeHeader();

    std::FILE* _file;
    uint32_t _rate, _bytes = 0;
};
