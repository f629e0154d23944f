/*
 * Turns an expression into a graph of steps and runs texts through it without stepping back. The
 * constructor hands the expression to PatternReader, whose methods call each other from
 * alternatives down to single characters and return functions; calling these afterwards adds the
 * steps, last part first. find() then follows the steps by index from _first, one round for each
 * code point, and asks fits() whether a character suits. A failure sticks in _failed, and a
 * pattern that failed keeps no steps.
 */
#include "base/text/pattern.hpp"

#include <algorithm>
#include <functional>
#include <utility>

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"

namespace {
bool isWord(char32_t code) {
    return code == '_' || Characters::isDigit(code) || Characters::isLetter(code);
}
}  // namespace

// Builds the steps from the end to the start: each part is told what follows it.
class PatternReader {
public:
    PatternReader(Pattern& pattern, std::string_view text) : _pattern(pattern) {
        while (!text.empty()) _text += Utf8::next(text);
    }

    bool read() {
        Part whole = either();
        // A ')' without its '(' ends the reading early, so text left over means a malformed
        // expression.
        if (_failed || _at != _text.size()) return false;
        int found = add({Pattern::Step::Found});
        _pattern._first = whole(found);
        return !_failed;
    }

private:
    using Step = Pattern::Step;
    using Part = std::function<int(int next)>;  // adds its steps and gives the first
    // Repeats are written out as copies, so a short text can grow: (a{100}){100} would need 10000
    // steps and is refused.
    static constexpr size_t mostSteps = 5000;
    // The depth bounds the recursion in reading and building. The whole expression counts as one
    // level, so 49 groups may be nested.
    static constexpr int mostTimes = 1000, mostDepth = 50;

    int add(Step step) {
        if (_pattern._steps.size() >= mostSteps) {
            _failed = true;
            return 0;
        }
        _pattern._steps.push_back(std::move(step));
        return static_cast<int>(_pattern._steps.size()) - 1;
    }
    bool take(char32_t code) {
        if (_at >= _text.size() || _text[_at] != code) return false;
        ++_at;
        return true;
    }
    // Gives a part that adds nothing, so callers can return it like any other while _failed ends
    // the reading.
    Part fail() {
        _failed = true;
        return [](int next) { return next; };
    }
    // Copies the step at each call, because a repeated part is built several times, each with its
    // own follower.
    Part single(Step step) {
        return [this, step](int next) {
            Step made = step;
            made.next = next;
            return add(made);
        };
    }

    Part either() {
        if (++_depth > mostDepth) return fail();
        std::vector<Part> choices;
        do choices.push_back(sequence());
        while (take('|'));
        --_depth;
        // All choices lead to the same next step. For a|b|c, c is built first, then a split
        // between b and c, then one between a and that split, so the leftmost is preferred.
        return [this, choices](int next) {
            int first = choices.back()(next);
            for (size_t i = choices.size() - 1; i-- > 0 && !_failed;) {
                int better = choices[i](next);
                first = add({Step::Split, false, better, first});
            }
            return first;
        };
    }

    Part sequence() {
        std::vector<Part> parts;
        while (!_failed && _at < _text.size() && _text[_at] != '|' && _text[_at] != ')') parts.push_back(repeated());
        // Without parts this returns next itself, so an empty choice as in (a|) fits without
        // taking a character.
        return [parts](int next) {
            for (size_t i = parts.size(); i-- > 0;) next = parts[i](next);
            return next;
        };
    }

