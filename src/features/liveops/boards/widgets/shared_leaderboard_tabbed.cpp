/*
 * Puts an operation's board on one tab and, if a tournament was found, everybody's and the
 * friends' boards on two more. The overridden load enters this class's own StateLoading, which
 * empties the tabs and boards before setupTabs builds them again, either in StateLoaded or beside
 * the preview. Choosing a tab runs setTab and filltray, which draws rows that are already stored
 * or asks for them. gotInfo stores a reply with its board, and createChicklets cuts the rows to
 * the limit and shows them.
 */
#include "features/liveops/boards/widgets/shared_leaderboard_tabbed.hpp"

#include "base/value/contents.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "framework/root/game.hpp"
#include "framework/tabs/tab_control.hpp"

const ClassInfo SharedLeaderboardTabbed::info(
    "SharedLeaderboardTabbed", &SharedLeaderboard::info, makes<SharedLeaderboardTabbed>(),
    {field("_tabControl", &SharedLeaderboardTabbed::_tabControl), field("_bottom", &SharedLeaderboardTabbed::_bottom),
     field("_tabLoader", &SharedLeaderboardTabbed::_tabLoader), field("_noClub", &SharedLeaderboardTabbed::_noClub),
     field("_chickletLimit", &SharedLeaderboardTabbed::_chickletLimit)});

namespace {
constexpr int32_t operationTab = 0, globalTab = 1, socialTab = 2;
}

class SharedLeaderboardTabbed::StateLoaded : public StateOf<SharedLeaderboardTabbed> {
    void enter() override {
        _m->setupTabs();
        if (_m->_op) _m->countDown(*this, _m->_op->endTime(), [this] { _m->load(); });
    }
};

class SharedLeaderboardTabbed::StateLoading : public StateOf<SharedLeaderboardTabbed> {
    void enter() override {
        _m->disableSpinLoader();  // a reply that is still awaited will not be heard
        _m->_tabControl->clear();
        _m->_leaderboards.clear();
        _m->_list->clear();
        // Without any operation there is nothing to wait for, so the tabs are set up at once and
        // StateLoaded skips the countdown.
        if (_m->_ops.empty() || _m->chooseOperation()) return (void)toState<StateLoaded>();
        // preview() leaves this state, so the widget is held in a local and `_m` is not touched
        // afterwards. The tabs come after it because filltray ties its requests to the current
        // state; bound to this one, they would be dropped.
        auto* boards = _m;
        boards->preview();
        boards->setupTabs();  // the others are there already
    }
};

void SharedLeaderboardTabbed::init(Operations ops, int32_t tournamentTypeId, bool getPromotions) {
    // A second call changes nothing, not even the operations or the promotions flag.
    if (std::exchange(_init, true)) return;
    _getPromotions = getPromotions;
    if (tournamentTypeId >= 1) _tournament = TournamentSync::FindCurrentTournamentByType(tournamentTypeId);
    // Added before the base's init, which goes on to fill the tabs, so that their first selection
    // is heard.
    _tabControl->onTabSelected.add(this, &SharedLeaderboardTabbed::setTab);
    SharedLeaderboard::init(std::move(ops));
}

void SharedLeaderboardTabbed::load() {
    toState<StateLoading>();
}

void SharedLeaderboardTabbed::setupTabs() {
    using enum Leaderboard::LeaderboardType;
    std::vector<Map> tabs;
    auto addTab = [&](int32_t id, const Text& name) {
        tabs.push_back({{"id", id}, {"name", name}, {"flat", "no_flat"}});
    };
    // Without a joined tournament the tab is still added, but no board is stored for it. filltray
    // and setTab take that gap as the sign to show a message and to hide _bottom.
    if (_op && _op->tournament()) {
        addTab(operationTab, _op->title());
        _leaderboards.insert({operationTab, {Room, _op->tournament()}});
    } else
        addTab(operationTab, StringLocalized("vovudi_vevov_leaderboard_weekly_club_challenge").value());
    if (_tournament) {
        addTab(globalTab, StringLocalized("vovudi_vevov_leaderboard_global").value());
        addTab(socialTab, StringLocalized("vovudi_vevov_leaderboard_friends").value());
        _leaderboards.insert({{globalTab, {Leaders, _tournament}}, {socialTab, {Friends, _tournament}}});
    }
    _tabControl->setDesiredTabId(operationTab);
    _tabControl->fillWith(tabs);
}

