#pragma once

#include "framework/dialogs/mono_modal.hpp"

// The open dialog of that kind, or none. One that is closing counts no more: nobody can be led to it.
template <class T>
T* findDialog() {
    for (const Ref<MonoModal>& open : MonoModal::OpenModals())
        if (auto* found = dynamic_cast<T*>(open.get()); found && !found->closing()) return found;
    return nullptr;
}
