/*
 * Times the interface: laying out screens, scrolling lists and drawing buttons. Each benchmark
 * begins with StartInterface, since the framework and UIManager are shared static state, and then
 * builds the components that its two sides use over and over. For the plain layout, PlainBox and
 * LayOut do the sums over an array; the growth and scrolling benchmarks instead set one large
 * piece against several small ones of the same total size.
 */
#include "benchmarks/Ratio.h"
#include "benchmarks/RunningFramework.h"
#include "engine/Mesh.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/ScrollableCanvas.h"

using enum RelativeTo;

namespace {

// A screen is a tree of canvases, each with ten children; one component in five can be touched.
constexpr int kComponents = 1000, kChildren = 10;

// Depends on the index alone, so every run builds the same screens. Index 9 gives a share of 0.3,
// as 9 % 7 is 2, and being divisible by 3 it takes its height from its own width.
UIPlace PlaceOf(int index) {
    const double share = 0.1 + index % 7 * 0.1;
    UIPlace place{.width = share * ParentWidth, .height = share * ParentHeight, .margins = 0.01};
    if (index % 3 == 0) place.height = share * OwnWidth;
    place.align = {0, static_cast<float>(share)};
    place.offset = {0.1, 0, OwnWidth};
    return place;
}

/// Puts `count` more components under one, each followed by what stands on it, as screens are built.
void Fill(UIComponent* parent, int count) {
    for (int i = 0; i < kChildren && count > 0; ++i) {
        // What is left is divided by the places left, rounded up. Of 999 components the first nine
        // children get 100 each and the last gets 99; a share includes the child itself, so 99 go
        // below each of the first nine. With fewer than ten left, each gets one until the count is
        // zero, which also ends the recursion.
        const int share = (count + kChildren - 1 - i) / (kChildren - i);
        Fill(Add<UICanvas>(parent, PlaceOf(share + i), i % 5 == 0), share - 1);
        count -= share;
    }
}

UIComponent* NewScreen(int count) {
    UIComponent* screen = New<UICanvas>(nullptr);
    // The screen itself is one of the `count` components.
    Fill(screen, count - 1);
    return screen;
}

void StartInterface() {
    StartFramework();
    UIManager::m_uiComponents.clear();
    UIManager::Initialize();
}

/// The same sums over a plain array.
struct PlainBox {
    // An index into the same array, which must be lower than the box's own, except for the root at
    // 0.
    int parent = 0;
    UIPlace place;
    Vector2 size{0}, position{0};
    cpBB margins;
    Vector2 lower{0}, upper{0};  // of what stands on it
};

float LengthOf(UILength length, const PlainBox& box, const PlainBox& parent) {
    switch (length.relativeTo) {
        case ParentWidth:
            // A share of the parent means the room inside its margins, not its full size.
            return length.ratio * (parent.size.x - parent.margins.l - parent.margins.r);
        case ParentHeight:
            return length.ratio * (parent.size.y - parent.margins.b - parent.margins.t);
        case OwnWidth:
            return length.ratio * box.size.x;
        default:
            return length.ratio *
                   static_cast<float>(std::min(UIManager::ScreenWidth, UIManager::ScreenHeight));
    }
}

// One pass is enough because parents stand before their children, so a parent's size and margins
// are final when a child reads them. Box 0 is left out and needs its size beforehand.
void LayOut(std::vector<PlainBox>& boxes) {
    for (size_t i = 1; i < boxes.size(); ++i) {
        PlainBox& box = boxes[i];
        PlainBox& parent = boxes[static_cast<size_t>(box.parent)];
        // The width has to come first, since the height, the offset and the margins may be shares
        // of it.
        box.size.x = LengthOf(*box.place.width, box, parent);
        box.size.y = LengthOf(*box.place.height, box, parent);
        const cpBB& around = parent.margins;
        const Vector2 room = parent.size - box.size - Vector2(around.l + around.r, around.b + around.t);
        const Vector2 offset(LengthOf(box.place.offset.x, box, parent),
                             LengthOf(box.place.offset.y, box, parent));
        // Positions count from the parent's middle, which is why 0.5 is taken off the alignment:
        // with 100 of room, 0 gives -50 and 1 gives 50. Uneven margins shift the middle by half
        // their difference.
        box.position = room * (Vector2(*box.place.align.x, *box.place.align.y) - 0.5f) +
                       Vector2(around.l - around.r, around.b - around.t) / 2.0f + offset;
        const float margin = LengthOf({box.place.margins.left, box.place.margins.relativeTo}, box, parent);
        box.margins = {margin, margin, margin, margin};
        // An inverted extent, which the first child replaces on both sides. It is reset here
        // because the children come later in the pass.
        box.lower = Vector2(99999);
        box.upper = Vector2(-99999);
        parent.lower = glm::min(parent.lower, box.position - box.size / 2.0f);
        parent.upper = glm::max(parent.upper, box.position + box.size / 2.0f);
    }
}

/// Laying out a screen of 1,000 components, against the same sums over a plain array.
const bool g_layout = CompareTimes("ui_layout", [] {
    StartInterface();
    const Ref<UIComponent> screen = NewScreen(kComponents);
    auto boxes = std::make_shared<std::vector<PlainBox>>();
    // Boxes 1 to 10 hang under box 0, and 11 to 20 under box 1. For box 0 itself, -1 / 10 is cut
    // to 0.
    for (int i = 0; i < kComponents; ++i)
        boxes->push_back({.parent = (i - 1) / kChildren, .place = PlaceOf(i)});
    boxes->front().size = Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight);
    return Contest{
        .measured =
            [screen] {
                for (int i = 0; i < 10; ++i)
                    screen->Update();
            },
        .baseline =
            [boxes] {
                for (int i = 0; i < 10; ++i)
                    LayOut(*boxes);
            },
    };
});

