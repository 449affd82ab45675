#include <librsvg/rsvg.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <regex>
#include <sstream>
#include <string>

static constexpr const char* kUsage =
    "varnhold-draw [DRAWING ZOOM PICTURE]...   turns drawings into pictures, one after the other\n"
    "varnhold-draw part DRAWING 'X Y WIDTH HEIGHT' WIDTH HEIGHT PICTURE   turns what lies there into a\n"
    "    picture of that size, and refuses an empty one\n"
    "varnhold-draw recolor FIGURE DRAWING (LIGHT DARK)x3   gives what it wears, its trims and its iron other "
    "colours;\n"
    "    - leaves them\n";

/// What the gradients are called that each pair of colours is for.
static constexpr const char* kGradients[] = {
    "cloth|hood|scarf|cap|rag|red|deep|hide|moss|green|fur|slab|dark|leaves", "plume|crest|trim",
    "iron|dark_iron|bone"};

static std::string ReadFile(const char* name) {
    std::ostringstream text;
    text << std::ifstream(name).rdbuf();
    return text.str();
}

static int Recolor(const char* figure, const char* target, char** colors) {
    std::string drawing = ReadFile(figure);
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

static bool IsEmpty(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    const unsigned char* pixels = cairo_image_surface_get_data(surface);
    const int size = cairo_image_surface_get_stride(surface) * cairo_image_surface_get_height(surface);
    return std::all_of(pixels, pixels + size, [](unsigned char value) { return value == 0; });
}

/// The drawing, or what it shows in another frame: a part may lie beside the sheet.
static RsvgHandle* Open(const char* drawing, const std::string& frame, GError** error) {
    if (frame.empty()) return rsvg_handle_new_from_file(drawing, error);
    std::string text = ReadFile(drawing);
    const size_t start = std::min(text.find("<svg "), text.size());
    text.replace(start, text.find('>', start) + 1 - start, frame);
    GFile* file = g_file_new_for_path(drawing);  // pictures in it lie beside it
    GInputStream* stream =
        g_memory_input_stream_new_from_data(text.data(), static_cast<gssize>(text.size()), nullptr);
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(stream, file, RSVG_HANDLE_FLAGS_NONE, nullptr, error);
    g_object_unref(stream);
    g_object_unref(file);
    return handle;
}

static void Draw(const char* drawing, double zoom, const char* picture, const std::string& frame,
                 GError** error) {
    RsvgHandle* handle = Open(drawing, frame, error);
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
        const bool isEmpty = !frame.empty() && IsEmpty(surface);
        const std::string draft = std::string(picture) + ".unfinished";  // games may be using the last one
        const cairo_status_t status =
            isEmpty ? CAIRO_STATUS_SUCCESS : cairo_surface_write_to_png(surface, draft.c_str());
        if (isEmpty || status != CAIRO_STATUS_SUCCESS || std::rename(draft.c_str(), picture) != 0)
            g_set_error(error, RSVG_ERROR, RSVG_ERROR_FAILED, "%s: %s", picture,
                        isEmpty                          ? "nothing would be on it"
                        : status != CAIRO_STATUS_SUCCESS ? cairo_status_to_string(status)
                                                         : std::strerror(errno));
    }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
}

int main(int count, char** arguments) {
    if (count == 10 && std::string(arguments[1]) == "recolor")
        return Recolor(arguments[2], arguments[3], arguments + 4);
    const bool isPart = count == 7 && std::string(arguments[1]) == "part";
    if (!isPart && (count < 4 || count % 3 != 1)) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    // Others draw on the other cores, so a filter's own threads would only wait for each other.
    setenv("RAYON_NUM_THREADS", "1", 0);
    const auto draw = [](const char* drawing, double zoom, const char* picture, const std::string& frame) {
        GError* error = nullptr;
        Draw(drawing, zoom, picture, frame, &error);
        if (error) std::fprintf(stderr, "%s can't be drawn: %s\n", drawing, error->message);
        return !error;
    };
    if (isPart) {
        const std::string width = arguments[4], height = arguments[5], place = arguments[3];
        const std::string frame =
            "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" "
            "width=\"" +
            width + "\" height=\"" + height + "\" viewBox=\"" + place + "\">";
        return draw(arguments[2], 1, arguments[6], frame) ? 0 : 1;
    }
    for (int i = 1; i < count; i += 3)
        if (!draw(arguments[i], std::atof(arguments[i + 1]), arguments[i + 2], {})) return 1;
    return 0;
}
