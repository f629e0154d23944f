#include "framework/dev/tools/scoring_dialog.hpp"

#include "framework/dialogs/mono_modal.hpp"
#include "net/pipeline/server_request.hpp"

void IScoringDialog::open(const ServerRequest& reply) {
    MonoModal::Make(
        [kept = std::static_pointer_cast<const ServerRequest>(reply.shared_from_this())](MonoModal& modal) {
            if (auto* dialog = dynamic_cast<IScoringDialog*>(&modal)) dialog->playAlone(*kept);
        },
        key);
}
