#pragma once

class Sprite;

// Whether a picture has yet to come to this device, as most have in a browser at first. Asking brings it sooner.
bool isOnItsWay(const Sprite& sprite);