    Part repeated() {
        Part part = one();
        int least = 1, most = 1;  // below 0: without end
        if (take('*'))
            least = 0, most = -1;
        else if (take('+'))
            most = -1;
        else if (take('?'))
            least = 0;
        else if (!times(least, most))
            return part;
        bool lazy = take('?');
        return [=, this](int next) {
            // find() tries next before other: a greedy repeat has its content there, a lazy one
            // the way out.
            auto split = [&](int in, int out) {
                return Step{Step::Split, false, lazy ? out : in, lazy ? in : out, {}};
            };
            if (most < 0) {
                // The content must lead back to the split, and the split to the content, so its
                // place is taken first and filled in afterwards. It is reached by index, as adding
                // steps can move the vector.
                int loop = add({Step::Split});
                if (_failed) return 0;
                int inner = part(loop);
                _pattern._steps[static_cast<size_t>(loop)] = split(inner, next);
                next = loop;
            }
            // For a{2,5} this adds three copies that can be skipped, then two that cannot are put
            // before them. After a loop there are none to skip: a+ is one copy and then the loop.
            for (int i = least; i < most && !_failed; ++i) next = add(split(part(next), next));
            for (int i = 0; i < least && !_failed; ++i) next = part(next);
            return next;
        };
    }

    // {2}, {2,} or {2,5}; anything else is meant as it stands.
    bool times(int& least, int& most) {
        // Remembered so that a brace that is no count, as in {x}, is read again as plain
        // characters.
        size_t start = _at;
        auto number = [&](int& into) {
            size_t from = _at;
            // Stops once the number is above mostTimes, so it gets no higher than 10009 and cannot
            // overflow.
            for (into = 0; _at < _text.size() && Characters::isDigit(_text[_at]) && into <= mostTimes; ++_at)
                into = into * 10 + static_cast<int>(_text[_at] - '0');
            return _at > from;
        };
        if (take('{') && number(least)) {
            most = least;
            if (take(',') && !number(most)) most = -1;
            if (take('}')) {
                _failed |= least > mostTimes || most > mostTimes || (most >= 0 && most < least);
                return true;
            }
        }
        _at = start;
        least = most = 1;
        return false;
    }

    // Needs a character to be left and never gets '|' or ')', as sequence() checks for both.
    Part one() {
        char32_t code = _text[_at++];
        switch (code) {
            case '(': {
                // (?: is a group like any other, since none is remembered. Other kinds that begin
                // with (? are refused.
                if (take('?') && !take(':')) return fail();
                Part inner = either();
                return take(')') ? inner : fail();
            }
            case '[':
                return set();
            case '.':
                return single({Step::Any});
            case '^':
                return single({Step::Start});
            case '$':
                return single({Step::End});
            case '*':
            case '+':
            case '?':
                // There is nothing before it to repeat, as at the start or in a**.
                return fail();
            case '\\': {
                if (take('b')) return single({Step::Edge});
                if (take('B')) return single({Step::NoEdge});
                Step step{Step::One};
                return escaped(step) ? single(step) : fail();
            }
            default:
                return single({Step::One, false, 0, 0, {{code, code}}});
        }
    }

    // Words are a range of their own kind, since they have letters of all alphabets.
    bool escaped(Step& step) {
        if (_at >= _text.size()) return false;
        char32_t code = _text[_at++];
        switch (code) {
            case 'W':
            case 'D':
            case 'S':
                step.opposite = true;
                code = Characters::lower(code);
                [[fallthrough]];
            case 'w':
            case 'd':
            case 's':
                // An upper end of 0 marks a class, with its letter in from; fits() tells them
                // apart by that.
                step.ranges.push_back({code, 0});
                return true;
            case 'n':
                code = '\n';
                break;
            case 't':
                code = '\t';
                break;
            case 'r':
                code = '\r';
                break;
            default:
                if (isWord(code)) return false;  // a reference, or something else that we do not know
        }
        step.ranges.push_back({code, code});
        return true;
    }

    Part set() {
        Step step{Step::One};
        step.opposite = take('^');
        // A ']' right at the start is a plain character: []a] holds ']' and 'a'.
        for (bool first = true; first || !take(']'); first = false) {
            if (_at >= _text.size()) return fail();
            char32_t from = _text[_at++];
            if (from == '\\') {
                Step inner{Step::One};
                // One flag turns the whole set around, so \W, \D and \S cannot be members among
                // others.
                if (!escaped(inner) || inner.opposite) return fail();
                if (inner.ranges[0].to == 0) {
                    step.ranges.push_back(inner.ranges[0]);
                    continue;
                }
                from = inner.ranges[0].from;
            }
            char32_t to = from;
            // A '-' before the closing ']' stands for itself, as in [a-].
            if (_at + 1 < _text.size() && _text[_at] == '-' && _text[_at + 1] != ']') {
                ++_at;
                to = _text[_at++];
                if (to == '\\' && _at < _text.size()) to = _text[_at++];
                if (to < from) return fail();
            }
            step.ranges.push_back({from, to});
        }
        return single(step);
    }

