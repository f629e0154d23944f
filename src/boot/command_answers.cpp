/*
 * Gives commands access to launch data, picture preloading, a confirmation dialog and the machine
 * states. Each override hands its call on to the feature that does the work, and the constant at
 * the end ties this class to CommandLink through the start-up.
 */
#include "common/platform/navigation.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/start_up.hpp"
#include "framework/states/machine_states.hpp"
#include "net/commands/command_link.hpp"
#include "services/notifications/notification_wrapper.hpp"

namespace {
class CommandAnswers : public CommandLink {
    Text launchParameter(std::string_view key) override { return RunParameters::LaunchParam(key); }
    int32_t launchNotifType() override { return NotificationWrapper::LaunchNotifType(); }
    void preloadPicture(User& user) override {
        RemoteImageLoader::Preload(Helpers::imageURL(&user), {}, {.used = false});
    }
    // The question is looked up as a localization key here, so commands need not translate it.
    void confirm(const Text& question, Action yes) override { ModalConfirm1::Make(StringLocalized(question), yes); }
    Map machines() override { return machineStates(); }
};

const StartUp::Link<CommandLink, CommandAnswers> commandAnswers;
}  // namespace
