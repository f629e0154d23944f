#include "tools/atlas/svg.hpp"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace {
struct Element {
    std::string_view open;   // "<g id=…>"
    std::string_view whole;  // from there to the end of "</g>"
    std::vector<Element> children;
};

std::string_view attribute(std::string_view open, const std::string& name) {
    size_t at = open.find(" " + name + "=\"");
    if (at == open.npos) return {};
    at += name.size() + 3;
    return open.substr(at, open.find('"', at) - at);
}

std::vector<double> numbers(std::string_view text) {
    std::string spaced(text);
    std::replace(spaced.begin(), spaced.end(), ',', ' ');
    std::istringstream in(spaced);
    std::vector<double> found;
    for (double n; in >> n;) found.push_back(n);
    return found;
}

bool startsWith(std::string_view text, size_t at, std::string_view what) {
    return text.substr(at, what.size()) == what;
}

// Reads the elements from `at` up to the closing tag of the one around them, and stops there.
std::vector<Element> elements(std::string_view text, size_t& at) {
    std::vector<Element> found;
    while ((at = text.find('<', at)) != text.npos && !startsWith(text, at, "</")) {
        if (startsWith(text, at, "<!--")) {
            at = text.find("-->", at);
            continue;
        }
        size_t begin = at;
        at = text.find('>', at);
        if (at == text.npos) throw std::runtime_error("a tag is not closed");
        Element element{text.substr(begin, ++at - begin), {}, {}};
        bool empty = text[at - 2] == '/' || startsWith(text, begin, "<?");
        if (!empty) {
            element.children = elements(text, at);
            at = text.find('>', at);
            if (at == text.npos) throw std::runtime_error("an element is not closed");
            ++at;
        }
        element.whole = text.substr(begin, at - begin);
        found.push_back(std::move(element));
    }
    return found;
}

Element rootOf(std::string_view text) {
    size_t at = 0;
    for (Element& element : elements(text, at))
        if (startsWith(element.open, 0, "<svg")) return std::move(element);
    throw std::runtime_error("no svg element");
}

// Where a group's transform puts a point.
struct Placement {
    double a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;

    Placement then(const Placement& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,     a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.x + c * inner.y + x, b * inner.x + d * inner.y + y};
    }
};

Placement placement(std::string_view transform) {
    Placement all;
    for (size_t end; (end = transform.find(')')) != transform.npos; transform.remove_prefix(end + 1)) {
        size_t bracket = transform.find('(');
        std::string kind(transform.substr(0, bracket));
        std::erase_if(kind, [](char c) { return c == ' ' || c == ','; });
        std::vector<double> n = numbers(transform.substr(bracket + 1, end - bracket - 1));
        if (kind == "translate" && !n.empty()) {
            all = all.then({1, 0, 0, 1, n[0], n.size() > 1 ? n[1] : 0});
        } else if (kind == "scale" && !n.empty()) {
            all = all.then({n[0], 0, 0, n.size() > 1 ? n[1] : n[0], 0, 0});
        } else if (kind == "rotate" && (n.size() == 1 || n.size() == 3)) {
            double angle = n[0] * std::numbers::pi / 180, cx = n.size() == 3 ? n[1] : 0, cy = n.size() == 3 ? n[2] : 0;
            all = all.then({1, 0, 0, 1, cx, cy});
            all = all.then({std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0});
            all = all.then({1, 0, 0, 1, -cx, -cy});
        } else {
            throw std::runtime_error("a group with joints has a transform other than translate, scale and rotate");
        }
    }
    return all;
}

bool isJoint(const Element& element) {
    return !attribute(element.open, "data-pivot").empty();
}

bool holdsJoint(const Element& element) {
    return isJoint(element) || std::any_of(element.children.begin(), element.children.end(), holdsJoint);
}

// Walks a character in drawing order.
class Splitter {
public:
    std::vector<SvgPuppet::Joint> joints;
    std::vector<std::string> parentNames;
    std::vector<SvgPuppet::Part> parts;

