#include "features/liveops/boards/dialogs/modal_tournament_results.hpp"

#include "base/text/format.hpp"
#include "base/value/contents.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/live/contests.hpp"
#include "sync/tournaments/tournament_sync.hpp"

const ClassInfo ModalTournamentResults::info(
    "ModalTournamentResults", &MonoModalAnimated::info, makes<ModalTournamentResults>(),
    {field("_list", &ModalTournamentResults::_list), field("_text", &ModalTournamentResults::_text),
     field("_leftButton", &ModalTournamentResults::_leftButton),
     field("_rightButton", &ModalTournamentResults::_rightButton), field("_loader", &ModalTournamentResults::_loader)},
    {method("tapLeft", &ModalTournamentResults::tapLeft), method("tapRight", &ModalTournamentResults::tapRight)});
const ClassInfo ModalTopPlayerBreakdown::info("ModalTopPlayerBreakdown", &MonoModalAnimated::info,
                                              makes<ModalTopPlayerBreakdown>(),
                                              {field("_tray", &ModalTopPlayerBreakdown::_tray)});
const ClassInfo ChickletTopPlayerBreakdown::info("ChickletTopPlayerBreakdown", &MonoChicklet::info,
                                                 makes<ChickletTopPlayerBreakdown>(),
                                                 {field("_icon", &ChickletTopPlayerBreakdown::_icon),
                                                  field("_textName", &ChickletTopPlayerBreakdown::_textName),
                                                  field("_textPoints", &ChickletTopPlayerBreakdown::_textPoints)});

namespace {
const DialogSample resultsSamples[] = {
    {"modal_tournament_results",
     [] {
         if (auto today = TournamentSync::FindCurrentTournamentByType(1))
             ModalTournamentResults::Make([id = today->id()](auto& results) { results.initialize(id - 1); });
     }},
    {"what top players score", ModalTopPlayerBreakdown::Make},
};

Boards::Entries finalStandings(const ServerRequest& reply) {
    Boards::Entries entries;
    auto add = [&](const Value& listed, int64_t rank) {
        if (!listed.ifMap()) return;
        Map entry = listed.ifMap()->copy();
        bool mine = Convert::text(entry["userid"]) == Game::Me()->id();
        entry.set("rank", rank);
        entry.set("is_me", mine ? 1 : 0);
        mine ? entries.addMine(entry) : entries.all.push_back(entry);
    };
    for (int64_t rank = 1; const Value& leader : listIn(reply["leaders"])) add(leader, rank++);
    if (!entries.meIndex) add(reply["myScore"], Boards::whole(reply["myRank"]));
    return entries;
}
}  // namespace

void ModalTournamentResults::initialize(int32_t tournamentId) {
    buttonsInteractable(false);
    Server::DailyTournamentRankHistoric(
        std::to_string(tournamentId),
        whileAlive(this, [this, tournamentId](const ServerRequest& reply) { gotInfo(tournamentId, reply); }));
}

void ModalTournamentResults::buttonsInteractable(bool on) {
    _leftButton->setInteractable(on);
    _rightButton->setInteractable(on);
    _loader->setActive(!on && _tournamentId == 0);
}

void ModalTournamentResults::gotInfo(int32_t tournamentId, const ServerRequest& reply) {
    buttonsInteractable(true);
    if (!reply.wasSuccessful()) {
        if (_tournamentId == 0) close();
        return explainRefusal(reply);
    }
    _tournamentId = tournamentId;
    if (!reply["lowestId"].none()) _lowest = Boards::whole(reply["lowestId"]);
    bool oldest = _lowest >= _tournamentId;
    _leftButton->object().setActive(!oldest);
    _rightButton->object().setActive(oldest || Boards::whole(reply["curTourn"]) != _tournamentId);
    showTitle(reply);
    _list->show(finalStandings(reply));
}

void ModalTournamentResults::showTitle(const ServerRequest& reply) {
    constexpr int32_t halfADay = 43200;
    auto date = [&](std::string_view key, std::string_view otherKey, int32_t later = 0) {
        int32_t moment = Boards::whole(reply[reply[key].none() ? otherKey : key]) + later;
        return Helpers::formatDate(Helpers::unixTimeStampToDateTime(moment), StringLocalized("date_medium").value());
    };
    // A league's week goes by the name of the league.
    TypeRowPtr league =
        TournamentSync::FindLeague(Boards::whole(reply["tournament_type"]), Boards::whole(reply["league"]));
    // A day's contest begins at the server's midnight, which in the west is the evening before.
    List values{league ? league->getString("name") : Text(Format::grouped(_tournamentId)),
                date("start", "start_time", league ? 0 : halfADay),
                date("end", "end_time", -1)};  // its last day, not the midnight after it
    _text->setText(StringLocalized(league ? "league_week" : "tournament_number", values).value());
}

// The breakdown

void ModalTopPlayerBreakdown::Make() {
    if (auto* modal = Helpers::Create<ModalTopPlayerBreakdown>("modal/modalTopPlayerBreakdown")) modal->make();
}

void ModalTopPlayerBreakdown::make() {
    constexpr int32_t lastTier = 5, extraTier = 27;
    MonoModalAnimated::make();
    std::vector<TypeRowPtr> rows;
    for (TypeRow& ribbon : TypeSelect::Select("tournament_ribbons")) rows.push_back(ribbon.shared());
    for (TypeRow& tier : TypeSelect::Select("tiered_rewards"))
        if (tier.id() <= lastTier) rows.push_back(tier.shared());
    if (TypeRowPtr extra = TypeSelect::Select("tiered_rewards", extraTier)) rows.push_back(extra);
    _tray->fillWith<ChickletTopPlayerBreakdown>(rows, &ChickletTopPlayerBreakdown::setBreakdownRow);
}

void ChickletTopPlayerBreakdown::setBreakdownRow(const TypeRowPtr& row) {
    _textName->setText(row->getString("name"));
    _textPoints.apply({Format::grouped(row->getInt("points"))});
    Helpers::SetContent(_icon.get(), row->getRaw("sprite"));
}
