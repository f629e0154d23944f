#include "data/types/read_as.hpp"

#include "base/text/strings.hpp"
#include "data/ml/tabulon_ml.hpp"

// "RRGGBB" or "RRGGBBAA", with or without "#", or three numbers from 0 to 255.
std::optional<Colour> ReadAs<Colour>::read(const Value& value) {
    Text text = Convert::text(value);
    std::string_view digits = text.view();
    if (digits.starts_with('#')) digits.remove_prefix(1);
    if (digits.size() == 6 || digits.size() == 8)
        if (std::optional<Colour> colour = Colour::parse("#" + std::string(digits))) return colour;

    std::vector<std::string_view> parts = Strings::split(text, ",");
    if (parts.size() != 3) return {};
    float channels[3];
    for (size_t i = 0; i < 3; ++i) {
        std::optional<double> number = Convert::parseNumber(parts[i]);
        if (!number) return {};
        channels[i] = static_cast<float>(*number / 255);
    }
    return Colour{channels[0], channels[1], channels[2]};
}

// One that is built already, or its text.
std::optional<TabulonMLPtr> ReadAs<TabulonMLPtr>::read(const Value& value) {
    const TabulonMLPtr* built = value.as<TabulonMLPtr>();
    return built ? *built : TabulonML::Make(value);
}
