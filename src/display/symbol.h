#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

struct SymbolPart;

// Shows a symbol: a picture or animation from the game's assets, with named children. Frames are numbered
// from 1. Children that only some frames show remain valid until the clip is destroyed.
class Clip : public Container {
public:
    ~Clip() override;

    int frame() const { return m_frame; }
    int frameCount() const { return m_frames; }
    // Also shows this frame in all clips inside. A clip with fewer frames shows its last frame.
    void showFrame(int frame);
    // Plays the animation at the stage's frame rate.
    void play(int from = 1, bool loops = true);

protected:
    void setStage(Stage* stage) override;

private:
    friend class Symbols;
    struct Part {
        std::shared_ptr<const SymbolPart> definition;
        int frame;  // the frame that shows the part; 0 if all frames do
        Own<DisplayObject> object;
    };

    Clip() = default;
    void updateParts();  // shows the parts of the current frame
    void showNextFrame();

    std::shared_ptr<const SymbolPart> m_symbol;  // keeps the symbol in the cache
    std::vector<Part> m_parts;
    Own<SheetBitmap> m_sheet;  // all frames side by side; null if the symbol is an SVG file
    int m_frame = 1, m_frames = 1;
    bool m_playing = false, m_loops = true;
};

// If the symbol is unknown or broken, this logs an error and returns a pink box with a cross. A symbol is one
// of these files:
// - assets/sheets/NAME.png, or NAME.N.png with N frames side by side. NAME@X,Y.png and NAME@X,Y.N.png also
//   state the symbol's origin, in pixels of the file.
// - assets/symbols/NAME.svg; svg_symbol.cpp describes the format.
Own<Clip> makeSymbol(std::string_view name);
bool hasSymbol(std::string_view name);

// Loads symbols from the folders "sheets" and "symbols" in `folder`, or from the game's own assets if
// `folder` is empty.
void setSymbolFolder(const std::string& folder = {});

}  // namespace qor
