#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"
#include "engine/template/template.hpp"

// Shows something once for each row of a definition table, as soon as the rule in the row is met: each time a copy of a
// template, which is given the row. One of the player's row sets
// says which rows had their turn, and the device remembers it for the next start.
class TabulonMLTriggerable : public Component {
    REGISTERED_CLASS
public:
    // On the object that is made.
    class ITabulonMLTriggerable {
    public:
        virtual ~ITabulonMLTriggerable() = default;
        virtual void make(const TypeRowPtr& typeRow) = 0;
    };

    bool alreadyTriggered(int32_t id) const;
    void trigger(const TypeRowPtr& typeRow);

private:
    void onCreated() override;
    void onDestroyed() override;
    void watch(const TabulonMLPtr& rule, const TypeRowPtr& typeRow);

    Text _typeTableName, _tabulonMLColumn;
    Text _rowSetName;           // keyed by the definition row's id
    float _checkFrequency = 0;  // seconds
    TemplateRef _triggerTemplate;
    std::vector<TabulonMLPtr> _listeners;
};
