/*
 * Turns a symbol's name into a Clip that shows it. The names come from scanning two asset folders;
 * on the first request for a name its file is read into a SymbolPart tree, which is cached and
 * shared by the clips made from it. A clip then builds its own display objects from that
 * description: one bitmap whose source rectangle moves from frame to frame, or a list of parts
 * created when a frame first shows them. While a clip plays, the stage's enterFrame signal
 * advances it, so it has to unregister when it stops or changes stage.
 */
#include "display/symbol.h"

#include <fmt/format.h>

#include <charconv>
#include <filesystem>
#include <map>

#include "base/errors.h"
#include "base/files.h"
#include "base/log.h"
#include "display/stage.h"
#include "display/symbol_part.h"
#include "display/text_field.h"

namespace qor {
namespace {

constexpr Logger logger("display.Symbols");

// Returns the `fill` attribute ("#RRGGBB") as 0xRRGGBB.
uint32_t fillOf(const SymbolPart& part) {
    // The `+ 1` skips the "#", so "#FF8000" is parsed as the hexadecimal number FF8000.
    return static_cast<uint32_t>(std::strtoul(part.attribute("fill", "#000000").c_str() + 1, nullptr, 16));
}

// Supports the SVG attributes `fill` and `fill-opacity`.
Own<FilledRectangle> makeBox(const SymbolPart& part) {
    // number() returns 0 for a missing attribute, which would make the box invisible, so a missing
    // opacity is set to 1 here.
    const double alpha = part.attributes.contains("fill-opacity") ? part.number("fill-opacity") : 1;
    // The opacity becomes the top byte of an ARGB color: 0.2 * 255 = 51 = 0x33, and with the fill
    // "#FF8000" the result is 0x33FF8000.
    return make<FilledRectangle>(part.number("width"), part.number("height"),
                                 static_cast<uint32_t>(roundHalfUp(alpha * 255)) << 24 | fillOf(part));
}

// Supports the SVG attributes font-family, font-size, fill and text-anchor="middle". `class` can contain
// "input" (the player can edit the text), "masked" (for passwords) and "lines" (wraps at the width). Without
// a width, the field is as wide as its text.
Own<TextField> makeText(const SymbolPart& part) {
    const std::string kind = part.attribute("class");
    const auto is = [&](const char* word) { return kind.find(word) != std::string::npos; };
    Own<TextField> field =
        make<TextField>(part.attribute("font-family", DISPLAY_FONT), part.number("font-size"), fillOf(part));
    const double width = part.number("width"), height = part.number("height");
    // If neither branch runs, the field keeps its initial mode, in which update() fits the size to
    // the text.
    if (is("lines"))
        field->setMultiline(width, height);
    else if (width > 0)
        field->setSize(width, height);
    if (part.attribute("text-anchor") == "middle") field->setAlign(TextField::Align::center);
    if (is("input")) field->setInput(InputRules{.masked = is("masked")});
    field->setText(part.content);
    return field;
}

// Returns a pink box with a cross, to make missing symbols noticeable.
std::shared_ptr<SymbolPart> placeholder() {
    constexpr int SIZE = 32;
    auto pixels = std::make_shared<BitmapData>(SIZE, SIZE, 0xFFFF40C0);
    // Row i gets one black pixel from each diagonal: at x = i and at x = 31 - i.
    for (int i = 0; i < SIZE; ++i) {
        pixels->setPixel(i, i, 0xFF000000);
        pixels->setPixel(SIZE - 1 - i, i, 0xFF000000);
    }
    auto part = std::make_shared<SymbolPart>();
    part->kind = SymbolPart::picture;
    part->sheet = std::make_shared<Sheet>(pixels);
    return part;
}

}  // namespace

// Loads symbols (the game's pictures and animations) by name, and caches them.
class Symbols {
public:
    static Symbols& all() {
        static Symbols symbols;
        return symbols;
    }

    // Forgets the cached symbols too, so that names are looked up in the new folder. Clips that
    // already exist keep their old symbol through their own shared pointers.
    void open(const std::string& folder) {
        m_files.clear();
        m_read.clear();
        m_kept.clear();
        find(folder + "/sheets", ".png");
        // This comes second, so an SVG file replaces a sheet of the same name in m_files.
        find(folder + "/symbols", ".svg");
        m_open = true;
    }

