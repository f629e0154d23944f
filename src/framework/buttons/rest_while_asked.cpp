#include "framework/buttons/rest_while_asked.hpp"

#include <utility>

#include "engine/scene/object.hpp"
#include "engine/ui/selectable.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
// Beside a button. The rows of a list come to stand for something else in time.
class RestsWhileAsked : public Component {
public:
    RestsWhileAsked() : Component(Steps::None) {}

    void follow(Selectable& button, const Text& command, const Map& parameters) {
        if (!_button) ServerRequest::OnAskedChange->add(this, &RestsWhileAsked::look);
        _button = &button;
        _command = command;
        _parameters = parameters;
        look();
    }

private:
    // Another answer does not wake it: it may rest for a reason of its owner's, such as a store's sheet.
    void look() {
        bool asked = ServerRequest::IsAsked(_command.view(), _parameters);
        if (std::exchange(_asked, asked) != asked) _button->setResting(asked);
    }

    Selectable* _button = nullptr;  // on the same object
    Text _command;
    Map _parameters;
    bool _asked = false;
};
}  // namespace

void restWhileAsked(Selectable& button, const Text& command, const Map& parameters) {
    auto* rests = button.object().get<RestsWhileAsked>();
    (rests ? *rests : button.object().add<RestsWhileAsked>()).follow(button, command, parameters);
}
