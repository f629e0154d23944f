#include "data/ml/functions.hpp"

#include <cmath>

#include "base/life/guard.hpp"
#include "base/text/strings.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"

namespace {
// The parts between "/"; the first is the curve's kind.
class Growth {
public:
    explicit Growth(std::string_view text) : _text(text), _parts(Strings::split(text, "/")) {}

    bool is(std::string_view kind) const { return _parts[0] == kind; }
    size_t count() const { return _parts.size() - 1; }
    double number(size_t index) const { return need(Convert::parseNumber(part(index))); }
    int64_t integer(size_t index) const { return need(Convert::integer32(part(index))); }

private:
    std::string_view part(size_t index) const {
        if (index < 1 || index >= _parts.size()) wrong();
        return _parts[index];
    }
    template <class Number>
    Number need(std::optional<Number> number) const {
        if (!number) wrong();
        return *number;
    }
    [[noreturn]] void wrong() const { throw GameError("\"" + std::string(_text) + "\" has no value there"); }

    std::string_view _text;
    std::vector<std::string_view> _parts;
};

// "index/t1/r1/t2/r2": the result of the last threshold that was reached; below the first, the last result.
double bracket(const Growth& curve, int64_t level) {
    if (curve.count() < 2) return -1;
    for (size_t i = 1; i + 2 <= curve.count(); i += 2)
        if (curve.integer(i) <= level && level < curve.integer(i + 2)) return static_cast<double>(curve.integer(i + 1));
    return static_cast<double>(curve.integer(curve.count() + curve.count() % 2));
}
}  // namespace

double Functions::run(const Value& method, double x) {
    if (method.kind() == Value::Kind::Integer || method.kind() == Value::Kind::Double) return method.number();
    Text text = Convert::text(method);
    Growth curve(text);
    auto level = [x] { return Convert::needInteger(x); };

    if (curve.is("linear")) return std::round(curve.number(1) + curve.number(2) * x);
    if (curve.is("expo")) return curve.number(1) + curve.number(2) * std::pow(x, curve.number(3));
    if (curve.is("static")) return curve.number(1);
    if (curve.is("points")) return curve.number(static_cast<size_t>(std::max<int64_t>(level(), 0)));
    if (curve.is("set")) {
        auto last = static_cast<int64_t>(curve.count()) - 1;
        return curve.number(static_cast<size_t>(std::max<int64_t>(std::min(level(), last), 0)) + 1);
    }
    if (curve.is("triangular")) return x * (x + 1) * 0.5 * curve.number(2) + curve.number(1);
    if (curve.is("range")) {
        int64_t from = curve.integer(1), to = curve.integer(2);
        return static_cast<double>(Random::current().integer(from, to + 1));
    }
    if (curve.is("index")) return bracket(curve, level());
    if (curve.is("lerp")) return curve.number(1) + (curve.number(2) - curve.number(1)) * x;
    return Convert::parseNumber(text).value_or(0);
}

double Functions::runInverse(const Value& method, double x) {
    Text text = Convert::text(method);
    Growth curve(text);
    if (curve.is("linear") || curve.is("static") || curve.is("points")) return -1;
    if (curve.is("expo")) return std::pow((x - curve.number(1)) / curve.number(2), 1 / curve.number(3));
    return x;
}
