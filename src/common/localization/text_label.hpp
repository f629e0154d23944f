#pragma once

#include "base/value/value.hpp"

class InputField;
class Label;

// How texts get onto labels. What a player typed goes through Label::setTypedText instead, which shows it as it stands.
namespace TextLabelExtensions {
// A text; "\n" written in two characters is a line break. Or, as a map or as its JSON, a text in several languages with
// a style for the label: {"en": "Sale!", "de": "Angebot!", "style": {"font_size": 60}}
void SetTextProperties(Label& label, const Value& raw);
void SetTextProperties(Label& label, const Text& text, const Map& textObject);  // only the map's style

// Font, size, alignment and so on, as the map's "style" says. What it leaves out stays, but "overflow" becomes an
// ellipsis.
void Style(Label& label, const Map& textObject);
}  // namespace TextLabelExtensions
