#pragma once

#include <cstdint>
#include <iterator>
#include <string_view>

// How a query compares a column with the wanted value. Also known as TabulonRowSet::Operator.
enum class Operator : int8_t {
    Unknown = -1,  // no row passes
    Equals,
    NotEquals,
    GreaterThan,
    LessThan,
    GreaterThanOrEquals,
    LessThanOrEquals,
    In,
    NotIn,
};

// "=", "!=", ">", "<", ">=", "<=", "in", "notin", in this order.
Operator operatorOf(std::string_view text);
std::string_view textOf(Operator oper);
