#include "base/life/callback.hpp"
#include "common/audio/sound_player.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "features/progression/mascot/quip_controller.hpp"
#include "features/progression/mascot/quip_motion.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/progression/shelf/shared_story_book_base.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/toasts/toast.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"

using Book = SharedStoryBookBase;

namespace {
constexpr float lockedGrey = 0.9f;
constexpr float behindTheBook = -420;  // so far down a figure cannot be seen, in its own units
constexpr float withoutUmbrella = 76;  // heroes rise so much higher than Mr. Ombry

const Easing& curve(AnimationEase ease) {
    return AnimationCurveLibrary::GetCurve(ease);
}

void sinkAndGo(Object* figure) {
    if (!figure) return;
    tween::moveYTo(figure, behindTheBook, 0.25).ease(Ease::InQuad).onComplete([figure] { figure->destroy(); });
}

void burstAt(const Text& effect, Object& place, Object& book) {
    Particles::burst(effect, book, place.worldRect().centre());
}
}  // namespace

// Its look

void Book::setLocked(bool locked) {
    cover->setGrey(locked ? lockedGrey : 0);
    lock->setActive(locked);
    for (const Ref<Object>& chain : chains) chain->setActive(false);  // they show when it pulls at them
}

void Book::enableBookInfo(bool enable) {
    bool faded = enable && !pureVersion && !stamp->activeSelf();
    readStoryButton->setActive(enable && !faded);
    title->object().setActive(!faded);
    if (pureVersion) return;
    bookInfo->setActive(faded);
    corruptionOpen->object().setActive(faded);
    if (faded) checkStars();
}

void Book::checkStars() {
    auto chapters = static_cast<int32_t>(_story->chapters().size());
    infoTitle->setText(_story->title());
    infoChapter->setText(StringLocalized("story_chapter_of", {getCurrentChapter(), chapters}).value());
    for (int32_t chapter = 1; const Ref<Image>& feather : featherImages) {
        Object& place = *feather->object().parent();
        place.setActive(chapter <= chapters);
        place.setScale(1);
        place.setRotation(0);
        if (chapter <= chapters) feather->setFillAmount(Story::inDrop(getChapterProgress(chapter)));
        ++chapter;
    }
}

// The figure rises from behind the book, unless that has closed before the figure's pack came. Where the pack does not
// come, the book does without.
void Book::setMascot(const Text& figure, const Text& clip) {
    sinkAndGo(diorama.get());
    diorama = &Object::make("diorama", dioramaParent.get());
    diorama->stretch();
    diorama->setAnchoredPosition({0, behindTheBook});
    TemplateSource source(figure);
    AssetBundleLoader::LoadAssetBundle(
        source.bundle, whileAlive(this, [=, this, place = diorama] {
            if (!place || place != diorama || !AssetBundleLoader::BundleExists(source.bundle)) return;
            Object* made = Helpers::CreateSceneObject(source, place.get());
            if (!made) return;
            made->setAnchor({0.5f, 0.5f});
            made->setPivot({0.5f, 0.5f});
            made->setAnchoredPosition({});
            auto* puppet = made->get<Puppet>();
            puppet->setTakesTaps(false);
            if (made->active()) puppet->playOnce(clip);  // else a dialog covers the lobby
            tween::flash(*puppet, 0.75);
            tween::moveYTo(place, puppet->puppet() == "ombry" ? 0 : withoutUmbrella, 0.5).ease(Ease::OutBack);
        }));
}

// Opening and closing

void Book::killBookAnimations() {
    activeSequenceOpen.kill();
    activeSequenceClose.kill();
}

