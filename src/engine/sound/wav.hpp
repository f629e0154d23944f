#pragma once

#include <cstdint>
#include <fstream>
#include <string>

// Writes 16-bit stereo sound as a WAV file. The file is complete when this ends.
class WavFile {
public:
    WavFile(const std::string& path, int rate);
    ~WavFile();

    bool good() const { return _file.good(); }
    void write(const int16_t* stereo, size_t frames);

private:
    void writeHeader();

    std::ofstream _file;
    uint32_t _rate, _bytes = 0;
};
