#include "ui/widgets/UIForegroundText.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "base/Text.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "engine/LineBreaks.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using Corbeline::UICTextbox;
using enum RelativeTo;

/// Of the longest piece that stays on one line, as a share of the whole text. Chinese has no blanks.
static float ShareOfLongestWord(const std::string& text) {
    size_t longest = 0, begin = 0;
    char32_t last = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t place = i;
        const char32_t character = NextCharacter(text, i);
        if (place > 0 && Engine::MayBreakBetween(last, character)) begin = place;
        longest = std::max(longest, i - begin);
        last = character;
    }
    return static_cast<float>(longest) / static_cast<float>(std::max<size_t>(text.size(), 1));
}

/// Chinese has no blanks, and its lines would end within words. These end at marks.
static std::string PartedAtMarks(const std::string& text, float mostPerLine) {
    constexpr std::u32string_view kMarks = U"，。！？；：";
    std::string parted, part;
    float inLine = 0, inPart = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t begin = i;
        const char32_t character = NextCharacter(text, i);
        part.append(text, begin, i - begin);
        ++inPart;
        if (kMarks.find(character) == kMarks.npos && i < text.size()) continue;
        if (inLine > 0 && inLine + inPart > mostPerLine) {
            parted += "\n";
            inLine = 0;
        }
        parted += std::exchange(part, "");
        inLine += std::exchange(inPart, 0.0f);
    }
    return parted;
}

void UIForegroundText::Construct(State* parentState) {
    UILayer::Construct(parentState, false, false, true, false, "ForegroundText");
    CreateUniqueCamera("Foreground text camera");
    CameraS::SetAsOverlayCamera(m_camera);  // popups and their pages may open while it is being read
    auto* text = New<UICTextbox>(this, std::string(), BMUIConfig::TextOnlyPopUpMessageFont(), Align::Center);
    text->SetFontSize(0.065f, ScreenHeight);
    text->AdjustHeightToTextHeight(true);
    m_popUpTextBox = text;

    m_ground = Add<UITextGround>(text, {.width = 1.45 * ParentWidth,
                                        .height = 2.25 * ParentHeight,
                                        .offset = {0, -0.1, ParentHeight},
                                        .depth = 3});
    ClearMessage();
}

void UIForegroundText::AddMessage(const std::string& message, float messageFloatLenght, float fadeLength,
                                  Vector2 position, float textWidthRelativeToScreen) {
    SetMessageAlpha(1);
    m_currentStayPutLenght = 0.5f + 0.06f * static_cast<float>(Utf16Length(message));
    if (message == m_currentMessageIdentifier) {
        if (m_currentState != ForegroundTextState::Animating)
            GoOn(ForegroundTextState::StayingPut, m_currentStayPutLenght);
        return;
    }
    m_currentMessageIdentifier = message;
    m_currentFloatLenght = messageFloatLenght;
    m_currentFadeLenght = fadeLength;
    m_position = position;

    // The banner is as wide as the text in it.
    UICTextbox* text = m_popUpTextBox;
    text->SetText(message);
    text->SetMargins({});
    const auto sizeWithin = [text](float width) {
        text->SetWidth(width, World);
        text->Update();
        return TextMeshS::GetTextSize(text->m_tmc);
    };
    const float widest = textWidthRelativeToScreen * static_cast<float>(UIManager::ScreenWidth);
    const auto longestLine = [&] { return sizeWithin(100 * widest).x; };
    if (const float all = longestLine(); all > widest) {
        text->SetText(PartedAtMarks(message, widest / all * static_cast<float>(Utf16Length(message))));
        if (longestLine() > widest) text->SetText(message);
    }
    const float length = longestLine(), height = sizeWithin(widest).y;
    // Lines are of much the same length, so that no word stands alone. Words stay whole.
    const float lines = std::max(std::ceil(length / widest), 1.0f);
    const float narrowest = 1.05f * length * std::max(1 / lines, ShareOfLongestWord(message));
    for (float width = std::min(narrowest, widest); sizeWithin(width).y > 1.01f * height && width < widest;)
        width = std::min(width + 0.05f * widest, widest);
    const float textWidth = TextMeshS::GetTextSize(text->m_tmc).x;
    text->SetMargins({(text->m_actualWidth - textWidth) / 2, 0, World});
    Update();
    m_camera->SetEnabled(true);
    CameraS::BringToFront(m_camera);
    GoOn(ForegroundTextState::Animating, messageFloatLenght);
    PlaceMessage();
}

