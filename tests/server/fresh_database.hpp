#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

// A path of the running test's own, in a folder where no database lies yet.
inline std::string freshDatabase() {
    std::string folder = testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name() + ".store/";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    return folder + "players.db";
}
