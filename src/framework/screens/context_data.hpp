#pragma once

// What a switch hands to the screen it opens. Screens declare their own kinds and look for them with
// Context::data<Kind>().
class IContextData {
public:
    virtual ~IContextData() = default;
};
