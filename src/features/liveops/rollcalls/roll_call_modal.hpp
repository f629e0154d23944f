#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

// Base of the dialogs that a roll call opens by their path. The roll call's location waits until `done` is called: here
// when the dialog closes. A kind that has more to do after that does not call this `init`.
class RollCallModal : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // Before `make`. The data is the roll call's; the anchor is the object that has fired the location, or none.
    virtual void init(const Map& data, Action done, Object* anchor);
};

// A class that roll calls open by its name registers a function "Make", which may answer with the dialog:
//   static ModalLimitedTimeOffer* Make(Map data, RollCallDone done, Object* anchor);
struct RollCallDone {
    static const std::string makeSignature;
    Action call;
};

template <>
struct ConvertType<RollCallDone> {
    static constexpr const char* name = "done";
    static RollCallDone read(const Value& value, Resolver*);
};
