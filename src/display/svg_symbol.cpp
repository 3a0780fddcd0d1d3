#include <fmt/format.h>
#include <glib.h>
#include <librsvg/rsvg.h>

#include <sstream>

#include "base/errors.h"
#include "base/files.h"
#include "base/maths.h"
#include "display/fonts.h"
#include "display/symbol_part.h"

// How an SVG file becomes a symbol:
// - The drawing's point (0, 0) is the symbol's origin.
// - Groups "frame1", "frame2" ... hold what only that frame shows; all else is in every frame.
// - Groups and texts whose id begins with "_" are named parts: text fields, and nested clips with frames and
//   an origin of their own (where their transform puts it).
// - A text field's box is given by x, y (its top left corner), width and height; see makeText for the rest.
// - Text without such an id is part of the picture.
// - <image href="parts/NAME.png"> shows a picture that lies in a folder beside the drawing. It has
//   twice as many pixels each way as width and height say.

namespace qor {
namespace {

struct Element {
    std::string tag;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<Element> children;
    std::string text;  // before the first child, or of an element without a tag

    const std::string* attribute(std::string_view key) const {
        for (const auto& [name, value] : attributes)
            if (name == key) return &value;
        return nullptr;
    }
    std::string id() const { return attribute("id") ? *attribute("id") : std::string(); }
    bool isPart() const { return (tag == "g" || tag == "text") && id().starts_with("_"); }
    int frame() const {
        const std::string own = id();
        if (tag != "g" || !own.starts_with("frame") || own.size() < 6) return 0;
        return own.find_first_not_of("0123456789", 5) == std::string::npos ? std::stoi(own.substr(5, 5)) : 0;
    }
    bool holdsParts() const {
        return std::any_of(children.begin(), children.end(), [](const Element& child) {
            return child.isPart() || child.frame() > 0 || child.holdsParts();
        });
    }
};

std::string escaped(const std::string& text) {
    char* const plain = g_markup_escape_text(text.c_str(), -1);
    std::string result = plain;
    g_free(plain);
    return result;
}

std::string opening(const Element& element, bool withTransform) {
    std::string text = "<" + element.tag;
    for (const auto& [name, value] : element.attributes)
        if (withTransform || name != "transform") text += fmt::format(" {}=\"{}\"", name, escaped(value));
    return text + ">";
}

std::string written(const Element& element) {
    if (element.tag.empty()) return escaped(element.text);
    std::string text = opening(element, true) + escaped(element.text);
    for (const Element& child : element.children) text += written(child);
    return text + "</" + element.tag + ">";
}

Element parse(const std::string& text, const std::string& path) {
    std::vector<Element> open(1);
    GMarkupParser parser = {};
    parser.start_element = [](GMarkupParseContext*, const char* tag, const char** names, const char** values,
                              void* data, GError**) {
        Element element;
        element.tag = tag;
        for (int i = 0; names[i]; ++i) element.attributes.emplace_back(names[i], values[i]);
        static_cast<std::vector<Element>*>(data)->push_back(std::move(element));
    };
    parser.end_element = [](GMarkupParseContext*, const char*, void* data, GError**) {
        auto& stack = *static_cast<std::vector<Element>*>(data);
        Element done = std::move(stack.back());
        stack.pop_back();
        stack.back().children.push_back(std::move(done));
    };
    parser.text = [](GMarkupParseContext*, const char* piece, gsize size, void* data, GError**) {
        Element& around = static_cast<std::vector<Element>*>(data)->back();
        const std::string own(piece, size);
        if (around.children.empty())
            around.text += own;
        else if (own.find_first_not_of(" \t\r\n") != std::string::npos)
            around.children.push_back({{}, {}, {}, own});
    };
    GError* error = nullptr;
    GMarkupParseContext* context = g_markup_parse_context_new(&parser, GMarkupParseFlags(0), &open, nullptr);
    const bool fine = g_markup_parse_context_parse(context, text.data(), text.size(), &error) &&
                      g_markup_parse_context_end_parse(context, &error);
    g_markup_parse_context_free(context);
    if (!fine) {
        const std::string reason = error->message;
        g_error_free(error);
        throw DataError(fmt::format("symbol {}: {}", path, reason));
    }
    for (Element& root : open[0].children)
        if (root.tag == "svg") return std::move(root);
    throw DataError(fmt::format("symbol {}: no drawing in it", path));
}

// "translate(3, 4) scale(2)" and the like.
Matrix transformOf(const Element& element, const std::string& path) {
    Matrix all;
    const std::string* const text = element.attribute("transform");
    if (!text) return all;
    for (size_t at = 0; (at = text->find_first_not_of(" ,\t\r\n", at)) != std::string::npos;) {
        const size_t open = text->find('(', at), close = text->find(')', at);
        if (open == std::string::npos || close == std::string::npos)
            throw DataError(fmt::format("symbol {}: unknown transform \"{}\"", path, *text));
        const std::string call = text->substr(at, open - at);
        std::string list = text->substr(open + 1, close - open - 1);
        std::replace(list.begin(), list.end(), ',', ' ');
        std::istringstream numbers(list);
        numbers.imbue(std::locale::classic());
        std::vector<double> v;
        for (double number; numbers >> number;) v.push_back(number);
        at = close + 1;
        if (call == "translate" && !v.empty()) {
            all = all * Matrix::moved(v[0], v.size() > 1 ? v[1] : 0);
        } else if (call == "scale" && !v.empty()) {
            all = all * Matrix::scaled(v[0], v.size() > 1 ? v[1] : v[0]);
        } else if (call == "rotate" && v.size() == 1) {
            const double angle = v[0] * PI / 180;
            all = all * Matrix{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
        } else if (call == "matrix" && v.size() == 6) {
            all = all * Matrix{v[0], v[1], v[2], v[3], v[4], v[5]};
        } else {
            throw DataError(fmt::format("symbol {}: unknown transform \"{}\"", path, *text));
        }
    }
    return all;
}

class Reader {
public:
    explicit Reader(const std::string& path) : m_path(path) {}

    std::shared_ptr<SymbolPart> read() {
        const Element root = parse(readTextFile(m_path), m_path);

        const auto number = [&](const char* key) {
            const std::string* value = root.attribute(key);
            const double size = value ? g_ascii_strtod(value->c_str(), nullptr) : 0;
            return size > 0 ? size : 100;
        };
        m_width = number("width");
        m_height = number("height");
        fontContext();  // texts in the picture use the game's typefaces too
        m_start = fmt::format(
            "<svg xmlns=\"http://www.w3.org/2000/svg\" "
            "xmlns:xlink=\"http://www.w3.org/1999/xlink\" width=\"{}\" height=\"{}\" "
            "overflow=\"visible\">",
            m_width, m_height);
        collectDefinitions(root);
        auto symbol = std::make_shared<SymbolPart>();
        fill(root, *symbol, 0, "", "", {});
        return symbol;
    }

private:
    void collectDefinitions(const Element& element) {
        for (const Element& child : element.children)
            if (child.tag == "defs" || child.tag == "style")
                m_start += written(child);
            else
                collectDefinitions(child);
    }

    // `before` and `after` are the groups around, which give colours and the like; `place` is what they add
    // up to.
    void fill(const Element& from, SymbolPart& clip, int frame, const std::string& before,
              const std::string& after, const Matrix& place) {
        std::string run;
        const auto flush = [&] {
            if (run.empty()) return;
            auto part = std::make_shared<SymbolPart>();
            part->kind = SymbolPart::drawing;
            const std::string moved = fmt::format("<g transform=\"matrix({} {} {} {} {} {})\">", place.a,
                                                  place.b, place.c, place.d, place.tx, place.ty);
            part->art = std::make_shared<Drawing>(m_start + before + moved + run + "</g>" + after + "</svg>",
                                                  m_path, m_width, m_height);
            run.clear();
            if (!isEmpty(part->art->area())) clip.parts.push_back({frame, part});
        };
        for (const Element& child : from.children) {
            if (child.tag == "defs" || child.tag == "style" || child.tag.empty() || child.tag == "title" ||
                child.tag == "metadata" || child.tag.starts_with("sodipodi:"))
                continue;
            const Matrix inside = place * transformOf(child, m_path);
            if (child.isPart()) {
                flush();
                auto part = std::make_shared<SymbolPart>();
                part->name = child.id();
                part->place = inside;
                if (child.tag == "text") {
                    part->kind = SymbolPart::text;
                    part->style = child.attributes;
                    part->content = child.text;
                } else {
                    fill(child, *part, 0, before + opening(child, false), "</g>" + after, {});
                }
                clip.parts.push_back({frame, part});
            } else if (child.frame() > 0 || child.holdsParts()) {
                flush();
                const int own = child.frame() > 0 ? child.frame() : frame;
                clip.frames = std::max(clip.frames, own);
                fill(child, clip, own, before + opening(child, false), "</" + child.tag + ">" + after,
                     inside);
            } else if (child.tag == "image") {
                flush();
                const auto number = [&](const char* key) {
                    const std::string* value = child.attribute(key);
                    return value ? g_ascii_strtod(value->c_str(), nullptr) : 0;
                };
                const std::string* const file = child.attribute("href");
                auto part = std::make_shared<SymbolPart>();
                part->kind = SymbolPart::picture;
                part->sheet = readSheet(m_path.substr(0, m_path.rfind('/') + 1) + (file ? *file : ""));
                part->place = inside * Matrix::moved(number("x"), number("y"));
                clip.parts.push_back({frame, part});
            } else {
                run += written(child);
            }
        }
        flush();
    }

    std::string m_path, m_start;
    double m_width = 100, m_height = 100;
};

}  // namespace

std::shared_ptr<SymbolPart> readSvgSymbol(const std::string& path) { return Reader(path).read(); }

Drawing::Drawing(const std::string& svg, const std::string& path, double width, double height)
    : m_width(width), m_height(height) {
    GError* error = nullptr;
    GFile* const file = g_file_new_for_path(path.c_str());
    GInputStream* const text = g_memory_input_stream_new_from_data(svg.data(), svg.size(), nullptr);
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(text, file, RSVG_HANDLE_FLAGS_NONE, nullptr, &error);
    g_object_unref(text);
    g_object_unref(file);
    const RsvgRectangle page = {0, 0, width, height};
    RsvgRectangle ink = {}, shape = {};  // pictures have no ink, strokes don't count as shape
    if (handle) rsvg_handle_get_geometry_for_layer(handle, nullptr, &page, &ink, &shape, &error);
    if (error) {
        const std::string reason = error->message;
        g_error_free(error);
        if (handle) g_object_unref(handle);
        throw DataError(reason);
    }
    m_handle = handle;
    m_area = unite({ink.x, ink.y, ink.width, ink.height}, {shape.x, shape.y, shape.width, shape.height});
}

Drawing::~Drawing() { g_object_unref(m_handle); }

void Drawing::paint(Painter& painter, const Brush& brush) {
    constexpr size_t SIZES = 4;
    auto at =
        std::find_if(m_rasters.begin(), m_rasters.end(), [&](const Raster& r) { return r.fits(brush); });
    if (at == m_rasters.end()) {
        if (m_rasters.size() == SIZES) m_rasters.erase(m_rasters.begin());
        at = m_rasters.emplace(m_rasters.end());
    }
    at->paint(painter, brush, m_area, 1, [this](cairo_t* pen) {
        const RsvgRectangle page = {0, 0, m_width, m_height};
        rsvg_handle_render_document(static_cast<RsvgHandle*>(m_handle), pen, &page, nullptr);
    });
}

}  // namespace qor
