#include "display/binding/tie_in_receiver.hpp"

#include "common/settings/logging.hpp"
#include "data/ml/value_lookup.hpp"
#include "display/binding/effects.hpp"
#include "engine/scene/object.hpp"

const ClassInfo TieInReceiver::info("TieInReceiver", &Component::info, makes<TieInReceiver>(),
                                    {field("dispatcher", &TieInReceiver::dispatcher),
                                     field("_applyTo", &TieInReceiver::_applyTo),
                                     field("_postProcesses", &TieInReceiver::_postProcesses),
                                     field("_refreshRate", &TieInReceiver::_refreshRate)});

void TieInReceiver::onCreated() {
    addListener(dispatcher.get());
}

void TieInReceiver::addListener(TieInDispatcher* tieInDispatcher) {
    if (_listening || !tieInDispatcher) return;
    _listening = true;
    tieInDispatcher->register_(this, [this](const TieInDataSourcePtr& record) { run(record); });
}

void TieInReceiver::run(const TieInDataSourcePtr& dataSource) {
    _timer.dispose();
    if (_refreshRate > 0)
        _timer = TickingTimer(this, static_cast<double>(_refreshRate), [this] { fill(_initialValue); });
    _initialValue = dataSource;
    fill(dataSource);
}

void TieInReceiver::fill(const TieInDataSourcePtr& record) {
    if (!record) Helpers::LogError("NULL value initial input for Tie In Custom");
    Value value = _postProcesses.empty() ? record ? record->getObject(object().name()) : Value() : runChain(record);
    if (value.none()) return;
    try {
        const TieInEffect* effect = findTieInEffect(static_cast<size_t>(_applyTo));
        if (effect) effect->apply({object(), _tap}, ValueLookup::Lookup(value));
    } catch (const std::exception& error) {
        Helpers::LogError("Message:\n" + std::string(error.what()) + "\nStackTrace:\n" + object().path());
    }
}

// A step that fails is left out.
Value TieInReceiver::runChain(const TieInDataSourcePtr& record) const {
    Value value = record ? Value::box(record) : Value();
    for (const PostProcess& step : _postProcesses) {
        try {
            value = step.run(value, _initialValue.get());
        } catch (const std::exception& error) {
            Helpers::LogError("Failed to executed custom tie in: " + object().name().string() +
                              "\nParent: " + step.toString() + "\nException: " + error.what());
        }
    }
    return value;
}
