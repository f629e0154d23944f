#include "net/commands/command_link.hpp"

void payFirst(const TabulonMLPtr& cost, bool checkAfford, Action send, Action fail) {
    if (!checkAfford || cost->canAfford()) return send();
    CostLink::current().resolveCost(cost, std::move(send), std::move(fail));
}
