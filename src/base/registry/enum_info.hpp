#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <utility>
#include <vector>

// The names of an enumeration's members, for files and the server. Register it once, in a source file:
//   const EnumNames<Ease> easeNames("Ease", {{"Linear", Ease::Linear}, …});
class EnumInfo {
public:
    EnumInfo(const EnumInfo&) = delete;

    template <class E>
    static const EnumInfo* of() {
        return infoOf<E>;
    }

    const char* name() const { return _name; }
    const std::vector<std::pair<std::string_view, int64_t>>& members() const { return _members; }
    const int64_t* find(std::string_view member) const {
        for (auto& [name, value] : _members)
            if (name == member) return &value;
        return nullptr;
    }
    std::string_view nameOf(int64_t value) const {
        for (auto& [name, number] : _members)
            if (number == value) return name;
        return {};
    }

protected:
    explicit EnumInfo(const char* name) : _name(name) {}

    template <class E>
    static inline const EnumInfo* infoOf = nullptr;

    const char* _name;
    std::vector<std::pair<std::string_view, int64_t>> _members;
};

template <class E>
class EnumNames : public EnumInfo {
public:
    EnumNames(const char* name, std::initializer_list<std::pair<const char*, E>> members) : EnumInfo(name) {
        for (auto& [member, value] : members) _members.emplace_back(member, static_cast<int64_t>(value));
        infoOf<E> = this;
    }
};
