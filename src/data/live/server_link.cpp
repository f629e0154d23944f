#include "data/live/server_link.hpp"

#include "base/life/world.hpp"

namespace {
const PerWorld<std::unique_ptr<ServerLink>> used;
}

ServerLink* ServerLink::current() {
    return used->get();
}
void ServerLink::use(std::unique_ptr<ServerLink> link) {
    *used = std::move(link);
}
