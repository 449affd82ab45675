#include "meta/news/MessageCenter.h"

#include "common/Actions.h"
#include "content/Pages.h"
#include "content/ResourceManager.h"
#include "content/ServerTexts.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "meta/news/MessageBanner.h"
#include "meta/settings/SocialLinks.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/WebPictures.h"
#include "net/Requests.h"
#include "ui/Screen.h"
#include "ui/draw/Drawers.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

constexpr int kPage = 5, kMostPages = 3;

static void MarkSeen(Data::PlayerData& player, const DateTime& newest) {
    if (newest <= player.lastSeenNews) return;
    player.lastSeenNews = newest;
    Data::MessageCenterDataObject::SendLastSeenNews(newest);
    EventS::SendEvent(UIMessageCenterButton::EVENT_SOURCE, UIMessageCenterButton::EVENT_NEWS_SEEN);
}

// --- The list

void UIMessageCenter::Construct(State* state, Messages messages, const DateTime& lastSeen,
                                Delegate<void()> close, Delegate<void(Data::MessageDataObject*)> read,
                                Delegate<void()> loadMore) {
    UIMessageFrame::Construct(state, 0.9f, std::move(close));
    m_read = std::move(read);
    m_loadMore = std::move(loadMore);

    UIMaterialStone* stone = UIConfig::StoneMaterial();
    auto* title = New<UIHeaderTitle>(m_popup, I18n::Translate("News"), true, CloseAction(), 0.065f, -0.175f);
    title->SetTouchable();
    m_popup->m_header = title;
    auto* content = New<UIContainer>(m_popup, nullptr, "ContainerScaleToParent");
    content->SetDrawHandler({stone, &UIMaterial::PopupScrollableContentDrawHandler});
    m_popup->m_content = content;
    m_popup->m_footer = Add<UIFooter>(m_popup, {.height = 0.05 * ParentHeight});
    const float bevel = stone->m_defaultBevelWidth / static_cast<float>(UIManager::ScreenShortestSize());
    m_scroller =
        Add<UIContainerScrollableVertical>(content, {.margins = bevel}, nullptr, "ContainerVerticalScroll");

    const float spacing = m_spacing = 0.03f * m_height;
    m_scroller->m_vertiList->SetSpacing(spacing / 2, World);
    m_list =
        Add<UIVerticalList>(m_scroller->m_vertiList,
                            {.width = 1 * ParentWidth, .margins = {0, 0, spacing / 2, spacing / 2, World}});
    m_list->SetSpacing(spacing, World);

    // The first one that stays at the top is the only one that does.
    const auto sticky = std::ranges::find_if(messages, [](const auto& message) { return message->sticky; });
    if (sticky != messages.end()) {
        m_sticky = *sticky;
        AddBanner(m_list, m_sticky, true, m_sticky->releaseTime > lastSeen);
    }
    AddBanners(messages, lastSeen);
    if (!messages.empty()) {
        m_moreArea = Add<UICanvas>(m_scroller->m_vertiList,
                                   {.width = 1 * ParentWidth, .height = 0.1 * m_height * World});
        OfferMore(std::ssize(messages) >= kPage);
    }
    Open();
}

void UIMessageCenter::AddBanners(Messages messages, const std::optional<DateTime>& lastSeen) {
    std::erase_if(messages, [this](const auto& message) { return m_sticky && message->id == m_sticky->id; });
    constexpr size_t kInBlock = 20;
    const float height = BannerLook::kInList.HeightFor(BannerWidth());
    for (size_t first = 0; first < messages.size(); first += kInBlock) {
        const Messages part(
            messages.begin() + static_cast<ptrdiff_t>(first),
            messages.begin() + static_cast<ptrdiff_t>(std::min(first + kInBlock, messages.size())));
        const auto count = static_cast<float>(part.size());
        auto* block = Add<UICanvas>(m_list, {.width = 1 * ParentWidth,
                                             .height = (count * (height + m_spacing) - m_spacing) * World,
                                             .margins = 0});
        New<UIWhenSeen>(block, Delegate<void()>(this, [this, block, part, lastSeen] {
                            auto* list = Add<UIVerticalList>(block, {.margins = 0});
                            list->SetSpacing(m_spacing, World);
                            for (const Ref<Data::MessageDataObject>& message : part)
                                AddBanner(list, message, false, lastSeen && message->releaseTime > *lastSeen);
                        }));
    }
}

