#include "features/social/people/modal_user_search.hpp"

#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/people/chicklet_user_search.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/standard_dialogs/modal_text_input.hpp"
#include "net/commands/social/friends.hpp"

class ModalUserSearch::StateEmpty : public MonoState {};
class ModalUserSearch::StateSearching : public MonoState {};
class ModalUserSearch::StateNoResults : public MonoState {};
class ModalUserSearch::StateShowResults : public MonoState {};

const ClassInfo ModalUserSearch::info("ModalUserSearch", &MonoModalAnimated::info, makes<ModalUserSearch>(),
                                      {field("_textFindMe", &ModalUserSearch::_textFindMe),
                                       field("_searchInput", &ModalUserSearch::_searchInput),
                                       field("_grid", &ModalUserSearch::_grid)},
                                      {method("tapSearch", &ModalUserSearch::tapSearch)});

void ModalUserSearch::Make(Step<ModalUserSearch> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalUserSearch>(std::move(initialization), prefabKey);
}

void ModalUserSearch::make() {
    MonoModalAnimated::make();
    _textFindMe.apply({Game::Me()->id()});
    _searchInput->onChange.add(this, [this](const std::string&) { handleInputFieldLength(); });
    _searchInput->onSubmit.add(this, [this](const std::string&) { doSearch(); });
    handleInputFieldLength();
    toState<StateEmpty>();
}

void ModalUserSearch::handleInputFieldLength() {
    Helpers::updateInputLimit(*_searchInput, Helpers::settingInt("username_max", 0));
}

void ModalUserSearch::doSearch() {
    Text query = _searchInput->trimmed();
    if (closing() || (state<StateSearching>() && query == _asked)) return;
    _asked = query;
    _grid->startAnew();
    if (query.empty()) return void(toState<StateEmpty>());
    ServerBase::UserSearch(query, ClampedUserResultAmount,
                           whileAlive(this, [this, query](const ServerRequest& request) {
                               if (state<StateSearching>() && query == _asked) gotResults(request);
                           }));
    toState<StateSearching>();
}

void ModalUserSearch::gotResults(const ServerRequest& request) {
    if (closing()) return;
    const List* results = foundBy(request);
    if (!results) return void(toState<StateEmpty>());
    if (results->empty()) return void(toState<StateNoResults>());
    toState<StateShowResults>();
    _grid->fillWith<ChickletUserSearch>(*results, [](ChickletUserSearch& row, const Value& result) {
        if (const Map* found = result.ifMap()) row.initialize(*found);
    });
}
