#include "boot/command_answers.hpp"

#include "framework/dialogs/modal_confirm1.hpp"
#include "net/commands/command_link.hpp"

namespace {
class CommandAnswers : public CommandLink {
    void confirm(const Text& question, Action yes) override { ModalConfirm1::Make(StringLocalized(question), yes); }
};
}  // namespace

void answerCommands() {
    CommandLink::use(std::make_unique<CommandAnswers>());
}
