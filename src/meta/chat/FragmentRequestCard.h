#pragma once

#include "data/ClanChat.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ClanChatStateSubMenu;
class UICSpriteProgressBar;

/// "mythic", "rare" or "common", as pictures are called.
std::string RarityWord(std::string_view unitGroup);

/// Somebody in the clan asks for fragments. Others can give some, and go on while they hold the button. Once
/// it has all of them, a sentence is left.
class ChatFragmentRequestUI final : public UIVerticalList {
  public:
    TYPE_NAME(ChatFragmentRequestUI)
    void Construct(UIComponent* feed, ClanChatStateSubMenu* tab, Data::FragmentRequest* request);
    void Step() override;

    const Data::FragmentRequest& Request() const { return *m_request; }
    /// Shrinks before it goes. Answers whether it is done.
    bool HasLeft();
    /// From where the gold flies that somebody gets for their fragments.
    UIComponent* GoldSource();

  private:
    /// What the card shows of all that can change.
    struct Numbers {
        int given = 0, own = 0;
        bool mayGive = false, isWaiting = false;  ///< the second for new members
        bool operator==(const Numbers&) const = default;
    };
    Numbers CurrentNumbers() const;
    void AddHeader(UIComponent* area);
    void AddBody();
    void AddDonateColumn();
    void ShowNumbers(const Numbers& numbers);
    void StepHold();
    void Give();
    void Shrink(const Delegate<void()>& then);
    void Fill();
    void ShowFilled();
    std::string TimeLeft() const;

    Handle<ClanChatStateSubMenu> m_tab;  ///< none while all this fades out
    Link<Data::FragmentRequest> m_request{Self()};
    bool m_isOwn = false, m_isFilled = false, m_isLeaving = false;
    Numbers m_shown;
    Handle<UICanvas> m_body, m_column;
    Handle<UICSpriteProgressBar> m_bar;
    Handle<UITextBase> m_timeText, m_ownText;
    Handle<Corbeline::UICButton> m_button;
    // While it is held, by the game's frames: it goes on over a battle that stands still.
    bool m_wasHeld = false, m_holdGoesOn = false;
    float m_heldFor = 0;
    int m_givenInHold = 0;
};

}  // namespace Brindlemark
