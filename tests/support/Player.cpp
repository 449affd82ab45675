#include "support/Player.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <filesystem>
#include <limits>
#include <map>

#include <gtest/gtest.h>

#include "common/State.h"
#include "engine/Camera.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/TextRenderer.h"
#include "framework/Entity.h"
#include "framework/TextMeshS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/core/UILayer.h"
#include "ui/core/UIManager.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/UITextbox.h"

namespace {

/// How long a player waits for something, counted both in the game's time and in real time: frames may be
/// fast, and the server answers when it answers.
constexpr double kPatience = 20;
/// Pixels that a thing may move in a frame and still be hit.
constexpr float kStill = 2;

int Frames(double seconds) {
    return std::max(1, static_cast<int>(std::lround(seconds * 60)));
}

using Visitor = std::function<void(UIComponent*, int depth)>;

void VisitShown(UIComponent* component, const Visitor& visit, int depth = 0) {
    if (component->m_hidden || component->IsRetired()) return;
    visit(component, depth);
    for (size_t i = 0; i < component->m_childs.size(); ++i)
        VisitShown(component->m_childs[i], visit, depth + 1);
}

/// From the tree on top down.
void VisitScreen(const Visitor& visit) {
    const std::vector<Ref<UIComponent>> roots = UIManager::m_uiComponents;
    for (size_t i = roots.size(); i-- > 0;)
        VisitShown(roots[i], visit);
}

std::string TextOn(const UIComponent* component) {
    const auto* text = dynamic_cast<const UITextBase*>(component);
    return text ? text->Text() : "";
}

std::string TagsOf(const UIComponent* component) {
    std::string tags;
    for (const std::string& tag : EntityManager::GetAllTagsFromEntity(component->m_entity)) {
        if (tag != "UIComponent" && !tag.empty()) tags += (tags.empty() ? "" : " ") + tag;
    }
    return tags;
}

/// Where it is touched: windows that scroll move over their own place.
Vector2 PixelOf(const UIComponent* component) {
    const TransformC* place = component->m_TAC ? component->m_TAC->m_TC.Get() : component->m_TC.Get();
    return Vector2(component->m_camera->WorldToScreen(place->transform->Position()));
}

/// Whether the touch would reach the component, or what it stands on.
bool IsReachable(const UIComponent* component) {
    const UIComponent* touched = component;
    while (touched && !touched->m_TAC)
        touched = touched->m_parent;
    return touched && TouchAreaS::IsTouchable(touched->m_TAC, PixelOf(component));
}

std::filesystem::path PictureFile(const std::string& name) {
    const std::filesystem::path folder =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "pictures";
    std::filesystem::create_directories(folder);
    return folder / (name + ".png");
}

}  // namespace

// --- Waiting

void Player::Wait(double seconds) {
    for (int i = Frames(seconds); i > 0; --i)
        m_step();
}

void Player::WaitUntil(const std::function<bool()>& condition, const char* what, std::source_location line) {
    // What it has worked itself, since other programs may keep it waiting.
    const double end = static_cast<double>(std::clock()) / CLOCKS_PER_SEC + kPatience;
    for (int frame = 0; !condition(); ++frame) {
        if (frame > Frames(kPatience) && static_cast<double>(std::clock()) / CLOCKS_PER_SEC > end)
            Fail(std::string("waited in vain for ") + what, line);
        m_step();
    }
}

UIComponent* Player::WaitFor(const Thing& thing) {
    UIComponent* found = nullptr;
    const auto isThere = [&] {
        const std::vector<UIComponent*> all = FindAll(thing);
        return !all.empty() && (found = all.front());
    };
    WaitUntil(isThere, ("\"" + thing.m_name + "\"").c_str(), thing.m_line);
    return found;
}

void Player::WaitUntilGone(const Thing& thing) {
    WaitUntil([&] { return !Sees(thing); }, ("the end of \"" + thing.m_name + "\"").c_str(), thing.m_line);
}

// --- Touching

UIComponent* Player::WaitUntilTouchable(const Thing& thing) {
    Handle<UIComponent> found;
    Vector2 place(0);
    const auto isReady = [&] {
        for (UIComponent* component : FindAll(thing)) {
            if (!IsReachable(component)) continue;
            const Vector2 last = std::exchange(place, PixelOf(component));
            const bool isStill = found == component && glm::distance(last, place) < kStill;
            found = component;
            return isStill;
        }
        return false;
    };
    WaitUntil(isReady, ("being able to touch \"" + thing.m_name + "\"").c_str(), thing.m_line);
    return found;
}