void SharedLeaderboardTabbed::setTab(int32_t tabId) {
    _currentTabId = tabId;
    _bottom->setActive(tabId == operationTab && _leaderboards.contains(tabId));
    if (tabId == operationTab)
        OnTabChanged("liveOp", _op ? Value::box(_op) : Value());
    else
        OnTabChanged("tournament", Value::box(_tournament));
    filltray();
}

void SharedLeaderboardTabbed::filltray() {
    constexpr int32_t limit = 100;
    _list->clear();
    auto found = _leaderboards.find(_currentTabId);
    _noClub->object().setActive(found == _leaderboards.end());
    if (found == _leaderboards.end())
        return _noClub->setText(StringLocalized(_ops.empty() ? "no_club_instruction" : "contest_opens_soon").value());

    Leaderboard& board = found->second;
    showTournamentId(std::to_string(board.tournament->id()));
    // Stored rows last until StateLoading clears the boards, so going back to a tab costs no
    // request.
    if (board.data) return createChicklets();
    enableSpinLoader();
    // With friends also for everybody's board: the tournament answers both from one reply.
    board.tournament->tournamentInfo(
        whileAlive(state(), [this, id = _currentTabId](const ServerRequest& reply) { gotInfo(id, reply); }),
        board.type != Leaderboard::LeaderboardType::Room, false, _getPromotions, limit);
}

void SharedLeaderboardTabbed::gotInfo(int32_t tabId, const ServerRequest& reply) {
    // The loader stays on and the tabs stay locked during the pause. The tab is compared again
    // before the retry, so only the one still shown is asked for.
    if (!reply.wasSuccessful()) {
        constexpr double pause = 5;
        Action again = whileAlive(state(), [this, tabId] {
            if (_currentTabId == tabId) filltray();
        });
        return Game::DelayedCallback(again, pause);
    }
    disableSpinLoader();
    // at() needs the board to exist. It does, because whileAlive drops replies to a state that was
    // left, and the boards are cleared only on entering StateLoading.
    Leaderboard& board = _leaderboards.at(tabId);
    const TypeRowPtr& type = board.tournament->type();
    Map shared{{"rewardId", type->getInt(type->getInt("reward_id") >= 1 ? "reward_id" : "reward_id_members")},
               {"tournament_type", Value::box(type)},
               {"tier", type->getString("score_sprite")},
               {"objectType", type->getString("object")}};
    List listed = listIn(reply[board.type == Leaderboard::LeaderboardType::Friends ? "friends" : "leaders"]);
    board.data = Boards::ofTournament(listed, reply["me"], shared);
    createChicklets();
}

void SharedLeaderboardTabbed::createChicklets() {
    auto found = _leaderboards.find(_currentTabId);
    if (found == _leaderboards.end() || !found->second.data) return;
    const Boards::Entries& all = *found->second.data;
    Boards::Entries shown = all;
    // A negative limit shows all rows. With a limit of 3, ten rows and the player at index 7,
    // three rows are kept and his is added as a fourth; at index 1 he is among them already. An
    // empty meIndex compares as less than any number, so nothing is added then.
    if (_chickletLimit >= 0 && _chickletLimit < std::ssize(all.all)) {
        shown.all.resize(static_cast<size_t>(_chickletLimit));
        if (all.meIndex >= shown.all.size()) shown.addMine(all.all[*all.meIndex]);
    }
    // Replaces the list only by a longer one, so a repeated or lower limit leaves it alone.
    // filltray clears it first, which lets a new tab's rows through.
    if (shown.all.size() > _list->entries().all.size()) _list->show(std::move(shown));
}

void SharedLeaderboardTabbed::updateLimit(int32_t limit) {
    _chickletLimit = limit;
    createChicklets();
}

void SharedLeaderboardTabbed::enableSpinLoader() {
    _tabLoader->setActive(true);
    _tabControl->interactable(false);
}

void SharedLeaderboardTabbed::disableSpinLoader() {
    _tabLoader->setActive(false);
    _tabControl->interactable(true);
}
