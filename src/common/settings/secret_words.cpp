#include "common/settings/secret_words.hpp"

constinit const std::string_view Config::SignaturePrefix = MARIGALE_SIGNATURE_PREFIX;
constinit const std::string_view Config::SignatureSuffix = MARIGALE_SIGNATURE_SUFFIX;
constinit const std::string_view Config::DeviceFileWord = MARIGALE_DEVICE_FILE_WORD;
constinit const std::string_view Config::DeviceWordA = MARIGALE_DEVICE_WORD_A;
constinit const std::string_view Config::DeviceWordB = MARIGALE_DEVICE_WORD_B;
constinit const std::string_view Config::MediationParameter = MARIGALE_MEDIATION_PARAMETER;
constinit const std::string_view Config::AttributionToken = MARIGALE_ATTRIBUTION_TOKEN;
constinit const std::string_view Config::AttributionAmazonToken = MARIGALE_ATTRIBUTION_AMAZON_TOKEN;
constinit const std::string_view Config::SupportAppKey = MARIGALE_SUPPORT_APP_KEY;
constinit const std::string_view Config::SupportDomain = MARIGALE_SUPPORT_DOMAIN;
