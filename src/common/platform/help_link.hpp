#pragma once

#include "base/life/link.hpp"

// The help desk of phones and tablets.
class HelpLink : public Link<HelpLink> {
public:
    static constexpr const char* about = "the help desk";
    virtual bool showHelp() { return false; }  // false where there is none
};
