#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"

// Keeps the server told in which segment of each group the rules put the player, and reports them when its screen
// opens.
class SegmentationsSync : public Component {
    REGISTERED_CLASS
public:
    // The one of the highest priority whose condition he meets, or none. The server judges by the same.
    static TypeRowPtr segmentOf(int32_t groupId);

private:
    struct SegmentationGroups {
        int32_t id, currentSegment;
        TabulonMLPtr progressML;
    };

    void onStarted() override;
    void handleSegmentProgress(SegmentationGroups& group);

    std::list<SegmentationGroups> _segmentationGroups;
};
