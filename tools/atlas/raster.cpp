#include "tools/atlas/raster.hpp"

#include <spawn.h>
#include <stb/stb_image.h>
#include <sys/wait.h>

#include <atomic>
#include <exception>
#include <fstream>
#include <mutex>
#include <set>
#include <stdexcept>
#include <thread>

extern char** environ;

namespace fs = std::filesystem;

namespace {
std::string digest(std::string_view text) {
    uint64_t hash = 14695981039346656037u;
    for (unsigned char c : text) hash = (hash ^ c) * 1099511628211u;
    char hex[17];
    snprintf(hex, sizeof hex, "%016llx", static_cast<unsigned long long>(hash));
    return hex;
}
}  // namespace

Raster::Raster(fs::path cache) : _cache(std::move(cache)) {
    fs::create_directories(_cache);
}

size_t Raster::add(std::string svg, int width, int height) {
    std::string key = digest(svg) + "-" + std::to_string(width) + "x" + std::to_string(height);
    _jobs.push_back({std::move(svg), width, height, std::move(key), {}});
    return _jobs.size() - 1;
}

void Raster::run() {
    std::atomic<size_t> next = 0;
    std::mutex mutex;
    std::exception_ptr failure;
    auto work = [&] {
        for (size_t i; (i = next++) < _jobs.size();) {
            try {
                load(_jobs[i]);
            } catch (...) {
                std::lock_guard lock(mutex);
                failure = std::current_exception();
            }
        }
    };
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) threads.emplace_back(work);
    for (std::thread& thread : threads) thread.join();
    if (failure) std::rethrow_exception(failure);
    dropUnused();
}

void Raster::load(Job& job) const {
    fs::path png = _cache / (job.key + ".png");
    if (!fs::exists(png)) draw(job, png);
    int width, height, channels;
    stbi_uc* raw = stbi_load(png.c_str(), &width, &height, &channels, 4);
    if (!raw) throw std::runtime_error("cannot read " + png.string());
    job.pixels = PixelFile::Pixels(width, height, 4);
    for (size_t i = 0; i < job.pixels.size(); i += 4) {
        int alpha = raw[i + 3];
        for (int c = 0; c < 3; ++c) job.pixels.bytes[i + c] = static_cast<uint8_t>((raw[i + c] * alpha + 127) / 255);
        job.pixels.bytes[i + 3] = static_cast<uint8_t>(alpha);
    }
    stbi_image_free(raw);
}

// Written under another name first: an interrupted run leaves no half picture behind.
void Raster::draw(const Job& job, const fs::path& png) const {
    std::string unique = (_cache / std::to_string(&job - _jobs.data())).string();
    std::string source = unique + ".svg", target = unique + ".new";
    std::ofstream(source) << job.svg;
    std::string width = std::to_string(job.width), height = std::to_string(job.height);
    const char* arguments[] = {"rsvg-convert", "-w",           width.c_str(),  "-h",   height.c_str(),
                               "-o",           target.c_str(), source.c_str(), nullptr};
    pid_t child = 0;
    int status = -1;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ) == 0)
        waitpid(child, &status, 0);
    if (status != 0) throw std::runtime_error("rsvg-convert failed on " + source + " (package librsvg2-bin)");
    fs::remove(source);
    fs::rename(target, png);
}

void Raster::dropUnused() const {
    std::set<std::string> used;
    for (const Job& job : _jobs) used.insert(job.key + ".png");
    for (const auto& entry : fs::directory_iterator(_cache))
        if (!used.contains(entry.path().filename().string())) fs::remove(entry.path());
}
