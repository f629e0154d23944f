#pragma once

#include "data/ml/tabulon_ml.hpp"

class TabulonRow;

// One token of an expression: a map whose "type" names its kind, and which is all it is made of. The amount ("target")
// and the comparison ("operator") are the same for all kinds; what is compared is up to each.
class TabulonMLLeaf : public TabulonML {
public:
    struct Origin {
        std::shared_ptr<MLContext> context;
        std::weak_ptr<TabulonML> parent;
    };
    TabulonMLLeaf(Origin origin, Map data);
    // By the "type" of the map; none, with a line in the log, for an unknown one.
    static std::shared_ptr<TabulonMLLeaf> make(Origin origin, Map data);

    // The token's own copy. Displays may write to it.
    const Map& data() const { return _data; }
    // Whether its requirement ("req") is met, so that it takes part.
    bool active();
    // A column of the definition row that the token is about.
    Text typeValue(std::string_view column) const;

    bool canAfford() override;
    double target() override;
    double relativeOffset() override;
    void charge() override {}
    void pay() override {}

    bool hasDisplay() override;
    Value asArray() override { return _data; }
    void merge(const TabulonMLPtr&) override {}
    bool isSimilarTo(TabulonML&) override { return false; }
    void multiplyBy(float) override {}
    void setRounding(Rounding) override {}

    // The same token, which can change without changing this one.
    std::shared_ptr<TabulonMLLeaf> copy(const TabulonMLPtr& parent) const;

protected:
    const Value& need(std::string_view key) const;  // throws GameError when the token lacks it
    std::string_view text(std::string_view key) const;
    [[noreturn]] void notSupported() const;
    void setTarget(double target);  // what target() gives from now on
    std::shared_ptr<TabulonRow> relativeRow();

    Map _data;

private:
    TabulonMLPtr _requirement;
};
