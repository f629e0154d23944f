#pragma once

#include "data/live/row.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/ml/ml_abstract_interface.hpp"
#include "data/ml/tabulon_ml.hpp"

// Whether a recipe's sale is over: it is unlocked, and its offer has ended or was bought.
class MLTokenStorySaleLookup final : public MLAbstractInterface {
public:
    explicit MLTokenStorySaleLookup(int32_t rowKey) : _rowKey(rowKey) {}
    bool canAfford() override;

private:
    int32_t _rowKey;
};

// How many rewards of a track wait to be claimed.
class MLTokenRewardNextTarget final : public MLAbstractInterface {
public:
    explicit MLTokenRewardNextTarget(int32_t typeId) : _milestone(TrackLink::current().milestones(typeId)) {}

    double progress() override;
    bool canAfford() override;
    void addEventListeners(Action callback) override;
    void removeEventListeners() override { _listening.disconnect(); }

private:
    Ref<MilestoneTrack> _milestone;
    ScopedConnection _listening;
};

// Whether a mission is NOT there to be played: missing, not active or claimed.
class MLTokenMissionAvailable final : public MLAbstractInterface {
public:
    explicit MLTokenMissionAvailable(int32_t missionId) : _missionId(missionId) {}
    bool canAfford() override;

private:
    int32_t _missionId;
};

// Whether a mission's requirement is met (target 1) or not (target 0).
class MLTokenMissionClaimable final : public MLAbstractInterface {
public:
    MLTokenMissionClaimable(int32_t missionId, int32_t target) : _missionId(missionId), _target(target) {}
    bool canAfford() override;

private:
    int32_t _missionId, _target;
};

// Shows the unlocking of a customization.
class MLTokenCustomization final : public MLAbstractInterface {
public:
    explicit MLTokenCustomization(int32_t customizationId) : _customizationId(customizationId) {}
    std::shared_ptr<TabulonMLLeaf> display() override;

private:
    int32_t _customizationId;
};

// Shows the unlocking of the customization that one of the player's rows names, or else a payout's first token.
class MLDynamicCustomization final : public MLAbstractInterface {
public:
    MLDynamicCustomization(std::string_view rowSet, int32_t rowKey, Text column, TabulonMLPtr defaultPayout);
    std::shared_ptr<TabulonMLLeaf> display() override;

private:
    Text _column;
    TabulonMLPtr _defaultPayoutML;
    TabulonRowPtr _rowsetRow;
};
