#pragma once

#include "base/life/found.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;

// A line of a club's log. A tap opens the profile of the first whom it names.
class ChickletActivityLog : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initData(const Kept<TabulonRow>& row) override;  // of a club's "activity_log"
    void tapUser();

private:
    Ref<Label> _log;  // authored
};