void Player::Tap(const Thing& thing) {
    Hold(thing, 0);
}

void Player::TapTwice(const Thing& thing) {
    const Vector2 pixel = PixelOf(WaitUntilTouchable(thing));
    for (int tap = 0; tap < 2; ++tap) {
        TapAt(pixel);
        Wait(0.1);
    }
}

void Player::Hold(const Thing& thing, double seconds) {
    TapAt(PixelOf(WaitUntilTouchable(thing)), seconds);
}

void Player::TapAt(Vector2 pixel, double seconds) {
    Engine::Input::FingerDown(0, pixel);
    Wait(seconds);
    Engine::Input::FingerUp(0, pixel);
    m_step();
}

void Player::Move(Vector2 start, Vector2 by, double seconds, bool rests) {
    const Vector2 way = by * static_cast<float>(Engine::Graphics::Height());
    Engine::Input::FingerDown(0, start);
    m_step();
    const int frames = Frames(seconds);
    for (int i = 1; i <= frames; ++i) {
        Engine::Input::FingerMove(0, start + way * (static_cast<float>(i) / static_cast<float>(frames)));
        m_step();
    }
    if (rests) Wait(0.1);
    Engine::Input::FingerUp(0, start + way);
    m_step();
}

void Player::Drag(const Thing& thing, Vector2 by, double seconds) {
    Move(PixelOf(WaitUntilTouchable(thing)), by, seconds, true);
}

void Player::Flick(const Thing& thing, Vector2 by, double seconds) {
    FlickAt(PixelOf(WaitUntilTouchable(thing)), by, seconds);
}

void Player::Type(std::string_view text) {
    WaitUntil(&Engine::ScreenKeyboard::IsOpen, "a text field");
    Engine::Input::Type(text);
    Wait(0);
    m_step();
}

void Player::Press(Engine::Key key) {
    Engine::Input::KeyDown(key);
    m_step();
    Engine::Input::KeyUp(key);
    m_step();
}

// --- Looking

std::vector<UIComponent*> Player::FindAll(const Thing& thing) {
    std::vector<UIComponent*> found;
    if (UIManager::m_uiComponents.empty()) return found;  // the game hasn't begun yet
    const std::vector<Entity*> tagged = EntityManager::GetEntitiesByTag(thing.m_name);
    VisitScreen([&](UIComponent* component, int) {
        const bool matches = thing.m_component
                                 ? component == thing.m_component
                                 : TextOn(component) == thing.m_name ||
                                       component->m_hitStateActionCall == thing.m_name ||
                                       std::ranges::count(tagged, component->m_entity.Get()) > 0;
        if (matches) found.push_back(component);
    });
    return found;
}

bool Player::CanTouch(const Thing& thing) const {
    return std::ranges::any_of(FindAll(thing), IsReachable);
}

std::string Player::TextOf(const Thing& thing) {
    std::string text;
    VisitShown(WaitFor(thing), [&text](UIComponent* component, int) {
        if (text.empty()) text = TextOn(component);
    });
    return text;
}

std::vector<UIComponent*> Player::TouchableThings() const {
    std::vector<UIComponent*> things;
    VisitScreen([&things](UIComponent* component, int) {
        if (!component->m_TAC) return;
        const Vector2 place = PixelOf(component);
        const bool isOnScreen = place.x >= 0 && place.y >= 0 &&
                                place.x < static_cast<float>(Engine::Graphics::Width()) &&
                                place.y < static_cast<float>(Engine::Graphics::Height());
        if (isOnScreen && IsReachable(component)) things.push_back(component);
    });
    return things;
}

std::vector<Vector2> Player::TouchablePlaces() const {
    std::vector<Vector2> places;
    for (const UIComponent* thing : TouchableThings())
        places.push_back(PixelOf(thing));
    return places;
}

std::vector<std::string> Player::Texts() const {
    std::vector<std::string> texts;
    VisitScreen([&texts](UIComponent* component, int) {
        if (const std::string text = TextOn(component); !text.empty()) texts.push_back(text);
    });
    return texts;
}

