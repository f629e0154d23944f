#include "features/progression/restoring/story_figure.hpp"

#include "common/templates/templates.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "features/progression/mascot/speech_bubble.hpp"

const ClassInfo StoryFigure::info("StoryFigure", &Component::info, makes<StoryFigure>(),
                                  {field("_mascotAnchor", &StoryFigure::_mascotAnchor),
                                   field("heroQuipText", &StoryFigure::heroQuipText)});

void StoryFigure::load(const Text& source) {
    Helpers::CreateSceneObject(source, [this](Object& made) { _puppet = made.get<Puppet>(); }, _mascotAnchor.get());
}

void StoryFigure::perform(const Text& clip) {
    if (!_puppet) return;
    _puppet->play(clip);
    _puppet->queue("idle", true);
}

void StoryFigure::keepUp(const Text& clip) {
    if (_puppet) _puppet->play(clip, true);
}

void StoryFigure::tell(const Text& clip) {
    if (!_puppet) return;
    _puppet->play(clip);
    _puppet->queue("talk", true);
}

void StoryFigure::say(const Text& words, double seconds, const Text& clip) {
    heroQuipText->setText(words);
    perform(clip);
    _speech.kill();
    _speech = SpeechBubble::show(*heroQuipText->object().parent(), seconds);
}
