#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "base/value/convert.hpp"
#include "data/ml/context.hpp"
#include "data/ml/detail/keys.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/leaves/compound.hpp"
#include "data/ml/leaves/rows.hpp"
#include "data/ml/leaves/things.hpp"
#include "data/ml/leaves/times.hpp"

namespace {
using Maker = std::shared_ptr<TabulonMLLeaf> (*)(TabulonMLLeaf::Origin, Map);

template <class Leaf>
std::shared_ptr<TabulonMLLeaf> leaf(TabulonMLLeaf::Origin origin, Map data) {
    return std::make_shared<Leaf>(std::move(origin), std::move(data));
}

const std::pair<std::string_view, Maker> kinds[] = {
    {"cell", leaf<TabulonMLLeafCell>},
    {"rowSet", leaf<TabulonMLLeafRowSet>},
    {"row", leaf<TabulonMLLeafRow>},
    {"rows", leaf<TabulonMLLeafRow>},
    {"method", leaf<TabulonMLLeafMethod>},
    {"timeUnlock", leaf<TabulonMLLeafTimeUnlock>},
    {"time", leaf<TabulonMLLeafTime>},
    {"chanceDrop", leaf<TabulonMLLeafChanceDrop>},
    {"expression", leaf<TabulonMLExpression>},
    {"abstract", leaf<TabulonMLLeafAbstract>},
    {"iap", leaf<TabulonMLLeafIAP>},
    {"payouts_random", leaf<TabulonMLLeafPayoutsRandom>},
    {"adAvailable", leaf<TabulonMLLeafAdAvailable>},
};
}  // namespace

std::shared_ptr<TabulonMLLeaf> TabulonMLLeaf::make(Origin origin, Map data) {
    Text type = Convert::text(needKey(data, "type"));
    for (auto& [name, make] : kinds)
        if (type == name || (name == "iap" && Characters::lower(type) == name))
            return make(std::move(origin), std::move(data));
    Log::error("Invalid Token Type: " + type.string());
    return nullptr;
}
