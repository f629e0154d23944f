#include "features/progression/restoring/story_figure.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "fx/tween/named_eases.hpp"

const ClassInfo StoryFigure::info("StoryFigure", &Component::info, makes<StoryFigure>(),
                                  {field("_mascotAnchor", &StoryFigure::_mascotAnchor),
                                   field("heroQuipText", &StoryFigure::heroQuipText)});

void StoryFigure::load(const Text& source) {
    Helpers::CreateSceneObject(
        source, [this](Object& made) { _puppet = made.get<Puppet>(); }, _mascotAnchor.get());
}

void StoryFigure::perform(const Text& clip) {
    if (!_puppet) return;
    _puppet->play(clip);
    _puppet->queue("idle", true);
}

void StoryFigure::keepUp(const Text& clip) {
    if (_puppet) _puppet->play(clip, true);
}

void StoryFigure::say(const Text& words, double seconds) {
    using enum AnimationEase;
    Object* bubble = heroQuipText->object().parent();
    heroQuipText->setText(words);
    bubble->setScale(0);
    bubble->setActive(true);
    perform("talk");
    _speech.kill();
    _speech = Sequence(this)
                  .append(tween::scaleTo(bubble, 1, 0.5).ease(AnimationCurveLibrary::GetCurve(EaseInOutElastic1)))
                  .wait(seconds)
                  .append(tween::scaleTo(bubble, 0, 0.5).ease(AnimationCurveLibrary::GetCurve(EaseIn1)))
                  .call([bubble] { bubble->setActive(false); });
}
