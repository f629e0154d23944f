#include "lobby/postgame/steps/post_game_step_progression.hpp"

#include "base/value/convert.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/postgame/frame/modal_post_game.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"

using InkBook = ModalPostGameProgressionBookBase;

namespace {
// The tokens have a line of their own.
Text giftsBesideTokens(TabulonML& payout) {
    using namespace Constants::Currencies;
    std::string gifts;
    for (auto [currency, name] :
         {std::pair(PinkTicketId, "currency_pink_tickets"), {RandomPowerUpId, "currency_power_ups"}})
        if (int32_t amount = BookPayout::tokensOf(payout, currency); amount > 0)
            gifts += (gifts.empty() ? "+" : "\n+") + std::to_string(amount) + " " +
                     StringLocalized(name, {amount}).value().string();
    return gifts;
}
}  // namespace

bool PostGameStepProgression::isAvailable() {
    return inkOfRound() > 0 && !bookKey().empty();
}

Text PostGameStepProgression::bookKey() const {
    const Map& roomData = room()->prefabData();
    return (roomData.has("post_game_book") ? roomData["post_game_book"] : _data["modal_key"]).text();
}

std::optional<Story> PostGameStepProgression::story() const {
    return InkBook::storyOf(Helpers::GetPrefabData(bookKey()).value_or(Map()));
}

bool PostGameStepProgression::isMoment() {
    std::optional<Story> told = story();
    return !told || (!told->isRestored() && told->ink() >= told->inkAtEndOf(told->currentChapter()));
}

bool PostGameStepProgression::leadsAway() {
    std::optional<Story> told = story();
    return told && StoryClaim::finishes(*told);
}

void PostGameStepProgression::settle() {
    _claim = InkBook::claim(Helpers::GetPrefabData(bookKey()).value_or(Map()));
}

void PostGameStepProgression::whenSettled(Action call) {
    _claim ? _claim->whenAnswered(WaitingVeil::until(std::move(call))) : call();
}

std::vector<PostGameNews> PostGameStepProgression::news() {
    std::optional<Story> told = story();
    if (!told) return {};
    std::vector<PostGameNews> news;
    int32_t chapter = told->currentChapter();
    if (_claim)
        for (int32_t finished = _claim->firstChapter(); finished < chapter; ++finished)
            news.push_back({.picture = told->chapterPicture(finished),
                            .amount = 1,
                            .words = StringLocalized("postgame_chapter_number", {finished}).value(),
                            .reasons = giftsBesideTokens(
                                *_claim->payoutOf(told->chapters()[static_cast<size_t>(finished - 1)]->id())),
                            .title = StringLocalized("postgame_restored").value(),
                            .sash = unseen()});
    Text words =
        told->isRestored()
            ? told->title()
            : StringLocalized("postgame_chapter", {chapter, static_cast<int32_t>(100 * told->share(chapter))}).value();
    news.push_back({"icons/ink", inkOfRound(), words});
    return news;
}

int32_t PostGameStepProgression::ownTokens() const {
    return _claim ? BookPayout::tokensOf(*_claim->wholePayout()) : 0;
}

void PostGameStepProgression::progressionPostGameBook(const Action& callback, Shown shown) {
    open<InkBook>(bookKey(), callback, [this, callback, shown](InkBook& book) {
        _book = &book;
        book.setFinishCallback(callback);
        if (_postGameQueue.hasMore(*this)) book.setAskedFor();
        if (shown == Shown::Ending) book.setEndingOnly();
        if (!_claim) settle();
        book.setClaim(_claim);
        book.onPrompt.add(this, [this](bool waits) { _postGameQueue.giveWay(waits); });
        book.onEnding.add(this, [this] {
            _ending = true;
            if (ModalPostGame* frame = _postGameQueue.modalPostGame()) frame->disableButtons();
        });
    });
}

void PostGameStepProgression::skipStep(Action completeCallback) {
    if (_ending) return;  // the book leads to the lobby
    std::optional<Story> read = story();
    bool endsStory = _book ? _book->endsStory() : read && StoryClaim::finishes(*read);
    if (_book) {
        _book->setFinishCallback({});
        _book->close();
    }
    if (endsStory) return progressionPostGameBook(completeCallback, Shown::Ending);
    _skipped = true;

    // The next round's dialog shows the chapter that he is in by then.
    if (!_claim) settle();
    whenSettled(std::move(completeCallback));
}