void UIForegroundText::ClearMessage() {
    m_currentMessageIdentifier.clear();
    m_currentState = ForegroundTextState::InActive;
    SetMessageAlpha(0);  // pages that freeze what lies behind them switch all cameras on when they close
    m_camera->SetEnabled(false);
}

void UIForegroundText::GoOn(ForegroundTextState state, float length) {
    m_currentState = state;
    m_currentStateLifeTime = length;
}

void UIForegroundText::SetMessageAlpha(float alpha) {
    m_popUpTextBox->SetAlpha(alpha);
    m_ground->SetAlpha(alpha);
}

void UIForegroundText::PlaceMessage() {
    const bool rises = m_currentState == ForegroundTextState::Animating && m_currentFloatLenght > 0;
    const float left = rises ? std::clamp(m_currentStateLifeTime / m_currentFloatLenght, 0.0f, 1.0f) : 0;
    const Vector2 place = m_position - 0.5f - Vector2(0, 0.15f * left * left);
    TransformS::SetPosition(&*m_popUpTextBox->m_TC,
                            {place * Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight), -50});
}

void UIForegroundText::Step() {
    using enum ForegroundTextState;
    m_currentStateLifeTime -= Main::GetDeltaTime();
    const bool isOver = m_currentStateLifeTime <= 0;
    if (m_currentState == Animating) {
        PlaceMessage();
        if (isOver) GoOn(StayingPut, m_currentStayPutLenght);
    } else if (m_currentState == StayingPut) {
        // Whoever goes on has read it, and what opens next would lie behind it.
        constexpr float kLeast = 0.8f;
        const bool goesOn = m_currentStayPutLenght - m_currentStateLifeTime > kLeast &&
                            !TouchAreaS::GetBegunTouches().empty();
        if (isOver || goesOn) GoOn(Fade, m_currentFadeLenght);
    } else if (m_currentState == Fade) {
        const float left = isOver ? 0 : m_currentStateLifeTime / m_currentFadeLenght;
        SetMessageAlpha(left * left);
        if (isOver) ClearMessage();
    }
    UILayer::Step();
}

// --- On the lobby's

void UIForegroundText::AddDefaultFloatingTextToUIElement(const UIComponent* element,
                                                         const std::string& message, float width) {
    if (!m_foregroundTextCamera) return;
    AddHint(element, message, width);
    SoundManager::PlayUISound("/UIError2");
}

void UIForegroundText::AddHint(const UIComponent* element, const std::string& message, float width) {
    if (!m_foregroundTextCamera) return;
    const Rect window = element->m_camera->m_viewport;
    const Vector2 middle(window.x + window.width / 2, window.y + window.height / 2);
    m_foregroundTextCamera->AddMessage(I18n::Translate(message, {6, 20}), 0.7f, 0.5f, middle, width);
}

void UIForegroundText::AddDefaultFloatingTextToUIElementCenter(const UIComponent* element,
                                                               const std::string& message,
                                                               Vector2 relativeOffSetFromUIElementCenter,
                                                               bool muteSound) {
    constexpr float kLeastWidth = 0.45f;  // or long words are broken
    if (!m_foregroundTextCamera) return;
    const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const Vector2 middle = Vector2(element->m_camera->WorldToScreen(element->m_TC->transform->Position()));
    m_foregroundTextCamera->AddMessage(I18n::Translate(message), 0.7f, 0.5f,
                                       middle / screen + relativeOffSetFromUIElementCenter,
                                       std::max(element->m_actualWidth / screen.x, kLeastWidth));
    if (!muteSound) SoundManager::PlayUISound("/UIError2");
}

}  // namespace Brindlemark
