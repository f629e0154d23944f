#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Whether what comes from the web is also kept on the device, and for how many seconds; 0 is no limit.
struct DiskCache {
    static constexpr int32_t week = 604'800;
    bool used = true;
    int32_t ttl = week;
};

// The file that keeps what a web address gave.
class DeviceCopy {
public:
    DeviceCopy(std::string_view folder, std::string_view address);

    bool fresh(int32_t ttl) const;                       // it is there, and younger than that
    std::optional<std::string> read(int32_t ttl) const;  // none, too, when it is damaged
    void write(std::string_view bytes) const;
    void remove() const;

private:
    std::string _file;
};

bool isWebAddress(std::string_view path);
