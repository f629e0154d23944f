#include "display/binding/tie_in_dispatcher.hpp"
#include "display/rules/ml_display.hpp"
#include "display/rules/tabulon_ml_triggerable.hpp"
#include "engine/text/label.hpp"

namespace {
struct Thing {
    const char* rowSet;
    int key, amount;
    const char* sprite;
};
const Thing things[] = {
    {"currencies", 103, 250, "icons/ink"},      {"currencies", 27, 1000, "icons/token"},
    {"currencies", 10, 1, "icons/chest-open"},  {"currencies", 15, 2, "icons/puzzle"},
    {"currencies", 14, 5, "icons/ticket-pink"}, {"power_ups", 3, 2, "icons/power-up"},
    {"currencies", 4, 3, "icons/ticket"},       {"currencies", 2, 40, "icons/xp-star"},
};

// A payout is shown, paid and flies to the balances above it; then comes the next one. For the panel of the developer
// menu, whose knobs say how rich it is. The server knows nothing of it, so that all is taken back in the end.
class PayoutSamples : public Component {
    REGISTERED_CLASS
    void onStarted() override { show(); }
    void onDestroyed() override {
        for (const TabulonMLPtr& paid : _toTakeBack) paid->pay();
    }

    List makeTokens(const char* operation) const {
        List tokens;
        for (int i = 0; i < kinds; ++i)
            tokens.add(Map{{"type", "cell"},
                           {"rowSet", things[i].rowSet},
                           {"rowKey", std::to_string(things[i].key)},
                           {"column", "amount"},
                           {"operator", operation},
                           {"target", things[i].amount * times},
                           {"sprite", things[i].sprite}});
        return tokens;
    }
    void show() {
        List tokens = makeTokens("+=");
        _payout = TabulonML::Make(tokens);
        _itsReturn = TabulonML::Make(makeTokens("-="));
        if (_shown) _shown->show(_payout);
        if (_price) _price->show(_payout);
        if (_record) _record->dispatch(TieInDataSource::make(Map{{"payout", tokens}}));
    }
    void collect(bool overTheMiddle) {
        if (!_payout || !_shown) return;
        std::exchange(_payout, {})->pay();
        _toTakeBack.push_back(_itsReturn);
        _shown->aToB(
            {.callback = whileAlive(this, [this] { show(); }), .disableOrigin = true, .center = overTheMiddle});
    }

    Ref<MLDisplay> _shown, _price;
    Ref<TieInDispatcher> _record;  // hands it on as "payout"
    int kinds = 8, times = 1;
    TabulonMLPtr _payout, _itsReturn;
    std::vector<TabulonMLPtr> _toTakeBack;
};
const ClassInfo PayoutSamples::info("PayoutSamples", &Component::info, makes<PayoutSamples>(),
                                    {field("_shown", &PayoutSamples::_shown), field("_price", &PayoutSamples::_price),
                                     field("_record", &PayoutSamples::_record), field("kinds", &PayoutSamples::kinds),
                                     field("times", &PayoutSamples::times)},
                                    {method("show", &PayoutSamples::show), method("collect", &PayoutSamples::collect)});

// Says what has been reached.
class TriggeredNote : public Component, public TabulonMLTriggerable::ITabulonMLTriggerable {
    REGISTERED_CLASS
    void make(const TypeRowPtr& typeRow) override {
        if (_words) _words->setText(typeRow->getString("name"));
        afterSeconds(4, [this] { object().destroy(); });
    }
    Ref<Label> _words;
};
const ClassInfo TriggeredNote::info("TriggeredNote", &Component::info, makes<TriggeredNote>(),
                                    {field("_words", &TriggeredNote::_words)});
}  // namespace
