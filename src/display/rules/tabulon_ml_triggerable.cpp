#include "display/rules/tabulon_ml_triggerable.hpp"

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/object.hpp"
#include "framework/root/game.hpp"

const ClassInfo TabulonMLTriggerable::info("TabulonMLTriggerable", &Component::info, makes<TabulonMLTriggerable>(),
                                           {field("_typeTableName", &TabulonMLTriggerable::_typeTableName),
                                            field("_tabulonMLColumn", &TabulonMLTriggerable::_tabulonMLColumn),
                                            field("_rowSetName", &TabulonMLTriggerable::_rowSetName),
                                            field("_checkFrequency", &TabulonMLTriggerable::_checkFrequency),
                                            field("_triggerTemplate", &TabulonMLTriggerable::_triggerTemplate)});

namespace {
TabulonRowPtr markOf(std::string_view rowSet, int32_t id) {
    TabulonRowSet* marks = Game::MyRows(rowSet);
    return marks ? marks->getOrCreate(id) : nullptr;
}

// The server hears nothing of the marks, so that its rows forget them with each start. The device keeps them.
std::string keptMark(std::string_view rowSet, int32_t id) {
    std::string player = Game::Me() ? Game::Me()->id().string() : "";
    return "triggered_" + player + "_" + std::string(rowSet) + "_" + std::to_string(id);
}
}  // namespace

void TabulonMLTriggerable::onCreated() {
    TypeTablePtr table = TypeSelect::Select(_typeTableName);
    if (!table) Log::error("There is no table \"" + _typeTableName.string() + "\" of what to trigger");
    for (TypeRow& row : table) {
        TypeRowPtr typeRow = row.shared();
        // One bad row must not silence the others, and one without a rule never comes.
        guard("triggerable row", [&] {
            std::optional<List> rule = typeRow->getJsonList(_tabulonMLColumn);
            if (rule && !alreadyTriggered(typeRow->id())) watch(TabulonML::Make(*rule), typeRow);
        });
    }
}

void TabulonMLTriggerable::watch(const TabulonMLPtr& rule, const TypeRowPtr& typeRow) {
    if (rule->canAfford()) return trigger(typeRow);
    _listeners.push_back(rule);
    rule->onProgress.add(this, [this, typeRow, rule = rule.get()](TabulonML&) {
        if (!rule->canAfford()) return;
        rule->onProgress.clear();
        rule->dispose();
        trigger(typeRow);
    });
    rule->activateEvents(_checkFrequency);
}

void TabulonMLTriggerable::onDestroyed() {
    for (const TabulonMLPtr& rule : _listeners) rule->dispose();
}

bool TabulonMLTriggerable::alreadyTriggered(int32_t id) const {
    TabulonRowPtr mark = markOf(_rowSetName, id);
    return (mark && mark->getInt("triggered") == 1) || Settings::current().has(keptMark(_rowSetName, id));
}

void TabulonMLTriggerable::trigger(const TypeRowPtr& typeRow) {
    if (TabulonRowPtr mark = markOf(_rowSetName, typeRow->id())) mark->set("triggered", 1);
    Settings::current().set(keptMark(_rowSetName, typeRow->id()), 1);
    std::shared_ptr<const Template> source = _triggerTemplate.get();
    if (!source) return;
    if (auto* receiver = source->copy().get<ITabulonMLTriggerable>()) receiver->make(typeRow);
}
