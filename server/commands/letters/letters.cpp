/*
 * Keeps the players' letter boxes: it puts letters in, lets their owner read, open, answer and
 * delete them, and clears out old ones. Players' messages, returned gifts and the letters of other
 * commands all pass through sendLetter, which writes one row into the reader's "messages". A gift
 * travels in that row as an attachment, and "att_opened" decides whether it can still be had, so
 * whatever hands it out must also set that column or delete the row. Whether a letter is welcome
 * is decided by takesLetters, which has to be asked before sendLetter.
 */
#include "server/commands/letters/letters.hpp"

#include <set>

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/gift_rules.hpp"
#include "common/rules/typed_words.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/chat/rude_words.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/others.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

namespace {
// The folder that new letters go into, and the one whose row in "message_folders" holds the sender
// rules.
constexpr int32_t inbox = 1;

bool holdsGift(const TabulonRow& letter) {
    return letter.getInt("att_opened") == 0 && TabulonML::HasTabulonMLContent(letter.getString("attachment").view());
}

// With whoever wrote them: the box shows their names, and answers to them.
void syncLetters(CommandCall& call) {
    // A set, so that somebody who wrote ten letters is told about once. Letters of the game
    // itself, with sender 0, name nobody.
    std::set<std::string> senders;
    for (TabulonRow& letter : call.me()["messages"])
        if (letter.getLong("sender") > 0) senders.insert(letter.getString("sender").string());
    for (const std::string& sender : senders) tellAbout(call, sender);
}

// A folder or sender of -1 stands for any. Letters already read keep the time of their first
// reading.
void markRead(CommandCall& call) {
    int64_t folder = call.number("folderId"), sender = call.number("senderId");
    for (TabulonRow& letter : call.me()["messages"])
        if (letter.getLong("read_time") == 0 && (folder == -1 || letter.getLong("folder") == folder) &&
            (sender == -1 || letter.getLong("sender") == sender))
            letter.set("read_time", call.now);
}

TabulonRow& needLetter(CommandCall& call) {
    TabulonRowPtr letter = call.me()["messages"]->get(call.number("messageId"));
    call.need(letter != nullptr);
    return *letter;
}

// A letter with an unopened gift is refused. The shared pointer keeps the row alive after it has
// left the set, since the announcement passes it on by reference.
void throwAway(CommandCall& call) {
    TabulonRowPtr letter = needLetter(call).shared_from_this();
    call.need(!holdsGift(*letter));
    call.me()["messages"]->delete_(letter.get());
    announce(call, LetterThrownAway{*letter});
}

// One letter's gift, or those of all.
void openGifts(CommandCall& call) {
    std::vector<TabulonRowPtr> letters;
    if (call.parameters.has("messageId"))
        letters.push_back(needLetter(call).shared_from_this());
    else
        letters = call.me()["messages"]->toList();
    // This is what makes a gift come only once: a letter already opened drops out here, and if
    // none is left the command is refused.
    std::erase_if(letters, [](const TabulonRowPtr& letter) { return !holdsGift(*letter); });
    call.need(!letters.empty());

    // All gifts are merged into one payout, so that the reply tells of a single reward however
    // many letters were opened.
    TabulonMLPtr gifts = TabulonML::Make(List());
    for (const TabulonRowPtr& letter : letters) {
        letter->set("att_opened", 1);
        gifts->merge(letter->getZML("attachment"));
    }
    call.reward(gifts->asArray());
}

// What players write to each other

// So that nobody's box is flooded, whatever its owner throws away.
bool countLetter(CommandCall& call, User& reader) {
    // Rows of other days are deleted on the way, so a reader's count starts afresh each day. The
    // sum is taken before this letter is added, the reader's own count after it: the 20th letter
    // to one reader and the 100th of the day still pass, the 21st and the 101st do not.
    constexpr int64_t aDayToOne = 20, aDay = 100;
    int64_t today = 0;
    TabulonRowSet& written = *call.me()["_letters_written"];
    for (TabulonRow& to : &written) {
        if (to.getLong("day") != call.today())
            written.delete_(&to);
        else
            today += to.getLong("count");
    }
    TabulonRowPtr row = written.getOrCreate(reader.id());
    row->set("day", call.today());
    row->set("count", row->getLong("count") + 1);
    return today < aDay && row->getLong("count") <= aDayToOne;
}

// As it was typed, but no longer than a page: further lines run on.
std::string onOnePage(std::string_view typed) {
    // The first line has no break before it, so 11 breaks stay and the 12th becomes a space.
    constexpr int mostLines = 12;
    std::string page(Strings::trim(typed));
    int lines = 1;
    for (char& c : page)
        if (c == '\n' && ++lines > mostLines) c = ' ';
    return page;
}

// The count comes last of the checks, so that a letter refused for another reason does not use up
// the day's allowance.
void write(CommandCall& call) {
    constexpr int notTaken = -5, rude = -6, enough = -7;
    constexpr size_t quoted = 70;
    Text message(onOnePage(call.text("message")));
    auto longest = static_cast<size_t>(Helpers::settingInt("message_p2p_max_length", 0));
    call.need(!TypedWords::blank(message.view()) && TypedWords::fit(message.view(), longest));
    User& reader = call.needPlayer("userId");
    call.need(&reader != &call.me() && Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId));
    call.need(takesLetters(call, reader, call.me()), notTaken);
    call.need(!isRude(call.definitions, message.view()), rude);
    call.need(countLetter(call, reader), enough);

