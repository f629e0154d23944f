#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// Asks first, and says so when it is done; what he has said leaves the chat as well. `blocked` is called when that has
// been read.
void blockPlayer(const Text& userId, const Text& name, Action blocked = {});

// Asks whether to block or to report another player, or what he has written. It only hands the choice back; whoever
// opened it does what is asked:
//     ModalBlockOrReport::Make(ModalBlockOrReport::Report::User, [=] { blockPlayer(id, name); }, [=] { report(id); });
class ModalBlockOrReport : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    enum class Report : uint8_t { User, Message };

    static void Make(Report reportType, Action blockCallback, Action reportCallback,
                     Step<ModalBlockOrReport> initialization = {}, const Text& prefabKey = "modal_block_or_report");
    ModalBlockOrReport& initialize(Report reportType, Action blockCallback, Action reportCallback);

    void make() override;
    void tapBlock() { choose(_block); }
    void tapReport() { choose(_report); }

private:
    class ParentState;
    class StateDefault;
    class StateReport;
    void choose(const Action& action);

    TextLocalized _textReportUser, _textReportMessage, _textDescriptionUser, _textDescriptionMessage;
    Report _reportType = Report::User;
    Action _block, _report;
};
