#include "display/binding/post_process.hpp"

#include "common/base/conversions.hpp"
#include "common/format/durations.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/functions.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/binding/named_table.hpp"
#include "display/binding/tie_in_data_source.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

using ObjectRef = Ref<TabulonObject>;

template <>
const std::vector<Field> ConvertStruct<PostProcess>::fields{
    field("_operation", &PostProcess::_operation), field("_prop1", &PostProcess::_prop1),
    field("_prop2", &PostProcess::_prop2), field("_prop3", &PostProcess::_prop3),
    field("_oper1", &PostProcess::_oper1)};

namespace {
// What a step gets, and where it stands.
struct Input {
    const Value& value;
    const PostProcess& step;
    const TieInDataSource* record;

    Text text() const { return Convert::text(value); }
    template <class T>
    const T& as() const {
        const T* fits = value.as<T>();
        return fits ? *fits : throw GameError("this step is not for \"" + text().string() + '"');
    }
};

template <class Pointer>
Value found(Pointer pointer) {
    return pointer ? Value::box(std::move(pointer)) : Value();
}
template <class Pointer>
Value recordOf(const Pointer& layer) {
    return Value::box(TieInDataSource::make(layer));
}
Value rowSetOf(TabulonObject* object, const Text& name) {
    TabulonRowSet* rows = object ? object->getRowSet(name) : nullptr;
    return rows ? Value::box(TabulonRowSetPtr(rows->shared_from_this())) : Value();
}
int64_t whole(const Text& text) {
    std::optional<int64_t> number = Convert::parseInteger(text);
    return number ? *number : throw GameError('"' + text.string() + "\" is no whole number");
}
bool strictFlag(const Value& value) {
    std::optional<bool> flag = Convert::flag(value);
    return flag ? *flag : throw GameError('"' + Convert::text(value).string() + "\" is neither true nor false");
}

Value getRowFromKey(Input in) {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet(in.step._prop1) : nullptr;
    return found(rows ? rows->getKey(in.text()) : nullptr);
}

Value compare(Input in) {
    int64_t a = whole(in.text()), b = whole(in.step._prop1);
    const bool holds[] = {a == b, a<b, a <= b, a> b, a >= b};
    auto oper = static_cast<size_t>(in.step._oper1);
    if (oper >= std::size(holds)) return in.value;
    return holds[oper] ? in.step._prop2 : in.step._prop3;
}

Value toRecord(Input in) {
    if (auto* row = in.value.as<TabulonRowPtr>()) return recordOf(*row);
    if (auto* wrapper = in.value.as<std::shared_ptr<TabulonRowWrapper>>()) return recordOf(*wrapper);
    if (auto* type = in.value.as<TypeRowPtr>()) return recordOf(*type);
    return in.value.ifMap() ? recordOf(*in.value.ifMap()) : in.value;
}

struct Step {
    const char* name;
    Value (*run)(Input in);
};
// In the order of Operation.
const Step steps[] = {
    {"DataSourceValue", [](Input in) -> Value { return in.as<TieInDataSourcePtr>()->getObject(in.step._prop1); }},
    {"Wrap", [](Input in) -> Value { return in.step._prop1.string() + in.text().string() + in.step._prop2.string(); }},
    {"TabulonObjectToRowSet", [](Input in) -> Value { return rowSetOf(in.as<ObjectRef>().get(), in.step._prop1); }},
    {"RowSetCount", [](Input in) -> Value { return in.as<TabulonRowSetPtr>()->count(); }},
    {"RowSetSum", [](Input in) -> Value { return in.as<TabulonRowSetPtr>()->sum(in.step._prop1); }},
    {"GetRowFromKey", getRowFromKey},
    {"RowValue",
     [](Input in) -> Value {
         auto* row = in.value.as<TabulonRowPtr>();
         return row ? (*row)->getString(in.step._prop1) : Text("0");
     }},
    {"InvertBool", [](Input in) -> Value { return !strictFlag(in.value); }},
    {"RowSetToRow", [](Input in) -> Value { return found(in.as<TabulonRowSetPtr>()->getKey(in.step._prop1)); }},
    {"GameDotMe", [](Input) -> Value { return found(ObjectRef(Game::Me().get())); }},
    {"GetTabulonObject",
     [](Input in) -> Value {
         return found(ObjectRef(TabulonAuthorityServer::Singleton().get(in.text(), in.step._prop1)));
     }},
    {"TypeSelect", [](Input in) -> Value { return found(TypeSelect::Select(in.step._prop1, in.value)); }},
    {"TypeRowValue", [](Input in) -> Value { return in.as<TypeRowPtr>()->getString(in.step._prop1); }},
    {"RunFunction",
     [](Input in) -> Value {
         return Functions::run(in.value, in.record ? static_cast<double>(in.record->getFloat(in.step._prop1)) : 0);
     }},
    {"TimeUntil", [](Input in) -> Value { return Helpers::ToInt32(in.value) - ServerTime::get(); }},
    {"TimeSince", [](Input in) -> Value { return ServerTime::get() - Helpers::ToInt32(in.value); }},
    {"TimeToHuman", [](Input in) -> Value { return Helpers::TimeToHuman(Convert::needNumber(in.value)); }},
    {"BoolConditional", [](Input in) -> Value { return strictFlag(in.value) ? in.step._prop1 : in.step._prop2; }},
    {"IntConditional", compare},
    {"MultiplyBy",
     [](Input in) -> Value { return Convert::needNumber(in.value) * Convert::needNumber(in.step._prop1); }},
    {"ConvertToFloat", [](Input in) -> Value { return Convert::needNumber(in.value); }},
    {"ConvertToDataSource", toRecord},
    {"ConvertToColor",
     [](Input in) -> Value {
         return in.value.as<Colour>() ? in.value : Value::box(Helpers::stringToColor(in.text()));
     }},
    {"ConvertToTypeRow", [](Input in) -> Value { return in.value; }},
    {"ConvertToInt", [](Input in) -> Value { return whole(in.text()); }},
    {"ConvertToString", [](Input in) -> Value { return in.text(); }},
    {"ConvertToBool",
     [](Input in) -> Value {
         Text text = in.text();
         return text != "0" && text != "false" && text != "False";
     }},
};

const NamesOfTable<PostProcess::Operation> operationNames("PostProcess.Operation", steps);
using Operator = PostProcess::Operator;
const EnumNames<Operator> operatorNames("PostProcess.Operator", {{"Equal", Operator::Equal},
                                                                 {"LessThan", Operator::LessThan},
                                                                 {"LessThanOrEqual", Operator::LessThanOrEqual},
                                                                 {"GreaterThan", Operator::GreaterThan},
                                                                 {"GreaterThanOrEqual", Operator::GreaterThanOrEqual}});
}  // namespace

Value PostProcess::run(const Value& input, const TieInDataSource* record) const {
    auto step = static_cast<size_t>(_operation);
    return step < std::size(steps) ? steps[step].run({input, *this, record}) : input;
}

std::string PostProcess::toString() const {
    auto name = [](const EnumInfo& names, auto member) {
        return std::string(names.nameOf(static_cast<int64_t>(member)));
    };
    return name(operationNames, _operation) + " (" + _prop1.string() + ' ' + _prop2.string() + ' ' + _prop3.string() +
           ' ' + name(operatorNames, _oper1) + ')';
}
