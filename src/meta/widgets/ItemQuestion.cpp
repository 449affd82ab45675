#include "meta/widgets/ItemQuestion.h"

#include "content/I18n.h"
#include "framework/TransformS.h"
#include "meta/widgets/Effects.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture;
using enum RelativeTo;

void UIItemQuestion::Construct(State* screen, const Question& question, Delegate<void()> confirmed) {
    UIFramedPopup::Construct(screen, PopupSize::ALERT_BOX_CENTER, I18n::Translate(question.title));
    AddText(I18n::Translate(question.text), {.height = Between(1.8, 1.6, 1.6) * Siblings});
    AddButton(I18n::Translate(question.yes),
              {this,
               [this, yes = std::move(confirmed)] {
                   Destroy();
                   yes();
               }},
              question.replacement.empty() ? ButtonColorScheme::Red : ButtonColorScheme::Green);
    AddPictures(question);
    Open();
}

void UIItemQuestion::AddPictures(const Question& question) {
    auto* row = Add<UICanvas>(AboveButtons(), {.height = Between(2, 1.6, 1.6) * Siblings});
    const auto add = [row](const std::string& picture, double x, float depth) {
        return Add<UICBundledFittedTexture>(
            row, {.width = 1 * ParentHeight, .align = {.x = x}, .depth = depth}, picture);
    };
    const bool isReplaced = !question.replacement.empty();
    UIComponent* lost = add(question.lost, isReplaced ? 0.72 : 0.5, -2);
    UIComponent* replacement = isReplaced ? add(question.replacement, 0.2, -10) : nullptr;
    Update();
    ShowParticles(lost, BM_RESOURCE::EffectSeasonalPowersCrack_Template, 0.1f * lost->GetActualHeight(),
                  {0, 0, -11});
    if (!isReplaced) return;
    const float way = lost->m_TC->transform->Position().x - replacement->m_TC->transform->Position().x;
    StrikeForEver(replacement, {way - 0.5f * replacement->GetActualWidth(), 0});
}

}  // namespace Brindlemark
