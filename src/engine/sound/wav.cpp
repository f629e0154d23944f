#include "engine/sound/wav.hpp"

WavFile::WavFile(const std::string& path, int rate)
    : _file(path, std::ios::binary), _rate(static_cast<uint32_t>(rate)) {
    writeHeader();
}

WavFile::~WavFile() {
    _file.seekp(0);
    writeHeader();
}

void WavFile::write(const int16_t* stereo, size_t frames) {
    size_t bytes = frames * 2 * sizeof *stereo;
    _file.write(reinterpret_cast<const char*>(stereo), static_cast<std::streamsize>(bytes));
    _bytes += static_cast<uint32_t>(bytes);
}

void WavFile::writeHeader() {
    auto number = [&](uint32_t value, int size) {
        for (; size > 0; --size, value >>= 8) _file.put(static_cast<char>(value));
    };
    _file << "RIFF";
    number(_bytes + 36, 4);
    _file << "WAVEfmt ";
    number(16, 4);
    number(1, 2);  // plain samples
    number(2, 2);  // channels
    number(_rate, 4);
    number(_rate * 4, 4);
    number(4, 2);
    number(16, 2);
    _file << "data";
    number(_bytes, 4);
}