void Book::animateOpenBook() {
    killBookAnimations();
    bool restored = stamp->activeSelf();
    enableBookInfo(true);
    Object* tray = restored ? readStoryButton.get() : featherParent.get();
    tray->setScale({1, 0});
    setMascot(restored ? _story->hero() : _story->villain(), restored ? "greet" : "talk");
    if (!restored) _story->load();  // else Play would lead to another place for a moment

    activeSequenceOpen = Sequence(this)
                             .append(tween::scaleTo(bookParent, 1.04f, 0.2))
                             .append(tween::scaleTo(bookParent, 1, 0.2))
                             .join(tween::scaleYTo(tray, 1.15f, 0.15).ease(Ease::OutSine))
                             .append(tween::scaleYTo(tray, 1, 0.1).ease(Ease::InSine));
    if (!restored && checkCleanse())
        activeSequenceOpen.append(doCleanseAnimation());
    else if (!restored)
        activeSequenceOpen.call([this] { playVillainQuip(); }).append(showOffFeathers());
    else if (checkCleanse())
        updateCraftingRowAnimationFlag();  // the player has seen it, but the server has not taken that
}

void Book::animateBookClosed() {
    killActiveQuip();
    killBookAnimations();
    sinkAndGo(std::exchange(diorama, nullptr).get());
    enableBookInfo(false);
    activeSequenceClose = Sequence(this).append(tween::scaleTo(bookParent, 1, 0.2));
}

// The full ones hop, and the one that is being filled wiggles.
Sequence Book::showOffFeathers() {
    Sequence all(this);
    for (int32_t chapter = 1; const Ref<Image>& feather : featherImages) {
        Object* place = feather->object().parent();
        if (!place->activeSelf()) break;
        if (feather->fillAmount() == 1)
            all.append(tween::scaleTo(place, 1.2f, 0.1).ease(Ease::OutSine))
                .append(tween::scaleTo(place, 1, 0.1).ease(Ease::InSine));
        else if (chapter == getCurrentChapter())
            all.append(tween::scaleTo(place, 1.35f, 0.1).ease(Ease::InSine))
                .join(tween::turnTo(place, 15, 0.1).ease(Ease::InSine))
                .append(tween::turnTo(place, -15, 0.1).ease(Ease::Linear).loops(4, Loop::Yoyo))
                .append(tween::turnTo(place, 0, 0.1).ease(Ease::OutSine))
                .join(tween::scaleTo(place, 1, 0.1).ease(Ease::OutSine));
        ++chapter;
    }
    return all;
}

void Book::playVillainQuip() {
    if (isPlayerBusy()) return;  // one voice at a time, and nobody speaks behind what he looks at
    std::optional<StringLocalized> quip = villainQuipController->getQuip(false);
    if (!quip || !diorama || diorama->childCount() == 0) return;
    Object& bubble = villainQuipController->object();
    if (Toast* toast = Toast::Showing(); toast && toast->object().worldRect().overlaps(bubble.worldRect())) return;
    villainQuipText->setText(quip->value());
    QuipMotion::play(diorama->getBelow<Puppet>(), quip->localizationsKey());
    activeQuipSequence = SpeechBubble::show(bubble, 5);
}

void Book::killActiveQuip() {
    activeQuipSequence.kill();
    if (villainQuipController) villainQuipController->object().setActive(false);
}

// Unlocking

Sequence Book::doUnlockAnimation() {
    Sequence strain(this);
    for (const Ref<Object>& chain : chains) {
        chain->setActive(true);
        chain->setScale({0, 1});
        strain.insert(0, tween::scaleXTo(chain, 1, 0.35).ease(Ease::OutBack));
    }
    lightBeams->setScale(0);
    lightBeams->setActive(true);
    SoundPlayer::PlaySound("effects/chest-shake");
    strain.insert(0, tween::shakeRotation(bookParent, 1, {.strength = {2, 0}}))
        .insertCall(1, [this] { chargeUpEffect->object().setActive(true); })
        .insert(1, tween::greyTo(*cover, 0, 3).ease(Ease::InQuad))
        .insert(1, tween::scaleTo(bookParent, 0.88f, 3))
        .insert(1, tween::shakeRotation(lock, 3, {.strength = {9, 0}, .fade = false}))
        .insert(1, tween::scaleTo(lightBeams, 1, 3))
        .insert(1, tween::turnBy(lightBeams, 90, 3).ease(Ease::InQuad));
    return TweenSequenceExtensions::InsertSound(strain, 1, "effects/ink-fill");
}

