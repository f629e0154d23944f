/*
 * Measures and draws one line of text with Pango and Cairo. Both functions build the same kind of
 * Sheet, so that what is drawn has the font and the options that were measured; a Sheet lasts for
 * one call and nothing is kept between calls. The results are turned from Pango's units and
 * Cairo's packed pixels into plain pixels and bytes.
 */
#include "engine/text/device/device_pen.hpp"

#include <pango/pangocairo.h>

#include <algorithm>
#include <memory>

namespace {
template <auto release>
struct Releases {
    void operator()(auto* one) const { release(one); }
};
using Surface = std::unique_ptr<cairo_surface_t, Releases<cairo_surface_destroy>>;
using Pen = std::unique_ptr<cairo_t, Releases<cairo_destroy>>;
using FontOptions = std::unique_ptr<cairo_font_options_t, Releases<cairo_font_options_destroy>>;
using Wish = std::unique_ptr<PangoFontDescription, Releases<pango_font_description_free>>;
using Layout = std::unique_ptr<PangoLayout, Releases<g_object_unref>>;

// A line of text, and a clear picture for it.
struct Sheet {
    // The order matters: the pen is made from the surface, so the surface has to be declared, and
    // thereby made, first.
    Surface surface;
    Pen pen;
    Layout layout;

    Sheet(const char* text, int em, int width, int height)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), pen(cairo_create(surface.get())) {
        // The screen's own habits, such as coloured edges and whole pixels, are not for what is scaled afterwards.
        FontOptions options(cairo_font_options_create());
        cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
        cairo_set_font_options(pen.get(), options.get());

        Wish font(pango_font_description_from_string("Sans Bold"));
        // An absolute size is in Pango units per pixel, so the screen's resolution has no say in
        // it.
        pango_font_description_set_absolute_size(font.get(), em * PANGO_SCALE);
        layout.reset(pango_cairo_create_layout(pen.get()));
        pango_layout_set_font_description(layout.get(), font.get());
        pango_layout_set_single_paragraph_mode(layout.get(), true);
        pango_layout_set_text(layout.get(), text, -1);
    }
    PangoLayoutLine* line() const { return pango_layout_get_line_readonly(layout.get(), 0); }
};
}  // namespace

bool measureText(const char* text, int em, DeviceMeasures* measures) {
    // Nothing is painted here, so the smallest picture will do.
    Sheet sheet(text, em, 1, 1);
    PangoRectangle ink, logical;
    // Pango's y grows downwards from the baseline: ink that starts at -3072 units has a rise of 3
    // pixels.
    pango_layout_line_get_extents(sheet.line(), &ink, &logical);
    auto pixels = [](int units) { return static_cast<float>(units) / PANGO_SCALE; };
    *measures = {pixels(logical.width), pixels(PANGO_ASCENT(ink)), pixels(PANGO_DESCENT(ink))};
    // The measures are filled in even when a glyph is missing.
    return pango_layout_get_unknown_glyphs_count(sheet.layout.get()) == 0;
}

void drawText(const char* text, int em, float x, float baseline, int width, int height, uint8_t* pixels) {
    Sheet sheet(text, em, width, height);
    cairo_move_to(sheet.pen.get(), x, baseline);
    pango_cairo_show_layout_line(sheet.pen.get(), sheet.line());
    // Cairo may hold back drawing until it is flushed, so this comes before the pixels are read.
    cairo_surface_flush(sheet.surface.get());
    const uint8_t* rows = cairo_image_surface_get_data(sheet.surface.get());
    int stride = cairo_image_surface_get_stride(sheet.surface.get());
    for (int y = 0; y < height; ++y) {
        auto* row = reinterpret_cast<const uint32_t*>(rows + static_cast<ptrdiff_t>(y) * stride);
        for (const uint32_t* at = row; at != row + width; ++at, pixels += 4) {
            uint32_t opacity = *at >> 24;
            for (int i = 0; i < 3; ++i) {  // they are stored multiplied with it
                uint32_t colour = *at >> (16 - 8 * i) & 255;
                // Half-clear ink stored as 64 with opacity 128 becomes 64 * 255 / 128 = 127. Clear
                // pixels are left out of the division, which would be by 0.
                pixels[i] = static_cast<uint8_t>(opacity ? std::min(colour * 255 / opacity, 255u) : 0);
            }
            pixels[3] = static_cast<uint8_t>(opacity);
        }
    }
}
