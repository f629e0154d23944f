#pragma once

#include "base/life/found.hpp"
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
    Map& data() { return _data; }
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

    bool belongsTo(const TabulonML& expression) const { return _parent.lock().get() == &expression; }
    // The same token for another expression, which can change without changing this one.
    TabulonMLPtr copyFor(const TabulonMLPtr& expression) const;

protected:
    const Value& need(std::string_view key) const;  // throws GameError when the token lacks it
    std::string_view text(std::string_view key) const;
    void setTarget(double target);  // what target() gives from now on
    Kept<TabulonRow> relativeRow();

    Map _data;

private:
    TabulonMLPtr _requirement;
};

// A token that stands for something outside of the player's rows. It cannot be changed, and says so.
class TabulonMLFixedLeaf : public TabulonMLLeaf {
public:
    using TabulonMLLeaf::TabulonMLLeaf;

    void merge(const TabulonMLPtr&) override { notSupported("merge"); }
    void multiplyBy(float) override { notSupported("multiplyBy"); }
    void setRounding(Rounding) override { notSupported("setRounding"); }

protected:
    [[noreturn]] void notSupported(const char* operation) const;
};
