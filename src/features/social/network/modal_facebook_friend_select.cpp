/*
 * Shows a dialog in which the player picks friends, and hands the picked ids to a callback. load()
 * fetches the list, then gotFriends() filters it into _friends and chooses the state: no access,
 * no friends or loaded, the last of which fills the tray. _friends keeps what is chosen and what
 * the search lets through; rows are made lazily and take their state from it, and a tap on a row's
 * toggle is written back there.
 */
#include "features/social/network/modal_facebook_friend_select.hpp"

#include <algorithm>
#include <numeric>

#include "base/text/characters.hpp"
#include "common/content/content_slot.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/network/app_requests.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/lists/mono_tray2.hpp"

using Select = ModalFacebookFriendSelect;

class Select::ParentState : public StateOf<Select> {};
class Select::StateLoading : public MonoState {};
class Select::StateNoAccess : public ParentState {};
class Select::StateNoFriends : public ParentState {};
class Select::StateLoaded : public ParentState {
    // gotFriends() has to fill _friends before it enters this state, since the rows are built from
    // it.
    void enter() override { _m->showFriends(); }
};

const ClassInfo Select::info("ModalFacebookFriendSelect", &MonoModalAnimated::info, makes<Select>(),
                             {field("_textSelectedCount", &Select::_textSelectedCount),
                              field("_tray2", &Select::_tray2), field("_input", &Select::_input),
                              field("_buttonSend", &Select::_buttonSend)},
                             {method("tapAll", &Select::tapAll), method("tapNone", &Select::tapNone),
                              method("tapInstalled", &Select::tapInstalled), method("tapSend", &Select::tapSend),
                              method("tapGetFriendAccess", &Select::tapGetFriendAccess)});
const ClassInfo ChickletFacebookFriendSelect::info("ChickletFacebookFriendSelect", &MonoChicklet::info,
                                                   makes<ChickletFacebookFriendSelect>(),
                                                   {field("_toggle", &ChickletFacebookFriendSelect::_toggle),
                                                    field("_picture", &ChickletFacebookFriendSelect::_picture),
                                                    field("_name", &ChickletFacebookFriendSelect::_name)});

void ChickletFacebookFriendSelect::initFriend(const FacebookFriendsList::Friend& facebookFriend) {
    Helpers::SetContent(_picture.get(), facebookFriend.picture);
    _name->setTypedText(facebookFriend.name);
}

void Select::Make(Callback callback, ListType listType, std::vector<Text> excludes, Step<Select> initialization,
                  const Text& prefabKey) {
    MonoModal::Make<Select>(
        [=](Select& modal) {
            if (initialization) initialization(modal);
            modal.initialize(callback, listType, excludes);
        },
        prefabKey);
}

void Select::initialize(Callback callback, ListType listType, std::vector<Text> excludes) {
    _callback = std::move(callback);
    _listType = listType;
    _excludes = std::move(excludes);
}

void Select::make() {
    MonoModalAnimated::make();
    _input->onChange.add(this, [this](const std::string&) { onSearch(); });
    load();
}

void Select::load() {
    toState<StateLoading>();
    FacebookFriendsList::Get(_listType, whileAlive(this, [this](const auto& list) { gotFriends(list); }));
}

void Select::gotFriends(const FacebookFriendsList::Friends& list) {
    // Comes before the empty check, because a missing permission can itself leave the list empty,
    // and the player should then see StateNoAccess rather than StateNoFriends.
    if (!FacebookFriendsList::HasFriendlistPermissions()) return void(toState<StateNoAccess>());
    _friends.clear();
    for (const auto& known : list)
        if (std::ranges::count(_excludes, known.id) == 0) _friends.push_back({known});
    if (_friends.empty()) return void(toState<StateNoFriends>());
    toState<StateLoaded>();
}

void Select::tapGetFriendAccess() {
    FacebookFriendsList::RequestFriendListPermissions(whileAlive(this, [this](const Value&) { load(); }));
}

// The list

void Select::showFriends() {
    // The tray gets positions in _friends, 0 to size - 1, and each row's handler keeps its
    // position, so _friends must not be reordered or shortened while the rows are in use.
    std::vector<size_t> all(_friends.size());
    std::iota(all.begin(), all.end(), 0);
    _tray2->clear();
    _tray2->fillWithLazy<ChickletFacebookFriendSelect>(
        all, {}, [this](ChickletFacebookFriendSelect& row, size_t index) { addChicklet(index, row); });
    updateCount();
}

// Brings a new row up to date with choices and searches made before it existed. The stored row
// lets later ones reach it.
void Select::addChicklet(size_t index, ChickletFacebookFriendSelect& row) {
    Friend& shown = _friends[index];
    shown.chicklet = &row;
    row.initFriend(shown.facebookFriend);
    row.object().setActive(shown.active);
    row.Toggle().toggleStateSilent(shown.toggle);
    row.Toggle().onToggleStateChanged.add(this, [this, index](bool on, ToggleStateButton&) {
        _friends[index].toggle = on;
        updateCount();
    });
}

void Select::onSearch() {
    // Both sides are put in upper case, so "ann" finds "Joanna". An empty search finds everyone,
    // as an empty string is found at position 0. Only `active` changes: a friend hidden here stays
    // chosen.
    std::string wanted = Characters::upper(_input->text());
    for (Friend& each : _friends) {
        each.active = Characters::upper(each.facebookFriend.name).find(wanted) != std::string::npos;
        if (each.chicklet) each.chicklet->object().setActive(each.active);
    }
}

// Sets every friend's choice, also for those hidden by the search or without a row, then counts
// once.
void Select::choose(const std::function<bool(const Friend&)>& chosen) {
    for (Friend& each : _friends) {
        each.toggle = chosen(each);
        if (each.chicklet) each.chicklet->Toggle().toggleStateSilent(each.toggle);
    }
    updateCount();
}

void Select::tapAll() {
    choose([](const Friend&) { return true; });
}
void Select::tapNone() {
    choose([](const Friend&) { return false; });
}
void Select::tapInstalled() {
    using Status = FacebookFriendsList::Friend::InstallStatus;
    // FacebookFriendsList::Get() leaves installStatus at its default, Installed, so for its lists
    // this chooses the same friends as tapAll().
    choose([](const Friend& each) { return each.facebookFriend.installStatus == Status::Installed; });
}

void Select::updateCount() {
    // Chosen friends whom the search hides count too, as tapSend() includes them.
    auto count = static_cast<int32_t>(std::ranges::count(_friends, true, &Friend::toggle));
    _textSelectedCount.apply({count});
    _buttonSend->setInteractable(count > 0);
}

// Sending

void Select::tapSend() {
    // A second tap while the dialog closes would otherwise call the callback twice.
    if (closing()) return;
    std::vector<Text> who;
    for (const Friend& each : _friends)
        if (each.toggle) who.push_back(each.facebookFriend.id);
    // Copied, like the ids, so that nothing below needs the dialog's members after close().
    Callback callback = _callback;
    close();
    if (callback) callback(who);
}

// `sent` is where the count starts: with 10 passed in and 50 ids accepted, the callback gets 60.
// alwaysCount stays false, so an answer without "to" ends the sending.
void Select::ChunkAndSend(std::vector<Text> fbUserIds, const Text& message, const Text& data, const Text& title,
                          std::function<void(int32_t sent)> callback, int32_t sent) {
    AppRequests{.message = message, .data = data, .title = title}.send(std::move(fbUserIds), std::move(callback), sent);
}
