#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

struct SymbolPart;

// An instance of a symbol: numbered frames, counted from 1, and named parts, which are its children. It
// stands still until it is played. Parts that only some frames have stay valid as long as the clip does.
class Clip : public Container {
public:
    ~Clip() override;

    int frame() const { return m_frame; }
    int frameCount() const { return m_frames; }
    // Shows a frame, in all clips within too; beyond the last one: the last.
    void showFrame(int frame);
    // A frame for each one of the stage, in circles or once.
    void play(int from = 1, bool circles = true);

protected:
    void setStage(Stage* stage) override;

private:
    friend class Symbols;
    struct Piece {
        std::shared_ptr<const SymbolPart> part;
        int frame;  // 0: in all of them
        Own<DisplayObject> object;
    };

    Clip() = default;
    void place();  // what belongs to the present frame, in its order
    void next();

    std::shared_ptr<const SymbolPart> m_symbol;  // so that it needn't be read again
    std::vector<Piece> m_pieces;
    Own<SheetBitmap> m_sheet;  // instead of pieces: the frames side by side
    int m_frame = 1, m_frames = 1;
    bool m_playing = false, m_circles = true;
};

// A new instance, which bears the symbol's name. An unknown or broken symbol is logged and shows as a crossed
// pink box.
// Sheets: assets/sheets/NAME.png, NAME.N.png with N frames side by side, or NAME@X,Y.png and NAME@X,Y.N.png
// with the origin X, Y of its pixels from the top left. Drawings: assets/symbols/NAME.svg, see there
// how they are built.
Own<Clip> makeSymbol(std::string_view name);
bool hasSymbol(std::string_view name);

// Where "sheets" and "symbols" lie, if not in the game's own folder; forgets everything that was read.
void setSymbolFolder(const std::string& folder = {});

}  // namespace qor
