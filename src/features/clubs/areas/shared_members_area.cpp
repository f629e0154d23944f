#include "framework/dialogs/mono_modal.hpp"

namespace {
// The way from the hub to the members of the club.
class SharedMembersArea : public Component {
    REGISTERED_CLASS
public:
    void tapMembers() { MonoModal::Make("modal_alliance_info"); }
};
const ClassInfo SharedMembersArea::info("SharedMembersArea", &Component::info, makes<SharedMembersArea>(), {},
                                        {method("tapMembers", &SharedMembersArea::tapMembers)});
}  // namespace
