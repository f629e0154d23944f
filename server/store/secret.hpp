#pragma once

#include <string>

// Forty digits that nobody can guess, for what opens a session or a chat.
std::string makeSecret();
