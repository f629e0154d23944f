#include "framework/screens/pop_up_turns.hpp"

#include <algorithm>

#include "base/life/callback.hpp"
#include "common/settings/settings.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/visit.hpp"

namespace {
const PerVisit<std::vector<PopUpKind>> popUps;
}  // namespace

bool Game::hasTurnFor(PopUpKind kind) {
    if (std::ssize(*popUps) >= Helpers::settingInt("lobby_pop_ups_per_visit", 2)) return false;
    if (kind == PopUpKind::Notice) return true;
    const char* most = kind == PopUpKind::Offer ? "lobby_offers_per_visit" : "lobby_announcements_per_visit";
    return std::ranges::count(*popUps, kind) < Helpers::settingInt(most, 1);
}

void Game::popUpInTurn(const Tracked& owner, PopUpKind kind, const std::function<void(Action next)>& show,
                       Action next) {
    if (!hasTurnFor(kind)) return next();
    Connection counting = MonoModal::OnModalOpen->add(&owner, once([kind](MonoModal&) { popUps->push_back(kind); }));
    show([counting, next = std::move(next)]() mutable {
        counting.disconnect();
        next();
    });
}
