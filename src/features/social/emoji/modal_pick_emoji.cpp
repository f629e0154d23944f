#include "features/social/emoji/modal_pick_emoji.hpp"

#include <charconv>

#include "base/text/utf8.hpp"
#include "engine/draw/image.hpp"
#include "engine/ui/input_field.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/lists/mono_tray2.hpp"

template <>
const std::vector<Field> ConvertStruct<EmojiPage>::fields{field("name", &EmojiPage::name),
                                                          field("buttonSpriteIndex", &EmojiPage::buttonSpriteIndex),
                                                          field("unicodes", &EmojiPage::unicodes)};
const ClassInfo ChickletEmoji::info("ChickletEmoji", &MonoChicklet::info, makes<ChickletEmoji>(),
                                    {field("_image", &ChickletEmoji::_image)},
                                    {method("tapEmoji", &ChickletEmoji::tapEmoji)});
const ClassInfo ChickletEmojiPageButton::info("ChickletEmojiPageButton", &MonoChicklet::info,
                                              makes<ChickletEmojiPageButton>(),
                                              {field("_buttonIcon", &ChickletEmojiPageButton::_buttonIcon),
                                               field("_chosen", &ChickletEmojiPageButton::_chosen),
                                               field("_other", &ChickletEmojiPageButton::_other)},
                                              {method("tapPage", &ChickletEmojiPageButton::tapPage)});
const ClassInfo ModalPickEmoji::info("ModalPickEmoji", &MonoModalAnimated::info, makes<ModalPickEmoji>(),
                                     {field("_emojiTray2", &ModalPickEmoji::_emojiTray2),
                                      field("_pageTray2", &ModalPickEmoji::_pageTray2),
                                      field("_startingPageIndex", &ModalPickEmoji::_startingPageIndex),
                                      field("generatedEmojiPages", &ModalPickEmoji::generatedEmojiPages)},
                                     {method("setPage", &ModalPickEmoji::setPage),
                                      method("tapPage", &ModalPickEmoji::tapPage)});

namespace {
const std::string sheet = "emoji/";

SpritePtr pictureOf(const Text& unicode) {
    return Sprite::find(sheet + unicode.string());
}
}  // namespace

// One emoji

void ChickletEmoji::init(const SpritePtr& sprite, InputField* input) {
    _inputField = input;
    updateSprite(sprite);
}

void ChickletEmoji::updateSprite(const SpritePtr& sprite) {
    _image->setSprite(sprite);
}

void ChickletEmoji::tapEmoji() {
    if (!_inputField || !_image->sprite()) return;
    std::string_view name = std::string_view(_image->sprite()->name).substr(sheet.size());
    uint32_t code = 0;
    std::from_chars(name.data(), name.data() + name.size(), code, 16);
    std::string emoji;
    Utf8::append(emoji, code);
    bool fits = _inputField->limit() == 0 ||
                Utf8::units(_inputField->text()) + Utf8::units(emoji) <= static_cast<size_t>(_inputField->limit());
    if (code && fits) _inputField->insert(emoji);
}

void ChickletEmojiPageButton::init(int32_t index, ModalPickEmoji& picker, const SpritePtr& icon) {
    _index = index;
    _pickEmoji = &picker;
    _buttonIcon->setSprite(icon);
}

void ChickletEmojiPageButton::tapPage() {
    if (_pickEmoji) _pickEmoji->setPage(_index);
}

void ChickletEmojiPageButton::setChosen(bool chosen) {
    if (_chosen) _chosen->setActive(chosen);
    if (_other) _other->setActive(!chosen);
}

// All of them

void ModalPickEmoji::Make(InputField* input, bool isChat, Step<ModalPickEmoji> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalPickEmoji>(
        [input = Ref<InputField>(input), isChat, initialization = std::move(initialization)](ModalPickEmoji& picker) {
            picker.initialize(input.get(), isChat);
            if (initialization) initialization(picker);
        },
        prefabKey);
}

ModalPickEmoji& ModalPickEmoji::initialize(InputField* inputField, bool isChat) {
    _inputField = inputField;
    _isChat = isChat;
    setLayer(CanvasManager::Layer::DoNotDestroy);  // the chat's
    return *this;
}

void ModalPickEmoji::make() {
    MonoModalAnimated::make();
    std::erase_if(generatedEmojiPages, [](const EmojiPage& page) { return page.unicodes.empty(); });
    size_t most = 0;
    for (const EmojiPage& page : generatedEmojiPages) {
        auto icon = std::min(static_cast<size_t>(std::max(page.buttonSpriteIndex, 0)), page.unicodes.size() - 1);
        _pageTray2->addDefaultChicklet<ChickletEmojiPageButton>([&](auto& button) {
            button.init(static_cast<int32_t>(_pageButtons.size()), *this, pictureOf(page.unicodes[icon]));
            _pageButtons.emplace_back(&button);
        });
        most = std::max(most, page.unicodes.size());
        sprites.insert(sprites.end(), page.unicodes.begin(), page.unicodes.end());
    }
    while (emojiChicklets.size() < most)
        emojiChicklets.emplace_back(_emojiTray2->addDefaultChicklet<ChickletEmoji>(
            [this](auto& cell) { cell.init(nullptr, _inputField.get()); }));
    setPage(_startingPageIndex);
}

void ModalPickEmoji::setPage(int32_t pageNumber) {
    if (pageNumber < 0 || pageNumber >= std::ssize(generatedEmojiPages)) return;
    const EmojiPage& page = generatedEmojiPages[static_cast<size_t>(pageNumber)];
    for (size_t i = 0; i < emojiChicklets.size(); ++i) {
        bool used = i < page.unicodes.size();
        emojiChicklets[i]->object().setActive(used);
        if (used) emojiChicklets[i]->updateSprite(pictureOf(page.unicodes[i]));
    }
    for (size_t i = 0; i < _pageButtons.size(); ++i) _pageButtons[i]->setChosen(static_cast<int32_t>(i) == pageNumber);
    Object& tray = _emojiTray2->object();
    tray.setAnchoredPosition({tray.anchoredPosition().x, 0});
}

void ModalPickEmoji::tapPage(int32_t direction) {
    constexpr int32_t step = 50, fewest = 28;
    int32_t start = index + step * direction;
    if (start < 0 || start + fewest > std::ssize(sprites)) return;
    index = start;
    showSprites();
}

void ModalPickEmoji::showSprites() {
    auto next = sprites.begin() + index;
    for (const Ref<ChickletEmoji>& cell : emojiChicklets)
        if (next != sprites.end()) cell->updateSprite(pictureOf(*next++));
}

void ModalPickEmoji::close() {
    if (closing()) return;
    MonoModalAnimated::close();
    if (_isChat && _inputField) _inputField->focus();
}
