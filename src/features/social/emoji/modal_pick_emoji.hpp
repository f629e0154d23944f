#pragma once

#include "engine/draw/sprite.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class InputField;
class ModalPickEmoji;
class MonoTray2;

struct EmojiPage {
    Text name;
    int32_t buttonSpriteIndex = 0;  // which of its emojis the page's button shows
    std::vector<Text> unicodes;     // code points in hexadecimal, as their pictures are called
};
template <>
struct ConvertType<EmojiPage> : ConvertStruct<EmojiPage> {};

// One emoji; a tap writes it where the cursor is.
class ChickletEmoji : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const SpritePtr& sprite, InputField* input);
    void updateSprite(const SpritePtr& sprite);
    void tapEmoji();

private:
    Ref<InputField> _inputField;
    Ref<Image> _image;
};

class ChickletEmojiPageButton : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(int32_t index, ModalPickEmoji& picker, const SpritePtr& icon);
    void tapPage();
    void setChosen(bool chosen);

private:
    Ref<Image> _buttonIcon;
    Ref<Object> _chosen, _other;
    Ref<ModalPickEmoji> _pickEmoji;
    int32_t _index = 0;
};

// The choice of emojis, in pages. It stays open while the player taps one after another, and lies beside the chat, not
// in its place.
class ModalPickEmoji : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(InputField* input, bool isChat, Step<ModalPickEmoji> initialization = {},
                     const Text& prefabKey = "modal_pick_emoji");
    ModalPickEmoji& initialize(InputField* inputField, bool isChat);

    void make() override;
    void close() override;
    void setPage(int32_t pageNumber);
    // For a template with arrows in place of page buttons: on or back through all emojis, as far as enough are left.
    void tapPage(int32_t direction);
    void showSprites();

private:
    // Authored.
    Ref<MonoTray2> _emojiTray2, _pageTray2;
    int32_t _startingPageIndex = 0;
    std::vector<EmojiPage> generatedEmojiPages;

    std::vector<Text> sprites;  // the code points of all pages
    int32_t index = 0;          // of the first one that the arrows show
    std::vector<Ref<ChickletEmoji>> emojiChicklets;
    std::vector<Ref<ChickletEmojiPageButton>> _pageButtons;
    Ref<InputField> _inputField;
    bool _isChat = false;
};
