#pragma once

#include "common/BmState.h"
#include "data/ClanChat.h"

class UICanvas;
class UIComponent;

namespace Brindlemark {

class ChatFeed;
class ChatReportView;
class ClanChat;
class UICToolTip;

/// The tab in which members write, and ask each other for fragments. It has what the entries' buttons do.
class ClanChatStateSubMenu final : public BmState {
  public:
    TYPE_NAME(ClanChatStateSubMenu)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    ClanChat& Chat() const;

    // --- What players do here.

    /// Refused texts are offered again.
    void Send(const std::string& text);
    void ShowPlayerProfile(const std::string& playerId);
    /// Offers to report what somebody else has written.
    void MessagePressed(Data::ChatEntryDataObject* entry);
    /// How much the player has given, beside the button that asks.
    void ExplainLimits(UIComponent* button);

  private:
    void ShowWhatIsThere();
    void AcceptApplication(const Any& entry);
    void DeclineApplication(const Any& entry);
    void ChooseFragments();
    void AskWhetherToReport(const Data::ChatEntryDataObject& entry);
    void Report(const Data::ChatEntryDataObject& entry);
    void RequestFragments(const std::string& unitGroup);
    void Refused(const Any& code);
    UICToolTip* ShowLimits(UIComponent* button);
    void Given(const Any& gift);
    void FlyGold(const Any& gift);

    Link<ClanChat> m_chat{Self()};
    Link<UIComponent> m_content{Self()};
    Handle<UICanvas> m_view;
    Handle<ChatFeed> m_feed;  ///< none while the chat is loaded
    Handle<ChatReportView> m_reportView;
    Handle<UICToolTip> m_limits;
    Handle<UIComponent> m_limitsButton;  ///< for players who want to know them
};

}  // namespace Brindlemark