    const std::map<std::string, std::string, std::less<>>& files() {
        if (!m_open) open(assetsFolder());
        return m_files;
    }

    // Looks in the cache first. An expired entry, left by a large picture that nothing shows any
    // more, is read from its file again.
    std::shared_ptr<const SymbolPart> get(std::string_view name) {
        const auto known = m_read.find(name);
        if (known != m_read.end())
            if (auto part = known->second.lock()) return part;
        // files() may open the default folder, which clears m_read, so `known` must not be used
        // from here on.
        const auto file = files().find(name);
        std::shared_ptr<SymbolPart> part;
        if (file == m_files.end()) {
            logger.error("there is no symbol \"{}\"", name);
        } else {
            try {
                part =
                    file->second.ends_with(".svg") ? readSvgSymbol(file->second) : readFrames(file->second);
            } catch (const Error& error) {
                logger.error("can't load symbol {}: {}", file->second, error.what());
            }
        }
        // The placeholder is cached under the name like a real symbol, so a broken symbol is
        // logged once and not at each request, until open() clears the cache.
        if (!part) part = placeholder();
        // Pictures with more pixels than this are freed when nothing shows them any more.
        constexpr int LARGE = 1 << 19;
        // m_kept holds the strong reference that keeps the weak one in m_read valid. A sheet of
        // 1024 x 512 pixels reaches the limit and isn't kept; one of 1024 x 511 is.
        if (!part->sheet || part->sheet->width() * part->sheet->height() < LARGE) m_kept.push_back(part);
        m_read.insert_or_assign(std::string(name), part);
        return part;
    }

    // Expects a clip or a picture. `part->position` moves the bitmap inside the clip, so the
    // clip's own x and y stay free for its user; for a nested clip, object() sets them.
    static Own<Clip> instance(std::shared_ptr<const SymbolPart> part) {
        Own<Clip> clip(new Clip);
        clip->m_symbol = part;
        clip->m_frames = part->frames;
        if (part->kind == SymbolPart::picture) {
            clip->m_sheet = make<SheetBitmap>(part->sheet);
            clip->m_sheet->x = part->position.x;
            clip->m_sheet->y = part->position.y;
            clip->add(*clip->m_sheet);
        } else {
            // The objects start as null; updateParts() creates each one when a frame first needs
            // it.
            for (const SymbolPart::Child& child : part->children)
                clip->m_parts.push_back({child.part, child.frame, nullptr});
        }
        clip->updateParts();
        return clip;
    }

    static Own<DisplayObject> object(const std::shared_ptr<const SymbolPart>& part) {
        Own<DisplayObject> object;
        if (part->kind == SymbolPart::clip)
            object = instance(part);
        else if (part->kind == SymbolPart::picture)
            object = make<SheetBitmap>(part->sheet);
        else if (part->kind == SymbolPart::box)
            object = makeBox(*part);
        else
            object = makeText(*part);
        object->name = part->attribute("id");
        object->x = part->position.x;
        object->y = part->position.y;
        return object;
    }

private:
    // A symbol's name is the part of the file's name before the first "@" or ".".
    void find(const std::string& folder, const char* ending) {
        // With an error code, a folder that doesn't exist counts as empty instead of throwing an
        // exception.
        std::error_code none;
        for (const auto& entry : std::filesystem::directory_iterator(folder, none)) {
            if (entry.path().extension() != ending) continue;
            const std::string stem = entry.path().stem().string();
            // "door@10,20.4.png" has the stem "door@10,20.4" and gets the name "door". Without a
            // mark, substr() takes the whole stem.
            m_files[stem.substr(0, stem.find_first_of("@."))] = entry.path().string();
        }
    }

    static std::shared_ptr<SymbolPart> readFrames(const std::string& path) {
        const std::string stem = std::filesystem::path(path).stem().string();
        // Reads the digits after a mark, up to the first other character. The result is 0 if the
        // mark or the number is missing.
        const auto number = [&](size_t mark) {
            int value = 0;
            if (mark != std::string::npos)
                std::from_chars(stem.data() + mark + 1, stem.data() + stem.size(), value);
            return value;
        };
        const size_t at = stem.find('@');
        auto part = std::make_shared<SymbolPart>();
        part->kind = SymbolPart::picture;
        part->sheet = readSheet(path);
        part->frames = std::max(1, number(stem.rfind('.')));
        // File pixels count half in the clip's coordinates: "@10,20" gives the position (-5, -10),
        // which puts the origin at the clip's (0, 0).
        if (at != std::string::npos) part->position = {-number(at) / 2.0, -number(stem.find(',', at)) / 2.0};
        // updateParts() divides the width by the number of frames, and a remainder would shift the
        // later frames. A width of 100 with 3 frames is rejected, 128 with 4 gives 32 each.
        if (part->sheet->width() % part->frames != 0)
            throw DataError(fmt::format("its width of {1} pixels isn't divisible by its {0} frames",
                                        part->frames, part->sheet->width()));
        return part;
    }

