#include "framework/dialogs/mono_modal.hpp"

#include "base/log/log.hpp"
#include "common/platform/device.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/ui/input_field.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
const EnumNames<MonoModal::ScaleMode> scaleModes("MonoModal.ScaleMode",
                                                 {{"Default", MonoModal::ScaleMode::Default},
                                                  {"Scale75", MonoModal::ScaleMode::Scale75},
                                                  {"ScaleNone", MonoModal::ScaleMode::ScaleNone}});

PerWorld<std::vector<Ref<MonoModal>>> openModals;  // each takes itself off in its destruction step
}  // namespace

const ClassInfo MonoModal::info("MonoModal", &MonoStateMachine::info, makes<MonoModal>(),
                                {field("scaleMode", &MonoModal::scaleMode),
                                 field("_isFullscreenModal", &MonoModal::_isFullscreenModal),
                                 field("_layer", &MonoModal::_layer), field("_music", &MonoModal::_music),
                                 field("_addToOpenModals", &MonoModal::_addToOpenModals)},
                                {method("close", &MonoModal::close),
                                 method("closeAndRetain", &MonoModal::closeAndRetain),
                                 method("restore", &MonoModal::restore)});

// Opening

void MonoModal::Make(const Text& prefabKey, Step<MonoModal> afterMake) {
    Make<MonoModal>({}, prefabKey, std::move(afterMake));
}

void MonoModal::open(const Text& prefabKey, Find find, Step<MonoModal> initialization, Step<MonoModal> afterMake) {
    if (ServerRequest::PutOff([=] { open(prefabKey, find, initialization, afterMake); })) return;
    TypeRowPtr row = Helpers::GetPrefabRow(prefabKey);
    if (!row) return Log::error("there is no dialog \"" + prefabKey.string() + "\" in the table of templates");
    Helpers::CreatePrefab(
        prefabKey, std::function<void(Object&)>([=](Object& made) {
            if (MonoModal* modal = find(made)) return modal->start(row, initialization, afterMake);
            made.destroy();
            Log::error("the template of \"" + prefabKey.string() + "\" is no dialog of the kind that was asked for");
        }));
}

void MonoModal::start(const TypeRowPtr& row, const Step<MonoModal>& initialization, const Step<MonoModal>& afterMake) {
    Ref<MonoModal> self(this);
    try {
        setTypeRow(row);
        if (initialization) initialization(*this);
        if (!self) return;  // the set-up has closed it
        make();
        if (afterMake) afterMake(*this);
    } catch (...) {
        if (self) object().destroy();  // half a dialog would keep all taps from the screen
        throw;
    }
}

void MonoModal::setTypeRow(const TypeRowPtr& row) {
    _type = row;
    _data = row && row->hasColumn("data") ? row->getJsonDictionary("data") : std::nullopt;
}

MonoModal& MonoModal::setLayer(CanvasManager::Layer layer) {
    _layer = layer;
    if (_initialized) TransformExtensions::SetCanvasLayer(object(), layer);
    return *this;
}

MonoModal& MonoModal::setAddToOpenModals(bool add) {
    _addToOpenModals = add;
    return *this;
}

void MonoModal::setPartOfScreen() {
    _addToOpenModals = false;
    _partOfScreen = true;
}

void MonoModal::make() {
    _initialized = true;
    TransformExtensions::SetCanvasLayer(object(), _layer);
    if (_addToOpenModals) {
        openModals->push_back(this);
        if (_isFullscreenModal) {
            if (rootCanvasGroup().alpha() >= 1) Renderer::dissolve();  // else it fades in by itself
            updateHiding();
            eachFrame([this] {
                updateHiding();
                return true;
            });
        }
        (*OnModalOpen)(*this);
    }
    if (scaleMode == ScaleMode::Scale75 && Helpers::IsBigScreen()) object().setScale(0.75f);
    if (!_music.empty()) Helpers::MusicStartNew(_music);
}

// Who is open, and who covers whom

std::vector<Ref<MonoModal>> MonoModal::OpenModals() {
    std::vector<Ref<MonoModal>> open = *openModals;
    std::erase_if(open, [](auto& modal) { return !modal; });
    return open;
}

std::vector<Ref<MonoModal>> MonoModal::OpenFullscreenModals() {
    std::vector<Ref<MonoModal>> open = OpenModals();
    std::erase_if(open, [](auto& modal) { return !modal->_isFullscreenModal; });
    return open;
}

