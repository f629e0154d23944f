#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

class Image;
class Label;
class SkeletonCharacterAnimation;

// Follows a story's ending: the next book hovers in its chains, and the only way on is to the shelf, where it opens.
// Its row in "prefabs" names that book's cover ("book") and its story ("story_recipe_node").
class ModalProgressionStoryUnlock : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalProgressionStoryUnlock> initialization, const Text& prefabKey);

    ModalProgressionStoryUnlock& setCallback(Action callback);  // after it has closed
    void setLastStory(bool last) { _isLastStory = last; }       // there is no next one to show

    void make() override;
    void close() override;
    void processInput() override { tapToLobby(); }
    void tapToLobby();
    void leave();

private:
    void animateIn();
    void animateBook();

    // Authored.
    Ref<Object> _bookArea, _book;
    Ref<Image> _bookImage;
    Ref<Label> _bookTitle, _blurbText;
    std::vector<Ref<Image>> _chains;
    Ref<Object> _buttonArea, _button, _mascotArea, _mascotBlurb;
    Ref<SkeletonCharacterAnimation> _mascotAnim;
    AnimationEase _animCurve = AnimationEase::EaseInOutElastic1;

    Sequence _intro;
    Action _callback;
    bool _isLastStory = false, _leaving = false;
};
