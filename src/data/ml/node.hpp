#pragma once

#include "data/ml/tabulon_ml.hpp"

// Several tokens that must all hold: the root of every expression. As a cost, all are taken; as a payout, all are given.
class TabulonMLNode final : public TabulonML {
public:
    static std::shared_ptr<TabulonMLNode> make(const List& tokens, float level, TabulonObject* who, const List& vars);
    static std::shared_ptr<TabulonMLNode> make(const Text& text, float level, TabulonObject* who, const List& vars);

    bool canAfford() override;
    double progress() override;
    double target() override;
    double relativeOffset() override;
    void charge() override;
    void pay() override;

    std::vector<TabulonMLPtr> tokens() override;
    const std::vector<TabulonMLPtr>& allTokens() const { return _tokens; }
    bool hasDisplay() override;
    Value asArray() override;
    void merge(const TabulonMLPtr& with) override;
    bool isSimilarTo(TabulonML&) override { return false; }
    void multiplyBy(float factor) override;
    void setRounding(Rounding rounding) override;

    void addEventListeners() override;
    void removeEventListeners() override;
    void dispose() override;

    // The text was a whole number, which is the result.
    bool forced() const { return _forceResult != none; }

private:
    using TabulonML::TabulonML;
    void addTokens(const List& items);
    void addToken(const Value& item);

    static constexpr int32_t none = -1;
    std::vector<TabulonMLPtr> _tokens;
    int32_t _forceResult = none;
};
