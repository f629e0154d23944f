#include "framework/dialogs/after_closing.hpp"

#include "base/life/callback.hpp"
#include "framework/dialogs/mono_modal.hpp"

void afterClosing(MonoModal* dialog, Action next) {
    if (!dialog || dialog->closing()) return next();
    dialog->onClose.add(once(std::move(next)));
}
