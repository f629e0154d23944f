#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"

namespace {
// For templates: the number of letters that the player has not read, perhaps of some folders only, and nothing while
// there are none. The badges of the lobby also count presents that wait in letters; those are the alert "Messages".
class MessageCounter : public Component {
    REGISTERED_CLASS
public:
    void update() {
        if (!_letters) return;
        bool all = _folders.empty() || _folders == std::vector<int32_t>{-1};
        int32_t unread = 0;
        for (TabulonRow& letter : _letters.get())
            unread +=
                letter.getLong("read_time") == 0 && (all || std::ranges::count(_folders, letter.getInt("folder")) > 0);
        _text->setText(std::to_string(unread));
        _counter->setActive(unread > 0);
    }

private:
    void onCreated() override {
        _text = _counter->getAllBelow<Label>(true).at(0);
        _letters = Game::Me() ? Game::Me()->getRowSet("messages").get() : nullptr;
        _counter->setActive(false);
        if (!_letters) return;
        _letters->onUpdate.add(this, [this](TabulonRow*) { update(); });
        _letters->onDelete.add(this, [this](TabulonRow*) { update(); });
        update();
    }

    // Authored.
    Ref<Object> _counter;
    std::vector<int32_t> _folders{-1};

    Ref<Label> _text;
    Ref<TabulonRowSet> _letters;
};
const ClassInfo MessageCounter::info("MessageCounter", &Component::info, makes<MessageCounter>(),
                                     {field("_counter", &MessageCounter::_counter),
                                      field("_folders", &MessageCounter::_folders)},
                                     {method("update", &MessageCounter::update)});
}  // namespace
