#include "framework/dialogs/refusal.hpp"

#include <algorithm>

#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_request.hpp"

void explainRefusal(const ServerRequest& reply, std::initializer_list<Refusal> reasons, const char* otherwise,
                    const List& values) {
    const Refusal* known = std::ranges::find(reasons, reply.code(), &Refusal::code);
    ModalMessage::Make(StringLocalized(known == reasons.end() ? otherwise : known->text, values));
}

void apologize() {
    ModalMessage::Make(StringLocalized("game_error"));
}
