#include "support/Player.h"

#include <chrono>
#include <cmath>
#include <filesystem>

#include <gtest/gtest.h>

#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/core/UIManager.h"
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

Vector2 PixelOf(const UIComponent* component) {
    return Vector2(component->m_camera->WorldToScreen(component->m_TC->transform->Position()));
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
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(kPatience);
    for (int frame = 0; !condition(); ++frame) {
        if (frame > Frames(kPatience) && Clock::now() > end)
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
    VisitScreen([&](UIComponent* component, int) {
        const bool matches = thing.m_component
                                 ? component == thing.m_component
                                 : TextOn(component) == thing.m_name ||
                                       component->m_hitStateActionCall == thing.m_name ||
                                       EntityManager::EntityHasTag(component->m_entity, thing.m_name);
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

std::vector<Vector2> Player::TouchablePlaces() const {
    std::vector<Vector2> places;
    VisitScreen([&places](UIComponent* component, int) {
        if (component->m_TAC && IsReachable(component)) places.push_back(PixelOf(component));
    });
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
    std::string lines;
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

void Player::TakePicture(const std::string& name) const {
    Engine::Graphics::DrawFrame();
    if (!Engine::Graphics::SaveScreen(PictureFile(name))) ADD_FAILURE() << "can't write the picture " << name;
}

void Player::Fail(const std::string& what, const std::source_location& line) const {
    const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
    const std::string picture = std::string(test->test_suite_name()) + "." + test->name();
    std::string file = picture;
    std::ranges::replace(file, '/', '-');
    TakePicture(file);
    const std::string message =
        what + "\nPicture: " + PictureFile(file).string() + "\nOn the screen:\n" + DescribeScreen();
    ADD_FAILURE_AT(line.file_name(), static_cast<int>(line.line())) << message;
    // Ends the test; the framework knows that the failure was reported.
    throw testing::AssertionException(testing::TestPartResult(
        testing::TestPartResult::kFatalFailure, line.file_name(), static_cast<int>(line.line()), ""));
}
