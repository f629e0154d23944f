#include "features/social/emoji/emoji_placer.hpp"

#include "base/text/utf8.hpp"
#include "engine/platform/profile.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/emoji/modal_pick_emoji.hpp"

class EmojiPlacer::ParentState : public StateOf<EmojiPlacer> {
protected:
    void setAnswering(bool answers) {
        if (auto* button = get<Button>()) button->setInteractable(answers);
    }
};

class EmojiPlacer::StateModalClosed : public ParentState {
    void enter() override { setAnswering(true); }
};

class EmojiPlacer::StateModalOpened : public ParentState {
    void enter() override {
        setAnswering(false);
        // The choice goes with what it was opened from.
        auto closeToo = [this] {
            if (ModalPickEmoji* open = _m->modalEmoji()) open->close();
        };
        if (auto* chat = _m->object().getAbove<SharedChatClient>()) chat->onHidden.add(this, closeToo);
        if (auto* dialog = _m->object().getAbove<MonoModal>()) dialog->onClose.add(this, closeToo);
    }
};

const ClassInfo EmojiPlacer::info("EmojiPlacer", &MonoStateMachine::info, makes<EmojiPlacer>(),
                                  {field("_input", &EmojiPlacer::_input)},
                                  {method("tapEmoji", &EmojiPlacer::tapEmoji)});

namespace {
// What a keyboard could not say. Of a longer run only the ends go.
std::string withoutReplacements(std::string_view text) {
    constexpr char32_t replacement = 0xfffd;
    std::string clean;
    for (char32_t before = 0; !text.empty();) {
        char32_t code = Utf8::next(text);
        std::string_view rest = text;
        bool within = before == replacement && !rest.empty() && Utf8::next(rest) == replacement;
        if (code != replacement || within) Utf8::append(clean, code);
        before = code;
    }
    return clean;
}
}  // namespace

void EmojiPlacer::onStarted() {
    MonoStateMachine::onStarted();
    bool phone = PlatformProfile::current().system != PlatformProfile::System::Desktop &&
                 PlatformProfile::current().system != PlatformProfile::System::Web;
    if (!_input || phone)
        object().setActive(false);
    else
        setInput(_input.get());
    toState<StateModalClosed>();
}

void EmojiPlacer::setInput(InputField* input) {
    _input = input;
    _cleaning = input ? input->onChange.add(this,
                                            [this](const std::string& text) {
                                                if (std::string clean = withoutReplacements(text); clean != text)
                                                    _input->setText(clean);
                                            })
                      : Connection();
}

ModalPickEmoji* EmojiPlacer::modalEmoji() const {
    return _modal.get();
}

void EmojiPlacer::tapEmoji(bool isChat) {
    if (!state<StateModalClosed>()) return;
    toState<StateModalOpened>();
    auto follow = [self = Ref<EmojiPlacer>(this)](ModalPickEmoji& picker) {
        if (!self) return;
        self->_modal = &picker;
        picker.onClose.add(self.get(), [self] { self->toState<StateModalClosed>(); });
    };
    ModalPickEmoji::Make(_input.get(), isChat, follow, isChat ? "modal_pick_emoji" : "modal_pick_emoji_beside_dialog");
}