void Book::endStraining() {
    chargeUpEffect->object().setActive(false);
    tween::scaleTo(lightBeams, 0, 0.5).ease(Ease::InBack).onComplete([beams = lightBeams] { beams->setActive(false); });
    tween::scaleTo(bookParent, 1, 0.3).ease(Ease::OutBack, 5);
}

Sequence Book::animateChains() {
    SoundPlayer::PlaySound(modal->storyUnlockSound());
    for (const char* effect : {"broken-chain", "star-burst", "petals"}) burstAt(effect, *lock, object());
    for (const Ref<Object>& chain : chains) chain->setActive(false);
    return Sequence(this)
        .append(tween::flash(*cover, 0.5))
        .join(tween::scaleTo(lock, 1.8f, 0.35))
        .join(tween::fadeTo(lock, 0, 0.35))
        .call([this] { setLocked(false); });
}

// Restoring

Sequence Book::doCleanseAnimation() {
    lockTray(true);
    cleanseQuill->setScale(0);
    cleanseQuill->setActive(true);
    Sequence cleanse(this);
    TweenSequenceExtensions::AppendSound(cleanse.wait(0.5), modal->cleanseSfx())
        .append(tween::scaleTo(cleanseQuill, 1, 0.5).ease(curve(AnimationEase::EaseInOut1)))
        .join(animateFeathers())
        .append(writeAcrossTheCover())
        .append(tween::overlayTo(*cover, Colour::white, 0.9f, 0.4))
        .join(tween::scaleTo(cleanseQuill, 0, 0.4).ease(Ease::InBack))
        .call([this] { stampRestored(); })
        .append(tween::overlayTo(*cover, 0, 3).ease(Ease::OutQuart))
        .call([this] {
            cleanseQuill->setActive(false);
            updateCraftingRowAnimationFlag();
            lockTray(false);
            if (_story->next()) return modal->forceNextBook();
            modal->releaseObservers();
            modal->checkStorybookInteractionState();  // the last one can still be played
        });
    return cleanse;
}

Sequence Book::animateFeathers() {
    Sequence all(this);
    const Easing& ease = curve(AnimationEase::EaseInOutElastic1);
    for (int32_t i = 0; const Ref<Image>& feather : featherImages) {
        Object* place = feather->object().parent();
        if (!place->activeSelf()) break;
        double at = 0.5 + 0.15 * i++;
        all.insert(at, tween::scaleTo(place, featherScaleUpSize, 0.15).ease(ease))
            .insert(at + 0.15, tween::scaleTo(place, 1, 0.15).ease(ease));
        TweenSequenceExtensions::InsertSound(all, at, "effects/ink-drop",
                                             {.pitch = 0.9f + 0.08f * static_cast<float>(i)});
    }
    return all.call([this] { burstAt("ink", *featherParent, object()); });
}

// Line by line down the picture, from where the quill was authored.
Sequence Book::writeAcrossTheCover() {
    constexpr int lines = 5;
    constexpr Vec2 line{220, -52};
    Sequence writing(this);
    Vec2 start = cleanseQuill->anchoredPosition();
    for (int i = 1; i <= lines; ++i) {
        Vec2 end = start + Vec2{line.x * static_cast<float>(i % 2), line.y * static_cast<float>(i)};
        writing.append(tween::jumpTo(cleanseQuill, end, 14, 4, 0.5).ease(Ease::InOutSine)).call([this] {
            Particles::burst("ink", object(), cleanseQuill->worldPosition());
        });
    }
    return writing;
}

void Book::stampRestored() {
    stamp->setActive(true);
    enableBookInfo(true);
    setMascot(_story->hero(), "exciteSpecial");
    SoundPlayer::PlaySound("effects/mascot-cheer");
    for (const char* effect : {"star-burst", "petals"}) burstAt(effect, cover->object(), object());
    tween::punchScale(bookParent, {0.08f, 0.08f}, 0.75, 5);
    tween::scaleTo(stamp, 1, 0.35).from(Vec2{3, 3}).ease(Ease::InCubic).onComplete(whileAlive(this, [this] {
        SoundPlayer::PlaySound("effects/badge");
        burstAt("daub-petals", *stamp, object());
    }));
}
