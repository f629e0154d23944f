#include "framework/dialogs/whereabouts.hpp"

#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"

Whereabouts Whereabouts::now() {
    Whereabouts here;
    if (Context* screen = Game::Context()) here._place = &screen->object();
    for (auto& dialog : MonoModal::OpenModals())
        if (!dialog->closing()) here._place = &dialog->object();
    return here;
}

bool Whereabouts::left() const {
    if (!_place.assigned()) return false;
    auto* dialog = _place ? _place->get<MonoModal>() : nullptr;
    return !_place || (dialog && dialog->closing());
}
