/*
 * Push messages go out to the desktop through sd-bus, and the answers, clicks and closings come
 * back while Update() processes the bus. One entry per tag joins these steps: Show() makes it,
 * isAsked marks it until TakeAnswer() reads the desktop's number, and from then on signals find it
 * by that number. What happens to a tag in the meantime is only noted in its flags, and
 * TakeAnswer() catches up on it. Losing the bus drops all entries, and the next Show() connects
 * anew.
 */
#include "net/services/BusNotifications.h"

#include <systemd/sd-bus.h>

#include <algorithm>
#include <cstring>
#include <map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Window.h"

namespace Corbeline {

using Engine::PushMessage;

namespace {

constexpr const char *kDesktop = "org.freedesktop.Notifications", *kPath = "/org/freedesktop/Notifications";

/// What a notification says may hold markup.
std::string Plain(std::string_view text) {
    // The ampersand has to go first, or those that the other two replacements bring in would be
    // escaped as well.
    return ReplaceAll(ReplaceAll(ReplaceAll(text, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
}

/// Until it goes by itself; the desktop decides when the message doesn't.
int32_t MillisecondsToLive(const PushMessage& message) {
    constexpr int32_t kByItself = -1;
    // 4.5 seconds become 4500, while 0 or less becomes -1.
    return message.secondsToLive > 0 ? RoundToInt32(message.secondsToLive * 1000) : kByItself;
}

}  // namespace

class BusNotifications::Bus {
  public:
    explicit Bus(int socket) : m_socket(socket) {}
    ~Bus() { Disconnect(); }

    void Show(const PushMessage& message, bool isUrgent, const Delegate<void()>& opened) {
        if (!m_bus && !Connect()) return;
        Notice& notice = m_notices[message.tag];
        // A known tag keeps its number, so that the desktop replaces what it shows. While an
        // answer is due, nothing is sent and hasChanged is set: A goes out, B comes under the same
        // tag, the answer says 7, and TakeAnswer() sends B in place of 7. Resetting isUnwanted
        // takes back a Clear() made in between.
        notice = {this, message, isUrgent, opened, notice.id, notice.isAsked, notice.isAsked, false};
        if (!notice.isAsked) Send(notice);
    }

    void Clear() {
        for (auto notice = m_notices.begin(); notice != m_notices.end();) {
            // The pending call points to this entry, so it must stay until TakeAnswer() has run.
            if (notice->second.isAsked) {
                notice->second.isUnwanted = true;  // it has no number yet
                ++notice;
                continue;
            }
            Close(notice->second.id);
            notice = m_notices.erase(notice);
        }
    }

    void Update() {
        // Each call does a piece of the work, and 0 says that nothing is left. Fail() makes m_bus
        // null, which ends the loop.
        while (m_bus) {
            const int result = sd_bus_process(m_bus, nullptr);
            if (result == 0) return;
            if (result < 0) Fail("The desktop's session bus has gone", result);
        }
    }

    std::map<std::string, int> m_importance;  ///< by channel

  private:
    /// What is shown under a tag, or will be.
    struct Notice {
        Bus* owner = nullptr;
        PushMessage message;
        bool isUrgent = false;
        Delegate<void()> opened;
        uint32_t id = 0;  ///< its number on the desktop
        bool isAsked = false;
        bool hasChanged = false, isUnwanted = false;  ///< since the desktop was asked to show it
    };

    bool Connect() {
        int result = 0;
        if (m_socket < 0) {
            result = sd_bus_open_user(&m_bus);
        } else {
            sd_bus_new(&m_bus);
            sd_bus_set_fd(m_bus, m_socket, m_socket);
            result = sd_bus_start(m_bus);
        }
        if (result < 0) {
            Fail("There is no session bus, so no notifications show up", result);
            return false;
        }
        Listen("ActionInvoked", &TakeClick);
        Listen("NotificationClosed", &TakeEnd);
        return true;
    }

    void Listen(const char* signal, sd_bus_message_handler_t handler) {
        sd_bus_match_signal_async(m_bus, nullptr, kDesktop, kPath, kDesktop, signal, handler, nullptr, this);
    }

    // Takes the negative errno values of sd-bus. As m_bus is null afterwards, also when Connect()
    // failed, the next Show() tries again.
    void Fail(const std::string& what, int error) {
        LogOnce(LogLevel::Warning, what + ": " + std::strerror(-error));
        Disconnect();
    }

    void Disconnect() {
        // The bus goes before the entries, since its pending calls point to them.
        m_bus = sd_bus_close_unref(m_bus);
        m_notices.clear();
    }

    void Send(Notice& notice) {
        constexpr const char *kGame = "Varnhold", *kIcon = "applications-games";
        constexpr uint8_t kLow = 0, kNormal = 1;
        const PushMessage& message = notice.message;
        // In the call below, 2 counts the strings of the action list, a key and its label, and 1
        // counts the hints. The number is 0 in a new entry, which asks for a new notification.
        notice.hasChanged = false;
        // Its own number has the desktop replace it. A click anywhere is the action "default".
        const int result = sd_bus_call_method_async(
            m_bus, nullptr, kDesktop, kPath, kDesktop, "Notify", &TakeAnswer, &notice, "susssasa{sv}i", kGame,
            notice.id, message.icon.empty() ? kIcon : message.icon.c_str(), message.title.c_str(),
            Plain(message.text).c_str(), 2, "default", kGame, 1, "urgency", "y",
            notice.isUrgent ? kNormal : kLow, MillisecondsToLive(message));
        notice.isAsked = result >= 0;  // texts that are no UTF-8 aren't sent
    }

    void Close(uint32_t id) {
        sd_bus_call_method_async(m_bus, nullptr, kDesktop, kPath, kDesktop, "CloseNotification", nullptr,
                                 nullptr, "u", id);
    }

    static int TakeAnswer(sd_bus_message* answer, void* asked, sd_bus_error*) {
        Notice& notice = *static_cast<Notice*>(asked);
        Bus& bus = *notice.owner;
        notice.isAsked = false;
        const bool isShown = !sd_bus_message_is_method_error(answer, nullptr) &&
                             sd_bus_message_read(answer, "u", &notice.id) >= 0;
        if (!isShown) LogOnce(LogLevel::Warning, "The desktop shows no notifications");
        // If the message has changed meanwhile, it goes out again under the number just read. If
        // it was cleared meanwhile, it can be closed only now that its number is known. Otherwise
        // a shown one stays in the map for a later signal to find.
        if (isShown && notice.hasChanged && !notice.isUnwanted) {
            bus.Send(notice);
        } else if (!isShown || notice.isUnwanted) {
            if (isShown) bus.Close(notice.id);
            // The tag is copied because it lies within the entry that is erased.
            bus.m_notices.erase(std::string(notice.message.tag));
        }
        return 0;
    }

    /// The one that a signal is about, if it is the game's and not just being replaced.
    std::map<std::string, Notice>::iterator Find(sd_bus_message* signal) {
        uint32_t id = 0;
        sd_bus_message_read(signal, "u", &id);
        // Numbers of other programs' notifications match nothing here. Erasing an entry that still
        // waits for its answer would leave TakeAnswer() with a dangling pointer.
        return std::ranges::find_if(
            m_notices, [id](const auto& entry) { return entry.second.id == id && !entry.second.isAsked; });
    }

    static int TakeClick(sd_bus_message* signal, void* self, sd_bus_error*) {
        Bus& bus = *static_cast<Bus*>(self);
        const auto notice = bus.Find(signal);
        if (notice == bus.m_notices.end()) return 0;
        // Copied out and erased before the call, since the callback may show or clear
        // notifications and so change the map. A closing signal that follows finds nothing more.
        const Delegate<void()> opened = notice->second.opened;
        bus.m_notices.erase(notice);
        Engine::Window::BringForward();
        if (opened) Guarded("notification", opened);
        return 0;
    }

    static int TakeEnd(sd_bus_message* signal, void* self, sd_bus_error*) {
        Bus& bus = *static_cast<Bus*>(self);
        const auto notice = bus.Find(signal);
        if (notice != bus.m_notices.end()) bus.m_notices.erase(notice);
        return 0;
    }

    const int m_socket;
    sd_bus* m_bus = nullptr;
    std::map<std::string, Notice> m_notices;  ///< by tag
};

BusNotifications::BusNotifications(int socket) : m_bus(std::make_unique<Bus>(socket)) {}

BusNotifications::~BusNotifications() = default;

void BusNotifications::CreateChannel(const std::string& id, const std::string&, const std::string&,
                                     int importance) {
    m_bus->m_importance[id] = importance;
}

void BusNotifications::ShowNotification(const std::string& channel, const PushMessage& message,
                                        const Delegate<void()>& opened) {
    constexpr int kLow = 2;
    const auto found = m_bus->m_importance.find(channel);
    // Importance 2 gives low urgency and 3 normal; a channel that was not created counts as
    // urgent.
    m_bus->Show(message, found == m_bus->m_importance.end() || found->second > kLow, opened);
}

void BusNotifications::ClearNotifications() {
    m_bus->Clear();
}

void BusNotifications::Update() {
    m_bus->Update();
}

}  // namespace Corbeline
