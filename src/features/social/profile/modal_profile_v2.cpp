#include "features/social/profile/modal_profile_v2.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/input_field.hpp"
#include "features/collections/displays/shared_tab_customization_slot.hpp"
#include "features/collections/looks/look_items.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/friends/friend_rows.hpp"
#include "features/social/profile/shared_profile_club_info.hpp"
#include "features/social/profile/shared_profile_info.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/touch/drag_simple1.hpp"
#include "net/commands/social/friends.hpp"
#include "net/pipeline/server_request.hpp"

using Profile = ModalProfileV2;

const ClassInfo Profile::info(
    "ModalProfileV2", &MonoModalAnimated::info, makes<Profile>(),
    {field("_title", &Profile::_title),
     field("_profileTabs", &Profile::_profileTabs),
     field("_friendsAsked", &Profile::_friendsAsked),
     field("_tabGroup", &Profile::_tabGroup),
     field("_userid", &Profile::_userid),
     field("_tabsCreatedSound", &Profile::_tabsCreatedSound),
     field("_trayFriends", &Profile::_trayFriends),
     field("_trayBlocked", &Profile::_trayBlocked),
     field("_textInput", &Profile::_textInput),
     field("_textNoFriends", &Profile::_textNoFriends),
     field("_textNoneFound", &Profile::_textNoneFound),
     field("_textNoBlockedUsers", &Profile::_textNoBlockedUsers),
     field("_sharedProfileInfo", &Profile::_sharedProfileInfo),
     field("_sharedProfileClubInfo", &Profile::_sharedProfileClubInfo),
     field("_profileDoesNotExistMessage", &Profile::_profileDoesNotExistMessage),
     field("_customizationTabs", &Profile::_customizationTabs),
     field("_customizationTray2", &Profile::_customizationTray2),
     field("_textNoLooks", &Profile::_textNoLooks),
     field("_customizationPageText", &Profile::_customizationPageText),
     field("_customizationPageLeftButton", &Profile::_customizationPageLeftButton),
     field("_customizationPageRightButton", &Profile::_customizationPageRightButton),
     field("_toggleAvailable", &Profile::_toggleAvailable),
     field("_toggleLocked", &Profile::_toggleLocked),
     field("_customizationsDragSimple", &Profile::_customizationsDragSimple)},
    {method("tapProfile", &Profile::tapProfile), method("tapCollections", &Profile::tapCollections),
     method("tapFriends", &Profile::tapFriends), method("tapBlocked", &Profile::tapBlocked),
     method("tapMakeFriends", &Profile::tapMakeFriends), method("setCustomizations", &Profile::setCustomizations),
     method("tapCustomizationsPageButton", &Profile::tapCustomizationsPageButton),
     method("toggleAvailable", &Profile::toggleAvailable), method("toggleLocked", &Profile::toggleLocked)});

class Profile::ParentState : public StateOf<Profile> {};
class Profile::StateLoading : public ParentState {
    void enter() override { _m->load(); }
};
class Profile::StateProfile : public ParentState {
    void enter() override {
        _m->_userid->object().setActive(Game::Me()->isDev());
        _m->_userid->setText(_m->_who->id());
    }
};
class Profile::StateCollection : public ParentState {
    void enter() override {
        if (!std::exchange(_m->_isCollectionsSetUp, true)) _m->setUpCollectionTabs();
    }
};
class Profile::StateFriends : public ParentState {
    void enter() override {
        _m->openFriends();
        FriendManager::sync();
    }
};
class Profile::StateBlocked : public ParentState {
    void enter() override { _m->openBlocked(); }
};

namespace {
const DialogSample profileSamples[] = {
    {Profile::usualKey, [] { Profile::Make({}); }},
    {"the choice of a friend", [] { Profile::Make({.mode = Profile::Mode::Select}); }},
    {"the looks in a profile", [] { Profile::Make(Profile::TabCollections, Profile::CollectionsSlotFrames); }},
};
}  // namespace

// Opening

