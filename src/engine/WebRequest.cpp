#include "engine/WebRequest.h"

#include <csignal>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include <curl/curl.h>

#include "base/Log.h"
#include "base/SteadyTime.h"
#include "engine/Files.h"
#include "engine/WebAddress.h"

namespace Engine {

namespace {

constexpr std::string_view kFilePrefix = "file://";

struct FreeHeaderList {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
using HeaderList = std::unique_ptr<curl_slist, FreeHeaderList>;

}  // namespace

/// What the game's thread and the web thread share; the last of them frees it. The question is settled before
/// it is sent, and the answer belongs to the web thread until `done` is set.
struct WebRequest::Transfer {
    std::string address, method;
    Bytes body;
    WebHeaders headers;
    int timeout = 0;
    HeaderList headerList;

    std::string error;
    bool failed = false;
    int status = 0;
    WebHeaders answerHeaders;
    Bytes answer;
    double answeredAt = 0;

    std::atomic<bool> done = false;
    std::atomic<bool> unwanted = false;
    std::atomic<int64_t> downloaded = 0, total = 0;
    std::atomic<int> holders = 1;

    void Complete() {
        answeredAt = SteadySecondsSince1970();
        done = true;
    }
    void Fail(std::string text) {
        failed = true;
        error = std::move(text);
        done = true;
    }
    void Release() {
        if (--holders == 0) delete this;
    }
};

/// Carries all transfers on a thread of its own: handshakes and unpacking would hold up frames.
class WebThread {
  public:
    using Transfer = WebRequest::Transfer;
    using Clock = std::chrono::steady_clock;

    static WebThread& Get() {
        static WebThread thread;
        return thread;
    }

    void Add(Transfer* transfer) {
        {
            std::scoped_lock guard(m_lock);
            m_new.push_back(transfer);
        }
        Wake();
    }

    /// Makes the thread see new and unwanted transfers at once.
    void Wake() { curl_multi_wakeup(m_multi); }

  private:
    WebThread() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        m_multi = curl_multi_init();
        m_thread = std::thread([this] { Run(); });
    }
    ~WebThread() {
        m_stopping = true;
        Wake();
        m_thread.join();
        curl_multi_cleanup(m_multi);
    }

    void Run() {
        // Writing to a connection that the other side has closed must not end the program.
        sigset_t signals;
        sigfillset(&signals);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);

        while (!m_stopping) {
            for (Transfer* transfer : TakeNew())
                Start(*transfer);
            int count = 0;
            curl_multi_perform(m_multi, &count);
            while (const CURLMsg* message = curl_multi_info_read(m_multi, &count))
                Finish(message->easy_handle, message->data.result);
            curl_multi_poll(m_multi, nullptr, 0, 60000, nullptr);
        }
        for (Transfer* transfer : TakeNew())
            End(*transfer, "the program ends");
        while (!m_running.empty())
            Finish(m_running.back(), CURLE_ABORTED_BY_CALLBACK);
    }

    std::vector<Transfer*> TakeNew() {
        std::scoped_lock guard(m_lock);
        return std::exchange(m_new, {});
    }

