/*
 * Streams samples behind a header whose sizes are not known at first: the constructor writes one
 * for zero bytes, write() appends and counts, and the destructor rewinds to overwrite it with the
 * final count.
 */
#include "engine/sound/wav.hpp"

WavFile::WavFile(const std::string& path, int rate)
    : _file(std::fopen(path.c_str(), "wb")), _rate(static_cast<uint32_t>(rate)) {
    if (_file) writeHeader();
}

WavFile::~WavFile() {
    if (!_file) return;
    std::rewind(_file);
    writeHeader();
    std::fclose(_file);
}

void WavFile::write(const int16_t* stereo, size_t frames) {
    if (!_file) return;
    size_t bytes = frames * 2 * sizeof *stereo;
    std::fwrite(stereo, 1, bytes, _file);
    _bytes += static_cast<uint32_t>(bytes);
}

void WavFile::writeHeader() {
    auto number = [&](uint32_t value, int size) {
        for (; size > 0; --size, value >>= 8) std::fputc(static_cast<int>(value & 255), _file);
    };
    std::fputs("RIFF", _file);
    // 36 bytes of header follow this number: 4 of WAVE, 24 of the format chunk and 8 of the data
    // chunk's head.
    number(_bytes + 36, 4);
    std::fputs("WAVEfmt ", _file);
    number(16, 4);
    number(1, 2);  // plain samples
    number(2, 2);  // channels
    number(_rate, 4);
    number(_rate * 4, 4);
    number(4, 2);
    number(16, 2);
    std::fputs("data", _file);
    number(_bytes, 4);
}
