#pragma once

#include <sys/socket.h>
#include <systemd/sd-bus.h>

#include <string>
#include <vector>

/// A desktop that shows notifications, at one end of a pair of sockets.
class TestDesktop {
  public:
    TestDesktop() {
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0, m_ends);
        sd_id128_t id;
        sd_id128_randomize(&id);
        sd_bus_new(&m_bus);
        sd_bus_set_fd(m_bus, m_ends[0], m_ends[0]);
        sd_bus_set_server(m_bus, 1, id);
        sd_bus_start(m_bus);
        sd_bus_add_filter(m_bus, nullptr, &Take, this);
    }
    ~TestDesktop() { Close(); }
    TestDesktop(const TestDesktop&) = delete;

    /// For the game.
    int Socket() const { return m_ends[1]; }
    /// As when the player logs out.
    void Close() { m_bus = sd_bus_close_unref(m_bus); }

    void Update() {
        while (m_bus && sd_bus_process(m_bus, nullptr) > 0) {
        }
    }
    void Click(uint32_t id) { Signal("ActionInvoked", "us", id, "default"); }
    void Dismiss(uint32_t id) { Signal("NotificationClosed", "uu", id, 2u); }

    struct Notice {
        uint32_t id;
        std::string title, text;
        int urgency, milliseconds;
    };
    std::vector<Notice> m_notices;  ///< on the screen
    bool m_isRefusing = false;

  private:
    static constexpr const char *kName = "org.freedesktop.Notifications",
                                *kPath = "/org/freedesktop/Notifications";

    template <class Second>
    void Signal(const char* name, const char* types, uint32_t id, Second second) {
        sd_bus_message* signal = nullptr;
        sd_bus_message_new_signal(m_bus, &signal, kPath, kName, name);
        sd_bus_message_set_sender(signal, kName);
        sd_bus_message_append(signal, types, id, second);
        sd_bus_send(m_bus, signal, nullptr);
        sd_bus_message_unref(signal);
    }

    static int Take(sd_bus_message* call, void* self, sd_bus_error*) {
        return static_cast<TestDesktop*>(self)->Take(call);
    }
    int Take(sd_bus_message* call) {
        if (m_isRefusing)
            return sd_bus_reply_method_errorf(call, SD_BUS_ERROR_SERVICE_UNKNOWN, "nobody shows them");
        if (sd_bus_message_is_method_call(call, kName, "Notify")) return Show(call);
        if (!sd_bus_message_is_method_call(call, kName, "CloseNotification")) return 0;
        uint32_t id = 0;
        sd_bus_message_read(call, "u", &id);
        std::erase_if(m_notices, [id](const Notice& notice) { return notice.id == id; });
        return sd_bus_reply_method_return(call, "");
    }
    int Show(sd_bus_message* call) {
        const char *game = nullptr, *icon = nullptr, *title = nullptr, *text = nullptr, *hint = nullptr;
        uint32_t replaced = 0;
        uint8_t urgency = 0;
        int32_t milliseconds = 0;
        sd_bus_message_read(call, "suss", &game, &replaced, &icon, &title);
        sd_bus_message_read(call, "s", &text);
        sd_bus_message_skip(call, "as");
        sd_bus_message_read(call, "a{sv}", 1, &hint, "y", &urgency);
        sd_bus_message_read(call, "i", &milliseconds);
        std::erase_if(m_notices, [replaced](const Notice& notice) { return notice.id == replaced; });
        const uint32_t id = replaced > 0 ? replaced : ++m_lastId;
        m_notices.push_back({id, title, text, urgency, milliseconds});
        return sd_bus_reply_method_return(call, "u", id);
    }

    int m_ends[2] = {};
    sd_bus* m_bus = nullptr;
    uint32_t m_lastId = 0;
};