    void Start(Transfer& transfer) {
        if (transfer.address.starts_with(kFilePrefix)) {
            ReadFile(transfer);
            return transfer.Release();
        }
        const auto address = WebAddress::Parse(transfer.address);
        if (!address) return End(transfer, "not a web address");
        CURL* easy = m_running.emplace_back(curl_easy_init());
        curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        // Given apart, the target is left alone; within the address, dots and letters beyond ASCII are not.
        curl_easy_setopt(easy, CURLOPT_URL, (address->scheme + "://" + address->server).c_str());
        curl_easy_setopt(easy, CURLOPT_REQUEST_TARGET, address->target.c_str());
        // Some proxies drop headers that have an underscore in their name.
        curl_easy_setopt(easy, CURLOPT_PROXY, "");
        curl_easy_setopt(easy, CURLOPT_TIMEOUT, static_cast<long>(transfer.timeout));
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, static_cast<long>(WebRequest::s_longestSilence));
        // Another network leaves all connections open and dead, and each would keep a transfer waiting. So
        // those that were idle when a transfer timed out aren't used again.
        constexpr long kLongestIdle = 118;  // the library's own limit; 0 means none to newer versions
        const auto sinceTimeOut = std::chrono::floor<std::chrono::seconds>(Clock::now() - m_lastTimeOut);
        curl_easy_setopt(easy, CURLOPT_MAXAGE_CONN, std::clamp<long>(sinceTimeOut.count(), 1, kLongestIdle));
        // A transfer that ends while its host is looked up would make all others wait for the look-up.
        curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);

        if (transfer.method != "GET") {
            curl_easy_setopt(easy, CURLOPT_POST, 1L);
            curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, transfer.method.c_str());
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE,
                             static_cast<curl_off_t>(transfer.body.size()));
            const void* body = transfer.body.empty() ? "" : static_cast<const void*>(transfer.body.data());
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body);
        }
        transfer.headerList = ListHeaders(transfer.headers);
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headerList.get());
        curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "gzip");

        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &OnBytes);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
        curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, &OnProgress);
        curl_easy_setopt(easy, CURLOPT_XFERINFODATA, &transfer);
        curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
        curl_multi_add_handle(m_multi, easy);
    }

    static void End(Transfer& transfer, const char* error) {
        transfer.Fail(error);
        transfer.Release();
    }

    static void ReadFile(Transfer& transfer) {
        std::optional<Bytes> content = Files::Read(transfer.address.substr(kFilePrefix.size()));
        if (!content) return transfer.Fail("the file can't be read");
        transfer.answer = std::move(*content);
        transfer.downloaded = static_cast<int64_t>(transfer.answer.size());
        transfer.Complete();
    }

    static HeaderList ListHeaders(const WebHeaders& headers) {
        // These two the library would add by itself: a wrong type, and a question that delays large bodies.
        curl_slist* list = curl_slist_append(nullptr, "Expect:");
        bool hasType = false;
        for (const auto& [name, value] : headers) {
            hasType |= EqualsIgnoreCase(name, "Content-Type");
            list = curl_slist_append(list, (value.empty() ? name + ";" : name + ": " + value).c_str());
        }
        if (!hasType) list = curl_slist_append(list, "Content-Type:");
        return HeaderList(list);
    }

    static size_t OnBytes(const char* bytes, size_t, size_t count, void* user) {
        Bytes& answer = static_cast<Transfer*>(user)->answer;
        answer.insert(answer.end(), bytes, bytes + count);
        return count;
    }

    /// Also called when nothing arrives, whenever the thread wakes up; answering 1 aborts the transfer.
    static int OnProgress(void* user, curl_off_t total, curl_off_t downloaded, curl_off_t, curl_off_t) {
        Transfer& transfer = *static_cast<Transfer*>(user);
        transfer.total = total;
        transfer.downloaded = downloaded;
        return transfer.unwanted;
    }

    void Finish(CURL* easy, CURLcode result) {
        Transfer* transfer = nullptr;
        curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        transfer->status = static_cast<int>(status);
        curl_header* header = nullptr;
        while ((header = curl_easy_nextheader(easy, CURLH_HEADER, -1, header)))
            transfer->answerHeaders.emplace_back(header->name, header->value);
        curl_multi_remove_handle(m_multi, easy);
        curl_easy_cleanup(easy);
        std::erase(m_running, easy);

        if (result == CURLE_OPERATION_TIMEDOUT) m_lastTimeOut = Clock::now();
        if (result != CURLE_OK) {
            transfer->Fail(curl_easy_strerror(result));
        } else {
            if (status < 200 || status > 299) transfer->error = "status " + std::to_string(status);
            transfer->Complete();
        }
        transfer->Release();
    }

    CURLM* m_multi;
    std::mutex m_lock;
    std::vector<Transfer*> m_new;
    std::vector<CURL*> m_running;
    Clock::time_point m_lastTimeOut;  ///< of a transfer
    std::atomic<bool> m_stopping = false;
    std::thread m_thread;
};

WebRequest::WebRequest(std::string address, std::string method, Bytes body) : m_transfer(new Transfer) {
    m_transfer->address = std::move(address);
    m_transfer->method = std::move(method);
    m_transfer->body = std::move(body);
}

WebRequest::~WebRequest() {
    LetGo();
}

void WebRequest::LetGo() {
    m_transfer->unwanted = true;
    if (m_sent && !m_transfer->done) WebThread::Get().Wake();
    m_transfer->Release();
}

void WebRequest::SetTimeout(int seconds) {
    if (!m_sent) m_transfer->timeout = std::max(seconds, 0);
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    if (m_sent) return;
    // A line end would begin another header, or another request.
    constexpr std::string_view kLineEnds("\r\n\0", 3);
    if (name.find_first_of(kLineEnds) != name.npos || value.find_first_of(kLineEnds) != value.npos) {
        return LogError("a web request's header with a line end is left out");
    }
    for (auto& [oldName, oldValue] : m_transfer->headers) {
        if (!EqualsIgnoreCase(oldName, name)) continue;
        oldValue = value;
        return;
    }
    m_transfer->headers.emplace_back(name, value);
}

void WebRequest::Send() {
    if (std::exchange(m_sent, true)) return;
    ++m_transfer->holders;
    WebThread::Get().Add(m_transfer);
}

void WebRequest::Abort() {
    if (IsDone()) return;
    LetGo();
    m_sent = true;
    m_transfer = new Transfer;
    m_transfer->Fail("aborted");
}

bool WebRequest::IsDone() const {
    return m_transfer->done;
}

bool WebRequest::IsNetworkError() const {
    return IsDone() && m_transfer->failed;
}

bool WebRequest::IsHttpError() const {
    return Status() >= 400;
}

const std::string& WebRequest::Error() const {
    static const std::string none;
    return IsDone() ? m_transfer->error : none;
}

int WebRequest::Status() const {
    return IsDone() ? m_transfer->status : 0;
}

NullableText WebRequest::Header(std::string_view name) const {
    for (const auto& [headerName, value] : Headers()) {
        if (EqualsIgnoreCase(headerName, name)) return value;
    }
    return nullptr;
}

const WebHeaders& WebRequest::Headers() const {
    static const WebHeaders none;
    return IsDone() ? m_transfer->answerHeaders : none;
}

double WebRequest::AnsweredAt() const {
    return IsDone() ? m_transfer->answeredAt : 0;
}

const Bytes& WebRequest::Body() const {
    static const Bytes none;
    return IsDone() ? m_transfer->answer : none;
}

std::string_view WebRequest::Text() const {
    return AsText(Body());
}

int64_t WebRequest::DownloadedBytes() const {
    return m_transfer->downloaded;
}

float WebRequest::Progress() const {
    if (IsDone()) return 1;
    const int64_t total = m_transfer->total;
    return total > 0 ? static_cast<float>(m_transfer->downloaded) / static_cast<float>(total) : 0;
}

}  // namespace Engine
