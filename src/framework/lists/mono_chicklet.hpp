#pragma once

#include <optional>

#include "base/life/found.hpp"
#include "data/types/type_row.hpp"
#include "framework/pools/mono_poolable.hpp"

class TabulonRow;

// One item of a list. Each kind of list has its own, which overrides the `initData` that fits its data.
class MonoChicklet : public MonoPoolable {
    REGISTERED_CLASS
public:
    Event<> onAddedToTray;
    void wasAddedToTray() { onAddedToTray(); }

    virtual void initData(const Kept<TabulonRow>& row) { (void)row; }
    virtual void initData(const Map& data) { (void)data; }
    virtual void initData(const TypeRowPtr& type) { _type = type; }
    virtual void initPrefabData(const Text& prefabKey);

    const TypeRowPtr& type() const { return _type; }
    const std::optional<Map>& data() const { return _data; }

    Object* find(std::string_view path) const { return object().child(path); }
    template <class T>
    T* find(std::string_view path) const {
        Object* found = find(path);
        return found ? found->get<T>() : nullptr;
    }

protected:
    TypeRowPtr _type;
    std::optional<Map> _data;
};