std::string Player::DescribeScreen() {
    std::string lines = "States, from the innermost out:";
    const State* innermost = Main::m_currentGame ? Main::m_currentGame->GetCurrentState() : nullptr;
    for (const State* state = innermost; state; state = state->m_parentState)
        lines += " " + std::string(state->TypeName());
    lines += "\n";
    VisitScreen([&lines](UIComponent* component, int depth) {
        const std::string text = TextOn(component), tags = TagsOf(component);
        const Vector2 place = PixelOf(component);
        char box[100];
        std::snprintf(box, sizeof box, " %.0f x %.0f at %.0f %.0f", component->m_actualWidth,
                      component->m_actualHeight, place.x, place.y);
        lines += std::string(static_cast<size_t>(depth) * 2, ' ') + std::string(component->TypeName());
        if (!tags.empty()) lines += " (" + tags + ")";
        if (!text.empty()) lines += " \"" + text + "\"";
        lines += box;
        if (!component->m_hitStateActionCall.empty()) lines += ", calls " + component->m_hitStateActionCall;
        if (component->m_disabled) lines += ", disabled";
        if (component->m_TAC && IsReachable(component)) lines += ", can be touched";
        lines += "\n";
    });
    return lines;
}

/// Each class is shown by its largest picture in this program: layers by the whole screen, others by less.
void Player::NoteWidgets() {
    const char* folder = std::getenv("VARNHOLD_WIDGETS");
    if (!folder || !Engine::Graphics::IsOpen()) return;
    Engine::Graphics::DrawFrame();
    const Vector2 screen(Engine::Graphics::Width(), Engine::Graphics::Height());
    static std::map<std::string, float> largest;
    VisitScreen([&](const UIComponent* component, int) {
        if (!component->m_TC || !component->m_camera) return;
        const bool isLayer = dynamic_cast<const UILayer*>(component);
        const Vector2 size = isLayer ? screen : Vector2(component->m_actualWidth, component->m_actualHeight),
                      corner = isLayer ? Vector2(0) : PixelOf(component) - size / 2.0f;
        const float area = size.x * size.y;
        const bool isWhole =
            corner.x >= 0 && corner.y >= 0 && corner.x + size.x <= screen.x && corner.y + size.y <= screen.y;
        if (!isWhole || std::min(size.x, size.y) < 8 || (!isLayer && area > screen.x * screen.y / 2)) return;
        const std::string file = folder + std::string("/") + std::string(component->TypeName()) + ".png";
        const auto [last, isFirst] = largest.try_emplace(file, 0);
        if (isFirst && Engine::Files::Exists(file)) last->second = std::numeric_limits<float>::max();
        if (area <= last->second) return;
        last->second = area;
        Engine::Files::Write(file,
                             Engine::Graphics::ReadPixels({corner.x, corner.y, size.x, size.y})->ToPng());
    });
}

void Player::TakePicture(const std::string& name) const {
    NoteWidgets();
    Engine::Graphics::DrawFrame();
    if (!Engine::Graphics::SaveScreen(PictureFile(name))) ADD_FAILURE() << "can't write the picture " << name;
}

