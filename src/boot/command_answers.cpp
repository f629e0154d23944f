#include "boot/command_answers.hpp"

#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/links/run_parameters.hpp"
#include "net/commands/command_link.hpp"

namespace {
class CommandAnswers : public CommandLink {
    Text launchParameter(std::string_view key) override { return RunParameters::LaunchParam(key); }
    void confirm(const Text& question, Action yes) override { ModalConfirm1::Make(StringLocalized(question), yes); }
};
}  // namespace

void answerCommands() {
    CommandLink::use(std::make_unique<CommandAnswers>());
}
