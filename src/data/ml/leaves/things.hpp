#pragma once

#include "data/ml/leaf.hpp"

// A bought item that is not used up.
class TabulonMLLeafIAP : public TabulonMLFixedLeaf {
public:
    using TabulonMLFixedLeaf::TabulonMLFixedLeaf;

    int32_t typeId() const;
    int32_t buys() { return column("buys"); }
    int32_t uses() { return column("uses"); }

    bool canAfford() override { return uses() < buys(); }
    double progress() override { return canAfford() ? 1 : 0; }
    double target() override { return 1; }

private:
    int32_t column(std::string_view name);
};

// A reward that the server will draw; the target says how many.
class TabulonMLLeafPayoutsRandom : public TabulonMLLeaf {
public:
    using TabulonMLLeaf::TabulonMLLeaf;

    int32_t payoutRandomId() const;

    double progress() override { return 0; }
    void merge(const TabulonMLPtr& with) override;
    bool isSimilarTo(TabulonML& token) override;
};

// The cost of a group in "chance_drop_groups".
class TabulonMLLeafChanceDrop : public TabulonMLFixedLeaf {
public:
    using TabulonMLFixedLeaf::TabulonMLFixedLeaf;

    bool canAfford() override;
    double progress() override;
    Value asArray() override { notSupported("asArray"); }
    bool isSimilarTo(TabulonML&) override { notSupported("isSimilarTo"); }

private:
    TabulonMLPtr cost() const;
};

// Whether the player may watch an advertisement, or has one in stock.
class TabulonMLLeafAdAvailable : public TabulonMLFixedLeaf {
public:
    using TabulonMLFixedLeaf::TabulonMLFixedLeaf;

    bool canAfford() override;
    double progress() override;
};

// A function by its name. There are none yet: asking for its progress throws.
class TabulonMLLeafMethod : public TabulonMLLeaf {
public:
    using TabulonMLLeaf::TabulonMLLeaf;

    std::string_view method() const { return text("method"); }
    double progress() override;
};
