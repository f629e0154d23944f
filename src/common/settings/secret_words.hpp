#pragma once

#include <string_view>

// Words that go into digests. They are settings of the build: see cmake/secret_words.cmake.
namespace Config {
extern const std::string_view SignaturePrefix, SignatureSuffix;  // the server knows them, too
extern const std::string_view DeviceFileWord;
}  // namespace Config
