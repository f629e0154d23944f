#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "net/pipeline/server_request.hpp"

class PayoutsMilestonesProgressTracker;

// A row of "payouts_milestones": rewards along one growing number, each claimed once and in order. Its targets are
// fixed when it is made; only the server's replies move the last claim.
class PayoutsMilestones : public Tracked {
public:
    class PayoutsMilestone {
    public:
        PayoutsMilestone(int32_t target, TypeRowPtr typeRow, PayoutsMilestones& milestones)
            : _target(target), _typeRow(std::move(typeRow)), _milestones(milestones) {}

        Event<> onClaimBegin, onClaimed;
        void distpatchClaimBegin() { onClaimBegin(); }
        void distpatchClaimed() { onClaimed(); }

        int32_t target() const { return _target; }
        size_t index() const { return _index; }
        size_t number() const { return _index + 1; }
        const TypeRowPtr& typeRow() const { return _typeRow; }
        PayoutsMilestones& milestones() const { return _milestones; }
        PayoutsMilestone* milestoneNext() const { return _next; }
        PayoutsMilestone* milestonePrevious() const { return _prev; }

        // From the target before it. None of these is kept within its stretch.
        int32_t previousTarget() const { return _prev ? _prev->_target : 0; }
        int32_t targetRelative() const { return _target - previousTarget(); }
        int32_t progressRelative() const { return _milestones.progress() - previousTarget(); }
        float progressPercent() const;
        std::string progressText(std::string_view suffix = {}) const;  // "500/1,000"
        std::string progressTextNotRelative() const;
        std::string progressTextNotRelativeClamped() const;

        bool claimed() const { return _milestones._lastClaimedTarget >= _target; }
        bool claimable() const { return !claimed() && _milestones.progress() >= _target; }

    private:
        friend class PayoutsMilestones;
        int32_t _target;
        TypeRowPtr _typeRow;
        PayoutsMilestones& _milestones;
        size_t _index = 0;
        PayoutsMilestone *_next = nullptr, *_prev = nullptr;
    };
    using Milestones = std::vector<std::unique_ptr<PayoutsMilestone>>;

    // The one that all share. Both throw GameError when there is no such row.
    static std::shared_ptr<PayoutsMilestones> Get(int32_t payoutsMilestonesId);
    explicit PayoutsMilestones(int32_t payoutsMilestonesId);
    static void ClearPayoutsCache();
    ~PayoutsMilestones() override;

    const TypeRowPtr& typeRow() const { return _typeRow; }
    const TabulonRowPtr& tabulonRow() const { return _tabulonRow; }
    const TabulonMLPtr& progressML() const { return _progressML; }
    const TabulonMLPtr& reqML() const { return _reqML; }
    const Milestones& milestones() const { return _milestones; }  // the lowest first
    PayoutsMilestonesProgressTracker& tracker();

    int32_t progress() const;
    // As of the last refresh; each may be none.
    PayoutsMilestone* nextUnclaimedMilestone() const { return _nextMilestone; }
    PayoutsMilestone* nextApproachingMilestone() const { return _nextApproachingMilestone; }
    PayoutsMilestone* lastClaimedMilestone() const { return _lastClaimedMilestone; }
    void updateMilestoneTargets();
    Event<> onMilestoneTargetsChanged;     // by that
    void updatePayoutMilestoneProgress();  // the same, and nobody hears of it

    bool claimable() const;
    void claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess);
    void claimToTarget(int32_t target, ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess);

private:
    std::vector<TypeRowPtr> milestoneRows() const;
    void addMilestones(const std::vector<TypeRowPtr>& rows);
    bool choosePointers();
    void onTabulonRowUpdate(TabulonRow*);

    TypeRowPtr _typeRow;
    TabulonRowPtr _tabulonRow;
    TabulonMLPtr _progressML, _reqML;
    Milestones _milestones;
    PayoutsMilestone *_nextMilestone = nullptr, *_nextApproachingMilestone = nullptr, *_lastClaimedMilestone = nullptr;
    int32_t _lastClaimedTarget = 0, _knownLastClaimTarget = 0;
    std::unique_ptr<PayoutsMilestonesProgressTracker> _tracker;
};

// Such a track as a display sees it, which holds back what the player has not been shown yet. Where there is no
// milestone to speak of, all answers are 0.
class PayoutsMilestonesProgressTracker {
public:
    explicit PayoutsMilestonesProgressTracker(PayoutsMilestones& milestones) : _milestones(milestones) {}
    void setUnconfirmedProgress(double progress) { _unconfirmedProgress = progress; }

    PayoutsMilestones::PayoutsMilestone* nextApproachingMilestone() const;
    int32_t targetNextUnclaimedRelative() const;
    double progressNextUnclaimedRelative() const;
    float percentNextUnclaimedRelative() const;
    int32_t targetNextApproachingRelative() const;
    double progressNextApproachingRelative() const;
    int32_t confirmUntil() const;

private:
    double shown() const { return _milestones.progress() - _unconfirmedProgress; }
    double progressTowards(const PayoutsMilestones::PayoutsMilestone* milestone) const;

    PayoutsMilestones& _milestones;
    double _unconfirmedProgress = 0;
};
