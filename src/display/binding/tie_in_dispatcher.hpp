#pragma once

#include "display/binding/tie_in_data_source.hpp"
#include "engine/scene/object.hpp"

class TieInReceiver;

// On a dispatcher's object: may change or replace a record before it is shown.
class IDispatchInterceptor {
public:
    virtual ~IDispatchInterceptor() = default;
    virtual TieInDataSourcePtr process(const TieInDataSourcePtr& dataSource) = 0;
};

// Hands a record to all elements of a template that show a part of it. Who comes later gets the last one.
//   panel->get<TieInDispatcher>()->dispatch(TieInDataSource::make(row));
class TieInDispatcher : public Component {
    REGISTERED_CLASS
public:
    using Listener = std::function<void(const TieInDataSourcePtr&)>;

    void dispatch(TieInDataSourcePtr dataSource);
    void redispatch();  // after the record has changed
    // `register` is taken by the language.
    Connection register_(const Tracked* owner, Listener listener);

    Event<const TieInDataSourcePtr&> targets;
    const TieInDataSourcePtr& lastDataSource() const { return _lastDataSource; }

private:
    std::vector<Ref<TieInReceiver>> _receivers;
    TieInDataSourcePtr _lastDataSource;
};
