#pragma once

#include <string>
#include <vector>

#include "common/State.h"
#include "framework/HttpS.h"

namespace Corbeline {

using RetryAction = Delegate<void()>;

/// Translation keys.
struct FailureText {
    std::string title = "Connection error";
    std::string text = "Cannot connect to server. Please check your internet connection and try again.";
    std::string button = "Retry";
};

/// Covers the game and takes all touches until it is destroyed. The UI derives what players see.
class FailurePopup : public Object {
  public:
    TYPE_NAME(FailurePopup)
    enum class Kind {
        ConnectionFailure,
        ServerMaintenance,
        InformativeFailure,
        PlayerBanned,  ///< its text is the player's tag
        Loading        ///< no popup but a loading screen, without texts
    };

    FailurePopup(Kind kind, FailureText text, RetryAction buttonAction);

    void PressButton();
    virtual void Destroy() { Retire(); }

    const Kind m_kind;
    const FailureText m_text;

  private:
    Dropped<RetryAction> m_buttonAction;
};

/// Owns the popups about failed requests. It is a state because popups belong to one, but runs in no machine.
class FailureHandler : public State {
  public:
    TYPE_NAME(FailureHandler)

    // A new popup replaces the one that is shown. The buttons of the first two run `proceed` behind a loading
    // screen; the third popup stays where it is meanwhile.

    void ShowMessage(RetryAction proceed, const FailureText& text = {});
    void ShowServerMaintenanceMessage(RetryAction proceed);
    void ShowInformativeMessage(const std::string& title, const std::string& message, RetryAction proceed);
    /// Says more in the popup that tells of nothing but a lost connection, if it is there.
    void AddToMessage(const std::string& text);

    /// Stays for good, above all others.
    void ShowPlayerBannedMessage(const std::string& playerTag);
    /// What the button of that popup does.
    virtual void ContactSupport() {}

    void DestroyMessage();
    void Exit() override;

    /// The popup or loading screen that is shown, if any.
    Ref<FailurePopup> m_message;
    Ref<FailurePopup> m_playerBanned;

  protected:
    /// Puts a popup on the screen. The UI's handler makes its own ones; this one only says in the log what is
    /// due.
    virtual FailurePopup* Show(FailurePopup::Kind kind, const FailureText& text, RetryAction buttonAction);

  private:
    void ShowRetry(FailurePopup::Kind kind, const FailureText& text, RetryAction proceed);
    void RetryActions();

    RetryAction m_proceedAction;
};

/// Where requests go that failed in a way the player has to know of. All others wait meanwhile, and one popup
/// stands for all failures: its button runs their retry actions in the order in which they came.
class FailureManager {
  public:
    /// The game sets it when it starts.
    static inline Ref<FailureHandler> m_handler;
    /// Whether there is a fight that goes on without the server until its end. The game sets it.
    static inline bool (*s_isFighting)() = nullptr;
    static bool IsFighting() { return s_isFighting && s_isFighting(); }
    static void Shutdown();

    // When the server answered with status 503, both show its maintenance instead.

    static void ThrowServerException(HttpC* request, RetryAction retryAction, const FailureText& text = {});
    /// Explains the error code that the server gave.
    static void ThrowInformativeServerException(HttpC* request, RetryAction retryAction);

    /// Nothing is sent any more until the program ends.
    static void ThrowPlayerBannedMessage(HttpC* request);

    /// Once per frame. Takes the popup away when requests are sent again.
    static void Update();

  private:
    struct Retry {
        Handle<HttpC> request;
        RetryAction action;
    };
    static bool Park(HttpC* request, RetryAction retryAction);
    static void FireRetryActions();

    static inline std::vector<Retry> m_retryActions;
};

}  // namespace Corbeline
