#include "meta/commanders/CommanderRunesView.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/GameManager.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "meta/commanders/CommanderRunesState.h"
#include "meta/commanders/CommanderTexts.h"
#include "meta/widgets/Slider.h"
#include "meta/widgets/Timers.h"
#include "ui/Screen.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

constexpr double kLeft = 0.435, kRight = 0.505;  // of the area

static UIComponent* AddTitledShelf(UIComponent* parent, const UIPlace& place, const char* title) {
    auto* shelf = Add<UICanvas>(parent, place);
    shelf->SetDrawHandler(&DrawShelf);
    Add<UICTextFitted>(
        shelf,
        {.height = 0.055 * ScreenHeight, .align = {.y = 1}, .offset = {0, -0.02, ScreenHeight}, .depth = -3},
        I18n::Translate(title), BMUIConfig::GetItemInventorySubHeaderFontData());
    return shelf;
}

void UICommanderRunes::Construct(CommanderRunesState* state, ItemPlaces* places) {
    UICommanderScreen::Construct(state, I18n::Translate("runes_screen_header"),
                                 BM_RESOURCE::RunesScreenBg_Material);
    m_owner = state;
    AddWorn();
    AddAnvil();
    m_shelf = AddTitledShelf(m_area,
                             {.width = kRight * ParentWidth,
                              .height = 0.95 * ParentHeight,
                              .align = {1, 0.4},
                              .offset = {-0.02, 0, ParentWidth},
                              .depth = -10},
                             "runes_inventory_header");
    m_list = Add<UIRuneList>(
        m_shelf.Get(),
        {.width = 0.97 * ParentWidth, .height = 0.88 * ParentHeight, .align = {.y = 0.12}, .depth = -5},
        places);
    places->m_slots.assign(m_slots.begin(), m_slots.end());
    places->m_slots.emplace_back(m_anvil.Get());
    Refresh();
    Update();
}

void UICommanderRunes::Refresh() {
    for (int i = 0; i < UIRuneSlot::kCount; ++i) {
        UIRuneSlot* slot = m_slots[static_cast<size_t>(i)];
        slot->ShowWorn(&m_owner->Commander(), i);
        slot->SetHitStateActionCall(slot->m_runeId.empty() ? "" : UIRuneList::ACTION_TAPPED, slot->m_runeId);
        ShowSigns(i);
    }
    const bool isNoneWorn =
        std::ranges::all_of(m_slots, [](const Handle<UIRuneSlot>& slot) { return slot->m_runeId.empty(); });
    if (isNoneWorn && !m_howToWear) AddHowToWear();
    if (!isNoneWorn && m_howToWear) m_howToWear->DestroyNow();
    if (!m_explanation) m_list->ShowRunes(*m_owner->m_playerData->resources);
    PutOnAnvil(OnAnvil());
}

// --- What the commander wears

void UICommanderRunes::AddWorn() {
    auto* shelf = AddTitledShelf(m_area,
                                 {.width = kLeft * ParentWidth,
                                  .height = 0.46 * ParentHeight,
                                  .align = {0, 0.945},
                                  .offset = {0.02, 0, ParentWidth},
                                  .depth = -10},
                                 "equipped_runes_header");
    for (int i = 0; i < UIRuneSlot::kCount; ++i) {
        m_slots.emplace_back(Add<UIRuneSlot>(shelf, {.width = 0.25 * ParentWidth,
                                                     .height = 1 * OwnWidth,
                                                     .align = {.y = 0.42},
                                                     .offset = {1.22 * (i - 1), 0, OwnWidth},
                                                     .depth = -3}));
        EntityManager::AddTagForEntity(m_slots.back()->m_entity, "Rune slot " + std::to_string(i + 1));
    }
    m_signs.resize(m_slots.size());
}

/// Where the time of those that are worn stands.
void UICommanderRunes::AddHowToWear() {
    FontData font = InkFont();
    font.colors.color = "d6c8a8";
    UIComponent* shelf = m_slots.front()->m_parent;
    auto* text = Add<UICTextFitted>(
        shelf,
        {.width = 0.86 * ParentWidth, .height = 0.12 * ParentHeight, .align = {.y = 0.06}, .depth = -3},
        I18n::Translate("no_rune_worn"), font);
    m_howToWear = text;
    if (shelf->m_actualWidth > 0) text->Update();
}