bool MonoModal::isOnTop() const {
    std::vector<Ref<MonoModal>> open = OpenModals();
    return !open.empty() && open.back() == this;
}

bool MonoModal::covers(const MonoModal& other) const {
    if (!_hidesOthers || &other == this) return false;
    if (_layer != other._layer) return _layer > other._layer;
    return object().siblingIndex() > other.object().siblingIndex();
}

void MonoModal::updateHiding() {
    bool opaque = rootCanvasGroup().alpha() >= 1;
    if (std::exchange(_hidesOthers, opaque) == opaque) return;
    opaque ? fullscreenModalOpened() : fullscreenModalClosed();
    (*OnScreenHidden)();
}

bool MonoModal::ScreenIsHidden() {
    return std::ranges::any_of(OpenModals(), [](auto& modal) { return modal->_hidesOthers; });
}

void MonoModal::fullscreenModalOpened() {
    for (auto& other : OpenModals())
        if (other && covers(*other)) other->disableModal();
}

// Any of them may have gone, not just the newest: so it is worked out anew who is covered.
void MonoModal::fullscreenModalClosed() {
    auto open = OpenModals();
    for (auto& modal : open) {
        if (!modal) continue;
        bool covered =
            std::any_of(open.begin(), open.end(), [&](auto& above) { return above && above->covers(*modal); });
        covered ? modal->disableModal() : modal->enableModal();
    }
}

// Closing

void MonoModal::processBackInput() {
    if (closing()) return PassBackKeyOn();
    InputField* typing = InputField::current();
    bool mine = typing && !typing->text().empty() && typing->object().isBelow(&object());
    mine ? typing->unfocus() : processInput();
}

void MonoModal::PassBackKeyOn() {
    auto open = OpenModals();
    auto next = std::find_if(open.rbegin(), open.rend(),
                             [](auto& modal) { return !modal->closing() && modal->object().active(); });
    if (next != open.rend()) (*next)->processBackInput();
}

void MonoModal::close() {
    Ref<Object> own = &object();
    if (!own || std::exchange(_closed, true)) return;
    _closing = true;
    if (_hidesOthers) Renderer::dissolve();
    onClose();  // while those who listen are still whole
    if (own) own->destroy();
}

void MonoModal::onDestroyed() {
    MonoStateMachine::onDestroyed();
    if (!_music.empty()) Helpers::MusicRestartMain();
    bool open = std::erase(*openModals, Ref(this)) > 0;
    if (_isFullscreenModal && (open || _retained)) {
        fullscreenModalClosed();
        (*OnScreenHidden)();
    }
    if (open) (*OnModalClose)(*this);
}

void MonoModal::CloseAll() {
    for (auto& modal : OpenModals())
        if (modal) modal->close();
}

void MonoModal::closeAndRetain() {
    if (closing() || std::exchange(_retained, true)) return;
    if (_hidesOthers) Renderer::dissolve();
    object().setActive(false);
    onClose();
    if (std::erase(*openModals, Ref(this)) > 0) (*OnModalClose)(*this);
    if (_hidesOthers) (*OnScreenHidden)();
}

void MonoModal::restore() {
    if (closing() || !std::exchange(_retained, false)) return;
    if (_addToOpenModals) {
        openModals->push_back(this);
        (*OnModalOpen)(*this);
        if (_hidesOthers) {
            Renderer::dissolve();
            (*OnScreenHidden)();
        }
    }
    object().setActive(true);
}

// Input

ModalBlocker* MonoModal::blocker() const {
    return object().get<ModalBlocker>();
}

CanvasGroup& MonoModal::rootCanvasGroup() {
    auto* group = object().get<CanvasGroup>();
    return group ? *group : object().add<CanvasGroup>();
}

Action MonoModal::interactabilityPause(double autoRelease) {
    ++_interactabilityPause;
    updateInput();
    Action release = once(whileAlive(this, [this] { interactabilityResume(); }));
    if (autoRelease > 0) Game::DelayedCallback(release, autoRelease);
    return release;
}

void MonoModal::interactabilityResume() {
    if (--_interactabilityPause < 0) {
        _interactabilityPause = 0;
        Log::error("Modal pause Less than 0.  This shouldn't happen!?");
    }
    updateInput();
}

void MonoModal::setMoving(bool moving) {
    _moving = moving;
    updateInput();
}

void MonoModal::updateInput() {
    CanvasGroup& group = rootCanvasGroup();
    group.setInteractable(!_moving && _interactabilityPause == 0);
    group.setTakesTaps(_interactabilityPause == 0);
}
