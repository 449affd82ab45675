#pragma once

#include "common/BmState.h"
#include "data/News.h"
#include "meta/news/MessageFrame.h"
#include "ui/draw/Drawers.h"

namespace Brindlemark {

/// The latest news as a list of banners, to which older ones can be added.
class UIMessageCenter final : public UIMessageFrame {
  public:
    TYPE_NAME(UIMessageCenter)
    using Messages = std::vector<Ref<Data::MessageDataObject>>;

    /// Marks what came out since that time.
    void Construct(State* state, Messages messages, const DateTime& lastSeen, Delegate<void()> close,
                   Delegate<void(Data::MessageDataObject*)> read, Delegate<void()> loadMore);
    void Append(const Messages& older, bool isThereMore);
    /// The request for older ones has failed.
    void OfferMore(bool isThereMore);

  private:
    /// All but the one at the top. Only what comes into view is made. Without a time none of them is new.
    void AddBanners(Messages messages, const std::optional<DateTime>& lastSeen);
    void AddBanner(UIComponent* list, Data::MessageDataObject* message, bool isSticky, bool isNew);
    float BannerWidth() const { return 0.96f * m_width; }

    Dropped<Delegate<void(Data::MessageDataObject*)>> m_read{Self()};
    Dropped<Delegate<void()>> m_loadMore{Self()};
    Link<Data::MessageDataObject> m_sticky{Self()};
    Handle<UIVerticalList> m_list;
    Handle<UIComponent> m_moreArea;
    float m_spacing = 0;
};

/// Opens over the lobby. What was new is seen then.
class MessageCenterState final : public BmState {
  public:
    TYPE_NAME(MessageCenterState)
    void Enter() override;
    void Exit() override;

  private:
    void Read(Data::MessageDataObject* message);
    void LoadMore();
    void OlderCame(const Data::OlderMessages* older);
    void Close();

    Handle<UIMessageCenter> m_ui;
    DateTime m_oldestNews;
    int m_loadMoreTimes = 0;
};

/// A message's banner, and the button that closes it.
class UIMessageHeader final : public Corbeline::UIBlock, public Corbeline::IHeader {
  public:
    TYPE_NAME(UIMessageHeader)
    void Construct(UIComponent* popup, Data::MessageDataObject* message, float width, Delegate<void()> close);

    UIComponent* Tabs() override { return nullptr; }
    Corbeline::TabsControl* TabsControl() override { return nullptr; }
    UIComponent* Divider() override { return nullptr; }
};

/// One message: what it says, block by block.
class UIMessage final : public UIMessageFrame {
  public:
    TYPE_NAME(UIMessage)
    void Construct(State* state, Data::MessageDataObject* message, Delegate<void()> close);
    void Step() override;

  private:
    void AddBlock(UIComponent* list, const Data::MessageBlockDataObject& block);
    void AddFooter(const Data::LinkDataObject* link);

    Link<ScrollableBackgroundDrawer> m_paper{Self()};
};

class MessageState final : public BmState {
  public:
    TYPE_NAME(MessageState)
    void Construct(const IBmState& shared, Data::MessageDataObject* message);
    /// The newest message that opens by itself and wasn't seen yet, if there is one. It counts as seen then.
    static MessageState* ForNewest(const IBmState& shared);
    static bool IsThereNewest(const Data::PlayerData& player);

    void Enter() override;
    void Exit() override;

  private:
    Link<Data::MessageDataObject> m_data{Self()};
    Handle<UIMessage> m_ui;
};

}  // namespace Brindlemark
