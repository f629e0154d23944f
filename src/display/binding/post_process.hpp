#pragma once

#include <string>

#include "base/registry/class_info.hpp"

class TieInDataSource;

// One step on the way from a record to the value that an element shows: read a column, look up a row, turn a moment
// into the time that is left, choose between two texts …
struct PostProcess {
    enum class Operation {
        DataSourceValue,
        Wrap,
        TabulonObjectToRowSet,
        RowSetCount,
        RowSetSum,
        GetRowFromKey,
        RowValue,
        InvertBool,
        RowSetToRow,
        GameDotMe,
        GetTabulonObject,
        TypeSelect,
        TypeRowValue,
        RunFunction,
        TimeUntil,
        TimeSince,
        TimeToHuman,
        BoolConditional,
        IntConditional,
        MultiplyBy,
        ConvertToFloat,
        ConvertToDataSource,
        ConvertToColor,
        ConvertToTypeRow,
        ConvertToInt,
        ConvertToString,
        ConvertToBool,
    };
    enum class Operator { Equal, LessThan, LessThanOrEqual, GreaterThan, GreaterThanOrEqual };

    // Throws GameError for a value that the step cannot take. The record is the one that the chain began with.
    Value run(const Value& input, const TieInDataSource* record) const;
    std::string toString() const;

    Operation _operation{};
    Text _prop1, _prop2, _prop3;
    Operator _oper1{};
};

template <>
struct ConvertType<PostProcess> : ConvertStruct<PostProcess> {};
template <>
const std::vector<Field> ConvertStruct<PostProcess>::fields;
