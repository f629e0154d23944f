#include "features/social/friends/friend_rows.hpp"

#include <algorithm>
#include <map>

#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo FriendRows::info("FriendRows", &Component::info, makes<FriendRows>(),
                                 {field("_tray", &FriendRows::_tray)});

void FriendRows::show(std::vector<KnownPlayer> people, ModalProfileV2& profile) {
    fill(std::move(people), aFrame, profile);
    _tray->object().setAnchoredPosition({});
}

void FriendRows::update(std::vector<KnownPlayer> people, ModalProfileV2& profile) {
    std::map<Text, ChickletFriends*> rows;
    for (Object* child : _tray->object().children())
        if (auto* row = child->get<ChickletFriends>()) rows[row->userID()] = row;
    std::map<Text, KnownPlayer> now;
    for (const KnownPlayer& person : people) now[person.userId] = person;

    // Only what stands in the tray already can change softly. Each keeps its place until the list is shown anew.
    std::vector<KnownPlayer> stay;
    std::vector<std::function<void()>> changes;
    for (const KnownPlayer& before : _shown) {
        auto found = now.find(before.userId);
        bool stays = found != now.end(), same = stays && found->second == before;
        auto row = rows.find(before.userId);
        if (!same && row == rows.end()) return fill(std::move(people), std::max(rows.size(), onScreen), profile);
        if (!stays) changes.push_back([row] { row->second->foldUp(); });
        if (!stays) continue;
        stay.push_back(found->second);
        if (!same)
            changes.push_back([row, &profile, person = found->second] { row->second->initialize(person, profile); });
        now.erase(found);
    }
    if (!now.empty()) return fill(std::move(people), std::max(rows.size(), onScreen), profile);
    for (auto& change : changes) change();
    _shown = std::move(stay);
}

void FriendRows::fill(std::vector<KnownPlayer> people, size_t atOnce, ModalProfileV2& profile) {
    auto initialize = [&profile](ChickletFriends& row, const KnownPlayer& person) { row.initialize(person, profile); };
    auto later = people.begin() + static_cast<std::ptrdiff_t>(std::min(atOnce, people.size()));
    _tray->clear();
    _tray->fillWith<ChickletFriends>(std::vector(people.begin(), later), initialize);
    constexpr int aBlock = aFrame;
    _tray->fillWithLazy<ChickletFriends>(std::vector(later, people.end()), {aBlock, aBlock}, initialize);
    _shown = std::move(people);
}
