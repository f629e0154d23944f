#pragma once

#include <cstdint>
#include <functional>

class MonoModal;

namespace ShopTab {
enum : int32_t { Sales, BingoTokens, PowerUps, PinkTickets, DaubHighlighter, ClubBalls };
}

namespace Helpers {
// `opened` is not called when the shop has closed again at once.
void OpenShop(int32_t defaultTab = ShopTab::Sales, std::function<void(MonoModal&)> opened = {});
void ShowSale(int32_t shopItem);  // opens the shop with this one of its sales in view
}  // namespace Helpers
