#include <fmt/format.h>
#include <glib.h>

#include "base/errors.h"
#include "base/files.h"
#include "display/symbol_part.h"

// How an SVG file becomes a symbol:
// - The drawing's point (0, 0) is the symbol's origin.
// - Groups "frame1", "frame2" ... hold what only that frame shows; all else is in every frame. Other groups
//   are nested clips, with frames and an origin of their own: transform="translate(X Y)" puts it.
// - Groups and texts whose id begins with "_" are parts that the game looks for.
// - <text> and <rect> are given by x, y (the top left corner), width and height; see makeText and makeBox for
//   the rest.
// - <image href="parts/NAME.png"> shows a picture that lies in a folder beside the drawing. It has
//   twice as many pixels each way as width and height say.

namespace qor {

std::string SymbolPart::attribute(std::string_view name, std::string_view otherwise) const {
    const auto found = attributes.find(name);
    return found == attributes.end() ? std::string(otherwise) : found->second;
}

double SymbolPart::number(std::string_view name) const {
    return g_ascii_strtod(attribute(name).c_str(), nullptr);
}

namespace {

struct Reader {
    struct Open {
        SymbolPart* part;
        int frame;  // of it, that the next elements belong to
    };

    void begin(std::string_view tag, const char** names, const char** values) {
        const auto part = std::make_shared<SymbolPart>();
        for (; *names; ++names, ++values) part->attributes[*names] = *values;
        const Open around = open.back();
        if (const std::string id = part->attribute("id"); id.starts_with("frame")) {
            const int frame = std::atoi(id.c_str() + 5);
            around.part->frames = std::max(around.part->frames, frame);
            return open.push_back({around.part, frame});
        }
        part->place = {part->number("x"), part->number("y")};
        if (tag == "image") {
            part->kind = SymbolPart::picture;
            part->sheet = readSheet(folder + part->attribute("href"));
        } else if (tag == "rect") {
            part->kind = SymbolPart::box;
        } else if (tag == "text") {
            part->kind = SymbolPart::text;
        } else if (tag != "g" && tag != "svg") {
            throw DataError(fmt::format("<{}> is for parts/, as a picture", tag));
        }
        const std::string moved = part->attribute("transform");
        if (!moved.empty() &&
            std::sscanf(moved.c_str(), "translate(%lf %lf)", &part->place.x, &part->place.y) != 2)
            throw DataError(fmt::format("unknown transform \"{}\"", moved));
        around.part->parts.push_back({around.frame, part});
        open.push_back({part.get(), 0});
    }

    std::string folder;  // that the drawing lies in
    SymbolPart file = {};
    std::vector<Open> open{{&file, 0}};
};

}  // namespace

std::shared_ptr<SymbolPart> readSvgSymbol(const std::string& path) {
    Reader reader{path.substr(0, path.rfind('/') + 1)};
    GMarkupParser parser = {};
    parser.start_element = [](GMarkupParseContext*, const char* tag, const char** names, const char** values,
                              void* data, GError** error) {
        try {
            static_cast<Reader*>(data)->begin(tag, names, values);
        } catch (const Error& reason) {
            g_set_error_literal(error, G_MARKUP_ERROR, G_MARKUP_ERROR_INVALID_CONTENT, reason.what());
        }
    };
    parser.end_element = [](GMarkupParseContext*, const char*, void* data, GError**) {
        static_cast<Reader*>(data)->open.pop_back();
    };
    parser.text = [](GMarkupParseContext*, const char* text, gsize size, void* data, GError**) {
        static_cast<Reader*>(data)->open.back().part->content.append(text, size);
    };
    const std::string text = readTextFile(path);
    GError* error = nullptr;
    GMarkupParseContext* const context =
        g_markup_parse_context_new(&parser, GMarkupParseFlags(0), &reader, nullptr);
    const bool fine = g_markup_parse_context_parse(context, text.data(), text.size(), &error) &&
                      g_markup_parse_context_end_parse(context, &error);
    g_markup_parse_context_free(context);
    if (fine) return reader.file.parts.front().part;
    const std::string reason = error->message;
    g_error_free(error);
    throw DataError(reason);
}

}  // namespace qor
