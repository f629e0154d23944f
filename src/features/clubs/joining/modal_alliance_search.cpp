#include "features/clubs/joining/modal_alliance_search.hpp"

#include <algorithm>

#include "engine/ui/input_field.hpp"
#include "features/clubs/joining/chicklet_alliance_search.hpp"
#include "features/clubs/joining/modal_alliance_create.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/social/clubs.hpp"

using ClubSearch = ModalAllianceSearch;

const ClassInfo ClubSearch::info("ModalAllianceSearch", &MonoModalAnimated::info, makes<ClubSearch>(),
                                 {field("_tray2", &ClubSearch::_tray2), field("_input", &ClubSearch::_input),
                                  field("_loadingMessage", &ClubSearch::_loadingMessage),
                                  field("_emptyMessage", &ClubSearch::_emptyMessage)},
                                 {method("tapSearch", &ClubSearch::tapSearch),
                                  method("tapCreate", &ClubSearch::tapCreate),
                                  method("setClose", &ClubSearch::setClose)});

void ClubSearch::Make(Step<ModalAllianceSearch> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalAllianceSearch>(std::move(initialization), prefabKey);
}

bool ClubSearch::StopLooking() {
    bool looking = findDialog<ClubSearch>() || findDialog<ModalAllianceCreate>();
    CloseModalsOfType<ClubSearch>();
    CloseModalsOfType<ModalAllianceCreate>();
    return looking;
}

void ClubSearch::make() {
    StopLooking();  // what is still open from before. The words for a new club are kept
    MonoModalAnimated::make();
    setLayer(CanvasManager::Layer::Modal);
    _input->onSubmit.add(this, [this](const std::string&) { tapSearch(); });
    search({});
    Helpers::TriggerTutorials(Helpers::TutorialsOf(*this));
}

void ClubSearch::tapSearch() {
    if (!closing()) search(_input->text());
}

void ClubSearch::search(const Text& query) {
    _tray2->startAnew();
    _emptyMessage->setActive(false);
    _loadingMessage->setActive(true);
    ServerBase::AlliancesSearch(query, whileAlive(this, [this, search = ++_searches](const ServerRequest& reply) {
                                    if (search == _searches) onResults(reply);
                                }));
}

void ClubSearch::onResults(const ServerRequest& reply) {
    const List* results = foundBy(reply);
    _tray2->clear();
    if (results)
        _tray2->fillWith<ChickletAllianceSearch>(*results, [](ChickletAllianceSearch& row, const Value& result) {
            if (const Map* found = result.ifMap()) row.initData(*found);
        });
    _emptyMessage->setActive(results && results->empty());
    _loadingMessage->setActive(false);
}

// When that was the last, those are shown that have a chair for him.
void ClubSearch::leaveOut(const Component& result) {
    result.object().setActive(false);
    if (closing() || std::ranges::any_of(_tray2->object().children(), &Object::activeSelf)) return;
    if (_input.get() != InputField::current()) _input->setText({});  // else he writes the next name already
    search({});
}

void ClubSearch::tapCreate() {
    if (closing()) return;
    close();
    ModalAllianceCreate::Make();
}

void ClubSearch::processInput() {
    if (_canClose) MonoModalAnimated::processInput();
}
void ClubSearch::setClose(int32_t on) {
    _canClose = on == 1;
}
