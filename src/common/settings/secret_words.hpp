#pragma once

#include <string_view>

// Words that go into digests, and those that outside services know the game by. They are settings of the build: see
// cmake/secret_words.cmake.
namespace Config {
extern const std::string_view SignaturePrefix, SignatureSuffix;  // the server knows them, too
extern const std::string_view DeviceFileWord;
extern const std::string_view DeviceWordA, DeviceWordB;  // of the credential with which a device signs in
extern const std::string_view MediationParameter;
extern const std::string_view AttributionToken, AttributionAmazonToken;  // without one nothing is sent there
extern const std::string_view SupportAppKey, SupportDomain;
}  // namespace Config