void UIMessageCenter::AddBanner(UIComponent* list, Data::MessageDataObject* message, bool isSticky,
                                bool isNew) {
    auto* banner = New<UIMessageBanner>(list, message, BannerWidth(),
                                        isSticky ? BannerLook::kSticky : BannerLook::kInList, isNew);
    banner->SetHitAction({banner, [this, banner, data = Ref(message)] {
                              m_read(data);
                              banner->RemoveNotification();
                          }});
}

void UIMessageCenter::OfferMore(bool isThereMore) {
    m_moreArea->DestroyChildren();
    if (isThereMore) {
        auto* more = Add<UICButton>(m_moreArea, {.width = 0.5 * ParentWidth}, Delegate<void()>(this, [this] {
                                        SoundManager::PlayUISound("/UIButtonGeneral");
                                        m_moreArea->DestroyChildren();
                                        New<UILoadingCircle>(m_moreArea);
                                        m_moreArea->Update();
                                        m_loadMore();
                                    }));
        more->SetText(I18n::Translate("Load More"), UIConfig::GetButtonFontData());
    } else {
        New<UICTextFitted>(m_moreArea, I18n::Translate("No more news"), UIConfig::GetHeaderFontData());
    }
    m_moreArea->Update();
}

void UIMessageCenter::Append(const Messages& older, bool isThereMore) {
    AddBanners(older, {});
    OfferMore(isThereMore);
    m_scroller->Update();
}

void MessageCenterState::Enter() {
    BmState::Enter();
    SetAction(Actions::BACK, {this, &MessageCenterState::Close});
    UIMenuSocialState::SetActions(this);
    const UIMessageCenter::Messages& news = m_playerData->news;
    const DateTime lastSeen = m_playerData->lastSeenNews;
    DateTime newest = lastSeen;
    m_oldestNews = Corbeline::ServerTime::UtcNow();
    for (const Ref<Data::MessageDataObject>& message : news) {
        newest = std::max(newest, message->releaseTime);
        if (!message->sticky) m_oldestNews = std::min(m_oldestNews, message->releaseTime);
    }
    MarkSeen(*m_playerData, newest);
    m_ui = New<UIMessageCenter>(this, news, lastSeen, Delegate<void()>(this, &MessageCenterState::Close),
                                Delegate<void(Data::MessageDataObject*)>(this, &MessageCenterState::Read),
                                Delegate<void()>(this, &MessageCenterState::LoadMore));
}

void MessageCenterState::Read(Data::MessageDataObject* message) {
    SoundManager::PlayUISound("/UIButtonGeneral");
    if (!m_subStateMachine) New<StateMachine>(this);
    m_subStateMachine->ChangeStateImmediately(New<MessageState>(*this, message));
}

void MessageCenterState::LoadMore() {
    ++m_loadMoreTimes;
    const auto offerAgain = [this] {
        if (m_ui) m_ui->OfferMore(true);
    };
    Data::MessageCenterDataObject::GetMore(
        m_oldestNews,
        {.ok = {this, [this](HttpC* answer) { OlderCame(AnswerOf<Data::OlderMessages>(answer)); }},
         .error = {this, offerAgain},
         .unreadable = {this, offerAgain}});
}

void MessageCenterState::OlderCame(const Data::OlderMessages* older) {
    if (!m_ui) return;
    if (!older) return m_ui->OfferMore(true);
    for (const Ref<Data::MessageDataObject>& message : older->data)
        m_oldestNews = std::min(m_oldestNews, message->releaseTime);
    m_ui->Append(older->data, std::ssize(older->data) >= kPage && m_loadMoreTimes < kMostPages);
}

