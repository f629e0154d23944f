#include "data/ml/leaves/compound.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/ml/context.hpp"
#include "data/ml/ml_abstract_interface.hpp"

// A token that says nothing of use has no members, and so is never met.
TabulonMLExpression::TabulonMLExpression(Origin origin, Map data) : TabulonMLLeaf(std::move(origin), std::move(data)) {
    const List* members = text("operator") == "or" ? _data["ml"].ifList() : nullptr;
    if (!members) Log::error("An expression token needs \"operator\": \"or\" and a list \"ml\": " + Json::write(_data));
    _node = TabulonMLExpressionOr::make(members ? *members : List(), funcLevel(), who(), vars());
}

void TabulonMLExpression::addEventListeners() {
    _node->activateEvents();
    _progress = _node->onProgress.add(this, [this](TabulonML&) { sendProgress(); });
}
void TabulonMLExpression::removeEventListeners() {
    _progress.disconnect();
    _node->stopEvents();
}

TabulonMLLeafAbstract::TabulonMLLeafAbstract(Origin origin, Map data)
    : TabulonMLFixedLeaf(std::move(origin), std::move(data)) {
    const List* arguments = _data["construct"].ifList();
    _mlInterface = MLAbstractInterface::make(Convert::text(need("class")), arguments ? *arguments : List());
}

bool TabulonMLLeafAbstract::canAfford() {
    return _mlInterface->canAfford();
}
double TabulonMLLeafAbstract::progress() {
    return _mlInterface->progress();
}
void TabulonMLLeafAbstract::pay() {
    _mlInterface->pay();
}
void TabulonMLLeafAbstract::addEventListeners() {
    _mlInterface->addEventListeners(whileAlive(this, [this] { sendProgress(); }));
}
void TabulonMLLeafAbstract::removeEventListeners() {
    _mlInterface->removeEventListeners();
}
