#pragma once

#include "data/ml/expression_base.hpp"
#include "data/ml/leaf.hpp"

class MLAbstractInterface;

// "expression": several lists of tokens of which one is enough.
class TabulonMLExpression : public TabulonMLLeaf {
public:
    TabulonMLExpression(Origin origin, Map data);

    bool canAfford() override { return _node->canAfford(); }
    double progress() override { return _node->progress(); }
    void charge() override { _node->charge(); }
    void pay() override { _node->pay(); }

    void addEventListeners() override;
    void removeEventListeners() override;

private:
    std::shared_ptr<TabulonMLExpressionOr> _node;
    ScopedConnection _progress;
};

// "abstract": an object of a feature answers for the token.
class TabulonMLLeafAbstract : public TabulonMLFixedLeaf {
public:
    TabulonMLLeafAbstract(Origin origin, Map data);

    MLAbstractInterface& feature() const { return *_mlInterface; }

    bool canAfford() override;
    double progress() override;
    void pay() override;
    Value asArray() override { notSupported("asArray"); }

    void addEventListeners() override;
    void removeEventListeners() override;

private:
    std::shared_ptr<MLAbstractInterface> _mlInterface;
};
