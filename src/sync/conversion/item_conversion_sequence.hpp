#pragma once

#include <deque>

#include "base/life/world.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "framework/canvas/canvas_manager.hpp"

class ServerRequest;

// One thing that the server has turned into another, to be shown to the player if its group says so.
struct ItemConversionDisplay {
    int32_t itemsConverted = 0;
    TabulonMLPtr itemsCharged, itemsAquired;
    TypeRowPtr itemConversionGroup;  // or none
    CanvasManager::Layer itemConversionLayer = CanvasManager::Layer::Modal;
    Ref<Object> originPoint = {};

    void setOrigin(Object* origin) { originPoint = origin; }
    void run(Action doNext) const;
};

// Shows all conversions that a reply tells of, one dialog after the other. Nobody has to keep it while it runs.
class ItemConversionSequence {
public:
    using OnConvert = std::function<void(const Map& result)>;
    ItemConversionSequence(const ServerRequest& reply, CanvasManager::Layer layer,
                           const OnConvert& actionOnConvert = {});
    // From results by their group's id, as Helpers::mergeCachedConversionsPayouts leaves them.
    ItemConversionSequence(const Map& results, CanvasManager::Layer layer, const OnConvert& actionOnConvert = {});

    static bool RequestContainsConversions(const ServerRequest& reply);
    static inline const PerWorld<Event<>> sequenceStart, sequenceComplete;

    bool animationsAvailable() const { return !_displays.empty(); }
    void setOrigin(Object* origin);  // where what was given up flies from
    void run(Action conversionsComplete);

private:
    void add(const Value& groupId, const Value& result, CanvasManager::Layer layer, const OnConvert& actionOnConvert);

    std::deque<ItemConversionDisplay> _displays;
};
