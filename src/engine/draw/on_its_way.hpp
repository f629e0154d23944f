#pragma once

class Sprite;

// Whether a picture has yet to come to this device, as most have in a browser at first. Asking brings it sooner.
// Drawing does not mind, but whoever reads its pixels has to wait for them.
bool isOnItsWay(const Sprite& sprite);
