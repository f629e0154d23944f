#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "features/collections/looks/customizations.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class DragSimple1;
class FriendRows;
class InputField;
class MonoTextLocalized;
class MonoTray2;
class SharedProfileClubInfo;
class SharedProfileInfo;
class SharedTab;
class SharedTabCustomizationSlot;
class ToggleStateButton;
struct KnownPlayer;

// A player's profile. One's own has more pages: one's looks, friends, and whom one has blocked. It also serves to
// choose a friend for something. It opens from wherever a player is shown; at most one of somebody else should be open:
//
//   ModalProfileV2::MakeOther(user);
//   ModalProfileV2::Make({.mode = ModalProfileV2::Mode::Select, .selectCallback = sendTo});
//   ModalProfileV2::Make(ModalProfileV2::TabCollections, ModalProfileV2::CollectionsSlotFrames);
class ModalProfileV2 : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    enum class Mode {
        ExploreSelf,
        Select,       // a friend, whom `selectCallback` gets
        ExploreOther  // whose card the server sends
    };
    enum TabId : int32_t { TabProfile, TabCollections, TabFriends, TabBlocked };
    enum SlotId : int32_t { CollectionsSlotDaubers = 1, CollectionsSlotFrames, CollectionsSlotBingoBalls };

    struct Opening {
        Mode mode = Mode::ExploreSelf;
        std::function<void(User&)> selectCallback = {};
        bool isSelectable = true;
        Ref<User> who = {};       // the player himself, unless somebody is named
        bool isFacebook = false;  // `who` has an id of the social network
        int32_t startTabId = TabProfile;
        int32_t customizationSlotId = CollectionsSlotDaubers;
        std::function<bool(User&)> offers = {};  // whom he can choose; everybody, unless told
        bool staysOpen = false;                  // below what the choice opens: he may choose again
    };
    static constexpr const char* usualKey = "moda_profile_v2";
    static void Make(Opening opening, Step<ModalProfileV2> initialization = {}, const Text& prefabKey = usualKey);
    // The player's own, at one of its pages.
    static void Make(int32_t startTabId, int32_t customizationSlotId, Step<ModalProfileV2> initialization = {},
                     const Text& prefabKey = usualKey);
    // Somebody's, in place of another one's. The player's own stays open below it, and so does his choice of a friend:
    // who goes back finds his list as he has left it. Nobody's is open twice.
    static void MakeOther(User& who);

    User* who() const { return _who.get(); }
    Mode mode() const { return _opening.mode; }
    bool isSelectable() const { return _opening.isSelectable; }  // the people in its lists lead to their profiles
    ModalProfileV2* getProfileModalReference() { return this; }

    void make() override;
    void exploreSelect(User& user);  // the friend whom the player has chosen

    void toTab(int32_t tabId);
    void tapProfile() { toPage(TabProfile); }
    void tapCollections();
    void tapFriends() { toPage(TabFriends); }
    void tapBlocked() { toPage(TabBlocked); }
    // To the looks: "collections_tab" is the place of a slot among their tabs.
    void viewCollection(const Map& data);

    void tapMakeFriends();
    void searchFriendsList();  // by name or number
    void updateFriends();      // also whom he has blocked; it happens by itself

    void setCustomizations(int32_t slotId);
    void setCustomizationsPage(int32_t index);  // one that is not there: the first
    void tapCustomizationsPageButton(bool left);
    void toggleAvailable();
    void toggleLocked();

private:
    class ParentState;
    class StateLoading;
    class StateProfile;
    class StateCollection;
    class StateFriends;
    class StateBlocked;

    void initialize(Opening opening);
    bool accountDeleted() const;
    void chooseTabs();
    bool hasTab(int32_t tabId) const;
    void toPage(int32_t tabId);
    void setUpTabs();
    void load();
    void setupOther(const ServerRequest& card);
    void dispatch();
    void openFriends();
    void openBlocked();
    void followFriends();
    bool offers(const Text& userId) const;
    std::vector<KnownPlayer> friendsToShow() const;
    void setUpCollectionTabs();
    void swipeCustomizations(bool left);

    // Authored.
    Ref<MonoTextLocalized> _title;
    std::vector<Ref<SharedTab>> _profileTabs;  // by their ids
    Ref<Object> _friendsAsked;
    Ref<CanvasGroup> _tabGroup;
    Ref<Label> _userid;  // for developers
    SoundClipPtr _tabsCreatedSound;
    Ref<FriendRows> _trayFriends, _trayBlocked;
    Ref<InputField> _textInput;
    Ref<Object> _textNoFriends, _textNoneFound, _textNoBlockedUsers;
    Ref<SharedProfileInfo> _sharedProfileInfo;
    Ref<SharedProfileClubInfo> _sharedProfileClubInfo;
    TextLocalized _profileDoesNotExistMessage;
    std::vector<Ref<SharedTabCustomizationSlot>> _customizationTabs;  // of the slots 1, 2, 3 …
    Ref<MonoTray2> _customizationTray2;
    Ref<Label> _customizationPageText;
    Ref<Object> _textNoLooks, _customizationPageLeftButton, _customizationPageRightButton;
    Ref<ToggleStateButton> _toggleAvailable, _toggleLocked;
    Ref<DragSimple1> _customizationsDragSimple;

    Opening _opening;
    Ref<User> _who;
    bool _isLoading = false, _hasLoaded = false, _isCollectionsSetUp = false, _friendsChanged = false;
    std::vector<std::vector<Customizations::CustomizationInfo>> _pages2;
    int32_t _pageIndex = -1, _openSlotId = CollectionsSlotDaubers;
};
