#include "features/clubs/showing/modal_club_card.hpp"

#include "base/text/format.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/clubs/showing/chicklet_club_quick_view.hpp"
#include "features/clubs/showing/club_description.hpp"
#include "features/social/records/chicklet_profile_records.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/social/clubs.hpp"

using ClubCardDialog = ModalClubCard;

const ClassInfo ClubCardDialog::info(
    "ModalClubCard", &MonoModalAnimated::info, makes<ClubCardDialog>(),
    {field("_them", &ClubCardDialog::_them), field("_ourClubSpacer", &ClubCardDialog::_ourClubSpacer),
     field("_clubName", &ClubCardDialog::_clubName), field("_clubDescription", &ClubCardDialog::_clubDescription),
     field("_grid2", &ClubCardDialog::_grid2), field("_statsTray2", &ClubCardDialog::_statsTray2),
     field("_clubScore", &ClubCardDialog::_clubScore), field("_clubCollections", &ClubCardDialog::_clubCollections),
     field("_clubBallCalls", &ClubCardDialog::_clubBallCalls),
     field("_clubCreateTime", &ClubCardDialog::_clubCreateTime), field("_tierCount", &ClubCardDialog::_tierCount),
     field("_tierCountDisplay", &ClubCardDialog::_tierCountDisplay),
     field("_activeTiers", &ClubCardDialog::_activeTiers),
     field("_activeTiersDesat", &ClubCardDialog::_activeTiersDesat)},
    {method("init", &ClubCardDialog::init), method("tapBadge", &ClubCardDialog::tapBadge)});

namespace {
const DialogSample clubCardSample("modal_club_card", [] { ClubCardDialog::Show("9003"); });

Text statOf(Alliance& club, const char* stat) {
    TabulonRowPtr row = club["stats"]->get(stat);
    return std::to_string(row ? row->getLong("c") : 0);
}

// The regulars' shelves were always there.
Text openingDay(Alliance& club) {
    if (club.createTime() <= 0) return StringLocalized("club_since_always").value();
    return Helpers::formatDate(Helpers::unixTimeStampToDateTime(club.createTime()),
                               StringLocalized("date_medium").value());
}
}  // namespace

class ClubCardDialog::ParentState : public StateOf<ClubCardDialog> {};
class ClubCardDialog::StateLoading : public ParentState {
    void enter() override { _m->load(); }
};
class ClubCardDialog::StateLoaded : public ParentState {
    void enter() override { _m->showClub(); }
};

void ClubCardDialog::Make(Step<ModalClubCard> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalClubCard>(std::move(initialization), prefabKey);
}

void ClubCardDialog::Show(const Text& clubId) {
    CloseModalsOfType<ModalClubCard>();
    Make([clubId](ModalClubCard& card) { card.init(clubId); });
}

void ClubCardDialog::init(const Text& clubId) {
    _clubId = clubId;
    _club = TabulonAuthorityServer::Singleton().get<Alliance>(clubId);
    _clubName->setTypedText(_club->name());  // the device knows it from where he has tapped it
    bool ours = _club == Game::Me()->alliance();
    if (_them) _them->setActive(!ours);
    if (_ourClubSpacer) _ourClubSpacer->setActive(ours);
    toState<StateLoading>();
}

// What the device knows of the club is shown also when the server does not answer.
void ClubCardDialog::load() {
    Server::ClubQuickView(_clubId, whileAlive(this, [this](const ServerRequest&) { toState<StateLoaded>(); }));
}

void ClubCardDialog::showClub() {
    if (closing()) return;
    auto highestFirst = (*_club)["members"]->sort("rank", TabulonRowSet::Order::Descending);
    _grid2->fillWith<ChickletClubQuickView>(
        highestFirst, [](ChickletClubQuickView& view, const TabulonRowPtr& member) { view.init(*member); });
    _clubName->setTypedText(_club->name());
    showDescription(*_club, *_clubDescription);
    compare();
    showRewards();
}

void ClubCardDialog::compare() {
    using Records = ChickletProfileRecords;
    Alliance* own = Game::Me()->alliance();
    auto add = [&](TextLocalized& title, auto read, Records::Numbers numbers) {
        _statsTray2->addDefaultChicklet<Records>([&](Records& row) {
            row.initialize(title.value(), own ? read(*own) : Text(), read(*_club),
                           own == _club.get() ? Records::Compare::No : Records::Compare::Yes, numbers);
        });
    };
    auto stat = [](const char* name) { return [name](Alliance& club) { return statOf(club, name); }; };
    add(_clubScore, stat("event_score"), Records::Numbers::Short);
    add(_clubCollections, stat("collections_completed"), Records::Numbers::Short);
    add(_clubBallCalls, stat("club_balls_called"), Records::Numbers::Short);
    add(_clubCreateTime, openingDay, Records::Numbers::Whole);
}

int32_t ClubCardDialog::timesWon(int32_t reward) const {
    TabulonRowPtr row = (*_club)["club_rewards"]->get(reward);
    return row ? row->getInt("count") : 0;
}

void ClubCardDialog::showRewards() {
    for (TypeRow& reward : TypeSelect::Select("club_rewards")) {
        auto index = static_cast<size_t>(reward.id() - 1);
        if (index >= _tierCount.size()) continue;
        int32_t count = timesWon(reward.id());
        _tierCount[index]->setText(Format::grouped(count));
        _tierCountDisplay[index]->setActive(count != 0);
        _activeTiers[index]->setActive(count > 0);
        _activeTiersDesat[index]->setActive(count == 0);
    }
}

void ClubCardDialog::tapBadge(int32_t id) {
    TypeRowPtr reward = id == 0 ? nullptr : TypeSelect::Select("club_rewards", id);
    if (!reward || !_club) return;
    ModalMessage::Make(
        StringLocalized("club_placement", {Markup::literal(_club->name()), reward->getString("name"), timesWon(id)}));
}
