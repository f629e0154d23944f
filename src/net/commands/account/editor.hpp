#pragma once

#include "net/commands/server_command.hpp"

// With a developer's credential: texts and templates that the server's tables are to have.
namespace ServerBase {
using Texts = std::vector<Text>;

// Today's game never sends these.
inline const Command<Text, Text> EditorLocalizeDialog("EditorLocalizeDialog", {"localized_key", "localized_text"},
                                                      Way::Editor);
// A single key is written {"key"}.
inline const Command<Texts, Texts> EditorLocalizationsAdd("EditorLocalizationsAdd", {"keys", "texts"}, Way::Editor);
inline const Command<Texts> EditorLocalizationsRefresh("EditorLocalizationsRefresh", {"keys"}, Way::Editor);
inline const Command<Text, Text> EditorPrefabsAdd("EditorPrefabsAdd", {"key", "path"}, Way::Editor);
}  // namespace ServerBase
