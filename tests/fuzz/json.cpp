#include <cstdint>
#include <cstdlib>

#include "base/value/json.hpp"

// Whatever is read must be written so that it reads back as the same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    Json::Error error;
    Value value = Json::read(text, &error);
    if (!error.message.empty()) return value.none() ? 0 : (std::abort(), 0);

    std::string written = Json::write(value);
    if (!(Json::read(written, &error) == value) || !error.message.empty()) std::abort();
    if (!(Json::read(Json::writePretty(value)) == value)) std::abort();
    for (char c : written)
        if (c < 32 || c > 126) std::abort();
    return 0;
}