    Letter letter{.sender = call.player(), .typed = message};
    // Words are quoted only from a letter in the player's own box that this very reader has typed.
    // Otherwise the letter still goes out, but without a quotation, so nobody is shown words as
    // his that he never wrote.
    TabulonRowPtr answered = call.me()["messages"]->get(call.number("replyTo"));
    if (answered && answered->getString("sender") == reader.id() && answered->getInt("p2p") == 1)
        letter.reply = Elements::first(answered->getString("body").view(), quoted);
    sendLetter(call, reader, letter);
}

// The number picks a word, and the word is stored: 2 becomes "Relationship". "Default" at 0 only
// fills its place and cannot be chosen; 4 and above are refused.
void setSenderRules(CommandCall& call) {
    constexpr const char* rules[] = {"Default", "All", "Relationship", "None"};
    int64_t chosen = call.number("newSenderRules");
    call.need(call.number("messageFolderId") == inbox && chosen >= 1 && chosen < std::ssize(rules));
    call.me()["message_folders"]->getOrCreate(inbox)->set("sender_rules", rules[chosen]);
    call.reply.set("newSenderRules", rules[chosen]);
}

const Command letterCommands[] = {
    {"MessagesSync", syncLetters},         {"MessagesRead", markRead}, {"MessagesDelete", throwAway},
    {"MessagesOpenAttachment", openGifts}, {"MessagesCompose", write}, {"MessagesSetSenderRules", setSenderRules},
};

// What somebody has parted with for him is not lost with the letter. A keepsake joins those of its week.
void keepGift(CommandCall& call, const TabulonRow& letter) {
    if (!holdsGift(letter)) return;
    TabulonMLPtr gift = letter.getZML("attachment");
    letter.getLong("until") > 0 ? call.pay(gift->asArray()) : Unclaimed::layBy(call, *gift);
}

// He has never had it in his hands. An invitation ends for the club as well, and regulars write every day.
bool waitsForHim(const TabulonRow& letter) {
    // A typed letter has the player's words as its body, so "p2p" is looked at too: someone who
    // writes just "12" has not sent an invitation.
    bool invites = letter.getInt("p2p") == 0 && letter.getInt("body") == Letter::clubInvitation;
    return letter.getLong("read_time") == 0 && letter.getLong("until") == 0 && !invites &&
           !Regular::find(letter.getLong("sender"));
}

