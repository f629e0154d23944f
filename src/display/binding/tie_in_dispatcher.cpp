#include "display/binding/tie_in_dispatcher.hpp"

#include "display/binding/tie_in_receiver.hpp"

const ClassInfo TieInDispatcher::info("TieInDispatcher", &Component::info, makes<TieInDispatcher>(),
                                      {field("_receivers", &TieInDispatcher::_receivers)},
                                      {method("redispatch", &TieInDispatcher::redispatch)});

void TieInDispatcher::dispatch(TieInDataSourcePtr dataSource) {
    if (auto* interceptor = object().get<IDispatchInterceptor>()) dataSource = interceptor->process(dataSource);
    for (const Ref<TieInReceiver>& receiver : _receivers)
        if (receiver) receiver->addListener(this);
    targets(dataSource);
    _lastDataSource = std::move(dataSource);
}

void TieInDispatcher::redispatch() {
    if (auto* interceptor = object().get<IDispatchInterceptor>())
        _lastDataSource = interceptor->process(_lastDataSource);
    targets(_lastDataSource);
}

Connection TieInDispatcher::register_(const Tracked* owner, Listener listener) {
    if (_lastDataSource) listener(_lastDataSource);
    return targets.add(owner, std::move(listener));
}
