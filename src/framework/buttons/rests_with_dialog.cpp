#include "engine/scene/object.hpp"
#include "engine/ui/selectable.hpp"
#include "framework/dialogs/mono_modal.hpp"

namespace {
// Beside a button by which he would go on, such as a cross or a tab: while its dialog is paused it looks so.
class RestsWithDialog : public Component {
    REGISTERED_CLASS
    void onFrame() override {
        if (!_dialog) _dialog = object().getAbove<MonoModal>();
        if (_dialog) object().get<Selectable>()->setResting(_dialog->interactabilityPaused());
    }

    Ref<MonoModal> _dialog;
};
const ClassInfo RestsWithDialog::info("RestsWithDialog", &Component::info, makes<RestsWithDialog>());
}  // namespace
