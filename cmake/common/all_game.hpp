// Precompiled for the game where all is built from nothing: also what many features include. Daily builds do without,
// or each change to these headers would build the whole game anew.

#include "cmake/common/game.hpp"
#include "common/audio/clip_field.hpp"
#include "common/localization/string_localized.hpp"
#include "common/localization/text_localized.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_table.hpp"
#include "data/user/user.hpp"
#include "engine/input/pointer_handler.hpp"
#include "engine/motion/kinds/path.hpp"
#include "engine/motion/move.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "net/commands/server_command.hpp"