void MessageCenterState::Close() {
    if (m_stateMachine) m_stateMachine->ClearState();
}

void MessageCenterState::Exit() {
    BmState::Exit();
    if (m_ui) m_ui->Destroy();
    SoundManager::PlayUISound("/UIButtonClose");
}

// --- A message

void UIMessageHeader::Construct(UIComponent* popup, Data::MessageDataObject* message, float width,
                                Delegate<void()> close) {
    UIMaterialStone* stone = UIConfig::StoneMaterial();
    UIBlock::Construct(popup, stone, "PopupHeader");
    auto* banner = New<UIMessageBanner>(this, message, width, BannerLook::kHeader);
    banner->SetTouchableOff();
    Place({.height = BannerLook::kHeader.HeightFor(width) * World, .margins = 0});
    Add<UICanvas>(this, {.depth = -12})->SetDrawHandler({stone, &UIMaterialStone::DrawHeaderOnlyBevel});
    auto* corner = Add<UICanvas>(this, {.width = stone->m_tabsHeaderHeight * ScreenShortest,
                                        .height = stone->m_tabsHeaderHeight * ScreenShortest,
                                        .align = {1, 1},
                                        .offset = {-0.15, -0.15, OwnHeight},
                                        .depth = -15});
    UIButtonDrawer::CreateExitButton(corner, std::move(close));
}

void UIMessage::Construct(State* state, Data::MessageDataObject* message, Delegate<void()> close) {
    UIMessageFrame::Construct(state, 0.975f, std::move(close), true);
    m_popup->m_header = New<UIMessageHeader>(m_popup, message, m_width, CloseAction());

    auto* content = New<UIContainer>(m_popup, nullptr, "ContainerScaleToParent");
    m_paper = New<ScrollableBackgroundDrawer>(
        ResourceManager::GetMaterial(BM_RESOURCE::PaperMaterial_Material), "ece3c5");
    content->m_drawer = m_paper.Get();
    m_popup->m_content = content;
    Add<UICanvas>(content, {.depth = -12})->SetDrawHandler(UIDrawDelegate(nullptr, [](UIComponent* c) {
        const UIMaterialStone* stone = UIConfig::StoneMaterial();
        UIMaterial::DrawSideBevels(c, stone->m_popupBevelColors, stone->m_defaultBevelWidth, 1);
    }));
    AddFooter(message->link);

    // The link's button stands out of the footer, and can't be touched where the text's window covers it.
    auto* window =
        Add<UICanvas>(content, {.height = (message->link ? 0.92 : 1) * ParentHeight, .align = {.y = 1}});
    m_scroller = Add<UIContainerScrollableVertical>(window, {}, nullptr, "ContainerVerticalScroll");
    auto* list = Add<UIVerticalList>(
        m_scroller->m_vertiList,
        {.width = 0.8 * m_width * World, .margins = {0, 0, 0.04 * m_width, 0.04 * m_width, World}});
    list->SetSpacing(0.04f * m_height, World);
    for (const Ref<Data::MessageBlockDataObject>& block : message->content)
        AddBlock(list, *block);
    m_scroller->m_drawer = New<ScrollableCanvasTopGradientDrawer>(0.025f * m_height, World);
    Open();
}