void UICommanderRunes::ShowSigns(int number) {
    UIRuneSlot* slot = m_slots[static_cast<size_t>(number)];
    Handle<UIComponent>& signs = m_signs[static_cast<size_t>(number)];
    if (signs) signs->DestroyNow();
    if (slot->m_runeId.empty()) return;
    signs = Add<UICanvas>(slot, {.depth = -6});
    auto* time = Add<UICanvas>(signs, {.width = 0.85 * ParentWidth,
                                       .height = 0.2 * ParentHeight,
                                       .align = {.y = 0},
                                       .offset = {0, -1.15, OwnHeight}});
    Add<UIAnimatedClock>(time, {.width = 1 * OwnHeight, .align = {.x = 0}});
    const auto left = [this, number] {
        const Ref<AttachedRuneConfig>* worn = m_owner->Commander().attachedRunes.Find(number);
        return worn ? GameManager::TimeLeftInSeconds((*worn)->runeExpirationTime) : 0;
    };
    auto* timer = Add<UICTimerText>(time, {.width = 0.74 * ParentWidth, .align = {.x = 1}, .depth = -2},
                                    left(), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    timer->SetTimerDelegates({this, left}, {this, [this] { m_owner->ForgetExpired(); }});
    auto* remove = Add<UICButton>(signs,
                                  {.width = 0.3 * ParentHeight,
                                   .height = 0.3 * ParentHeight,
                                   .margins = 0,
                                   .align = {1, 1},
                                   .offset = {0.15, 0.1, ParentHeight},
                                   .depth = -3,
                                   .touchArea = 1.4f},
                                  CommanderRunesState::ACTION_REMOVE, nullptr, number);
    remove->RemoveDrawHandler();
    New<UICSpriteFitted>(remove, SpriteS::GetFrame("gizmo_trash"));
    if (slot->m_actualWidth > 0) signs->Update();
}

// --- The anvil

void UICommanderRunes::AddAnvil() {
    auto* shelf = AddTitledShelf(m_area,
                                 {.width = kLeft * ParentWidth,
                                  .height = 0.46 * ParentHeight,
                                  .align = {0, 0.037},
                                  .offset = {0.02, 0, ParentWidth},
                                  .depth = -10},
                                 "craft_rune_header");
    m_anvil = Add<UIRuneSlot>(
        shelf, {.width = 0.27 * ParentWidth, .height = 1 * OwnWidth, .align = {0.09, 0.4}, .depth = -3},
        "craft_slot_icon");
    EntityManager::AddTagForEntity(m_anvil->m_entity, "Rune anvil");
    m_forge = Add<UICanvas>(
        shelf,
        {.width = 0.52 * ParentWidth, .height = 0.66 * ParentHeight, .align = {0.9, 0.25}, .depth = -3});
    ShowForge(0);
}

void UICommanderRunes::PutOnAnvil(std::string runeId) {
    const int owned = m_owner->m_playerData->resources->GetRuneAmount(runeId);
    if (owned == 0) runeId.clear();
    const bool isSame = runeId == OnAnvil();
    m_anvil->Put(runeId);
    m_anvil->SetHitStateActionCall(runeId.empty() ? "" : UIRuneList::ACTION_TAPPED, runeId);
    if (!isSame) return ShowForge(owned);
    if (m_count) m_count->SetRange({0, owned});
    ShowWhetherItFits();
}

/// Beside the anvil: how many of the rune are to be forged, or what the anvil is for.
void UICommanderRunes::ShowForge(int owned) {
    m_forge->DestroyChildren();
    if (owned > 0) {
        AddCount(owned);
        m_craft =
            Add<UICButton>(m_forge.Get(), {.height = 0.36 * ParentHeight, .margins = 0, .align = {.y = 0}},
                           CommanderRunesState::ACTION_CRAFT);
        Add<UICSpriteFitted>(
            m_craft.Get(),
            {.width = 0.9 * ParentHeight, .height = 0.9 * ParentHeight, .align = {.x = 0.04}, .depth = -3},
            SpriteS::GetFrame("craft_hammer_icon"));
        Add<UICTextFitted>(
            m_craft.Get(),
            {.width = 0.62 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 0.85}, .depth = -3},
            I18n::Translate("rune_craft_button"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        ShowWhetherItFits();
    } else {
        FontData font = InkFont();
        font.colors.color = "d6c8a8";
        New<UICTextbox>(m_forge, I18n::Translate("no_rune_on_anvil"), font, Align::Center)
            ->SetMinMaxFontSize(0.05f, 0.14f, OwnHeight);
    }
    if (m_forge->m_actualWidth > 0) m_forge->Update();
}

void UICommanderRunes::AddCount(int owned) {
    auto* number = Add<UICTextFitted>(m_forge.Get(), {.height = 0.2 * ParentHeight, .align = {.y = 1}}, "",
                                      BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    auto* row = Add<UICanvas>(m_forge.Get(), {.height = 0.17 * ParentHeight, .align = {.y = 0.7}});
    Add<ThreePieceHorizontalSprite>(row, {.width = 0.72 * ParentWidth},
                                    StripPictures::Of("sliderbackground", DrawnEnd::Left));
    m_count = Add<UISlider>(row, {.width = 0.62 * ParentWidth, .depth = -2}, UISlider::Range{0, owned},
                            CommanderRunesState::ACTION_COUNT);
    m_count->SetTip(Add<UICSpriteFitted>(
        m_count.Get(), {.width = 1.35 * ParentHeight, .height = 1.35 * ParentHeight, .depth = -2},
        SpriteS::GetFrame("sliderbutton_sphere")));
    const auto addButton = [row](const char* icon, const char* name, double x) {
        auto* button = Add<UICButton>(row, {.width = 1.7 * ParentHeight,
                                            .height = 1.7 * ParentHeight,
                                            .margins = 0,
                                            .align = {x, 0.5},
                                            .depth = -3});
        button->RemoveDrawHandler();
        EntityManager::AddTagForEntity(button->m_entity, name);
        New<UICSpriteFitted>(button, SpriteS::GetFrame(icon));
        return button;
    };
    m_count->SetMinusAndPlusButton(addButton("sub_icon", "Fewer runes", 0),
                                   addButton("add_icon", "More runes", 1));
    m_count->SetCountText(number, true);
}

int UICommanderRunes::CraftCount() const {
    return m_count ? m_count->Value() : 0;
}

bool UICommanderRunes::CanCraft() const {
    const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(OnAnvil());
    return rune && CraftCount() > 0 && rune->upgradeRequirement > 0 &&
           CraftCount() % rune->upgradeRequirement == 0;
}

void UICommanderRunes::ShowWhetherItFits() {
    if (!m_craft) return;
    UIButtonDrawer::DrawButton(m_craft, CanCraft() ? ButtonColorScheme::Green : ButtonColorScheme::GrayScale);
    if (m_craft->m_actualWidth > 0) m_craft->Update();
}

// --- What a rune does

void UICommanderRunes::Explain(const std::string& runeId) {
    const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    if (!rune) return;
    StopExplaining();
    m_list->Hide();
    auto* place =
        Add<UICanvas>(m_shelf.Get(), {.height = 0.88 * ParentHeight, .align = {.y = 0.1}, .depth = -30});
    m_explanation = place;
    UIButtonDrawer::CreateExitButton(Add<UICanvas>(place, {.width = 0.07 * ScreenHeight,
                                                           .height = 0.07 * ScreenHeight,
                                                           .align = {0.96, 0.98},
                                                           .depth = -5}),
                                     {this, [this] { m_owner->CallAction(Actions::BACK); }}, "e0a35c");
    AddRune(Add<UICanvas>(place, {.height = 0.36 * ParentHeight, .align = {.y = 0.93}}), runeId, 1);
    const auto rarity = ParseEnum<Data::RuneRarity>(rune->runeRarity, LetterCase::Ignored);
    const auto addLine = [place](const std::string& text, double height, double y, const FontData& font) {
        Add<UICTextbox>(
            place,
            {.width = 0.86 * ParentWidth, .height = height * ParentHeight, .align = {.y = y}, .depth = -3},
            text, font, Align::Center)
            ->SetMinMaxFontSize(0.1f, height > 0.15 ? 0.32f : 0.75f, OwnHeight);
    };
    addLine(I18n::Translate(rune->runeRarity + "_runes"), 0.08, 0.5,
            BMUIConfig::GetCustomFontDataWithOutline(
                BMUIConfig::GetRuneRarityFontColor(rarity ? static_cast<int>(*rarity) : -1)));
    addLine(I18n::Translate(runeId), 0.12, 0.4, BMUIConfig::GetCustomFontDataWithOutline("#F3EAAD"));
    // Without a shadow, which would have the colour of the value, too.
    addLine(DescribeRune(runeId), 0.25, 0.15, BMUIConfig::GetContentWhiteFontData());
    m_shelf->Update();
}

bool UICommanderRunes::StopExplaining() {
    if (!m_explanation) return false;
    m_explanation->DestroyNow();
    m_list->Show();
    m_list->ShowRunes(*m_owner->m_playerData->resources);
    return true;
}

}  // namespace Brindlemark
