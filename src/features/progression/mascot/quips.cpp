#include "features/progression/mascot/quips.hpp"

#include <algorithm>

#include "common/game/session.hpp"
#include "common/localization/game_texts.hpp"
#include "common/localization/string_localized.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/puppet/puppet.hpp"
#include "features/progression/mascot/next_line.hpp"
#include "features/progression/mascot/quip_motion.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/toasts/toast.hpp"

const ClassInfo Quips::info("Quips", &Component::info, makes<Quips>(),
                            {field("_speaker", &Quips::_speaker), field("_occasion", &Quips::_occasion),
                             field("_introduction", &Quips::_introduction), field("_silence", &Quips::_silence),
                             field("_bubble", &Quips::_bubble), field("_label", &Quips::_label)},
                            {method("speak", &Quips::speak)});

namespace {
// "Sign here. No, just take it." would leave him looking for a present.
bool needsItsMoment(std::string_view key) {
    constexpr std::string_view moments[] = {"quip_round_",    "quip_near_bingo_", "quip_reward_",
                                            "quip_level_up_", "quip_locked_",     "quip_craft_done_"};
    return std::ranges::any_of(moments, [key](std::string_view moment) { return key.starts_with(moment); });
}
}  // namespace

void Quips::onStarted() {
    if (_bubble) _bubble->setActive(false);
    if (_silence >= 0) afterSeconds(_silence, [this] { speak(); });
}

std::vector<Text> Quips::lines() const {
    std::vector<Text> lines;
    bool atAnyTime = _occasion == "quip_";
    for (auto& [key, text] : GameTexts::all())
        if (key.view().starts_with(_occasion.view()) && text["speaker"].text() == _speaker &&
            !(atAnyTime && needsItsMoment(key.view())))
            lines.push_back(key);
    return lines;
}

void Quips::speakAbout(const Text& occasion) {
    _occasion = occasion;
    Toast* toast = Toast::Showing();
    if (!toast || !_bubble || !toast->object().worldRect().overlaps(_bubble->worldRect())) speak();
}

void Quips::speak() {
    std::string player = Game::Me() ? Game::Me()->id().string() : "";
    std::string known = "met_" + player + "_" + _speaker.string();
    if (!_introduction.empty() && !Settings::current().has(known)) {
        Settings::current().set(known, 1);
        return say(_introduction);
    }
    std::vector<Text> lines = this->lines();
    if (!lines.empty()) say(lines[nextLine(_speaker.string() + "_" + _occasion.string(), lines.size())]);
}

void Quips::fallSilent() {
    _speech.kill();
    if (_bubble) SpeechBubble::close(_bubble.get(), 0.2);
}

void Quips::say(const Text& key) {
    if (!_bubble || !_label) return;
    _label->setText(StringLocalized(key).value());
    QuipMotion::play(object().get<Puppet>(), key);

    constexpr double perLetter = 0.06, least = 2.5;
    _speech.kill();
    _speech = SpeechBubble::show(*_bubble, least + perLetter * static_cast<double>(_label->text().view().size()));
}
