#pragma once

#include "base/registry/enum_info.hpp"

// Names an enumeration's members after the rows of a table that says what each of them does, in the same order.
template <class E>
class NamesOfTable : public EnumNames<E> {
public:
    template <class Row, size_t count>
    NamesOfTable(const char* name, const Row (&table)[count]) : EnumNames<E>(name, {}) {
        for (const Row& row : table) this->_members.emplace_back(row.name, this->_members.size());
    }
};
