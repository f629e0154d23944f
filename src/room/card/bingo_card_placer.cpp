#include "room/card/bingo_card_placer.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/sound_player.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/settings.hpp"
#include "engine/input/input.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/platform/profile.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/screens/context.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/hall/room_top_bar.hpp"

using Placer = BingoCardPlacer;

const ClassInfo Placer::info(
    "BingoCardPlacer", &Component::info, makes<Placer>(),
    {field("_cardsPerRow", &Placer::_cardsPerRow), field("_bottomPadding", &Placer::_bottomPadding),
     field("_topPadding", &Placer::_topPadding), field("pageButtonArea", &Placer::_pageButtonArea),
     field("_topBar", &Placer::_topBar), field("_wideFrom", &Placer::_wideFrom),
     field("_wideAbove", &Placer::_wideAbove), field("_wideBelow", &Placer::_wideBelow),
     field("_freePlace", &Placer::_freePlace), field("_pageButton", &Placer::_pageButton),
     field("_pageButtonGlow", &Placer::_pageButtonGlow), field("_pageButtonArrow", &Placer::_pageButtonArrow),
     field("_pageCalls", &Placer::_pageCalls), field("_pageButtonUpSfx", &Placer::_pageButtonUpSfx),
     field("_pageButtonDownSfx", &Placer::_pageButtonDownSfx)},
    {method("tapPage", &Placer::tapPage)});

namespace {
constexpr float loneCardScale = 0.9f;

float pageHeight() {
    Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
    return layer ? layer->height() : 0;
}
}  // namespace

void Placer::onStarted() {
    _cardsPerRow = std::max(1, _cardsPerRow);
    _pageLayout = !Helpers::is4CardLayoutSet();
    showPageButton(false);
    if (auto* round = Context::Get<BingoState>()) {
        round->onStateChanged.add(this, [this, round](MonoState*, MonoState*) { _swipeListening = round->playing(); });
        round->onOutOfBalls.add(this, [this] { _swipeListening = false; });
        round->onContinue.add(this, [this] { _swipeListening = true; });
    }
    if (auto* cards = Context::Get<ActiveCards>()) {
        cards->onCardsCreated.add(this, &Placer::reposition);
        cards->player().onDaubbed.add(this, [this](auto&&...) { nextFrame([this] { countCalls(); }); });
    }
    if (auto* caller = Context::Get<BingoBallCaller>())
        caller->onBallCalled.add(this, [this](auto&) { nextFrame([this] { countCalls(); }); });
}

void Placer::onFrame() {
    if (_laidOutIn && *_laidOutIn != object().parent()->size())  // the window has another size
        _gatheredIn ? layoutSingle(0, false) : reposition();
    if (readsSwipes()) readSwipe();
}

// Layouts

void Placer::reposition() {
    showPage(0, true);
    showPage(1, true);
    if (_pageLayout)
        layoutPaged();
    else
        layoutSingle(0, true);
}

void Placer::setAllCards(double duration, Vec2 most) {
    _pageLayout = _swipeEnabled = false;
    _gatheredIn = most;
    showPage(0, true);
    showPage(1, true);
    layoutSingle(duration, false);
}

