#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// A stream of packed bytes, the lowest of a number first. A text ends with the number 1, so it holds no such character.
namespace ByteBuilder {
class ByteWriter {
public:
    void queue(bool flag) { queue(uint8_t{flag}); }
    void queue(uint8_t byte) { _data += static_cast<char>(byte); }
    void queue(uint16_t number) { put(number, 2); }
    void queue(int32_t number) { put(static_cast<uint32_t>(number), 4); }
    void queue(float number);
    void queue(std::string_view text);
    void queue(const char* text) { queue(std::string_view(text)); }
    template <size_t count>
    void queue(const std::array<float, count>& vector) {
        for (float part : vector) queue(part);
    }
    void queue(const ByteWriter& other) { _data += other._data; }

    const std::string& data() const { return _data; }

private:
    void put(uint32_t number, int bytes);
    std::string _data;
};

// Reading past the end throws GameError.
class ByteReader {
public:
    explicit ByteReader(std::string bytes) : _bytes(std::move(bytes)) {}

    uint8_t popByte() { return static_cast<uint8_t>(pop(1)); }
    bool popBool() { return pop(1) != 0; }
    uint16_t popUInt16() { return static_cast<uint16_t>(pop(2)); }
    int32_t popInt() { return static_cast<int32_t>(pop(4)); }
    float popFloat();
    template <size_t count>
    std::array<float, count> popVector() {
        std::array<float, count> vector;
        for (float& part : vector) part = popFloat();
        return vector;
    }
    std::string popString();
    int32_t peakInt() const { return static_cast<int32_t>(peek(4)); }
    bool isComplete() const { return _index + 1 >= _bytes.size(); }

private:
    uint32_t peek(size_t count) const;
    uint32_t pop(size_t count);
    std::string _bytes;
    size_t _index = 0;
};
}  // namespace ByteBuilder
