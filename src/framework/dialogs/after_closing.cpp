#include "framework/dialogs/after_closing.hpp"

#include "base/life/callback.hpp"
#include "framework/dialogs/mono_modal.hpp"

void afterClosing(MonoModal* dialog, Action next) {
    if (!dialog || dialog->closing()) return next();
    dialog->onClose.add(once(std::move(next)));
}

// One that is put away, or closed without its way out, only says that it has closed.
void whenLeaving(MonoModal& dialog, Action next) {
    next = once(std::move(next));
    dialog.onLeaving.add(next);
    dialog.onClose.add(std::move(next));
}
