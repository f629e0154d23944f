#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "engine/platform/profile.hpp"
#include "services/practice/practice_network.hpp"

namespace {
using System = PlatformProfile::System;

Value userOn(System system) {
    PlatformProfile::current().system = system;
    return PracticeNetwork::logIn({})["user"];
}

TEST(PracticeNetwork, EachBrowserIsSomebodyElseAndStaysSo) {
    World one, other;
    World::Enter here(one);
    Value user = userOn(System::Web), anywhere = userOn(System::Desktop);
    EXPECT_EQ(userOn(System::Web), user);
    World::Enter there(other);
    EXPECT_NE(userOn(System::Web), user);
    EXPECT_EQ(userOn(System::Desktop), anywhere);
}
}  // namespace
