#pragma once

#include "engine/scene/object.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context_data.hpp"

// A big screen of the game, such as the lobby or the bingo room: the component on its template's topmost object.
class Context : public Component {
    REGISTERED_CLASS
public:
    using IContextData = ::IContextData;

    // What the switch to this screen brought along; none when there is none of that kind.
    template <class T>
    T* data() const {
        return dynamic_cast<T*>(_contextData.get());
    }
    const std::shared_ptr<IContextData>& contextData() const { return _contextData; }
    virtual void SetContextData(std::shared_ptr<IContextData> data) { _contextData = std::move(data); }

    // Another screen is wanted: says when this one may go, which is one frame later unless a screen needs longer.
    virtual void contextWillUnload(Action unloadComplete);

    // A component of the open screen's object.
    template <class T>
    static T* Get() {
        Context* open = Game::Context();
        return open ? open->object().get<T>() : nullptr;
    }

private:
    std::shared_ptr<IContextData> _contextData;
};
