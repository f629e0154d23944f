#pragma once

class MonoModal;

// Shows a dialog and its veil above everything, also above a tutorial that keeps the player's taps to itself: for those
// without whose answer nothing goes on.
void showAboveAll(MonoModal& modal);
