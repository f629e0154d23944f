#pragma once

#include "base/registry/convert_type.hpp"
#include "data/ml/tabulon_ml.hpp"

// The text of a rule, as a field of a component.
class TabulonMLString {
public:
    Text ml;
    TabulonMLPtr render() const { return TabulonML::Make(Value(ml)); }
};

template <>
struct ConvertType<TabulonMLString> {
    static constexpr const char* name = "rule";
    static TabulonMLString read(const Value& value, Resolver* resolver) {
        return {ConvertType<Text>::read(value, resolver)};
    }
    static Value write(const TabulonMLString& rule) { return rule.ml; }
};
