#include "framework/standard_dialogs/modal_language_select.hpp"

#include "common/game/screens.hpp"
#include "common/localization/localizations.hpp"
#include "common/platform/navigation.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"

// Each state shows the child object that bears its name.
class ChickletLanguageSelect::ParentState : public StateOf<ChickletLanguageSelect> {};
class ChickletLanguageSelect::StateRecommended : public ParentState {};
class ChickletLanguageSelect::StateOther : public ParentState {};

const ClassInfo ChickletLanguageSelect::info("ChickletLanguageSelect", &MonoChicklet::info,
                                             makes<ChickletLanguageSelect>(),
                                             {field("_selectButton", &ChickletLanguageSelect::_selectButton),
                                              field("_name", &ChickletLanguageSelect::_name)},
                                             {method("tapMe", &ChickletLanguageSelect::tapMe)});

void ChickletLanguageSelect::initData(const TypeRowPtr& row) {
    MonoChicklet::initData(row);
    bool mine = row->getString("code") == Localizations2::MyLanguageCode();
    if (mine)
        toState<StateRecommended>();
    else
        toState<StateOther>();
    if (_selectButton) _selectButton->setInteractable(!mine);
    if (_name) _name->setTypedText(row->getString("name"));
}

void ChickletLanguageSelect::setModal(ModalLanguageSelect* modal) {
    _modal = modal;
}

void ChickletLanguageSelect::tapMe() {
    if (_modal && type()) _modal->pick(type()->id());
}

const ClassInfo ModalLanguageSelect::info("ModalLanguageSelect", &MonoModalAnimated::info, makes<ModalLanguageSelect>(),
                                          {field("_loading", &ModalLanguageSelect::_loading),
                                           field("_tray", &ModalLanguageSelect::_tray)});

void ModalLanguageSelect::Make(Step<ModalLanguageSelect> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalLanguageSelect>(std::move(initialization), prefabKey);
}

ModalLanguageSelect& ModalLanguageSelect::initCallback(std::function<void(int32_t)> callback) {
    _callback = std::move(callback);
    return *this;
}

void ModalLanguageSelect::make() {
    MonoModalAnimated::make();
    setLoading(false);
    if (!_tray) return;
    auto add = [this](const TypeRowPtr& row) {
        _tray->addChicklet<ChickletLanguageSelect>(row, [this](ChickletLanguageSelect& item, const TypeRowPtr& of) {
            item.initData(of);
            item.setModal(this);
        });
    };
    _tray->clear();
    TypeRowPtr detected = TypeSelect::Select("languages", Localizations2::AutoDetectLanguage());
    if (detected) add(detected);
    for (TypeRow& row : TypeSelect::Select("languages"))
        if (row.getInt("active") == 1 && &row != detected.get()) add(row.shared());
}

void ModalLanguageSelect::close() {
    if (closing()) return;
    MonoModalAnimated::close();
    if (_callback) _callback(-1);
}

void ModalLanguageSelect::processInput() {
    if (!_release) close();
}

void ModalLanguageSelect::pick(int32_t id) {
    if (closing() || _release) return;
    setLoading(true);
    auto picked = [dialog = Ref(this)] {
        if (!Game::inRound()) return Helpers::reloadContext();
        if (dialog) dialog->close();
    };
    Localizations2::SetLanguage(id, picked, whileAlive(this, [this] {
                                    setLoading(false);
                                    apologize();
                                }));
}

void ModalLanguageSelect::setLoading(bool loading) {
    if (_loading) _loading->setActive(loading);
    if (loading)
        _release = interactabilityPause(0);
    else if (Action release = std::exchange(_release, {}))
        release();
}