    void walk(const Element& group, int joint, const std::string& before, const std::string& after, Placement place) {
        std::string run;
        for (const Element& child : group.children) {
            if (startsWith(child.open, 0, "<defs")) continue;
            if (!holdsJoint(child)) {
                run += child.whole;
                continue;
            }
            addPart(joint, run, before, after);
            for (const char* whole : {"opacity", "clip-path", "mask", "filter"})
                if (!attribute(child.open, whole).empty())
                    throw std::runtime_error(std::string("a group with joints has ") + whole +
                                             ", which cannot be split");
            int inner = isJoint(child) ? addJoint(child, joint, place) : joint;
            walk(child, inner, before + std::string(child.open), "</g>" + after,
                 place.then(placement(attribute(child.open, "transform"))));
        }
        addPart(joint, run, before, after);
    }

private:
    int addJoint(const Element& group, int around, const Placement& place) {
        std::vector<double> pivot = numbers(attribute(group.open, "data-pivot"));
        std::string name(attribute(group.open, "id"));
        if (pivot.size() != 2 || name.empty()) throw std::runtime_error("a joint needs an id and two numbers as pivot");
        std::string parent(attribute(group.open, "data-parent"));
        parentNames.push_back(!parent.empty() ? parent : around < 0 ? "" : joints[around].name);
        joints.push_back({name, -1, place.a * pivot[0] + place.c * pivot[1] + place.x,
                          place.b * pivot[0] + place.d * pivot[1] + place.y});
        return static_cast<int>(joints.size()) - 1;
    }

    void addPart(int joint, std::string& run, const std::string& before, const std::string& after) {
        if (run.empty()) return;
        if (joint < 0) throw std::runtime_error("something is drawn outside all joints");
        int number = ++_partsOf[joint];
        std::string name = joints[joint].name + (number > 1 ? "-" + std::to_string(number) : "");
        parts.push_back({joint, name, before + run + after});
        run.clear();
    }

    std::map<int, int> _partsOf;
};

// Parents first, as whoever poses the puppet goes through them once.
std::vector<int> parentsFirst(const std::vector<SvgPuppet::Joint>& joints) {
    std::vector<int> order;
    std::vector<bool> placed(joints.size());
    while (order.size() < joints.size()) {
        size_t before = order.size();
        for (size_t i = 0; i < joints.size(); ++i) {
            if (placed[i] || (joints[i].parent >= 0 && !placed[joints[i].parent])) continue;
            placed[i] = true;
            order.push_back(static_cast<int>(i));
        }
        if (order.size() == before) throw std::runtime_error("joints hang on each other in a circle");
    }
    return order;
}
}  // namespace

SvgPicture::SvgPicture(std::string pictureName, std::string svg) : name(std::move(pictureName)), text(std::move(svg)) {
    std::string_view open = rootOf(text).open;
    auto one = [&](const char* key) {
        std::vector<double> n = numbers(attribute(open, key));
        return n.empty() ? 0 : n[0];
    };
    width = one("width");
    height = one("height");
    scale = one("data-scale");
    soft = one("data-soft");
    page = attribute(open, "data-page");
    tint = attribute(open, "data-tint") == "yes";
    std::vector<double> borders = numbers(attribute(open, "data-slice"));
    sliced = borders.size() == 4;
    if (width <= 0 || height <= 0) throw std::runtime_error("width and height are missing");
    if (!sliced && !borders.empty()) throw std::runtime_error("data-slice needs four numbers");
    if (sliced) std::copy(borders.begin(), borders.end(), slice.begin());
}

SvgPuppet::SvgPuppet(const SvgPicture& whole) {
    Element root = rootOf(whole.text);
    std::string before(root.open);
    for (const Element& child : root.children)
        if (startsWith(child.open, 0, "<defs")) before += child.whole;

    Splitter splitter;
    splitter.walk(root, -1, before, "</svg>", {});
    auto& found = splitter.joints;
    for (size_t i = 0; i < found.size(); ++i) {
        const std::string& parent = splitter.parentNames[i];
        if (parent.empty()) continue;
        auto at = std::find_if(found.begin(), found.end(), [&](const Joint& joint) { return joint.name == parent; });
        if (at == found.end()) throw std::runtime_error("no joint is called " + parent);
        found[i].parent = static_cast<int>(at - found.begin());
    }

    std::vector<int> order = parentsFirst(found);
    std::vector<int> placeOf(found.size());
    for (size_t i = 0; i < order.size(); ++i) placeOf[order[i]] = static_cast<int>(i);
    for (int i : order) {
        joints.push_back(found[i]);
        if (found[i].parent >= 0) joints.back().parent = placeOf[found[i].parent];
    }
    parts = std::move(splitter.parts);
    for (Part& part : parts) part.joint = placeOf[part.joint];
}
