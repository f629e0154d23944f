#pragma once

#include "data/ml/expression_base.hpp"

// Several tokens that must all hold: the root of every expression. As a cost, all are taken; as a payout, all are
// given.
class TabulonMLNode final : public TabulonMLExpressionBase {
public:
    static std::shared_ptr<TabulonMLNode> make(const Text& text, float level, TabulonObject* who, const List& vars);
    static std::shared_ptr<TabulonMLNode> make(const List& tokens, float level, TabulonObject* who, const List& vars);

    bool canAfford() override;
    double progress() override;
    void charge() override;
    void pay() override;
    bool hasDisplay() override;

    void addEventListeners() override;
    void removeEventListeners() override;

    // The text was a whole number, which is the result.
    bool forced() const { return _forceResult != none; }

private:
    using TabulonMLExpressionBase::TabulonMLExpressionBase;
    bool throttled() const override { return false; }  // its tokens are
    void addTokens(const List& items);
    void addToken(const Value& stored);

    static constexpr int32_t none = -1;
    int32_t _forceResult = none;
};
