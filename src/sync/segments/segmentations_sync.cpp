#include "sync/segments/segmentations_sync.hpp"

#include "common/game/session.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "net/commands/account/session.hpp"

const ClassInfo SegmentationsSync::info("SegmentationsSync", &Component::info, makes<SegmentationsSync>());

void SegmentationsSync::onStarted() {
    if (!Game::Me() || !Helpers::InternetAvailable() || !TypeSelect::Exists("segmentation_groups")) return;
    Map report;
    for (TypeRow& type : TypeSelect::Select("segmentation_groups")) {
        if (type.getInt("active") == 0) continue;
        TabulonRowPtr held = (*Game::Me())["segmentation_groups"]->get(type.id());
        int32_t segment = held ? held->getInt("segment_id") : 0;
        report.set("segment_group_" + std::to_string(type.id()), std::to_string(segment));

        SegmentationGroups& group = _segmentationGroups.emplace_back(
            SegmentationGroups{type.id(), segment, type.getZML("progress_ml", 1, Game::Me())});
        group.progressML->activateEvents(0);
        group.progressML->onProgress.add(this, [this, &group](TabulonML&) { handleSegmentProgress(group); });
        handleSegmentProgress(group);
    }
    if (!report.empty()) Helpers::BigDataLog(Helpers::Log_type::Client, "segments_log", {}, report);
}

TypeRowPtr SegmentationsSync::segmentOf(int32_t groupId) {
    TypeRowPtr best;
    for (const TypeRowPtr& segment :
         TypeSelect::Select("segmentations")->where("segment_group_id", "=", groupId)->rows())
        if (segment->getInt("active") == 1 && (!best || segment->getFloat("priority") > best->getFloat("priority")) &&
            segment->getZML("req_ml", 1, Game::Me())->canAfford())
            best = segment;
    return best;
}

void SegmentationsSync::handleSegmentProgress(SegmentationGroups& group) {
    TypeRowPtr segment = segmentOf(group.id);
    if (segment && std::exchange(group.currentSegment, segment->id()) != segment->id())
        ServerBase::SegmentationsGroupsUpdate(std::to_string(group.id), segment->idText());
}
