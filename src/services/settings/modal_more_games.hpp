#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Image;
class MonoTray2;

// Other games, from the table "more_games". A tap on one opens its page in the store of this device.
class ModalMoreGames : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalMoreGames> initialization = {}, const Text& prefabKey = "modal_more_games");
    ModalMoreGames& initialize();

private:
    class StateLoading;
    class StateLoaded;

    Ref<MonoTray2> _tray;
};

class ChickletMoreGames : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const TypeRowPtr& row) override;
    void tapOpen();

private:
    Ref<Image> _gameSprite;
    Ref<Label> _gameName, _gameDescription;
    TypeRowPtr _row;
};

// A button for one of them, which the setting "quintar_more_games_id" names.
class OpenQuintar : public Component {
    REGISTERED_CLASS
public:
    static constexpr const char* typeSettingQuintar = "quintar_more_games_id";
    void tapOpen();

private:
    void onStarted() override;

    bool _showButton = false;
    Ref<Button> _button;
};
