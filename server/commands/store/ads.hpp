#pragma once

// Lets the rules of the current world ask whether a placement has a film for the player, as those on a device can.
void answerAboutAds();
