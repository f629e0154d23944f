#include "features/passes/designer/modal_designer_points_progression.hpp"

#include "base/text/characters.hpp"
#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/templates/preloading.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/widgets/shared_leaderboard_tabbed.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/shared_designer_points_progress.hpp"
#include "framework/tabs/tab_control.hpp"

using StyleBoards = SharedDesignerPointsLeaderboard;

const ClassInfo StyleBoards::info("SharedDesignerPointsLeaderboard", &MonoStateMachine::info, makes<StyleBoards>(),
                                  {field("_designerPointsLeaderboard", &StyleBoards::_designerPointsLeaderboard),
                                   field("_educationClubPanel", &StyleBoards::_educationClubPanel),
                                   field("_educationGlobalPanel", &StyleBoards::_educationGlobalPanel)});

StyleBoards* StyleBoards::Make() {
    return Helpers::Create<StyleBoards>("shared/sharedDesignerPointsLeaderboard");
}

void StyleBoards::init(std::vector<RoomLeaderboardLiveOperation*> ops, int32_t tournamentId) {
    if (!Game::Me()->alliance()) ops.clear();
    bool clubHasBoard = !ops.empty(), toEverybody = !clubHasBoard || _everybodyChosen;
    _tabChanges =
        _designerPointsLeaderboard->OnTabChanged.add(this, [this, clubHasBoard](const Text& kind, const Value&) {
            _educationGlobalPanel->setActive(kind == "tournament");
            _educationClubPanel->setActive(kind == "liveOp");
            _everybodyChosen = clubHasBoard && kind == "tournament";
        });
    _designerPointsLeaderboard->init(std::move(ops), tournamentId, false);

    // Rather than on an empty page, it opens on everybody's board; and so when he comes back to that.
    constexpr int32_t everybody = 1;
    auto* tabs = object().getBelow<TabControl>();
    if (toEverybody && tabs && tabs->containsTabWithId(everybody)) tabs->selectById(everybody);
}

void StyleBoards::setLimit(int32_t limit) {
    _designerPointsLeaderboard->updateLimit(limit);
}

// The dialog

using Levels = ModalDesignerPointsProgression;

const ClassInfo Levels::info(
    "ModalDesignerPointsProgression", &MonoModal::info, makes<Levels>(),
    {field("_sharedDesignerPointsProgress", &Levels::_sharedDesignerPointsProgress),
     field("_designerPointsLeaderboard", &Levels::_designerPointsLeaderboard),
     field("_educationEarn1", &Levels::_educationEarn1), field("_educationEarn2", &Levels::_educationEarn2),
     field("_educationClub1", &Levels::_educationClub1), field("_tournamentTab", &Levels::_tournamentTab),
     field("_tournamentLoad", &Levels::_tournamentLoad)},
    {method("tapProgress", &Levels::tapProgress), method("tapLeaderboard", &Levels::tapLeaderboard)});

class Levels::StateProgress : public StateOf<Levels> {
    void enter() override { _m->_sharedDesignerPointsProgress->setupInfo(_m->_op.get(), _m->_params); }
};

// The tournaments that the device knows may be those of the season before.
class Levels::StateLeaderboard : public StateOf<Levels> {
    void enter() override {
        _m->setTournamentLoadActive(true);
        TournamentSync::SyncTournaments(whileHere([this] { showBoards(); }));
    }
    void showBoards() {
        _m->setTournamentLoadActive(false);
        if (TypeRowPtr tournament = _m->_op ? _m->_op->typeRow("tournaments") : nullptr)
            _m->_designerPointsLeaderboard->init(_m->_op->getChildOps<RoomLeaderboardLiveOperation>(),
                                                 tournament->id());
    }
};

void Levels::Make(LiveOperation* op, const Map& dict, Step<Levels> initialization, const Text& prefabKey) {
    MonoModal::Make<Levels>(
        [op = Ref(op), dict, initialization = std::move(initialization)](Levels& dialog) {
            dialog._op = op;
            for (auto& [key, value] : dict) dialog._params.set(key, value);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

// It covers most of the rooms, as the Salon Pass does.
void Levels::make() {
    MonoModal::make();
    Renderer::dissolve();
    onClose.add(this, &Renderer::dissolve);
    const Map settings = data().value_or(Map());
    _params.set(DesignerLevels::trackKey,
                Helpers::PrefabGet(settings[DesignerLevels::seasonDialogKey].text(), DesignerLevels::trackKey));
    showEducation(settings);
    toState<StateProgress>();
    _tournamentTab->setActive(Convert::text(settings["disable_designer_tournaments"]) != "1");
    const Map* pool = settings["leaderboard_pool"].ifMap();
    Helpers::CreatePooledObjects(pool ? *pool : Map(),
                                 whileAlive(this, [this] { _designerPointsLeaderboard->setLimit(-1); }));
}

void Levels::showEducation(const Map& settings) {
    constexpr std::string_view GenericEarnEducation = R"(["{0}_general","VV_{1}_Education_Earn"])";
    constexpr std::string_view GenericClubEducation = R"(["{0}_general","VV_{1}_Education_Club"])";
    const Value& acronym = settings["acronym"];
    if (acronym.none()) return;
    const Value parts[] = {Characters::lower(acronym.text()), acronym};
    for (Image* image : {_educationEarn1.get(), _educationEarn2.get()})
        Helpers::SetContent(image, Format::compose(GenericEarnEducation, parts));
    Helpers::SetContent(_educationClub1.get(), Format::compose(GenericClubEducation, parts));
}

void Levels::tapProgress() {
    if (state<StateLeaderboard>()) toState<StateProgress>();
}

void Levels::tapLeaderboard() {
    if (state<StateProgress>()) toState<StateLeaderboard>();
}

void Levels::setTournamentLoadActive(bool active) {
    if (_tournamentLoad) _tournamentLoad->setActive(active);
}
