#include "data/types/operator.hpp"

namespace {
constexpr std::string_view signs[] = {"=", "!=", ">", "<", ">=", "<=", "in", "notin"};
}

Operator operatorOf(std::string_view text) {
    for (size_t i = 0; i < std::size(signs); ++i)
        if (signs[i] == text) return static_cast<Operator>(i);
    return Operator::Unknown;
}

std::string_view textOf(Operator oper) {
    size_t place = static_cast<size_t>(static_cast<int>(oper));
    return place < std::size(signs) ? signs[place] : std::string_view();
}
