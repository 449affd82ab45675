#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Bytes.h"
#include "base/Object.h"
#include "base/Text.h"

namespace Engine {

using WebHeaders = std::vector<std::pair<std::string, std::string>>;

/// One transfer: over https, over http, or of a local file named by "file://" and its path. It runs beside
/// the game and is polled; letting go of it aborts it.
class WebRequest final : public Object {
  public:
    TYPE_NAME(WebRequest)

    /// The address goes out byte for byte, since it may be signed; only a blank in it becomes "%20".
    explicit WebRequest(std::string address, std::string method = "GET", Bytes body = {});
    ~WebRequest() override;

    // --- Before it is sent.
    /// How long the whole transfer may take; with 0 it goes on for as long as something comes.
    void SetTimeout(int seconds);
    /// Seconds after which a transfer has failed when nothing comes.
    static inline int s_longestSilence = 60;
    /// Replaces an earlier value of the same name.
    void SetHeader(std::string_view name, std::string_view value);

    /// Sends it, once; whoever wants to try again makes a new request.
    void Send();
    /// Ends it now, with a network error.
    void Abort();

    // --- The answer; empty until the transfer is done.
    bool IsDone() const;
    /// No whole answer came: no connection, time-out, broken off, no such file ...
    bool IsNetworkError() const;
    /// The server answered with a status of 400 or more.
    bool IsHttpError() const;
    /// "" after a success, which over http is a status from 200 to 299: redirections are not followed.
    const std::string& Error() const;
    /// 0 when there was no answer, and for files.
    int Status() const;
    /// The value of the header, whose name is compared without case; null when the answer has none.
    NullableText Header(std::string_view name) const;
    const WebHeaders& Headers() const;
    /// When the answer was complete, in seconds since 1970: the game may look at it much later.
    double AnsweredAt() const;
    /// Unpacked when it came packed with gzip.
    const Bytes& Body() const;
    std::string_view Text() const;

    // --- While it runs.
    int64_t DownloadedBytes() const;
    /// From 0 to 1; stays 0 until the end when the server doesn't tell the size.
    float Progress() const;

  private:
    friend class WebThread;
    struct Transfer;
    void LetGo();

    Transfer* m_transfer;
    bool m_sent = false;
};

}  // namespace Engine
