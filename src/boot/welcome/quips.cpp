#include "boot/welcome/quips.hpp"

#include "common/localization/game_texts.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"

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
    auto* group = _bubble ? _bubble->get<CanvasGroup>() : nullptr;
    if (!group || !_label) return;
    _label->setText(StringLocalized(key).value());
    if (auto* puppet = object().get<Puppet>(); puppet && puppet->has("talk")) puppet->playOnce("talk");

    constexpr double appearing = 0.16, perLetter = 0.06, least = 2.5;
    _speech.kill();
    _bubble->setActive(true);
    _bubble->setScale(0.9f);
    group->setAlpha(0);
    _speech = Sequence(this)
                  .append(tween::fadeTo(*group, 1, appearing))
                  .join(tween::scaleTo(*_bubble, 1, appearing))
                  .wait(least + perLetter * static_cast<double>(_label->text().view().size()))
                  .append(tween::fadeTo(*group, 0, appearing * 2))
                  .call([this] { _bubble->setActive(false); });
}
