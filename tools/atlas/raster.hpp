#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/assets/pixel_file.hpp"

// Turns SVGs into premultiplied pixels with rsvg-convert, as many at a time as there are processors. Results stay in a
// cache folder under a digest of their source, so that only changed pictures are drawn again.
class Raster {
public:
    explicit Raster(std::filesystem::path cache);

    // The picture is there after run().
    size_t add(std::string svg, int width, int height);
    void run();
    const PixelFile::Pixels& operator[](size_t index) const { return _jobs[index].pixels; }

private:
    struct Job {
        std::string svg;
        int width;
        int height;
        std::string key;
        PixelFile::Pixels pixels;
    };
    void draw(const Job& job, const std::filesystem::path& png) const;
    void load(Job& job) const;
    void dropUnused() const;

    std::filesystem::path _cache;
    std::vector<Job> _jobs;
};
