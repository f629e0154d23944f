#pragma once

#include "base/registry/convert_type.hpp"
#include "base/value/convert.hpp"
#include "data/ml/tabulon_ml.hpp"

// The text of a rule, as a field of a component.
struct TabulonMLString {
    Text ml;
    TabulonMLPtr render() const { return TabulonML::Make(Value(ml)); }
};

template <>
struct ConvertType<TabulonMLString> {
    static constexpr const char* name = "rule";
    static TabulonMLString read(const Value& value, Resolver*) { return {Convert::text(value)}; }
    static Value write(const TabulonMLString& rule) { return rule.ml; }
};
