#pragma once

#include "features/liveops/core/live_operation.hpp"

// The week's puzzle in the calendar. It shows nothing by itself: the lobby's button and the dialog do.
class PuzzlesLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;
    void changePlayer() override;

    const TabulonRowPtr& tabulonRow() const { return _tabulonRow; }  // the player's
    TypeRowPtr typeRow() const { return _tabulonRow->type(); }

private:
    void findRow();
    TabulonRowPtr _tabulonRow;
};
