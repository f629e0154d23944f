#pragma once

#include <functional>
#include <string_view>

#include "base/registry/class_info.hpp"

// A class of states as a value: its name without that of the machine around it, and how to make one.
struct StateClass {
    std::string_view name;
    std::function<Tracked*()> make;

    template <class T>
    static StateClass of() {
        return {nameOf<T>(), makes<T>()};
    }
    // One that was registered as "Machine.StateName"; its name is empty when there is none.
    static StateClass find(std::string_view machine, std::string_view name);

    friend bool operator==(const StateClass& a, const StateClass& b) { return a.name == b.name; }

private:
    // Compilers spell it "… [with T = Shop::StateIdle; …]" or "… [T = Shop::StateIdle]".
    template <class T>
    static constexpr std::string_view nameOf() {
        std::string_view text = __PRETTY_FUNCTION__;
        text.remove_prefix(text.find("T = ") + 4);
        text = text.substr(0, text.find_first_of(";]"));
        size_t scope = text.rfind(':');
        return scope == text.npos ? text : text.substr(scope + 1);
    }
};
