/*
 * Draws one mission's words, payout and progress on a panel. show() ties the panel to a mission's
 * requirement; from then on each progress event redraws the counter and the bar, and raises onDone
 * if the requirement is met.
 */
#include "features/passes/missions/mission_view.hpp"

#include "base/text/format.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"

const ClassInfo MissionView::info("MissionView", &Component::info, makes<MissionView>(),
                                  {field("_words", &MissionView::_words), field("_amount", &MissionView::_amount),
                                   field("_wordsColumn", &MissionView::_wordsColumn),
                                   field("_fill", &MissionView::_fill), field("_underWay", &MissionView::_underWay),
                                   field("_complete", &MissionView::_complete),
                                   field("_payout", &MissionView::_payout)});

Text MissionView::wordsOf(const TypeRow& mission, std::string_view column) {
    std::string words = mission.getString(column).string();
    // Only the first "{0}" is filled in; words without one are returned as they stand.
    if (size_t place = words.find("{0}"); place != std::string::npos)
        words.replace(place, 3, Format::grouped(static_cast<int64_t>(mission.getZML("requires")->targetHuman())));
    return words;
}

void MissionView::show(const TypeRowPtr& mission) {
    _words->setText(wordsOf(*mission, _wordsColumn));
    _payout->show(mission->getZML("payout"));
    // Lets go of the former mission's requirement, so that its progress does not redraw a panel
    // that now shows another.
    if (_requires) _requires->dispose();
    _requires = mission->getZML("requires");
    _requires->onProgress.add(this, [this](TabulonML&) {
        showProgress();
        if (done()) onDone();
    });
    _requires->activateEvents();
    showProgress();
}

// One that asks for nothing reads "1/1".
void MissionView::showProgress() {
    int64_t target = std::max<int64_t>(std::llround(_requires->targetHuman()), 1);
    // Fractions are cut off, so 9.7 of 10 reads "9/10" until the requirement is met. The target is
    // at least 1, which also keeps the division below from dividing by zero.
    int64_t progress =
        done() ? target : std::clamp<int64_t>(static_cast<int64_t>(_requires->progressHuman()), 0, target);
    _amount->setText(Format::grouped(progress) + "/" + Format::grouped(target));
    _fill->setFillAmount(static_cast<float>(progress) / static_cast<float>(target));
    _fill->setColour(done() ? _complete : _underWay);
}
