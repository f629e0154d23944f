#include "bingo/flow/going_on.hpp"

#include "bingo/room/views.hpp"
#include "common/game/deferred.hpp"
#include "engine/draw/renderer.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_request.hpp"

static bool belongsToRound(MonoModal* dialog) {
    auto* invoker = Context::Get<BingoHallInvoker>();
    return (invoker && invoker->roomModal() == dialog) || dynamic_cast<IRoundDialog*>(dialog);
}

bool bingo::roundMayGoOn() {
    Renderer* renderer = Renderer::current();
    return (!renderer || renderer->shows()) && !isChatOpen() &&
           std::ranges::all_of(MonoModal::OpenModals(), [](auto& open) { return belongsToRound(open.get()); });
}

void bingo::whenRoundMayGoOn(Action call) {
    if (roundMayGoOn()) return call();
    Game::WaitOneFrame([call = std::move(call)] { whenRoundMayGoOn(call); });
}

bool bingo::awaitsPurchase() {
    return ServerRequest::IsAsked("ShopBuy") || ServerRequest::IsAsked("IAPProcess2");
}