void UIMessage::AddBlock(UIComponent* list, const Data::MessageBlockDataObject& block) {
    const float width = 0.8f * m_width;
    if (const Data::ImageDataObject* image = block.image) {
        if (image->width <= 0 || image->height <= 0) return;
        const float shown = image->maxWidth.value_or(1) * width;
        auto* picture = Add<UICButton>(list, {.width = shown * World,
                                              .height = shown * static_cast<float>(image->height) /
                                                        static_cast<float>(image->width) * World,
                                              .align = {.x = image->alignment.value_or(0.5f)}});
        picture->SetDrawHandler({});
        picture->m_drawer = New<WebTextureDrawer>(block.image);
        if (image->linkUri.empty()) return picture->SetTouchableOff();
        return picture->SetHitAction({picture, [uri = image->linkUri] { Corbeline::OpenAddress(uri); }});
    }
    const auto write = [&](const std::string& text, const FontData& font, const char* color, float size) {
        auto* box = Add<UICTextbox>(list, {.width = width * World}, FillIn(text), font);
        box->SetColor(color);
        box->SetFontSize(size * m_height, World);
        box->AdjustHeightToTextHeight(true);
        return box;
    };
    UIMaterialStone* stone = UIConfig::StoneMaterial();
    if (!block.text.IsNull()) {
        auto* text = write(block.text.Value(), UIConfig::GetBodyFontData(), "4a3222", 0.04f);
        if (I18n::GetLocale() == "ko-KR") text->SetTextAlign(Align::TopJustified);
    } else if (!block.header.IsNull()) {
        write(block.header.Value(), stone->GetSubHeaderFontData(), "7a5c2e", 0.05f);
    } else if (block.link) {
        auto* link = Add<UICLink>(list, {.width = width * World}, FillIn(block.link->text),
                                  Corbeline::PageAddress(FillIn(block.link->uri)));
        link->SetColor("1b5e86");
        link->SetFontSize(0.05f * m_height, World);
        link->AdjustHeightToTextHeight(true);
    }
}

void UIMessage::AddFooter(const Data::LinkDataObject* link) {
    auto* footer = Add<UIFooter>(m_popup, {.height = 0.05 * ParentHeight});
    m_popup->m_footer = footer;
    if (!link) return;
    // The frame rises around the button, which is higher than the footer.
    Add<UICanvas>(footer, {.width = 0.35 * m_height * World,
                           .height = 0.118 * m_height * World,
                           .align = {0.9, 0},
                           .offset = {0.02 * m_height, 0, World},
                           .depth = -10,
                           .ignoreParentMargins = true})
        ->SetDrawHandler({UIConfig::StoneMaterial(), &UIMaterialStone::DrawClosedHeader});
    auto* button =
        Add<UICButton>(footer,
                       {.width = 0.3 * m_height * World,
                        .height = 0.1 * m_height * World,
                        .align = {0.9, 0},
                        .depth = -20,
                        .ignoreParentMargins = true},
                       Delegate<void()>(this, [uri = FillIn(link->uri)] { Corbeline::OpenPage(uri); }));
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::LightBlue);
    button->SetText(FillIn(link->text), BMUIConfig::GetBannerNameFontData());
}

void UIMessage::Step() {
    UIMessageFrame::Step();
    if (m_scroller) m_paper->ScrollMaterial(m_scroller->WindowTC()->transform->LocalPosition());
}

void MessageState::Construct(const IBmState& shared, Data::MessageDataObject* message) {
    BmState::Construct(shared);
    m_data = message;
}

bool MessageState::IsThereNewest(const Data::PlayerData& player) {
    return Data::MessageCenterDataObject::GetLatestUnreadPopupMessage(player.lastSeenNews, player.news);
}

MessageState* MessageState::ForNewest(const IBmState& shared) {
    Data::PlayerData& player = *shared.m_playerData;
    auto* message =
        Data::MessageCenterDataObject::GetLatestUnreadPopupMessage(player.lastSeenNews, player.news);
    if (!message) return nullptr;
    MarkSeen(player, message->releaseTime);
    return New<MessageState>(shared, message);
}

void MessageState::Enter() {
    BmState::Enter();
    const Delegate<void()> close = {this, [this] {
                                        if (m_stateMachine) m_stateMachine->ClearState();
                                    }};
    SetAction(Actions::BACK, close);
    UIMenuSocialState::SetActions(this);
    m_ui = New<UIMessage>(this, m_data, close);
}

void MessageState::Exit() {
    BmState::Exit();
    if (m_ui) m_ui->Destroy();
    SoundManager::PlayUISound("/UIButtonClose");
}

}  // namespace Brindlemark
