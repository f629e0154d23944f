// The pages of ModalProfileV2 with the player's friends and with those whom he has blocked.
#include <algorithm>

#include "base/text/characters.hpp"
#include "base/text/compare.hpp"
#include "common/platform/navigation.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/friends/friend_rows.hpp"
#include "features/social/people/modal_user_search.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

using Profile = ModalProfileV2;

namespace {
bool isHere(User& who) {
    constexpr int64_t stillHere = 300;
    TabulonRowPtr row = who.defaultRow();
    return row && ServerTime::Now() - row->getLong("last_request") < stillHere;
}

Text clubOf(User& who) {
    Alliance* club = who.alliance();
    return club && club->defaultRow() ? club->name() : Text();
}

Text looksOf(User& who) {
    std::string looks = Helpers::imageURL(&who).string();
    for (TabulonRow& slot : who["customization_slots"]) looks += " " + slot.getString("equipped").string();
    return looks;
}

KnownPlayer known(const FriendRecord& record) {
    User& who = *TabulonAuthorityServer::Singleton().get<User>(record.userId);
    return {record.userId, record.name, record.state, who.getLevel(), isHere(who), clubOf(who), looksOf(who)};
}

KnownPlayer known(const BlockRecord& record) {
    User& who = *TabulonAuthorityServer::Singleton().get<User>(record.userId);
    return {record.userId, record.name, "Blocked", who.getLevel()};
}

// Who waits for an answer comes first. The network and the club still know those who want nothing of each other.
std::vector<KnownPlayer> friendsInOrder(const std::function<bool(const FriendRecord&)>& wanted) {
    std::vector<FriendRecord> all = FriendManager::GetFriends();
    std::erase_if(all, [&](const FriendRecord& who) { return FriendManager::isBlocked(who.userId) || !wanted(who); });
    std::ranges::stable_sort(all, [](const FriendRecord& a, const FriendRecord& b) {
        return a.isRequested != b.isRequested ? a.isRequested : Compare::order(a.name, b.name) < 0;
    });
    std::vector<KnownPlayer> people;
    for (const FriendRecord& record : all) people.push_back(known(record));
    return people;
}

std::vector<KnownPlayer> blockedInOrder() {
    std::vector<KnownPlayer> people;
    for (auto& [id, record] : FriendManager::Blocked()) people.push_back(known(record));
    std::ranges::stable_sort(people, Compare::Less(), &KnownPlayer::name);
    return people;
}
}  // namespace

void Profile::followFriends() {
    _textInput->onChange.add(this, [this](const std::string&) { searchFriendsList(); });
    FriendManager::OnChange->add(this, [this] {
        if (std::exchange(_friendsChanged, true)) return;
        Game::WaitTillEndOfFrame(whileAlive(this, [this] {
            _friendsChanged = false;
            updateFriends();
        }));
    });
}

bool Profile::offers(const Text& userId) const {
    if (mode() != Mode::Select) return true;
    User* who = TabulonAuthorityServer::Singleton().get<User>(userId);
    return who && who->getInt("account_deleted") != 1 && (!_opening.offers || _opening.offers(*who));
}

std::vector<KnownPlayer> Profile::friendsToShow() const {
    std::string wanted = Characters::lower(_textInput->trimmed());
    std::vector<KnownPlayer> people = friendsInOrder([&](const FriendRecord& who) {
        return (Characters::lower(who.name).find(wanted) != std::string::npos ||
                who.userId.view().find(wanted) != std::string_view::npos) &&
               offers(who.userId);
    });
    _textNoFriends->setActive(people.empty() && wanted.empty());
    _textNoneFound->setActive(people.empty() && !wanted.empty());
    return people;
}

void Profile::openFriends() {
    _trayFriends->show(friendsToShow(), *this);
}

void Profile::searchFriendsList() {
    if (stateName() == "StateFriends") openFriends();
}

void Profile::openBlocked() {
    std::vector<KnownPlayer> people = blockedInOrder();
    _textNoBlockedUsers->setActive(people.empty());
    _trayBlocked->show(std::move(people), *this);
}

void Profile::updateFriends() {
    if (stateName() == "StateFriends") _trayFriends->update(friendsToShow(), *this);
    if (stateName() != "StateBlocked") return;
    std::vector<KnownPlayer> people = blockedInOrder();
    _textNoBlockedUsers->setActive(people.empty());
    _trayBlocked->update(std::move(people), *this);
}

void Profile::tapMakeFriends() {
    ModalUserSearch::Make();
}
