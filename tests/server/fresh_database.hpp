#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// A path of the running test's own, where no database lies yet.
inline std::string freshDatabase() {
    std::string path = testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name() + ".db";
    for (const char* part : {"", "-wal", "-shm", ".damaged"}) std::remove((path + part).c_str());
    return path;
}