void Placer::layoutSingle(double duration, bool centerCards) {
    constexpr float bleed = 26, overlap = 5;  // the cards' own margins may leave the area and meet
    std::erase_if(_cards, [](auto& card) { return !card; });
    if (_cards.empty()) return;
    _turn.kill();
    showPageButton(false);
    _laidOutIn = object().parent()->size();

    Vec2 before = object().localPosition();
    takeArea();
    Vec2 shift = before - object().localPosition();
    if (_freePlace) _freePlace->setLocalPosition(_freePlace->localPosition() + shift);

    using Rows = SharedBingoCard::Rows;
    Rows rows = _cards.size() > 2 ? Rows::Two : Rows::One;
    float columns = _cards.size() > 1 ? 2 : 1;
    Vec2 room = object().size(), most = _gatheredIn.value_or(room);
    Vec2 area = Vec2{std::min(room.x, most.x), std::min(room.y, most.y)} + Vec2{bleed, bleed};
    float upper = _cards[0]->heightFor(rows), lower = rows == Rows::Two ? _cards[2]->heightFor(rows) : 0;
    float scale = area.y / (upper + lower);
    float width = _cards[0]->widthFor(rows, area.x / columns / scale);
    scale = std::min(scale, area.x / (columns * width));

    float shown = scale * (columns > 1 ? 1 : loneCardScale);
    tellGap(shown * (upper + lower));

    for (size_t i = 0; i < _cards.size(); ++i) {
        SharedBingoCard& card = *_cards[i];
        card.object().setLocalPosition(centerCards ? Vec2{} : card.object().localPosition() + shift);
        float height = card.heightFor(rows);
        float aside = (columns > 1 ? scale * width / 2 : 0) - overlap;
        float fromSeam = static_cast<int>(i) < _cardsPerRow ? height : -height;
        float y = rows == Rows::Two ? scale * (lower - upper + fromSeam) / 2 : 0;
        card.moveTo({i % 2 ? aside : -aside, y}, {width, height}, shown, duration);
        if (i == 2) fillFreePlace({aside, y}, scale * height, duration);
    }
}

// Cards that are gathered after the round keep to the plain area: what comes then needs the room around them.
void Placer::takeArea() {
    constexpr float padding = 12;
    float width = object().parent()->width();
    if (_topBar && !_gatheredIn && _cards.size() > 2 && width >= _wideFrom) {
        _topBar->standInColumn(width / 2);
        object().setOffsetMin({0, padding - _wideBelow});
        object().setOffsetMax({-_topBar->columnWidth(), _wideAbove - padding});
        return;
    }
    if (_topBar) _topBar->lieInRow();
    object().setOffsetMin({0, padding});
    object().setOffsetMax({0, -padding});
}

void Placer::tellGap(float heightOfCards) {
    constexpr float toCounters = 22;
    if (_topBar) _topBar->leaveGap(toCounters + (object().height() - heightOfCards) / 2);
}

void Placer::layoutPaged() {
    constexpr float gap = 8;
    std::erase_if(_cards, [](auto& card) { return !card; });
    if (_cards.empty()) return;
    _turn.kill();
    _laidOutIn = object().parent()->size();
    showPageButton(hasPages());
    _swipeEnabled = hasPages() && Helpers::settingBool("swipe_enabled", false);
    object().setOffsetMin({0, hasPages() ? _bottomPadding : 0});
    object().setOffsetMax({0, _topPadding});

    constexpr auto rows = SharedBingoCard::Rows::One;
    Vec2 area = object().size();
    bool alone = _cards.size() == 1;
    float height = _cards[0]->heightFor(rows);
    float width = _cards[0]->widthFor(rows, (area.x * height / area.y - gap) / (alone ? 1 : 2));
    float scale = std::min(area.x / ((alone ? 1 : 2) * width + gap), area.y / height);
    tellGap(scale * height);
    for (size_t i = 0; i < _cards.size(); ++i) {
        float aside = alone ? 0 : scale * width / 2;
        float y = static_cast<int>(i) < _cardsPerRow ? 0 : -pageHeight();
        _cards[i]->moveTo({i % 2 ? aside : -aside, y}, {width, height}, scale * (alone ? loneCardScale : 1), 0);
        if (i == 2) fillFreePlace({aside, y}, scale * height, 0);
    }
    _originY = object().anchoredPosition().y;
    object().setAnchoredPosition({0, _originY + static_cast<float>(_curPage) * pageHeight()});
}

