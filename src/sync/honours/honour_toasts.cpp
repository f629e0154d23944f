/*
 * Shows the toasts for a won achievement and a gained VIP level. Both kinds read a type row, turn
 * it into title, line and reward, and hand these with the caller's callback to one shared routine.
 * That routine asks for a turn on the screen; when the turn comes, the medal moves, time is left
 * for reading and the toast leaves. Being looked at makes it leave sooner. Either way the callback
 * goes along with the leaving, so a caller may wait for it before going on. A developer panel
 * raises both kinds with sample data.
 */
#include <utility>

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/move.hpp"
#include "features/toasts/toast.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context_queue.hpp"
#include "sync/honours/achievement_claimer.hpp"
#include "sync/honours/vip_sync.hpp"

namespace {
// A plate with a medal.
class HonourToast : public Toast {
    REGISTERED_CLASS
protected:
    void show(const Text& title, const Text& line, const TabulonMLPtr& reward, Action done) {
        _title->setText(title);
        _line->setText(line);
        _reward->show(reward);
        // Kept before the turn is asked for, so that appear() and wasLookedAt() find the callback
        // in place whenever they run.
        _done = std::move(done);
        // The choice is made at the moment of showing: a toast raised while the context queue runs
        // keeps the lobby waiting, one raised at another time gives way to what is on the screen.
        takeTurn(ContextQueue::Running() ? Manners::HoldsUpLobby : Manners::WaitsForQuiet);
    }

private:
    void appear() override {
        SoundPlayer::PlaySound("badge");
        _motion = Sequence(this);
        _motion.append(tween::punchScale(_medal, {0.2f, 0.2f}, 0.4, 4)).wait(readingSeconds()).call([this] {
            leave(_done);
        });
    }

    void wasLookedAt() override { leave(_done); }

    Action _done;
    Ref<Label> _title, _line;
    Ref<Object> _medal;
    Ref<MLDisplay> _reward;
};
const ClassInfo HonourToast::info("HonourToast", &Toast::info, {},
                                  {field("_title", &HonourToast::_title), field("_line", &HonourToast::_line),
                                   field("_medal", &HonourToast::_medal), field("_reward", &HonourToast::_reward)});

class AchievementToast : public HonourToast, public IAchevementClaimed {
    REGISTERED_CLASS
    void make(int32_t achievementId, Action done) override {
        TypeRowPtr achievement = TypeSelect::Select("achievements", achievementId);
        // The goal comes from the "requires" of the row, not from the text: with a target of 50
        // the description's placeholder is filled with 50.
        const Value goal[] = {Format::grouped(achievement->getZML("requires")->target())};
        show(achievement->getString("name"), Format::compose(achievement->getString("description"), goal),
             achievement->getZML("payout"), std::move(done));
    }
};
const ClassInfo AchievementToast::info("AchievementToast", &HonourToast::info, makes<AchievementToast>());

class VipLevelToast : public HonourToast, public VipSync::IVipLevelUpTemplate {
    REGISTERED_CLASS
    void make(int32_t levelId, Action done) override {
        // Needs a row of this id in "vips", since its payout is read straight away.
        show(StringLocalized("vip_level", {levelId}).value(), StringLocalized("vip_thanks").value(),
             TypeSelect::Select("vips", levelId)->getZML("payout"), std::move(done));
    }
};
const ClassInfo VipLevelToast::info("VipLevelToast", &HonourToast::info, makes<VipLevelToast>());

// The developer menu's panel of both.
class HonourSamples : public Component {
    REGISTERED_CLASS
    void achievement() {
        if (TypeSelect::Exists("achievements")) show<IAchevementClaimed>("shared/achievementToast");
    }
    void vipLevel() {
        if (TypeSelect::Exists("vips")) show<VipSync::IVipLevelUpTemplate>("shared/vipLevelToast");
    }
    template <class T>
    static void show(const char* toast) {
        MonoModal::CloseAll();  // the menu, for which it would wait
        // Row 1 serves as the sample for either kind. The callback is empty because no claim or
        // level-up waits for this toast.
        Template::find(toast)->copy().get<T>()->make(1, [] {});
    }
};
const ClassInfo HonourSamples::info("HonourSamples", &Component::info, makes<HonourSamples>(), {},
                                    {method("achievement", &HonourSamples::achievement),
                                     method("vipLevel", &HonourSamples::vipLevel)});
}  // namespace