void Profile::Make(Opening opening, Step<Profile> initialization, const Text& prefabKey) {
    MonoModal::Make<Profile>(
        [opening = std::move(opening), initialization = std::move(initialization)](Profile& dialog) {
            dialog.initialize(opening);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void Profile::Make(int32_t startTabId, int32_t customizationSlotId, Step<Profile> initialization,
                   const Text& prefabKey) {
    Make({.isSelectable = false, .startTabId = startTabId, .customizationSlotId = customizationSlotId},
         std::move(initialization), prefabKey);
}

void Profile::MakeOther(User& who) {
    for (const Ref<MonoModal>& open : OpenModals()) {
        auto* profile = dynamic_cast<Profile*>(open.get());
        if (!profile || profile->mode() == Mode::Select) continue;
        if (profile->mode() == Mode::ExploreOther || profile->who() == &who) profile->close();
    }
    Make({.mode = Mode::ExploreOther, .who = &who});
}

void Profile::initialize(Opening opening) {
    _opening = std::move(opening);
    _who = _opening.who ? _opening.who : Ref(Game::Me().get());
    if (_who == Game::Me() && _opening.mode == Mode::ExploreOther) _opening.mode = Mode::ExploreSelf;
    if (accountDeleted()) return;
    chooseTabs();
    followFriends();
    _toggleAvailable->toggleStateSilent(true);
    _toggleLocked->toggleStateSilent(false);
    for (const auto& filter : {_toggleAvailable, _toggleLocked})
        filter->onChange.add(this, [this](bool) { setCustomizations(_openSlotId); });
    _customizationsDragSimple->OnDrag.add(this, &Profile::swipeCustomizations);
    toState<StateLoading>();
    Game::WaitOneFrame(whileAlive(this, [this] { setUpTabs(); }));
}

void Profile::chooseTabs() {
    bool hasFriends = Helpers::settingInt("max_friends", 0) > 0;
    for (int32_t tab = 0; tab < std::ssize(_profileTabs); ++tab) {
        bool mine = mode() == Mode::ExploreSelf && (hasFriends || tab == TabProfile || tab == TabCollections);
        bool shown = mode() == Mode::Select ? tab == TabFriends : mine || tab == TabProfile;
        _profileTabs[static_cast<size_t>(tab)]->object().setActive(shown);
    }
    _friendsAsked->setActive(mode() != Mode::Select);  // nobody is answered there
    if (mode() == Mode::Select) _title->textDisplay().setText(StringLocalized("friend_choose_title"));
    if (!hasTab(_opening.startTabId)) _opening.startTabId = mode() == Mode::Select ? TabFriends : TabProfile;
}

// Links may ask for any.
bool Profile::hasTab(int32_t tabId) const {
    return tabId >= 0 && tabId < std::ssize(_profileTabs) &&
           _profileTabs[static_cast<size_t>(tabId)]->object().activeSelf();
}

bool Profile::accountDeleted() const {
    return !_who || _who->getInt("account_deleted") == 1;
}

void Profile::make() {
    if (!accountDeleted()) return MonoModalAnimated::make();
    ModalMessage::Make(_profileDoesNotExistMessage);
    closeNoAnimation();
}

void Profile::exploreSelect(User& user) {
    if (_opening.selectCallback) _opening.selectCallback(user);
    if (!_opening.staysOpen) close();
}

// Loading

// The player's own is there at once.
void Profile::load() {
    if (std::exchange(_isLoading, true)) return;
    if (mode() == Mode::Select) return dispatch();
    if (mode() == Mode::ExploreSelf) {
        _sharedProfileInfo->setupSelfProfile(*_who, *this);
        _sharedProfileClubInfo->setupSelfProfile(*_who);
        return dispatch();
    }
    _tabGroup->setInteractable(false);
    ServerBase::GetPlayerCard(_who->id(), _opening.isFacebook,
                              whileAlive(this, [this](const ServerRequest& card) { setupOther(card); }), false);
}

void Profile::setupOther(const ServerRequest& card) {
    if (!card.wasSuccessful()) {
        ModalMessage::Make(_profileDoesNotExistMessage);
        return close();
    }
    if (_opening.isFacebook) _who = TabulonAuthorityServer::Singleton().get<User>(Convert::text(card["userid"]));
    bool hasInvitesEnabled = Convert::integer32(card["enabled_club_invites"]) == 0;
    _sharedProfileInfo->setupOtherProfile(*_who, hasInvitesEnabled, *this);
    _sharedProfileClubInfo->setupOtherProfile(*_who, Convert::integer32(card["rankInfo"]["rank"]).value_or(0));
    dispatch();
}

void Profile::dispatch() {
    _hasLoaded = true;
    toTab(_opening.startTabId);
    _tabGroup->setInteractable(true);
}

// The pages

void Profile::setUpTabs() {
    SharedTabController::Make(_profileTabs, *_profileTabs.at(static_cast<size_t>(_opening.startTabId)));
    SoundPlayer::PlaySoundClip(_tabsCreatedSound);
}

void Profile::toTab(int32_t tabId) {
    if (hasTab(tabId)) _profileTabs[static_cast<size_t>(tabId)]->selectTab();
}

// While the profile is still loading, the page comes afterwards.
void Profile::toPage(int32_t tabId) {
    if (!_hasLoaded) {
        _opening.startTabId = tabId;
        if (!state<StateLoading>()) toState<StateLoading>();
    } else if (tabId == TabProfile && !state<StateProfile>()) {
        toState<StateProfile>();
    } else if (tabId == TabFriends && !state<StateFriends>()) {
        toState<StateFriends>();
    } else if (tabId == TabBlocked && !state<StateBlocked>()) {
        toState<StateBlocked>();
    }
}

void Profile::tapCollections() {
    if (!state<StateCollection>()) toState<StateCollection>();
}

void Profile::viewCollection(const Map& data) {
    if (!state<StateProfile>() || !data.has("profile_tab") || !data.has("collections_tab")) return;
    auto slot = static_cast<size_t>(Convert::integer32(data["collections_tab"]).value_or(0));
    toTab(TabCollections);
    if (slot < _customizationTabs.size()) _customizationTabs[slot]->selectTab();
}

// The looks

void Profile::setUpCollectionTabs() {
    std::vector<Ref<SharedTab>> tabs;
    for (const auto& tab : _customizationTabs) {
        tab->init(*_who);
        tabs.emplace_back(tab.get());
    }
    auto first = std::clamp<int64_t>(_opening.customizationSlotId, 1, std::ssize(tabs)) - 1;
    SharedTabController::Make(tabs, *tabs[static_cast<size_t>(first)]);
}

void Profile::setCustomizations(int32_t slotId) {
    _openSlotId = slotId;
    _pages2.clear();
    auto pageLimit = static_cast<size_t>(std::max(Helpers::settingInt("customizations_page_limit", 0), 0));
    for (const auto& look : (*Customizations::CustomizationInfoBlocks)[slotId]) {
        if (!(look.available() ? _toggleAvailable : _toggleLocked)->toggleState()) continue;
        if (_pages2.empty() || _pages2.back().size() == pageLimit) _pages2.emplace_back();
        _pages2.back().push_back(look);
    }
    _textNoLooks->setActive(_pages2.empty());
    setCustomizationsPage(0);
}

void Profile::setCustomizationsPage(int32_t index) {
    auto pages = static_cast<int32_t>(_pages2.size());
    _pageIndex = pages == 0 ? -1 : index >= 0 && index < pages ? index : 0;
    _customizationPageLeftButton->setActive(_pageIndex > 0);
    _customizationPageRightButton->setActive(pages > 1);
    _customizationPageText->object().setActive(pages > 1);
    _customizationPageText->setText(std::to_string(_pageIndex + 1) + "/" + std::to_string(pages));
    _customizationTray2->clear();
    if (pages == 0) return;
    const auto& page = _pages2[static_cast<size_t>(_pageIndex)];
    _customizationTray2->fillWith<ChickletTokenCustomization>(
        page, [this](ChickletTokenCustomization& tile, const auto& look) {
            tile.init(look.tRow(), *_who);
            tile.object().setScale(0.8f);
            tween::scaleTo(tile.object(), 1, 0.2).ease(Ease::OutBack).delay(0.02 * tile.object().siblingIndex());
        });
}

void Profile::tapCustomizationsPageButton(bool left) {
    setCustomizationsPage(_pageIndex + (left ? -1 : 1));
}

void Profile::swipeCustomizations(bool left) {
    if (!state<StateCollection>()) return;
    Game::WaitTillEndOfFrame(whileAlive(this, [this, left] { tapCustomizationsPageButton(!left); }));
}

void Profile::toggleAvailable() {
    _toggleAvailable->toggle();
}

void Profile::toggleLocked() {
    _toggleLocked->toggle();
}