// Beside a third card somebody stands where the fourth would be.
void Placer::fillFreePlace(Vec2 position, float height, double seconds) {
    if (!_freePlace) return;
    _freePlace->setActive(_cards.size() == 3);
    tween::moveLocalTo(_freePlace, position, seconds);
    tween::scaleTo(_freePlace, std::min(1.f, height / _freePlace->height()), seconds);
}

// Pages

void Placer::showPage(int page, bool shown) {
    for (size_t i = 0; i < _cards.size(); ++i)
        if (_cards[i] && (i > 1) == (page == 1)) _cards[i]->object().setActive(shown);
}

void Placer::showPageButton(bool shown) {
    if (_pageButtonArea) _pageButtonArea->setActive(shown);
}

// Called numbers on the page that he does not see.
void Placer::countCalls() {
    auto* round = Context::Get<BingoInformation>();
    if (!_pageCalls || !round || !hasPages()) return;
    auto waiting = std::ranges::count_if(round->missedCells(), [this](BingoCardCell* cell) {
        return cell->activeCell() && isInvisible(*cell->activeCell()->parentCard());
    });
    _pageCalls->setText(std::to_string(waiting));
    _pageCalls->object().parent()->setActive(waiting > 0);
}

void Placer::allowPaging(bool allowed) {
    _canPage = allowed;
    if (_pageButton) _pageButton->setEnabled(allowed);  // deaf for a moment, without turning grey
}

bool Placer::isInvisible(const SharedBingoCard& view) const {
    bool second = std::find(_cards.begin(), _cards.end(), &view) - _cards.begin() > 1;
    return hasPages() && second != (_curPage == 1);
}

void Placer::tapPage() {
    if (!_canPage || !_swipeListening || !hasPages()) return;
    SoundPlayer::PlaySoundClip(_curPage == 0 ? _pageButtonDownSfx : _pageButtonUpSfx);
    doChangePage();
}

void Placer::doChangePage() {
    if (!hasPages()) return;
    allowPaging(false);
    _curPage = 1 - _curPage;
    showPage(_curPage, true);
    countCalls();
    Sequence(this)
        .append(tween::turnTo(_pageButtonArrow, -180.f * static_cast<float>(_curPage), 0.15, tween::Turn::Full))
        .call([this] { allowPaging(true); });
    _turn.kill();
    _turn = Sequence(this);
    _turn.append(tween::moveYTo(object(), _originY + static_cast<float>(_curPage) * pageHeight(), 0.25)).call([this] {
        showPage(1 - _curPage, false);
    });
}

void Placer::animateToTopCards() {
    if (_curPage == 1) doChangePage();
}

void Placer::tapPageAnimation() {
    if (!hasPages()) return;
    if (_pageButtonGlow) {
        tween::scaleTo(_pageButtonArea, 1.15f, 0.3).loops(6, Loop::Yoyo);
        tween::fadeTo(_pageButtonGlow, 1, 0.3).loops(6, Loop::Yoyo);
    }
    for (double delay : {0.5, 1.2}) afterSeconds(delay, [this] { doChangePage(); });
}

// Swipes

bool Placer::readsSwipes() const {
    return _swipeEnabled && _swipeListening && PlatformProfile::current().system != PlatformProfile::System::Web;
}

bool Placer::turnsPage(Vec2 way) const {
    float far = Helpers::settingFloat("swipe_y_min", 0), straight = Helpers::settingFloat("swipe_x_max", 0);
    return (_curPage == 0 ? way.y : -way.y) > far && std::abs(way.x) < straight;
}

// Only the first finger counts.
void Placer::readSwipe() {
    const std::vector<Touch>& touches = Input::current().touches();
    for (const Touch& touch : touches) {
        if (touch.id != touches.front().id) continue;
        if (touch.phase == Touch::Phase::Began) _swipe = Swipe{touch.id, touch.position};
        if (touch.phase != Touch::Phase::Ended || !_swipe || _swipe->finger != touch.id) continue;
        if (turnsPage(touch.position - std::exchange(_swipe, std::nullopt)->start)) tapPage();
    }
}