    bool m_open = false;
    std::map<std::string, std::string, std::less<>> m_files;  // file paths by symbol name
    std::map<std::string, std::weak_ptr<const SymbolPart>, std::less<>> m_read;
    std::vector<std::shared_ptr<const SymbolPart>> m_kept;  // keeps all symbols loaded, except large pictures
};

Own<Clip> makeSymbol(std::string_view name) {
    Own<Clip> clip = Symbols::instance(Symbols::all().get(name));
    clip->name = name;
    return clip;
}

// Looks for a file without reading it, so a symbol that turns out to be broken counts too.
bool hasSymbol(std::string_view name) { return Symbols::all().files().contains(name); }

void setSymbolFolder(const std::string& folder) {
    Symbols::all().open(folder.empty() ? assetsFolder() : folder);
}

Clip::~Clip() = default;

// Clips inside get the requested frame, not the limited one: for frame 5, a clip with 3 frames
// shows its third, but one inside it with 8 frames shows its fifth.
void Clip::showFrame(int frame) {
    const int wanted = std::clamp(frame, 1, m_frames);
    if (wanted != m_frame) {
        m_frame = wanted;
        updateParts();
    }
    for (const Part& part : m_parts)
        if (auto* inner = dynamic_cast<Clip*>(part.object.get())) inner->showFrame(frame);
}

void Clip::updateParts() {
    if (m_sheet) {
        const int width = m_sheet->sheet->width() / m_frames;
        // The rectangle holds left, top, right and bottom. Frame 3 of 4 in a sheet 128 pixels wide
        // reaches from 64 to 96.
        m_sheet->sourceRect = PixelRect{(m_frame - 1) * width, 0, m_frame * width, m_sheet->sheet->height()};
        return;
    }
    // The last part shown so far. A part is inserted right above it, which keeps the drawing order
    // when parts come and go.
    const DisplayObject* below = nullptr;
    for (Part& part : m_parts) {
        if (part.frame != 0 && part.frame != m_frame) {
            // The part keeps its object, so it comes back in the same state and pointers to it
            // stay valid.
            if (part.object && part.object->parent() == this) remove(*part.object);
            continue;
        }
        const bool fresh = !part.object;
        if (fresh) part.object = Symbols::object(part.definition);
        // Other code may have removed a part that belongs to all frames (`frame` is 0): don't add it again.
        if (fresh || (part.frame != 0 && part.object->parent() != this))
            add(*part.object, below ? below->index() + 1 : 0);
        // A part that was taken out of this clip has no index here that the next part could use.
        if (part.object->parent() == this) below = part.object.get();
    }
}

void Clip::play(int from, bool loops) {
    showFrame(from);
    m_loops = loops;
    m_playing = m_frames > 1;
    // Without a stage, m_playing alone remembers the request, and setStage() connects the clip
    // later.
    if (m_playing && stage()) stage()->enterFrame.add(*this, &Clip::showNextFrame);
}

void Clip::setStage(Stage* to) {
    // The base class runs last because stage() must still return the old stage here.
    if (stage()) stage()->enterFrame.remove(*this, &Clip::showNextFrame);
    if (to && m_playing) to->enterFrame.add(*this, &Clip::showNextFrame);
    Container::setStage(to);
}

void Clip::showNextFrame() {
    // The last frame stays visible for one more tick before the animation ends, and remains shown
    // afterwards.
    if (m_frame == m_frames && !m_loops) {
        m_playing = false;
        stage()->enterFrame.remove(*this, &Clip::showNextFrame);
        return;
    }
    m_frame = m_frame == m_frames ? 1 : m_frame + 1;
    // Unlike showFrame(), this leaves the clips inside alone, so they keep their own frame and
    // pace.
    updateParts();
}

}  // namespace qor
