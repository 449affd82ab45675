#include <librsvg/rsvg.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>

static constexpr const char* kUsage =
    "varnhold-draw [DRAWING ZOOM PICTURE]...   turns drawings into pictures, one after the other\n";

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
