#pragma once

// When a written file has reached the disk: for sure before the writer goes on, which takes some milliseconds, or when
// it suits the system. Until then a power cut can damage it, so that is for what has a digest and can be had again.
enum class Disk { Sure, Spared };
