#pragma once

#include "display/stage.h"
#include "display/symbol.h"

namespace qor {

// How a window shows a stage: as large as fits, in proportion. The console's steel goes on beside and below
// it.
class StageView {
public:
    explicit StageView(const Stage& stage) : m_stage(stage) {}

    void fit(int width, int height);  // pixels
    void paint(Painter& painter) const;

    const Matrix& matrix() const { return m_matrix; }  // from the stage to the pixels
    IntPoint size() const { return m_size; }

private:
    void addSteel(std::string_view name, double x, double y, double scaleX = 1);

    const Stage& m_stage;
    IntPoint m_size;
    Matrix m_matrix;
    std::vector<Own<Clip>> m_steel;
};

}  // namespace qor
