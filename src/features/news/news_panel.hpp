#pragma once

#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Image;
class Label;
class MonoModal;
class NewsLiveOperation;
class ScrollView;
class ServerRequest;

// Base of the pages on which the news show their articles. Beside the article's own button, which opens a dialog or
// fetches a present, a page's template may have buttons that lead elsewhere in the game, or buy something.
class NewsPanel : public MonoStateMachine {
    REGISTERED_CLASS
public:
    virtual void setUp(NewsLiveOperation& article);
    virtual void setAssets() {}
    virtual void setTransparent(bool /*transparent*/) {}
    virtual void toActive() {}
    virtual void tapButton();
    NewsLiveOperation* newsLiveOp() const { return _newsLiveOp; }
    // `then` comes when he has seen it, or has read that it did not come.
    void takePresent(Action then, Action answered = {}, Ref<MonoModal> closesNext = {});
    bool hasAskedForPresent() const { return _hasAsked; }

    // For the templates' buttons.
    void openPuzzle();
    void openDailySale();
    void openMiniGame();
    void openDailySpin();
    void openFacebook();
    void openPlayStore();
    void openShop(const Text& tab);  // empty: the sales
    void openEventModal(const Text& schedulerId);
    void openClub();
    void directPurchase(const Text& iap);

protected:
    // Authored.
    Ref<Image> _promoArt;
    Ref<Label> _description, _textTitle, _buttonText, _saleText;
    Ref<Object> _button, _saleBanner;

    NewsLiveOperation* _newsLiveOp = nullptr;

private:
    class Buyer;
    bool _hasAsked = false;
};

// The page of a single article: its picture on the left, on the right title, text and button.
class SharedSingleNewsPanel : public NewsPanel {
    REGISTERED_CLASS
public:
    void setUp(NewsLiveOperation& article) override;
    void setAssets() override;
    void setTransparent(bool transparent) override;
    void toActive() override;

private:
    class ParentState;
    class StateLoading;
    class StateReady;

    Ref<CanvasGroup> _canvasGroup;
    Ref<ScrollView> _scrollRect;
};
