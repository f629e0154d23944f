#include "features/puzzles/book/modal_puzzle_book.hpp"

#include "common/audio/sound_player.hpp"
#include "common/game/session.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "features/puzzles/book/shared_puzzle_group_member.hpp"
#include "features/puzzles/claims/puzzle_group_rewards.hpp"
#include "net/pipeline/server_time.hpp"

using Book = ModalPuzzleBook;

const ClassInfo PuzzleBookSide::info("PuzzleBookSide", &Component::info, makes<PuzzleBookSide>(),
                                     {field("_rows", &PuzzleBookSide::_rows),
                                      field("_noData", &PuzzleBookSide::_noData),
                                      field("_reward", &PuzzleBookSide::_reward),
                                      field("_groupName", &PuzzleBookSide::_groupName)});
const ClassInfo Book::info("ModalPuzzleBook", &MonoModalAnimated::info, makes<Book>(),
                           {field("_sides", &Book::_sides), field("_leftButton", &Book::_leftButton),
                            field("_rightButton", &Book::_rightButton)},
                           {method("tapPageLeft", &Book::tapPageLeft), method("tapPageRight", &Book::tapPageRight)});

namespace {
bool isFinished(const TypeRowPtr& puzzle) {
    TabulonRowPtr mine = (*Game::Me())["puzzles_completed"]->get(puzzle->id());
    return mine && mine->getInt("count") > 0;
}
}  // namespace

std::vector<PuzzlePage> PuzzlePage::all() {
    std::vector<PuzzlePage> pages;
    std::vector<TypeRowPtr> groups = TypeSelect::Select("puzzle_groups")->where("active", ">", 0)->rows();
    std::ranges::stable_sort(groups, std::ranges::greater(),
                             [](const TypeRowPtr& group) { return group->getInt("sort_order"); });
    for (const TypeRowPtr& group : groups) {
        pages.push_back({group});
        for (const TypeRowPtr& puzzle : TypeSelect::Select("puzzles")->where("group_id", "=", group->id())->rows()) {
            if (pages.back().count() == most) pages.push_back({group, pages.back().index + 1});
            pages.back().puzzles.push_back(puzzle);
        }
        pages.back().reward = group->getZML("payout");
    }
    return pages;
}

void Book::Make() {
    MonoModal::Make("modal_puzzle_book");
}

void Book::make() {
    MonoModalAnimated::make();
    Helpers::BigDataLog(Helpers::Log_type::Client, "PuzzleBookOpen");
    _pages = PuzzlePage::all();
    auto waits = [](const PuzzlePage& page) { return page.reward && User::canClaimPuzzleGroup(page.group->id()); };
    auto hasPicture = [](const PuzzlePage& page) { return std::ranges::any_of(page.puzzles, isFinished); };
    auto first = std::ranges::find_if(_pages, waits);
    if (first == _pages.end()) first = std::ranges::find_if(_pages, hasPicture);
    if (first != _pages.end()) _pageIndex = static_cast<size_t>(first - _pages.begin()) / 2 * 2;  // the left one of two
    populate();
}

const PuzzlePage* Book::pageOfSide(size_t side) const {
    return _pageIndex + side < _pages.size() ? &_pages[_pageIndex + side] : nullptr;
}

TypeRowPtr Book::groupTypeOfSide(int32_t side) const {
    const PuzzlePage* page = pageOfSide(static_cast<size_t>(side));
    return page ? page->group : nullptr;
}

void Book::turn(int32_t pages) {
    size_t next = _pageIndex + static_cast<size_t>(pages);  // before the first page it wraps beyond the last
    if (next >= _pages.size()) return;
    _pageIndex = next;
    Helpers::BigDataLog(Helpers::Log_type::Client, "PuzzleBookTab");
    SoundPlayer::PlaySound("effects/page-turn");
    populate();
}

void Book::populate() {
    _leftButton->setActive(_pageIndex > 0);
    _rightButton->setActive(_pageIndex + 2 < _pages.size());
    for (size_t side = 0; side < _sides.size(); ++side) _sides[side]->show(pageOfSide(side));
}

void PuzzleBookSide::show(const PuzzlePage* page) {
    bool open = page && page->group->getInt("release_time") <= ServerTime::Now();
    for (const Ref<Object>& row : _rows) row->destroyChildren();
    _noData->setActive(!open);
    _groupName->setText(open ? page->group->getString("name") : Text());
    TabulonMLPtr reward = open ? page->reward : nullptr;
    _reward->show(reward ? reward : TabulonML::Make(List()));
    object().get<PuzzleGroupRewards>()->determineState(open ? page->group : nullptr, reward);
    if (!open) return;
    size_t inRow = PuzzlePage::most / _rows.size();
    for (size_t i = 0; i < page->count(); ++i)
        if (auto* tile = SharedPuzzleGroupMember::Make(page->puzzles[i]))
            tile->object().setParent(_rows[i / inRow].get());
}