/// A frame in which a screen of 1,000 components is laid out, against eight with 125 each.
const bool g_growth = CompareTimes("ui_layout_growth", [] {
    StartInterface();
    const Ref<UIComponent> large = NewScreen(kComponents);
    auto small = std::make_shared<std::vector<Ref<UIComponent>>>();
    // Eight times 125 makes 1,000 again, so the sides come out about even if the cost grows in
    // proportion to the components.
    for (int i = 0; i < 8; ++i)
        small->emplace_back(NewScreen(kComponents / 8));
    return Contest{
        .measured =
            [large] {
                large->Update();
                StepFramework();
            },
        .baseline =
            [small] {
                for (UIComponent* screen : *small)
                    screen->Update();
                StepFramework();
            },
    };
});

UIScrollableCanvas* NewList(int rows) {
    auto* list = New<UIScrollableCanvas>(nullptr);
    auto* column = New<UIVerticalList>(list);
    for (int i = 0; i < rows; ++i) {
        auto* row = Add<UICanvas>(column, {.width = 600 * World, .height = 60 * World}, true);
        // Three canvases per row, at its left, middle and right, so a list of 500 rows holds 2,000
        // components below its column.
        for (const float place : {0.0f, 0.5f, 1.0f})
            Add<UICanvas>(row, {.width = 60 * World, .align = {.x = place}});
    }
    // Lays the list out once, before anything scrolls it.
    list->Update();
    return list;
}

/// A frame in which a list of 500 rows scrolls, against one in which five of 100 do.
const bool g_scrolling = CompareTimes("ui_scrolling", [] {
    StartInterface();
    const auto scroll = [](const std::vector<Ref<UIScrollableCanvas>>& lists) {
        // Static, so both copies of the lambda share one count. The place runs from 0.01 to 0.99
        // and then starts over at 0.
        static int frame = 0;
        const float place = static_cast<float>(++frame % 100) / 100;
        for (UIScrollableCanvas* list : lists) {
            list->SetScrollPosition(0, place);
            list->Step();
        }
        StepFramework();
    };
    std::vector<Ref<UIScrollableCanvas>> large{NewList(500)}, small;
    // Five times 100 rows, as many as in the large list.
    for (int i = 0; i < 5; ++i)
        small.emplace_back(NewList(100));
    return Contest{
        .measured = [scroll, large] { scroll(large); },
        .baseline = [scroll, small] { scroll(small); },
    };
});

/// Drawing 100 stone buttons anew, as each layout does, against hanging up quads in their place.
const bool g_looks = CompareTimes("ui_looks", [] {
    StartInterface();
    UIManager::m_config = New<BMUIConfig>();
    auto buttons = std::make_shared<std::vector<Ref<UIComponent>>>();
    for (int i = 0; i < 100; ++i) {
        buttons->emplace_back(Add<UICanvas>(nullptr, {.width = 200 * World, .height = 80 * World}));
        // Layout is done here once; drawAll only draws.
        buttons->back()->Update();
    }
    const auto drawAll = [buttons](UIDrawDelegate draw) {
        for (UIComponent* button : *buttons)
            draw(button);
        StepFramework();
    };
    return Contest{
        .measured = [drawAll] { drawAll({UIConfig::StoneMaterial(), &UIMaterial::ButtonDrawHandler}); },
        .baseline =
            [drawAll] {
                // The plus turns the lambda into a plain function pointer, from which the delegate
                // is made.
                drawAll(+[](UIComponent* c) {
                    UIPainter painter(c);
                    // Two quads per button, with the same 200 by 80 as the button's place.
                    painter.Show(Engine::Mesh::Quad(200, 80));
                    painter.Show(Engine::Mesh::Quad(200, 80));
                });
            },
    };
});

}  // namespace
