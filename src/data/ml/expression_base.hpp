#pragma once

#include "data/ml/tabulon_ml.hpp"

// An expression made of others. How far it is, and how far it has to get, is their sum.
class TabulonMLExpressionBase : public TabulonML {
public:
    double progress() override;
    double target() override;
    double relativeOffset() override;

    std::vector<TabulonMLPtr> tokens() override;
    Value asArray() override;
    // What is like one of the tokens goes into it; everything else becomes a token, which its owners share.
    void merge(const TabulonMLPtr& with) override;
    bool isSimilarTo(TabulonML&) override { return false; }
    void multiplyBy(float factor) override;
    void setRounding(Rounding rounding) override;
    void dispose() override;

protected:
    using TabulonML::TabulonML;
    static bool active(TabulonML& token);

    std::vector<TabulonMLPtr> _tokens;

private:
    TabulonMLPtr ownToken(const TabulonMLPtr& token);
};

// Several expressions one of which is enough. As a cost, the first that the player can afford is taken; as a payout,
// the first is given.
class TabulonMLExpressionOr final : public TabulonMLExpressionBase {
public:
    static std::shared_ptr<TabulonMLExpressionOr> make(const List& members, float level, TabulonObject* who,
                                                       const List& vars);

    bool canAfford() override;
    void charge() override;
    void pay() override;

    void addEventListeners() override;
    void removeEventListeners() override;

private:
    using TabulonMLExpressionBase::TabulonMLExpressionBase;
    std::vector<ScopedConnection> _listening;
};