// A letter is due at its "until" or, without one, a lifetime after it was sent. If it still waits
// for its reader it stays for one more lifetime; the "until" it gets here makes waitsForHim false
// the next time, so this happens once.
const Settling throwOldLettersAway("letters", [](CommandCall& call, Elapsed) {
    const int64_t lifetime = Helpers::settingInt(Constants::Settings::LetterLifetime);
    TabulonRowSet& letters = *call.me()["messages"];
    for (TabulonRow& letter : &letters) {
        int64_t until = letter.getLong("until");
        if (until == 0) until = letter.getLong("send_time") + lifetime;
        if (call.now < until) continue;
        // Must come before "until" is set below, because keepGift tells by it whether to pay at
        // once or lay the gift by.
        keepGift(call, letter);
        if (!waitsForHim(letter)) {
            letters.delete_(&letter);
            continue;
        }
        // The gift has just been kept for him, so the letter that stays must not give it again.
        letter.set("att_opened", 1);
        letter.set("until", call.now + lifetime);
    }
});
}  // namespace

namespace {
// A gift already in text form is stored as it is; writing it as JSON would put quotes around it.
Text giftAsText(const Value& gift) {
    if (gift.ifText()) return Text(gift.text());
    return gift.none() ? Text("[]") : Text(Json::write(gift));
}
}  // namespace

// The row says by "p2p" whether "body" holds typed words or the number of a template. "reply" and
// "until" are written only when there is something to say.
void sendLetter(CommandCall& call, User& to, const Letter& letter) {
    if (to.getInt("regular") == 1) return;
    // Numbers are never given again: a late command about an old letter must not reach a new one.
    TabulonRowPtr own = to.personal();
    int64_t id = own->getLong("last_letter") + 1;
    own->set("last_letter", id);

    Map columns{{"sender", std::to_string(letter.sender)},
                {"send_time", letter.time > 0 ? letter.time : call.now},
                {"read_time", 0},
                {"folder", inbox},
                {"p2p", letter.typed.empty() ? 0 : 1},
                {"body", letter.typed.empty() ? Text(std::to_string(letter.text)) : letter.typed},
                {"vars", Json::write(letter.vars)},
                {"metadata", Json::write(letter.metadata)},
                {"attachment", giftAsText(letter.gift)},
                {"att_opened", 0}};
    if (letter.sender > 0) {
        User& sender = call.world.user(std::to_string(letter.sender));
        columns.set("sender_name", sender.name());
    }
    if (!letter.reply.empty()) columns.set("reply", letter.reply);
    if (letter.until > 0) columns.set("until", letter.until);
    TabulonRowPtr row = to["messages"]->getOrCreate(id);
    for (auto& [column, value] : columns) row->set(column, value);
}

// A reader who has set no rules takes letters from whoever is not blocked. areClose is given only
// one user, so it must get the one of the two who is not the player.
bool takesLetters(CommandCall& call, User& reader, User& writer) {
    TabulonRowPtr folder = reader["message_folders"]->get(inbox);
    Text rules = folder ? folder->getString("sender_rules") : Text();
    User& other = &reader == &call.me() ? writer : reader;
    return reader.getInt("account_deleted") != 1 && !areApart(reader, writer) && rules != "None" &&
           (rules != "Relationship" || GiftRules::areClose(other));
}

// Gifts of the game and of regulars are not sent back. The returned letter has no sender, and
// keeps its "until", so a keepsake still ends with its week.
void returnGifts(CommandCall& call) {
    constexpr int32_t cameBack = 19035;
    for (TabulonRow& letter : call.me()["messages"]) {
        int64_t sender = letter.getLong("sender");
        if (sender <= 0 || Regular::find(sender) || !holdsGift(letter)) continue;
        User& giver = call.world.user(std::to_string(sender));
        sendLetter(
            call, giver,
            {.text = cameBack, .gift = letter.getZML("attachment")->asArray(), .until = letter.getLong("until")});
    }
}

// Looks in both lists, so the order of the two does not matter.
bool areApart(User& one, User& other) {
    return one["blocked"]->get(other.id()) || other["blocked"]->get(one.id());
}
