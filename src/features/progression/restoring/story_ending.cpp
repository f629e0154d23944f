#include "features/progression/restoring/story_ending.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/audio/music_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/progression/mascot/quip_motion.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/progression/restoring/story_figure.hpp"
#include "features/progression/story/story.hpp"
#include "fx/tween/overlays.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "fx/typing/teletype.hpp"

const ClassInfo StoryEnding::info(
    "StoryEnding", &Component::info, makes<StoryEnding>(),
    {field("_window", &StoryEnding::_window),
     field("_storyCompleteFullScreenImage", &StoryEnding::_storyCompleteFullScreenImage),
     field("_comeback", &StoryEnding::_comeback), field("_dim", &StoryEnding::_dim),
     field("_textArea", &StoryEnding::_textArea), field("_restoredText", &StoryEnding::_restoredText),
     field("_heroName", &StoryEnding::_heroName), field("_sparkles", &StoryEnding::_sparkles),
     field("_character", &StoryEnding::_character),
     field("_characterStoryCompleteOffScreenPosition", &StoryEnding::_characterStoryCompleteOffScreenPosition),
     field("_characterStoryCompleteOnScreenPosition", &StoryEnding::_characterStoryCompleteOnScreenPosition),
     field("_bubble", &StoryEnding::_bubble), field("_tapAdvanceImage", &StoryEnding::_tapAdvanceImage),
     field("storyTeletype", &StoryEnding::storyTeletype), field("_tapAdvanceButton", &StoryEnding::_tapAdvanceButton),
     field("_storyCompleteMusic", &StoryEnding::_storyCompleteMusic),
     field("_storyCompleteInterval", &StoryEnding::_storyCompleteInterval)},
    {method("tapAdvance", &StoryEnding::tapAdvance)});

namespace {
void turnMusicTo(float volume, double seconds) {
    if (MusicPlayer::SingletonExists()) MusicPlayer::Singleton().adjustMusicVolume(volume, seconds);
}
}  // namespace

void StoryEnding::play(const Story& story, const Object& pagePicture, Action done) {
    _done = std::move(done);
    object().setActive(true);
    for (const char* line : {"_complete_dialogue_1", "_complete_dialogue_2"})
        _storyCompleteQuips.emplace_back("s" + std::to_string(story.number()) + line, List{Game::Me()->name()});
    _restoredText->setText(StringLocalized("story_restored_text", {story.title()}).value());
    _heroName->setText(story.heroName());
    _character->load(story.hero());
    _character->object().setAnchoredPosition(_characterStoryCompleteOffScreenPosition);
    Helpers::SetContent(_storyCompleteFullScreenImage.get(), story.background());
    Helpers::SetContent(_comeback.get(), story.comeback(), Helpers::SlotSize::Keep,
                        [this] { _comeback->object().setActive(true); });

    _onPage = object().world().inverse().apply(pagePicture.worldRect());
    frameScene();
    if (_storyCompleteMusic) {
        turnMusicTo(0.3f, 1);
        SoundPlayer::PlaySoundClip(_storyCompleteMusic);
    }
    tween::fadeTo(_window, 1, 0.3).from(0.f);
    growTo(1).onComplete([this] { celebrate(); });
}

// The window lies between the page and the whole screen, and the scene always covers it.
void StoryEnding::frameScene() {
    constexpr Vec2 scene{2400, 1440};
    constexpr float corners = 56;  // stay outside the screen
    Vec2 size = mix(_onPage.size(), object().size() + Vec2{corners, corners}, _grown);
    _window->setSize(size);
    _window->setAnchoredPosition(mix(_onPage.centre(), Vec2{}, _grown));
    _storyCompleteFullScreenImage->object().setSize(scene * (std::max(size.x / scene.x, size.y / scene.y) * _zoom));
}

Tween StoryEnding::growTo(float share) {
    auto grow = [this](float grown) { _grown = grown, frameScene(); };
    return tween::between(this, _grown, share, 1, grow)
        .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOut1));
}

void StoryEnding::celebrate() {
    using enum AnimationEase;
    constexpr double pauses[] = {0.7, 0.3, 0};
    _textArea->object().setActive(true);
    tween::scaleTo(_textArea->object(), 1, 0.2).from(Vec2{});
    _zooming = tween::between(this, 1.f, 1.15f, 25, [this](float zoom) { _zoom = zoom, frameScene(); });
    TweenSequenceExtensions::DOFlashWhite(_storyCompleteFullScreenImage.get(), 0.2);
    tween::moveBy(_tapAdvanceImage, {-5, 0}, 0.5).loops(-1, Loop::Yoyo);

    Sequence show(this);
    for (size_t i = 0; i < std::min(_sparkles.size(), std::size(pauses)); ++i)
        TweenSequenceExtensions::AppendParticlesPlay(show, _sparkles[i].get()).wait(pauses[i]);
    show.wait(_storyCompleteInterval).call([this] {
        _bubble->setActive(true);
        _tapAdvanceButton->setInteractable(true);
        turnMusicTo(1, 1.5);
        sayLine();
    });
    show.append(tween::fadeTo(_dim, 0.5f, 0.5))
        .join(tween::fadeTo(_textArea, 0, 0.5))
        .join(tween::moveTo(_character->object(), _characterStoryCompleteOnScreenPosition, 0.5)
                  .ease(AnimationCurveLibrary::GetCurve(EaseOut)))
        .join(SpeechBubble::open(_bubble.get()).from(Vec2{}));
}

void StoryEnding::sayLine() {
    const StringLocalized& line = _storyCompleteQuips[_storyIndex];
    _character->tell(QuipMotion::clipOf(line.localizationsKey()));
    storyTeletype->play(line.value(), whileAlive(this, [this] { _character->keepUp("idle"); }));
}

void StoryEnding::tapAdvance() {
    if (storyTeletype->isTyping()) {
        storyTeletype->endNow();
        return _character->keepUp("idle");
    }
    ++_storyIndex < _storyCompleteQuips.size() ? sayLine() : end();
}

void StoryEnding::end() {
    const Easing& away = AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1);
    _tapAdvanceButton->setInteractable(false);
    _zooming.kill();
    Sequence(this)
        .append(growTo(0))
        .join(tween::moveTo(_character->object(), _characterStoryCompleteOffScreenPosition, 0.5).ease(away))
        .join(SpeechBubble::close(_bubble.get()))
        .join(tween::fadeTo(_dim, 0, 0.5).ease(away))
        .append(tween::fadeTo(_window, 0, 0.3))
        .wait(0.95)
        .call([this] {
            object().setActive(false);
            _done();
        });
}
