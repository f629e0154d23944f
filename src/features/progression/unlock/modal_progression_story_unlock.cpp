#include "features/progression/unlock/modal_progression_story_unlock.hpp"

#include "common/content/content_slot.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/progression/story/story.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"

using StoryUnlock = ModalProgressionStoryUnlock;

const ClassInfo StoryUnlock::info(
    "ModalProgressionStoryUnlock", &MonoModal::info, makes<StoryUnlock>(),
    {field("_bookArea", &StoryUnlock::_bookArea), field("_book", &StoryUnlock::_book),
     field("_bookImage", &StoryUnlock::_bookImage), field("_bookTitle", &StoryUnlock::_bookTitle),
     field("_blurbText", &StoryUnlock::_blurbText), field("_chains", &StoryUnlock::_chains),
     field("_buttonArea", &StoryUnlock::_buttonArea), field("_button", &StoryUnlock::_button),
     field("_mascotArea", &StoryUnlock::_mascotArea), field("_mascotBlurb", &StoryUnlock::_mascotBlurb),
     field("_mascotAnim", &StoryUnlock::_mascotAnim), field("_animCurve", &StoryUnlock::_animCurve)},
    {method("tapToLobby", &StoryUnlock::tapToLobby)});

namespace {
const DialogSample unlockSample("story_unlock_*", [] { StoryUnlock::Make({}, "story_unlock_well_behaved_ghost"); });
}  // namespace

void StoryUnlock::Make(Step<StoryUnlock> initialization, const Text& prefabKey) {
    MonoModal::Make<StoryUnlock>(std::move(initialization), prefabKey);
}

StoryUnlock& StoryUnlock::setCallback(Action callback) {
    _callback = std::move(callback);
    return *this;
}

void StoryUnlock::make() {
    MonoModal::make();
    if (_isLastStory) return leave();
    Map row = data().value_or(Map());
    if (row.has("book") && _bookImage) Helpers::SetContent(_bookImage.get(), row["book"]);
    if (std::optional<Story> story = Story::find(static_cast<int32_t>(row["story_recipe_node"].integer()))) {
        _bookTitle->setText(story->title());
        _blurbText->setText(StringLocalized("story_unlocked_quip", {story->title()}).value());
    }
    animateIn();
}

void StoryUnlock::animateIn() {
    Renderer::dissolve();
    auto popIn = [this](const Ref<Object>& part) {
        part->setScale(0);
        return tween::scaleTo(part, 1, 0.5).ease(AnimationCurveLibrary::GetCurve(_animCurve));
    };
    _intro = Sequence(this)
                 .call([this] { _mascotAnim->playCustom("intro", false); })
                 .append(popIn(_bookArea))
                 .join(popIn(_mascotArea))
                 .call([this] {
                     _mascotAnim->playExciteOnStart();
                     animateBook();
                 })
                 .append(popIn(_mascotBlurb))
                 .append(popIn(_buttonArea))
                 .wait(0.25)
                 .call([this] { tween::scaleTo(_button, 1.1f, 1).ease(Ease::InOutSine).loops(-1, Loop::Yoyo); });
}

// It bobs, and its chains light up twice: they will not hold for long.
void StoryUnlock::animateBook() {
    tween::moveYTo(_book, 25, 1.5).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
    for (const Ref<Image>& chain : _chains)
        Sequence(this).append(tween::overlayTo(chain, 1, 0.25).loops(4, Loop::Yoyo)).wait(1).loops(-1);
}

void StoryUnlock::tapToLobby() {
    if (std::exchange(_leaving, true)) return;
    _intro.kill();
    Sequence outro(this);
    outro.append(tween::moveYTo(_mascotArea, -700, 0.5));
    for (const Ref<Object>& part : {_bookArea, _buttonArea, _mascotBlurb}) outro.join(tween::scaleTo(part, 0, 0.5));
    outro.call([this] { leave(); });
}

void StoryUnlock::leave() {
    Renderer::dissolve();
    close();
    Helpers::leave();
}

void StoryUnlock::close() {
    Action callback = std::exchange(_callback, {});
    MonoModal::close();
    if (callback) callback();
}
