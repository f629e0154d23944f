#pragma once

#include "common/audio/clip_field.hpp"
#include "display/rules/token_item.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Image;
class Label;

// One thing of a price or a reward: its icon and its amount, "x5" or "+2h". It knows the counter that it belongs to and
// flies there, and a tap tells what it is.
class ChickletMLToken2 : public MonoChicklet, public IMLDisplayChicklet {
    REGISTERED_CLASS
public:
    void setToken(const std::shared_ptr<TabulonMLLeaf>& token) override;
    void refresh();
    void overrideContent(const Text& image, const Text& text, int32_t amount);
    void updateAmountText(int32_t delta);
    void cleanupToken();
    void setAnimatedDauber();  // its moving mark in place of the icon

    void atob(TokenFlight flight) override;
    // A flight for the caller's own sequence; none when the item has no picture. 0: as long as usual.
    std::optional<Sequence> atobCustom(const Text& receiver = {}, const Text& customImage = {},
                                       bool centerBurst = false, float durationOverride = 0);
    bool atobed() const override { return _atobed; }
    void setAToB(bool flown) { _atobed = flown; }
    void fadeRootCanvas(float duration);

    void onTap();

    double target() const;
    int32_t amount() const { return _amount; }
    const Text& sprite() const { return _sprite; }  // what flies
    const TypeRowPtr& tRow() const { return _tRow; }
    const std::shared_ptr<TabulonMLLeaf>& token() const { return _token; }
    Map tokenData;

protected:
    void onDestroyed() override;
    void didEnterPool() override;

    // Authored.
    Text _amountPrefix{"x"};
    bool _amountInFull = false;  // "12,500" in place of "12.5K"
    Ref<Image> _iconDisplay;
    Ref<Label> _amountDisplay;
    bool _disableSpriteOverride = false;  // a token's own picture does not count
    Ref<Button> _button;
    SoundClipPtr _rewardSfx;  // for puzzle pieces
    bool _showCustomizationAnimation = true, _hideCustomizationAmountText = true;

private:
    void findRow();
    void findReceiver();
    void applyEconomy();
    bool findPictures();
    Text amountText();
    void showAmount();
    bool showsDauber() const;
    void removeDauber();
    Object& source() const;  // where flights begin

    bool neverFlies() const;
    std::optional<int32_t> currency() const;
    Sequence fly(const TokenFlight& how, const Text& receiver, int copies, double seconds) const;
    Object& moveToFront(const Text& name);
    bool handOver(const TokenFlight& how);
    static bool wantsPieces();
    void putIntoPuzzle(const TokenFlight& how);

    Value _key;  // of its row
    std::shared_ptr<TabulonMLLeaf> _token;
    Text _atobReceiver, _icon, _sprite, _rowset;
    int32_t _amount = 0, _rowKey = -1;
    TypeRowPtr _tRow;
    Ref<Object> _dauber;
    bool _atobed = false, _isDaubHighlighter = false;
};
