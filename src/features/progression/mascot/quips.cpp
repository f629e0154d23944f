#include "features/progression/mascot/quips.hpp"

#include "common/localization/game_texts.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/files/settings.hpp"
#include "engine/puppet/puppet.hpp"
#include "features/progression/mascot/speech_bubble.hpp"

const ClassInfo Quips::info("Quips", &Component::info, makes<Quips>(),
                            {field("_speaker", &Quips::_speaker), field("_occasion", &Quips::_occasion),
                             field("_introduction", &Quips::_introduction), field("_silence", &Quips::_silence),
                             field("_bubble", &Quips::_bubble), field("_label", &Quips::_label)},
                            {method("speak", &Quips::speak)});

void Quips::onStarted() {
    gatherLines();
    if (_bubble) _bubble->setActive(false);
    if (_silence >= 0) afterSeconds(_silence, [this] { speak(); });
}

void Quips::gatherLines() {
    std::vector<Text> lines;
    for (auto& [key, text] : GameTexts::all())
        if (key.view().starts_with(_occasion.view()) && text["speaker"].text() == _speaker) lines.push_back(key);
    _lines = Bag<Text>(lines);
}

void Quips::speakAbout(const Text& occasion) {
    if (std::exchange(_occasion, occasion) != occasion) gatherLines();
    speak();
}

void Quips::speak() {
    std::string known = "met_" + _speaker.string();  // on this device
    if (!_introduction.empty() && !Settings::current().has(known)) {
        Settings::current().set(known, 1);
        return say(_introduction);
    }
    if (_lines.Count() > 0) say(_lines.Pick());
}

void Quips::say(const Text& key) {
    if (!_bubble || !_label) return;
    _label->setText(StringLocalized(key).value());
    if (auto* puppet = object().get<Puppet>(); puppet && puppet->has("talk")) puppet->playOnce("talk");

    constexpr double perLetter = 0.06, least = 2.5;
    _speech.kill();
    _speech = SpeechBubble::show(*_bubble, least + perLetter * static_cast<double>(_label->text().view().size()));
}
