#pragma once

#include "net/pipeline/server_request.hpp"

// For whoever needs a reply longer than the callback that is given it.
inline std::shared_ptr<const ServerRequest> keepReply(const ServerRequest& reply) {
    return std::static_pointer_cast<const ServerRequest>(reply.shared_from_this());
}
