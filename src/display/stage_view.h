#pragma once

#include "display/stage.h"
#include "display/symbol.h"

namespace qor {

// Scales a stage to the size of a window and keeps its aspect ratio. A border fills the rest of the window.
class StageView {
public:
    explicit StageView(const Stage& stage) : m_stage(stage) {}

    void fit(int width, int height);  // the window's size in pixels
    void paint(Painter& painter) const;

    const Matrix& matrix() const { return m_matrix; }  // converts stage pixels to window pixels
    IntPoint size() const { return m_size; }

private:
    void addBorder(std::string_view name, double x, double y, double scaleX = 1);

    const Stage& m_stage;
    IntPoint m_size;
    Matrix m_matrix;
    std::vector<Own<Clip>> m_borders;
};

}  // namespace qor
