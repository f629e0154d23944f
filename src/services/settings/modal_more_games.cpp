#include "services/settings/modal_more_games.hpp"

#include "base/text/characters.hpp"
#include "common/content/content_slot.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/parameter.hpp"

const ClassInfo ModalMoreGames::info("ModalMoreGames", &MonoModalAnimated::info, makes<ModalMoreGames>(),
                                     {field("_tray", &ModalMoreGames::_tray)});
const ClassInfo ChickletMoreGames::info("ChickletMoreGames", &MonoChicklet::info, makes<ChickletMoreGames>(),
                                        {field("_gameSprite", &ChickletMoreGames::_gameSprite),
                                         field("_gameName", &ChickletMoreGames::_gameName),
                                         field("_gameDescription", &ChickletMoreGames::_gameDescription)},
                                        {method("tapOpen", &ChickletMoreGames::tapOpen)});
const ClassInfo OpenQuintar::info("OpenQuintar", &Component::info, makes<OpenQuintar>(),
                                  {field("_showButton", &OpenQuintar::_showButton),
                                   field("_button", &OpenQuintar::_button)},
                                  {method("tapOpen", &OpenQuintar::tapOpen)});

namespace {
// In this device's store; a computer has none, and shows what phones see.
Text storePageOf(const TypeRow& game) {
    DistributionPlatform shop = Config::DistributionPlatform();
    if (shop == DistributionPlatform::Dev) shop = DistributionPlatform::GooglePlay;
    return game.getString(Characters::lower(toParameter(shop).view()) + "_url");
}
}  // namespace

class ModalMoreGames::StateLoading : public StateOf<ModalMoreGames> {
    void enter() override { toState<StateLoaded>(); }
};

class ModalMoreGames::StateLoaded : public StateOf<ModalMoreGames> {
    void enter() override {
        _m->_tray->fillWith<ChickletMoreGames>(
            TypeSelect::Select("more_games")->sort("id"),
            [](ChickletMoreGames& game, const TypeRowPtr& row) { game.initData(row); });
    }
};

void ModalMoreGames::Make(Step<ModalMoreGames> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalMoreGames>(
        [initialization](ModalMoreGames& dialog) {
            dialog.initialize();
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

ModalMoreGames& ModalMoreGames::initialize() {
    toState<StateLoaded>();
    return *this;
}

void ChickletMoreGames::initData(const TypeRowPtr& row) {
    _row = row;
    Helpers::SetContent(_gameSprite.get(), row->getRaw("icon"), Helpers::SlotSize::Keep, {}, {.ttl = DiskCache::week});
    _gameName->setText(row->getString("name"));
    _gameDescription->setText(row->getString("description"));
}

void ChickletMoreGames::tapOpen() {
    Helpers::OpenUrl(storePageOf(*_row));
}

void OpenQuintar::onStarted() {
    _button->object().setActive(_showButton);
}

void OpenQuintar::tapOpen() {
    TypeRowPtr game = TypeSelect::Select("more_games", Helpers::settingInt(typeSettingQuintar, 0));
    if (!game) return;
    if (Text page = storePageOf(*game); !page.empty()) Helpers::OpenUrl(page);
}
