#pragma once

#include "base/life/link.hpp"
#include "data/types/type_row.hpp"

class Image;
class Object;

// A dauber among rewards shows how it stamps. The room knows how that looks.
class DauberLink : public Link<DauberLink> {
public:
    static constexpr const char* about = "daubers";
    // In the place of the item's icon, if it has one. The answer is the moving mark, or none.
    virtual Object* showOff(const TypeRowPtr& /*dauber*/, Object& /*item*/, Image* /*icon*/) { return nullptr; }
};
