#include "framework/dialogs/whereabouts.hpp"

#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"

Whereabouts Whereabouts::now() {
    Whereabouts here;
    if (Context* screen = Game::Context()) here._place = &screen->object();
    here._open = MonoModal::OpenModals();
    for (auto& dialog : here._open)
        if (!dialog->closing()) here._place = &dialog->object();
    return here;
}

bool Whereabouts::left() const {
    if (!_place.assigned()) return false;
    auto* dialog = _place ? _place->get<MonoModal>() : nullptr;
    return !_place || (dialog && dialog->closing());
}

void Whereabouts::whenBack(const Action& call) const {
    auto isNew = [this](auto& dialog) { return !dialog->closing() && std::ranges::count(_open, dialog) == 0; };
    if (std::ranges::none_of(MonoModal::OpenModals(), isNew)) return call();
    auto waiting = std::make_shared<Connection>();
    *waiting = MonoModal::OnModalClose->add([here = *this, call, waiting](MonoModal&) {
        waiting->disconnect();
        Game::WaitOneFrame([here, call] { here.whenBack(call); });  // one dialog often opens the next as it closes
    });
}
