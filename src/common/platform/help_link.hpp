#pragma once

#include "base/life/link.hpp"

// Opens the help desk of phones and tablets.
class HelpLink : public Link<HelpLink> {
public:
    static constexpr const char* about = "the help desk";
    virtual void showHelp() {}
};
