#include <cstdint>

#include "server/http/form.hpp"

// The first byte chooses the kind of form.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    std::string_view body(reinterpret_cast<const char*>(data + 1), size - 1);
    Form::read(*data % 2 ? "multipart/form-data; boundary=b" : "application/x-www-form-urlencoded", body);
    return 0;
}
