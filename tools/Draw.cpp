#include <librsvg/rsvg.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <regex>
#include <sstream>
#include <string>

static constexpr const char* kUsage =
    "varnhold-draw [DRAWING ZOOM PICTURE]...   turns drawings into pictures, one after the other\n"
    "varnhold-draw recolor FIGURE DRAWING (LIGHT DARK)x3   gives what it wears, its trims and its iron other "
    "colours;\n"
    "    - leaves them\n";

/// What the gradients are called that each pair of colours is for.
static constexpr const char* kGradients[] = {
    "cloth|hood|scarf|cap|rag|red|deep|hide|moss|green|fur|slab|dark|leaves", "plume|crest|trim",
    "iron|dark_iron|bone"};

static int Recolor(const char* figure, const char* target, char** colors) {
    std::ostringstream text;
    text << std::ifstream(figure).rdbuf();
    std::string drawing = text.str();
    bool isSame = true, hasColors = false;
    for (const char* ids : kGradients) {
        const std::string light = *colors++, dark = *colors++;
        if (light == "-") continue;
        hasColors = true;
        const std::regex gradient("<(\\w+Gradient)(\\s[^>]*\\bid=\"(?:" + std::string(ids) +
                                  ")\"[^>/]*)(?:/>|>[\\s\\S]*?</\\1>)");
        isSame = isSame && !std::regex_search(drawing, gradient);
        drawing = std::regex_replace(drawing, gradient,
                                     "<$1$2><stop offset=\"0\" stop-color=\"#" + light +
                                         "\"/><stop offset=\"1\" stop-color=\"#" + dark + "\"/></$1>");
    }
    if (hasColors && isSame) {
        std::fprintf(stderr, "%s can't have other colours: none of its gradients is called %s|%s|%s\n",
                     figure, kGradients[0], kGradients[1], kGradients[2]);
        return 1;
    }
    std::ofstream file(target);
    file << drawing;
    file.close();
    return file ? 0 : 1;
}

static void Draw(const char* drawing, double zoom, const char* picture, GError** error) {
    RsvgHandle* handle = rsvg_handle_new_from_file(drawing, error);
    if (!handle) return;
    rsvg_handle_set_dpi(handle, 96);
    RsvgRectangle whole{};
    if (!rsvg_handle_get_intrinsic_size_in_pixels(handle, &whole.width, &whole.height))
        g_set_error(error, RSVG_ERROR, RSVG_ERROR_FAILED, "it has no width and height");
    cairo_surface_t* surface =
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(std::ceil(whole.width * zoom)),
                                   static_cast<int>(std::ceil(whole.height * zoom)));
    cairo_t* context = cairo_create(surface);
    cairo_scale(context, zoom, zoom);
    if (!*error && rsvg_handle_render_document(handle, context, &whole, error)) {
        const cairo_status_t status = cairo_surface_write_to_png(surface, picture);
        if (status != CAIRO_STATUS_SUCCESS)
            g_set_error(error, RSVG_ERROR, RSVG_ERROR_FAILED, "%s: %s", picture,
                        cairo_status_to_string(status));
    }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
}

int main(int count, char** arguments) {
    if (count == 10 && std::string(arguments[1]) == "recolor")
        return Recolor(arguments[2], arguments[3], arguments + 4);
    if (count < 4 || count % 3 != 1) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    // Others draw on the other cores, so a filter's own threads would only wait for each other.
    setenv("RAYON_NUM_THREADS", "1", 0);
    for (int i = 1; i < count; i += 3) {
        GError* error = nullptr;
        Draw(arguments[i], std::atof(arguments[i + 1]), arguments[i + 2], &error);
        if (!error) continue;
        std::fprintf(stderr, "%s can't be drawn: %s\n", arguments[i], error->message);
        return 1;
    }
    return 0;
}
