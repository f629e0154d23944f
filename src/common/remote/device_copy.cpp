#include "common/remote/device_copy.hpp"

#include "base/codec/digest.hpp"
#include "engine/files/files.hpp"

DeviceCopy::DeviceCopy(std::string_view folder, std::string_view address)
    : _file(std::string(folder) + Digest::md5(address)) {}

bool DeviceCopy::fresh(int32_t ttl) const {
    std::optional<double> age = Files::cache().age(_file);
    return age && (ttl <= 0 || *age < ttl);
}

std::optional<std::string> DeviceCopy::read(int32_t ttl) const {
    return fresh(ttl) ? Files::cache().read(_file) : std::nullopt;
}

void DeviceCopy::write(std::string_view bytes) const {
    Files::cache().write(_file, bytes);
}

void DeviceCopy::remove() const {
    Files::cache().remove(_file);
}

bool isWebAddress(std::string_view path) {
    return path.starts_with("http://") || path.starts_with("https://");
}
