#include "data/serial/byte_builder.hpp"

#include <bit>

#include "base/life/guard.hpp"

namespace ByteBuilder {
void ByteWriter::put(uint32_t number, int bytes) {
    for (int i = 0; i < bytes; ++i) _data += static_cast<char>(number >> 8 * i & 255);
}
void ByteWriter::queue(float number) {
    put(std::bit_cast<uint32_t>(number), 4);
}
void ByteWriter::queue(std::string_view text) {
    _data += text;
    queue(int32_t{1});
}

uint32_t ByteReader::peek(size_t count) const {
    if (_bytes.size() - _index < count) throw GameError("there are no more bytes to read");
    uint32_t number = 0;
    for (size_t i = 0; i < count; ++i) number |= uint32_t{static_cast<uint8_t>(_bytes[_index + i])} << 8 * i;
    return number;
}
uint32_t ByteReader::pop(size_t count) {
    uint32_t number = peek(count);
    _index += count;
    return number;
}
float ByteReader::popFloat() {
    return std::bit_cast<float>(pop(4));
}
std::string ByteReader::popString() {
    size_t end = _bytes.find('\1', _index);
    if (end == std::string::npos) throw GameError("a text has no end");
    std::string text = _bytes.substr(_index, end - _index);
    _index = end;
    pop(4);
    return text;
}
}  // namespace ByteBuilder