namespace {

float Luminance(Color color) {
    const auto linear = [](float c) {
        return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

/// Of the screen in a rectangle.
float MeanLuminance(const Engine::Texture& screen, const Rect& pixels) {
    const int left = std::max(static_cast<int>(pixels.x), 0),
              bottom = std::max(static_cast<int>(pixels.y), 0);
    const int width = std::min(static_cast<int>(pixels.width), screen.Width() - left),
              height = std::min(static_cast<int>(pixels.height), screen.Height() - bottom);
    if (width <= 0 || height <= 0) return 0;
    float sum = 0;
    for (const Engine::Color32& pixel : screen.Pixels(left, bottom, width, height))
        sum += Luminance({static_cast<float>(pixel.r) / 255, static_cast<float>(pixel.g) / 255,
                          static_cast<float>(pixel.b) / 255, 1});
    return sum / static_cast<float>(width * height);
}

bool IsInWindow(const Engine::Camera& camera, const Rect& pixels) {
    const Rect& window = camera.m_viewport;
    const auto width = static_cast<float>(Engine::Graphics::Width()),
               height = static_cast<float>(Engine::Graphics::Height());
    return pixels.x >= window.x * width && pixels.y >= window.y * height &&
           pixels.x + pixels.width <= (window.x + window.width) * width &&
           pixels.y + pixels.height <= (window.y + window.height) * height;
}

/// Of what stands on top.
std::vector<const UITextBase*> ShownTexts() {
    std::vector<const UITextBase*> texts;
    const std::vector<Ref<UIComponent>> roots = UIManager::m_uiComponents;
    for (size_t i = roots.size(); i-- > 0 && texts.empty();) {
        VisitShown(roots[i], [&texts](const UIComponent* component, int) {
            const auto* text = dynamic_cast<const UITextBase*>(component);
            if (text && !text->Text().empty()) texts.push_back(text);
        });
    }
    return texts;
}

/// In pixels of the screen.
Rect BoxOf(const UITextBase* text) {
    Rect box = text->m_tmc->m_textMesh->TextBounds();
    const Vector2 middle = PixelOf(text);
    box.x += middle.x;
    box.y += middle.y;
    return box;
}

/// How far a box stands out of another at the side where it does most.
float Overhang(const Rect& box, const Rect& frame) {
    return std::max({frame.x - box.x, frame.y - box.y, box.x + box.width - frame.x - frame.width,
                     box.y + box.height - frame.y - frame.height});
}

}  // namespace

void Player::ExpectTextsInPlace() const {
    constexpr float kSlack = 6;  // pixels: lines are a little higher than their letters
    const Rect screen{0, 0, static_cast<float>(Engine::Graphics::Width()),
                      static_cast<float>(Engine::Graphics::Height())};
    for (const UITextBase* text : ShownTexts()) {
        const Rect box = BoxOf(text);
        const UIComponent* ground = nullptr;
        bool scrolls = false;
        for (const UIComponent* above = text->m_parent; above; above = above->m_parent) {
            scrolls |= dynamic_cast<const UIScrollableCanvas*>(above) != nullptr;
            if (!ground && (above->m_drawer || above->d_Draw)) ground = above;
        }
        if (scrolls) continue;
        EXPECT_LE(Overhang(box, screen), kSlack) << "\"" << text->Text() << "\" leaves the screen";
        if (!ground) continue;
        const Vector2 size(ground->m_actualWidth, ground->m_actualHeight),
            corner = PixelOf(ground) - size / 2.0f;
        EXPECT_LE(Overhang(box, {corner.x, corner.y, size.x, size.y}), kSlack)
            << "\"" << text->Text() << "\" stands out of its " << ground->TypeName();
    }
}

void Player::ExpectReadableTexts() const {
    constexpr float kLarge = 24, kSmallest = 11, kSmallestOnTablet = 9.5f;  // pixels
    // A tablet is twice as high as a phone that lies.
    const bool isTablet = Engine::Graphics::Width() < 1.5f * Engine::Graphics::Height();
    const float smallest = isTablet ? kSmallestOnTablet : kSmallest;
    const std::vector<const UITextBase*> texts = ShownTexts();
    std::vector<std::string> contents;
    for (const UITextBase* text : texts)
        contents.push_back(std::exchange(text->m_tmc->m_textMesh->m_text, ""));
    Engine::Graphics::DrawFrame();
    const Ref<Engine::Texture> ground =
        Engine::Graphics::ReadPixels({0, 0, static_cast<float>(Engine::Graphics::Width()),
                                      static_cast<float>(Engine::Graphics::Height())});
    for (size_t i = 0; i < texts.size(); ++i) {
        Engine::TextRenderer& shown = *texts[i]->m_tmc->m_textMesh;
        shown.m_text = contents[i];
        const Rect box = BoxOf(texts[i]);
        if (!IsInWindow(*texts[i]->m_camera, box)) continue;  // scrolled away
        const float letters = Luminance(shown.m_look.color), behind = MeanLuminance(*ground, box);
        const float contrast = (std::max(letters, behind) + 0.05f) / (std::min(letters, behind) + 0.05f);
        const float size = shown.FontSize() * Engine::TextLayout::kUnitsPerPoint;
        const bool isLarge = size >= kLarge;
        const bool hasOutline = shown.m_look.outlineWidth > 0;
        EXPECT_TRUE(hasOutline || contrast >= (isLarge ? 3 : 4.5f))
            << "\"" << contents[i] << "\" can hardly be read: " << contrast << " to 1";
        if (contents[i].find("WWWW") != std::string::npos) continue;  // longer than any text there is
        EXPECT_GE(size * 900 / static_cast<float>(Engine::Graphics::Height()), smallest)
            << "\"" << contents[i] << "\" is too small";
    }
}

void Player::Fail(const std::string& what, const std::source_location& line) const {
    const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
    const std::string picture =
        test ? std::string(test->test_suite_name()) + "." + test->name() : "benchmark";
    std::string file = picture;
    std::ranges::replace(file, '/', '-');
    TakePicture(file);
    const std::string message =
        what + "\nPicture: " + PictureFile(file).string() + "\nOn the screen:\n" + DescribeScreen();
    if (!test) throw std::runtime_error(message);
    ADD_FAILURE_AT(line.file_name(), static_cast<int>(line.line())) << message;
    // Ends the test; the framework knows that the failure was reported.
    throw testing::AssertionException(testing::TestPartResult(
        testing::TestPartResult::kFatalFailure, line.file_name(), static_cast<int>(line.line()), ""));
}
