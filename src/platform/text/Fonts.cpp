#include "platform/text/Fonts.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>

#include <filesystem>

#include "platform/Log.h"
#include "platform/device/Folders.h"

namespace platform::Fonts {
namespace {

// Signs that Vazirmatn lacks.
constexpr const char* kMoreFonts[] = {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                                      "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"};

PangoFontMap* MakeMap() {
  FcConfig* config = FcConfigCreate();
  auto add = [&](const std::string& file) {
    std::error_code error;
    if (!std::filesystem::exists(file, error) ||
        !FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(file.c_str())))
      Log::Warning("The font " + std::filesystem::path(file).filename().string() + " is missing.");
  };
  for (const char* weight : {"Regular", "Medium", "Bold", "Black"})
    add((Folders::Assets() / "node_modules/vazirmatn/fonts/ttf/Vazirmatn-").string() + weight + ".ttf");
  for (const char* file : kMoreFonts) add(file);
  std::error_code none;
  for (auto& file : std::filesystem::directory_iterator(Folders::Assets() / "Fonts", none))
    if (file.path().extension() == ".ttf") add(file.path());
  FcConfigSetCurrent(config);
  FcConfigDestroy(config);
  return pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT);
}

PangoContext* MakeContext(PangoFontMap* map, PangoDirection direction) {
  PangoContext* context = pango_font_map_create_context(map);
  pango_context_set_base_dir(context, direction);
  pango_context_set_round_glyph_positions(context, FALSE);
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
  pango_cairo_context_set_font_options(context, options);
  cairo_font_options_destroy(options);
  pango_cairo_context_set_resolution(context, 72);
  pango_context_set_language(context, pango_language_from_string("fa"));
  return context;
}

}  // namespace

_PangoContext* Context(bool rightToLeft) {
  static PangoFontMap* const map = MakeMap();
  static PangoContext* const contexts[] = {MakeContext(map, PANGO_DIRECTION_LTR),
                                           MakeContext(map, PANGO_DIRECTION_RTL)};
  return contexts[rightToLeft];
}

const Metrics& LineMetrics() {
  static const Metrics metrics = [] {
    PangoFontDescription* font = pango_font_description_new();
    pango_font_description_set_family_static(font, kFamily);
    pango_font_description_set_absolute_size(font, kNominalSize * PANGO_SCALE);
    PangoFontMetrics* read = pango_context_get_metrics(Context(true), font, nullptr);
    Metrics result{pango_font_metrics_get_ascent(read) / float(PANGO_SCALE),
                   pango_font_metrics_get_descent(read) / float(PANGO_SCALE)};
    pango_font_metrics_unref(read);
    pango_font_description_free(font);
    return result;
  }();
  return metrics;
}

}  // namespace platform::Fonts