    Pattern& _pattern;
    std::u32string _text;
    size_t _at = 0;
    int _depth = 0;
    bool _failed = false;
};

Pattern::Pattern(std::string_view expression, Case letters) : _case(letters) {
    if (!PatternReader(*this, expression).read()) _steps.clear();
}

bool Pattern::fits(const Step& step, char32_t code) const {
    auto in = [&](char32_t one) {
        return std::any_of(step.ranges.begin(), step.ranges.end(), [one](const Range& range) {
            if (range.to != 0) return range.from <= one && one <= range.to;
            return range.from == 'w'   ? isWord(one)
                   : range.from == 'd' ? Characters::isDigit(one)
                                       : Characters::isBlank(one);
        });
    };
    bool found = in(code);
    // Both cases are tried before opposite is applied, so [^a] refuses 'A' too when case is
    // ignored.
    if (_case == Case::Ignored) found = found || in(Characters::lower(code)) || in(Characters::upper(code));
    return found != step.opposite;
}

// All ways that are still open go through the text side by side, the preferred ones first.
std::optional<std::string_view> Pattern::find(std::string_view text) const {
    if (!valid()) return {};
    struct Way {
        int step;
        size_t from;
    };
    std::vector<Way> now, next;
    std::vector<size_t> seen(_steps.size(), SIZE_MAX);  // when a step was last reached
    std::vector<int> open;
    std::optional<std::string_view> found;
    std::string_view rest = text;
    char32_t before = 0;
    for (size_t round = 0;; ++round) {
        size_t at = text.size() - rest.size();
        char32_t code = rest.empty() ? 0 : Utf8::next(rest);
        bool end = at == text.size(), edge = isWord(before) != isWord(code);
        // A new attempt starts at each position until something is found. It goes last, so an
        // earlier start wins.
        if (!found) now.push_back({_first, at});
        next.clear();
        bool decided = false;
        for (size_t i = 0; i < now.size() && !decided; ++i) {
            open.assign(1, now[i].step);
            while (!open.empty() && !decided) {
                auto index = static_cast<size_t>(open.back());
                open.pop_back();
                // One visit to a step in each round is enough, as the first to come is preferred.
                // This also ends loops that take no character, such as (a*)*, and bounds the work
                // of a round by the number of steps.
                if (std::exchange(seen[index], round) == round) continue;
                const Step& step = _steps[index];
                bool goesOn = false;
                switch (step.kind) {
                    case Step::Split:
                        // Lies under next, which is pushed after it and so is taken off first.
                        open.push_back(step.other);
                        goesOn = true;
                        break;
                    case Step::Start:
                        goesOn = at == 0;
                        break;
                    case Step::End:
                        goesOn = end;
                        break;
                    case Step::Edge:
                        goesOn = edge;
                        break;
                    case Step::NoEdge:
                        goesOn = !edge;
                        break;
                    case Step::Found:
                        // Ways already in next are preferred to this one and may still replace it:
                        // a+ in "aab" finds "a", then "aa". For a|ab in "ab" none is ahead, so it
                        // stays "a".
                        found = text.substr(now[i].from, at - now[i].from);
                        decided = true;  // what comes later is wanted less
                        break;
                    case Step::One:
                    case Step::Any:
                        // What follows waits for the next round, since \b and $ depend on the
                        // character that comes then.
                        if (!end && (step.kind == Step::Any ? code != '\n' : fits(step, code)))
                            next.push_back({step.next, now[i].from});
                }
                if (goesOn) open.push_back(step.next);
            }
        }
        if (end || (found && next.empty())) return found;
        std::swap(now, next);
        before = code;
    }
}
