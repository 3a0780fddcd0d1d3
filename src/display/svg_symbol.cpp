#include <fmt/format.h>
#include <glib.h>

#include "base/errors.h"
#include "base/files.h"
#include "display/symbol_part.h"

// Pictures and animations of the game ("symbols") can be SVG files with these elements:
// - The point (0, 0) is the symbol's origin.
// - The groups "frame1", "frame2" and so on contain what only this frame shows.
// - Other groups are nested animations with their own frames. transform="translate(X Y)" moves them.
// - The code finds groups and texts by their ids, which begin with "_".
// - <text> and <rect> have x, y (the top left corner), width and height. makeText() and makeBox() describe
//   their other attributes.
// - <image href="parts/NAME.png"> shows a picture with twice the resolution that its width and height say.

namespace qor {

std::string SymbolPart::attribute(std::string_view name, std::string_view fallback) const {
    const auto found = attributes.find(name);
    return found == attributes.end() ? std::string(fallback) : found->second;
}

double SymbolPart::number(std::string_view name) const {
    return g_ascii_strtod(attribute(name).c_str(), nullptr);
}

namespace {

struct Reader {
    struct OpenElement {
        SymbolPart* part;
        int frame;  // the frame of `part` that shows this element's children; 0 if all frames do
    };

    void begin(std::string_view tag, const char** names, const char** values) {
        const auto part = std::make_shared<SymbolPart>();
        for (; *names; ++names, ++values) part->attributes[*names] = *values;
        const OpenElement parent = open.back();
        if (const std::string id = part->attribute("id"); id.starts_with("frame")) {
            const int frame = std::atoi(id.c_str() + 5);
            parent.part->frames = std::max(parent.part->frames, frame);
            return open.push_back({parent.part, frame});
        }
        part->position = {part->number("x"), part->number("y")};
        if (tag == "image") {
            part->kind = SymbolPart::picture;
            part->sheet = readSheet(svgFolder + part->attribute("href"));
        } else if (tag == "rect") {
            part->kind = SymbolPart::box;
        } else if (tag == "text") {
            part->kind = SymbolPart::text;
        } else if (tag != "g" && tag != "svg") {
            throw DataError(fmt::format("<{}> isn't supported: add it as a picture in parts/", tag));
        }
        const std::string moved = part->attribute("transform");
        if (!moved.empty() &&
            std::sscanf(moved.c_str(), "translate(%lf %lf)", &part->position.x, &part->position.y) != 2)
            throw DataError(fmt::format("unknown transform \"{}\"", moved));
        parent.part->children.push_back({parent.frame, part});
        open.push_back({part.get(), 0});
    }

    std::string svgFolder;
    SymbolPart file = {};
    std::vector<OpenElement> open{{&file, 0}};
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
    if (fine) return reader.file.children.front().part;
    const std::string reason = error->message;
    g_error_free(error);
    throw DataError(reason);
}

}  // namespace qor
