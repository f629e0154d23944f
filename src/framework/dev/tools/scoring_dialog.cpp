#include "framework/dev/tools/scoring_dialog.hpp"

#include "framework/dialogs/mono_modal.hpp"
#include "net/pipeline/keep_reply.hpp"

void IScoringDialog::open(const ServerRequest& reply) {
    MonoModal::Make(
        [kept = keepReply(reply)](MonoModal& modal) {
            if (auto* dialog = dynamic_cast<IScoringDialog*>(&modal)) dialog->playAlone(*kept);
        },
        key);
}
