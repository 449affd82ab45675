/*
 * Times laying out a wrapped, partly coloured paragraph and building its mesh, against merely
 * copying the vertices that come out. The ratio tells what the layout costs beyond writing its
 * result. Both sides share one Paragraph and repeat their work 50 times a call.
 */
#include "base/Numbers.h"
#include "benchmarks/Ratio.h"
#include "engine/TextLayout.h"
#include "engine/TextMesh.h"

using namespace Engine;

namespace {

struct Paragraph {
    TextLayout layout;
    TextMesh mesh;
    std::vector<Ref<Mesh>> copies;
};

void Copy(const Mesh& from, Mesh& to) {
    to.m_positions = from.m_positions;
    to.m_uvs = from.m_uvs;
    to.m_colors = from.m_colors;
    to.m_triangles = from.m_triangles;
    for (size_t i = 0; i < std::size(to.m_channels); ++i)
        to.m_channels[i] = from.m_channels[i];
}

/// A paragraph with a number that counts, laid out anew each time, against copying its vertices.
const bool g_textLayout = CompareTimes("text_layout", [] {
    const auto text = [](int number) {
        return "The watch keeps the old tower, whatever comes. <color=#B01010>Nobody</color> knows who built "
               "it; some "
               "say it cost a million coins, others say that it grew out of the hill. There are " +
               IntText(number) + " steps to the top, and as many back down.";
    };
    const auto paragraph = std::make_shared<Paragraph>();
    TextFormat format;
    format.box = {400, 300};
    format.wrap = true;
    paragraph->layout.Update(text(0), format);
    // Built once beforehand, because the number of parts decides how many meshes the baseline
    // copies into.
    paragraph->mesh.Build(paragraph->layout, {}, false);
    for (size_t i = 0; i < paragraph->mesh.Parts().size(); ++i)
        paragraph->copies.push_back(New<Mesh>());
    constexpr int kTimes = 50;
    return Contest{
        .measured =
            [=, number = 0]() mutable {
                for (int i = 0; i < kTimes; ++i) {
                    // The lambda is mutable, so the number counts on from call to call, from 1 to
                    // 999 and then 0. The text thus differs from the one before, and an earlier
                    // layout cannot serve again.
                    paragraph->layout.Update(text(++number % 1000), format);
                    paragraph->mesh.Build(paragraph->layout, {}, false);
                }
            },
        .baseline =
            [=] {
                for (int i = 0; i < kTimes; ++i) {
                    // Relies on later builds having at least as many parts as the first.
                    for (size_t part = 0; part < paragraph->copies.size(); ++part)
                        Copy(*paragraph->mesh.Parts()[part].mesh, *paragraph->copies[part]);
                }
            },
    };
});

}  // namespace
