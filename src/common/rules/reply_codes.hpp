#pragma once

// What the server answers with when it refuses, where any command may have that reason.
namespace ReplyCode {
inline constexpr int playerGone = -20;  // whom it is about has no account any more
inline constexpr int settled = -21;     // somebody else was quicker: it is done, or nothing to be done any more
}  // namespace ReplyCode
