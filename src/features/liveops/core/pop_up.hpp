#pragma once

#include "framework/dialogs/mono_modal.hpp"

// Opens a dialog that a table names while somebody waits for it: a queue, or a button that wants to go on. Unlike
// MonoModal::Make it says when there will be none, because its row, its template or its pack is missing, or because it
// is of another kind. The fault is logged.
namespace PopUp {
// The name is a key of the table "prefabs", or else where the template lies. `setUp` comes before the dialog's `make`.
void open(const Text& name, const ClassInfo& kind, MonoModal::Step<MonoModal> setUp, Action failed);

template <class T>
void open(const Text& name, MonoModal::Step<T> setUp, Action failed) {
    open(name, T::info, [setUp](MonoModal& dialog) { setUp(static_cast<T&>(dialog)); }, std::move(failed));
}
}  // namespace PopUp
