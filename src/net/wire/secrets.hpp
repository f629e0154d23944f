#pragma once

#include <string>
#include <string_view>

// Logs are kept, and travel to the server with error reports: what opens an account, a chat or a club stays out.
namespace Secrets {
// Whether a field or a column of this name is one.
bool isSecret(std::string_view name);

// The text, in which the secrets' values are blank wherever it holds JSON, also within the texts of other JSON.
std::string hide(std::string_view text);
}  // namespace Secrets
