/*
 * Keeps the bytes that came from an address in one sealed cache file, whose name is the folder
 * followed by the MD5 of the address, so the same pair finds the same file again. A read checks
 * the age first, then the seal.
 */
#include "common/remote/device_copy.hpp"

#include "base/codec/digest.hpp"
#include "engine/files/files.hpp"
#include "engine/files/sealed.hpp"

DeviceCopy::DeviceCopy(std::string_view folder, std::string_view address)
    : _file(std::string(folder) + Digest::md5(address)) {}

bool DeviceCopy::fresh(int32_t ttl) const {
    std::optional<double> age = Files::cache().age(_file);
    // With a ttl of 60 a file aged 59 passes and one aged 60 does not.
    return age && (ttl <= 0 || *age < ttl);
}

std::optional<std::string> DeviceCopy::read(int32_t ttl) const {
    std::optional<std::string> file = fresh(ttl) ? Files::cache().read(_file) : std::nullopt;
    std::optional<std::string_view> bytes = file ? Sealed::open(*file) : std::nullopt;
    // A view does not own its bytes, so they are copied before `file` goes.
    return bytes ? std::optional(std::string(*bytes)) : std::nullopt;
}

void DeviceCopy::write(std::string_view bytes) const {
    Files::cache().write(_file, Sealed::seal(bytes), Disk::Spared);
}

void DeviceCopy::remove() const {
    Files::cache().remove(_file);
}

bool isWebAddress(std::string_view path) {
    return path.starts_with("http://") || path.starts_with("https://");
}
