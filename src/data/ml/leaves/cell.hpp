#pragma once

#include "data/live/row.hpp"
#include "data/ml/leaf.hpp"

// One column of one of the player's rows, or of the club's: at least 100 coins, or 5 more of them. Most costs and
// payouts are cells.
class TabulonMLLeafCell : public TabulonMLLeaf {
public:
    TabulonMLLeafCell(Origin origin, Map data);

    Text rowSet() const;
    Text column() const;
    Text rowKey();
    TabulonRowPtr row();  // made when missing; none when the player has no such rows
    TabulonObject* who() override;

    double progress() override;
    void charge() override;
    void pay() override;
    void merge(const TabulonMLPtr& with) override;
    bool isSimilarTo(TabulonML& token) override;
    void multiplyBy(float factor) override;

    void addEventListeners() override;
    void removeEventListeners() override;

private:
    Ref<TabulonObject> _object;  // the club
    bool _ofClub = false;
    ScopedConnection _rowUpdate, _rowReplaced, _relativeUpdate;
};
