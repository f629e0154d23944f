#pragma once

class User;

namespace Helpers {
// Who has neither played a round to its end nor paid for anything has nothing to lose, and makes way for who has.
bool IsNewcomer(User& player);
}  // namespace Helpers
