#include "common/settings/secret_words.hpp"

constinit const std::string_view Config::SignaturePrefix = MARIGALE_SIGNATURE_PREFIX;
constinit const std::string_view Config::SignatureSuffix = MARIGALE_SIGNATURE_SUFFIX;
constinit const std::string_view Config::DeviceFileWord = MARIGALE_DEVICE_FILE_WORD;
