#pragma once

#include "base/value/text.hpp"

class Alliance;
class Label;

// What a club says of itself; of a shelf of regulars the game says what it is.
void showDescription(Alliance& club, Label& label);
Text wordsOfRegulars(Alliance& club);
