#pragma once

#include "display/binding/post_process.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "framework/core/ticking_timer.hpp"

// Shows one value of a template's record on its own element, as a text, a colour, a picture, a list … The value is the
// column named like the element, unless a chain of steps works it out.
//   {"name": "title", "Label": {}, "TieInReceiver": {"dispatcher": "panel", "_applyTo": "RichLabelText"}}
class TieInReceiver : public Component {
    REGISTERED_CLASS
public:
    enum class ApplyTo {
        Text,
        TextColor,
        ImageSource,
        ImageFill,
        ImageColor,
        ImageURL,
        Enabled,
        ButtonCallback,
        ButtonInteractable,
        GroupAlpha,
        TrayFill,
        Teletype,
        RichLabelText,
        TemplateChild,
        Toggle,
        PolishingTextTween,
        MLDisplay,
        Swapper,
        Material,
        LayoutGroup,
        CurrencyDisplayZml,
        Scale,
        Rotation,
        ITieInReceiver,  // handed to the first component that registers a method "process"
        Position,
        LayoutElement,
    };

    void addListener(TieInDispatcher* tieInDispatcher);
    void run(const TieInDataSourcePtr& dataSource);
    void fill(const TieInDataSourcePtr& record);

    ApplyTo applyTo() const { return _applyTo; }
    const TieInDataSourcePtr& initialValue() const { return _initialValue; }  // the record it got last

private:
    void onCreated() override;
    void onDestroyed() override { _timer.dispose(); }
    Value runChain(const TieInDataSourcePtr& record) const;

    // Authored.
    Ref<TieInDispatcher> dispatcher;
    ApplyTo _applyTo{};
    std::vector<PostProcess> _postProcesses;
    float _refreshRate = 0;  // seconds; for what changes with time

    bool _listening = false;
    TickingTimer _timer;
    ScopedConnection _tap;
    TieInDataSourcePtr _initialValue;
};
