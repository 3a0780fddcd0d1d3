#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

struct SymbolPart;

// An instance of a symbol: an animation with named children. Frames are numbered from 1, and the animation is
// stopped until play() is called. Children that only some frames show remain valid until the clip is
// destroyed.
class Clip : public Container {
public:
    ~Clip() override;

    int frame() const { return m_frame; }
    int frameCount() const { return m_frames; }
    // Shows a frame of this clip and of all clips in it. Clamps the number to those that exist.
    void showFrame(int frame);
    // Plays the animation, one frame per displayed frame.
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
    void updateParts();  // shows only the parts that belong to the current frame
    void showNextFrame();

    std::shared_ptr<const SymbolPart> m_symbol;  // keeps the symbol in the cache
    std::vector<Part> m_parts;
    Own<SheetBitmap> m_sheet;  // for symbols without parts: a sheet with all frames side by side
    int m_frame = 1, m_frames = 1;
    bool m_playing = false, m_loops = true;
};

// Creates a new instance of a symbol. If the symbol is unknown or broken, this logs an error and returns a
// pink box with a cross. A symbol is one of these files:
// - assets/sheets/NAME.png, or NAME.N.png with N frames side by side. NAME@X,Y.png and NAME@X,Y.N.png also
//   state the symbol's origin, in pixels of the file from its top left corner.
// - assets/symbols/NAME.svg; svg_symbol.cpp describes the format.
Own<Clip> makeSymbol(std::string_view name);
bool hasSymbol(std::string_view name);

// Sets the folder that contains "sheets" and "symbols", and clears the cache. Empty: the game's own assets.
void setSymbolFolder(const std::string& folder = {});

}  // namespace qor
