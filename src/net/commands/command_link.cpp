#include "net/commands/command_link.hpp"

#include "base/life/world.hpp"

namespace {
const PerWorld<std::unique_ptr<CommandLink>> links;
}

CommandLink& CommandLink::current() {
    if (!*links) *links = std::make_unique<CommandLink>();
    return **links;
}
void CommandLink::use(std::unique_ptr<CommandLink> link) {
    *links = std::move(link);
}

void payFirst(const TabulonMLPtr& cost, bool checkAfford, Action send, Action fail) {
    if (!checkAfford || cost->canAfford()) return send();
    CommandLink::current().resolveCost(cost, std::move(send), std::move(fail));
}
