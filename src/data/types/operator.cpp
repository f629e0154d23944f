#include "data/types/operator.hpp"

namespace {
constexpr std::string_view texts[] = {"=", "!=", ">", "<", ">=", "<=", "in", "notin"};
}

Operator operatorOf(std::string_view text) {
    for (size_t i = 0; i < std::size(texts); ++i)
        if (texts[i] == text) return static_cast<Operator>(i);
    return Operator::Unknown;
}

std::string_view textOf(Operator oper) {
    size_t place = static_cast<size_t>(static_cast<int>(oper));
    return place < std::size(texts) ? texts[place] : std::string_view();
}
