/*
 * Shows the standing of tracks, timed gifts, pools and trades as gallery tiles and claims from
 * them. For each kind an `add...` method wraps the engine object in two closures, one that reports
 * a `Standing` and one that claims, and the common `add` turns these into a tile. A timer keeps
 * asking for the standing, so a claim needs no refresh of its own.
 */
#include "common/format/durations.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/store/payouts/exchanges.hpp"
#include "features/store/payouts/payouts_milestones.hpp"
#include "features/store/payouts/payouts_random.hpp"
#include "features/store/payouts/payouts_timed.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dev/gallery/gallery.hpp"
#include "framework/root/game.hpp"

namespace {
// The developer menu's door to the payout engines: a tile for each track, timed gift, pool and trade.
class PayoutEnginesShelf : public GalleryPart {
    REGISTERED_CLASS

    struct Standing {
        std::string line;
        bool claimable = false;
    };
    using Claim = std::function<void(ServerRequest::Callback)>;

    void fill() override {
        // Without a player the shelf stays empty.
        if (!Game::Me()) return;
        for (TypeRow& row : TypeSelect::Select("payouts_milestones")) addTrack(row);
        for (TypeRow& row : TypeSelect::Select("payouts_timed")) addTimed(row);
        for (TypeRow& row : TypeSelect::Select("payouts_random")) addPool(row);
        for (TypeRow& row : TypeSelect::Select("exchanges"))
            for (ExchangeNode* node : Exchanges::GetRootNodes(row.id())) addTrade(Exchanges::Get(row.id()), *node);
    }

    void addTrack(const TypeRow& row) {
        auto track = PayoutsMilestones::Get(row.id());
        auto standing = [track] {
            // The targets are brought up to date first, because both the next milestone and the
            // claimable flag are read right after.
            track->updateMilestoneTargets();
            auto* next = track->nextUnclaimedMilestone();
            return Standing{next ? next->progressTextNotRelative() : "All claimed", track->claimable()};
        };
        add(row.getString("name"), standing, [track](auto then) { track->claim({}, then); });
    }

    void addTimed(const TypeRow& row) {
        auto gift = PayoutsTimed::Get(row.id());
        auto standing = [gift] {
            // Any time left is shown as a duration; zero or less reads "Ready". The button follows
            // `claimable` and not this text.
            auto left = static_cast<double>(gift->timeTillClaimAvailable());
            return Standing{left > 0 ? Helpers::TimeToHuman(left) : "Ready", gift->claimable()};
        };
        add(row.getString("name"), standing, [gift](auto then) { gift->claim({}, then); });
    }

    void addPool(const TypeRow& row) {
        auto pool = PayoutsRandom::Get(row.id());
        // `claimable` keeps its default of false, and the empty claim passed below makes `add`
        // hide the button.
        auto standing = [pool] { return Standing{std::to_string(pool->payoutsAvailable().size()) + " to be won"}; };
        add(row.getString("name"), standing, {});
    }

    void addTrade(const std::shared_ptr<Exchanges>& chain, const ExchangeNode& node) {
        // Children come before their parent: a root A with the children B and C gives the tiles B,
        // C, A.
        for (ExchangeNode* child : node.children()) addTrade(chain, *child);
        // The node is held by reference, so it must live as long as the tile's closures do. The
        // chain is captured along with it.
        auto standing = [chain, &node] {
            return Standing{"Traded " + std::to_string(node.claims()) + " times", node.isClaimable()};
        };
        add(node.name(), standing, [chain, &node](auto then) { node.claim({}, then); });
    }

    void add(const Text& name, const std::function<Standing()>& standing, const Claim& claim) {
        Object& tile = addItem(name);
        tile.setName(name);
        auto* line = tile.child("line")->get<Label>();
        auto* button = tile.child("claim")->get<Button>();
        // An empty `std::function` converts to false, so a tile with nothing to claim has no
        // button.
        button->object().setActive(bool(claim));
        // Captured by value, since the timer calls this long after `add` has returned and its
        // parameters are gone.
        auto show = [=] {
            Standing now = standing();
            line->setText(now.line);
            button->setInteractable(now.claimable);
        };
        TickingTimer(&tile, 0.5, show, 0, {}, TickingTimer::Start::AtOnce);
        button->onTap.add(this, [claim] {
            claim([](const ServerRequest& reply) {
                // A failed claim shows nothing; the tile just keeps reporting its standing.
                if (reply.wasSuccessful()) ModalItemsReceived::Make(reply);
            });
        });
    }
};
const ClassInfo PayoutEnginesShelf::info("PayoutEnginesShelf", &GalleryPart::info, makes<PayoutEnginesShelf>());
}  // namespace
