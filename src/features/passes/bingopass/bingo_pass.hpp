#pragma once

#include "features/liveops/core/live_operation.hpp"
#include "features/passes/track/reward_milestones.hpp"

class Image;

// One season of the Story Pass in the calendar. It has the server begin the tracks anew, once for each season.
class BingoPassLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;
    void prepare() override;
    const TypeRowPtr& bingoPassTypeRow() const { return _bingoPassTypeRow; }  // or none

private:
    void setupDisplayContent() override;

    TypeRowPtr _bingoPassTypeRow;
};

// A row of "bingo_pass" as its dialogs read it: a free track, a paid one beside it, and a prize that repeats after
// both. All three count the same points.
struct BingoPass {
    // The one whose season runs; between seasons that which a dialog's data names as "bingo_pass_id". Throws GameError
    // when there is none.
    explicit BingoPass(const std::optional<Map>& data);

    Text season() const { return row->getString("season"); }
    LiveOperation* liveOp() const;  // the season that runs or comes next, or none

    // What the season is announced with: the look that the paid row begins with, and the one at the end of the free
    // row. Without such a look the picture stays as it is.
    void showPremiumHeadline(Image* picture) const;
    void showFreeHeadline(Image* picture) const;
    void showLastPrize(Image* picture) const;  // of the paid row, whatever it is

    TypeRowPtr row;
    RewardMilestonesPtr basic, premium, loop;
};
