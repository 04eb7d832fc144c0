// Two threads run all transfers, so that their speed does not depend on the frame rate: one for documents, which
// players wait for, and one for files, which may be many, long and slow.
#include "web/Transfer.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <strings.h>
#include <sys/socket.h>

#include <chrono>
#include <deque>
#include <mutex>
#include <thread>

#include "base/Limits.h"
#include "web/NetworkChange.h"
#include "web/SilentHosts.h"
#include "web/Uri.h"

namespace Vantrel::Web {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int MostRedirects = 10;
constexpr long ConnectSeconds = 60;
// Simultaneous transfers; others wait. However many files one server has, connections and open files are left for the rest.
constexpr int DocumentsPerHost = 32, FilesPerHost = 8;
constexpr long MostConnections = 200;

// A transfer under way, with what the library needs for it.
struct RunningTransfer {
    std::shared_ptr<Transfer> transfer;
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    char error[CURL_ERROR_SIZE] = "";
    int redirects = 0;
    int64_t headerBytes = 0, bodyBytes = 0;
    Clock::time_point begun;
    std::optional<Clock::time_point> lastHeard;  // empty until an answer begins
    std::string host;

    explicit RunningTransfer(std::shared_ptr<Transfer> started) : transfer(std::move(started)) {}
    RunningTransfer(const RunningTransfer&) = delete;
    ~RunningTransfer() {
        curl_easy_cleanup(easy);
        curl_mime_free(form);
        curl_slist_free_all(headers);
    }
    void Prepare();
    void ReceiveHeader(std::string_view line);
    void ReceiveBody(std::string_view bytes);
    long StatusClass() const {  // 2 for success, and so on
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        return status / 100;
    }
    double SilentSeconds() const { return std::chrono::duration<double>(Clock::now() - lastHeard.value_or(begun)).count(); }
    bool StandsStill() const { return lastHeard && SilentSeconds() > transfer->patience; }
};

std::string_view Trim(std::string_view text) {
    size_t start = text.find_first_not_of(" \t\r\n");
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(" \t\r\n") + 1 - start);
}

// Limits what a server sends, so that it cannot fill the memory or the disk.
void RunningTransfer::ReceiveHeader(std::string_view line) {
    Limits::HeaderBytes.Check(headerBytes += std::ssize(line));
    line = Trim(line);
    if (line.starts_with("HTTP/")) {  // a new answer: the last of several counts
        transfer->answerHeaders.clear();
        transfer->answer.clear();
        transfer->statusLine = line;
    } else if (line.empty()) {
        if (StatusClass() == 1) lastHeard.reset();  // the real answer is still to come
    } else if (size_t colon = line.find(':'); colon != line.npos) {
        transfer->answerHeaders[std::string(line.substr(0, colon))] = Trim(line.substr(colon + 1));
    }
}

// Only a successful answer goes into the file, not the text of an error.
void RunningTransfer::ReceiveBody(std::string_view bytes) {
    bool isFile = transfer->sink && StatusClass() == 2;
    (isFile ? Limits::FileBytes : Limits::DocumentBytes).Check(bodyBytes += std::ssize(bytes));
    if (isFile) transfer->sink->Write(bytes);
    else transfer->answer += bytes;
}

// Called by curl for each header line and each piece of the body. Exceptions must not pass through curl. Instead, a result
// other than `size` ends the transfer.
template <void (RunningTransfer::*Accept)(std::string_view)> size_t Receive(char* data, size_t, size_t size, void* context) {
    auto& running = *static_cast<RunningTransfer*>(context);
    try {
        running.lastHeard = Clock::now();
        (running.*Accept)({data, size});
        return size;
    } catch (...) {
        running.transfer->failure = std::current_exception();
        return size + 1;
    }
}

// Counts what is sent if the request has a body, otherwise what is received.
int ReportProgress(void* context, curl_off_t toReceive, curl_off_t received, curl_off_t toSend, curl_off_t sent) {
    auto& transfer = *static_cast<Transfer*>(context);
    curl_off_t whole = toSend > 0 ? toSend : toReceive, part = toSend > 0 ? sent : received;
    if (whole > 0) transfer.progress = static_cast<float>(static_cast<double>(part) / static_cast<double>(whole));
    return transfer.aborted;
}

// Sections are sent from the bytes that the transfer holds, without a copy.
void AddSection(curl_mime* form, const FormSection& section) {
    struct Reader {
        Bytes data;
        size_t place = 0;
    };
    curl_mimepart* part = curl_mime_addpart(form);
    curl_mime_name(part, section.name.c_str());
    if (!section.fileName.empty()) {
        curl_mime_filename(part, section.fileName.c_str());
        curl_mime_type(part, "application/octet-stream");
    }
    curl_mime_data_cb(
        part, static_cast<curl_off_t>(section.data->size()),
        [](char* into, size_t, size_t most, void* context) {
            auto& reader = *static_cast<Reader*>(context);
            size_t size = reader.data->copy(into, most, reader.place);
            reader.place += size;
            return size;
        },
        [](void* context, curl_off_t offset, int) {
            static_cast<Reader*>(context)->place = static_cast<size_t>(offset);
            return CURL_SEEKFUNC_OK;
        },
        [](void* context) { delete static_cast<Reader*>(context); }, new Reader{section.data});
}

std::string HostOf(const std::string& url) {
    auto uri = Uri::Parse(url).value_or(Uri());
    return uri.host + ":" + std::to_string(uri.port.value_or(uri.scheme == "https" ? 443 : 80));
}

// If so, the transfer gets the host's last error.
bool GoesToSilentHost(Transfer& transfer) {
    transfer.error = SkipIfSilent(HostOf(transfer.url));
    return !transfer.error.empty();
}

bool IsLoopback(const Uri& uri) { return uri.host == "localhost" || uri.host == "[::1]" || uri.host.starts_with("127."); }

// A connection that was kept is dead once the machine has slept or changed its network. The system would resend data on
// it for a quarter of an hour. With this limit the request is given up earlier, and repeated on a new connection.
int LimitSilence(void*, curl_socket_t socket, curlsocktype) {
    constexpr unsigned Milliseconds = ConnectSeconds * 1000;
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &Milliseconds, sizeof Milliseconds);
    return CURL_SOCKOPT_OK;
}

void RunningTransfer::Prepare() {
    begun = Clock::now();
    curl_easy_reset(easy);
    curl_slist_free_all(std::exchange(headers, nullptr));
    curl_mime_free(std::exchange(form, nullptr));
    Transfer& t = *transfer;

    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    set(CURLOPT_URL, t.url.c_str());
    set(CURLOPT_PATH_AS_IS, redirects == 0 ? 1L : 0L);  // keeps "..", which may be an item's name
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);  // HTTP/2 lets one server keep curl busy, and all others waiting
    set(CURLOPT_CAPATH, nullptr);  // or curl reads the certificates for each connection; one file holds them all
    set(CURLOPT_ERRORBUFFER, error);
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);
    set(CURLOPT_TCP_KEEPALIVE, 1L);  // notices a peer that has vanished
    set(CURLOPT_TCP_KEEPIDLE, ConnectSeconds / 2);
    set(CURLOPT_TCP_KEEPINTVL, ConnectSeconds / 2);
    set(CURLOPT_SOCKOPTFUNCTION, LimitSilence);
    set(CURLOPT_MAXLIFETIME_CONN, SecondsSinceNetworkChange());  // don't use older connections again; 0 for no limit
    set(CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(t.timeout * 1000));
    set(CURLOPT_USERAGENT, "Vantrel");
    if (IsLoopback(Uri::Parse(t.url).value_or(Uri()))) set(CURLOPT_PROXY, "");
    set(CURLOPT_HEADERFUNCTION, Receive<&RunningTransfer::ReceiveHeader>);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);  // a proxy's own answer does not begin the server's
    set(CURLOPT_WRITEFUNCTION, Receive<&RunningTransfer::ReceiveBody>);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, ReportProgress);
    set(CURLOPT_XFERINFODATA, &t);
    // Never ask for compressed answers: resources are identified by the exact bytes that a server sends.

    for (auto& [name, value] : t.headers) headers = curl_slist_append(headers, (name + ": " + value).c_str());
    if (t.method == Transfer::Method::Head) {
        set(CURLOPT_NOBODY, 1L);
    } else if (t.method == Transfer::Method::Post) {
        set(CURLOPT_FRESH_CONNECT, 1L);  // on a kept connection that turns out closed, curl would send it again by itself
        headers = curl_slist_append(headers, "Expect:");  // or curl waits a second for servers that don't answer it
        if (t.body) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(t.body->size()));
            set(CURLOPT_POSTFIELDS, t.body->data());
        } else {
            form = curl_mime_init(easy);
            for (auto& section : t.form) AddSection(form, section);
            set(CURLOPT_MIMEPOST, form);
        }
    }
    set(CURLOPT_HTTPHEADER, headers);
}

// Follows a redirect; returns false if there is none to follow. Our own headers hold sessions and tokens, so they are
// not sent on to another host, nor from https to http.
bool Redirect(RunningTransfer& running) {
    Transfer& t = *running.transfer;
    char* target = nullptr;
    curl_easy_getinfo(running.easy, CURLINFO_REDIRECT_URL, &target);
    if (t.method == Transfer::Method::Post || t.status == 304 || !target || running.redirects++ == MostRedirects) return false;
    auto from = Uri::Parse(t.url), to = Uri::Parse(target);
    if (!from || !to || (to->scheme != "http" && to->scheme != "https")) return false;
    to->host = to->AsciiHost();
    bool isUpgrade = from->scheme == "http" && to->scheme == "https" && from->port.value_or(80) == 80 && to->port.value_or(443) == 443;
    bool isSameServer = isUpgrade ? from->host == to->host : from->scheme == to->scheme && HostOf(t.url) == HostOf(to->Text());
    if (!isSameServer) {
        std::erase_if(t.headers, [](auto& header) { return strncasecmp(header.first.c_str(), "Vantrel-", 8) == 0; });
    }
    t.url = to->Text();
    running.lastHeard.reset();
    running.Prepare();
    return true;
}

class Network {
public:
    explicit Network(int mostPerHost) : mostPerHost_(mostPerHost) {
        curl_multi_setopt(multi_, CURLMOPT_MAX_TOTAL_CONNECTIONS, MostConnections);
        thread_ = std::thread([this] { Run(); });
    }
    // Ends the thread before the library's own clean-up at exit.
    ~Network() {
        stopping_ = true;
        curl_multi_wakeup(multi_);
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    void Start(std::shared_ptr<Transfer> transfer) {
        {
            std::lock_guard lock(mutex_);
            started_.push_back(std::move(transfer));
        }
        curl_multi_wakeup(multi_);
    }
    void Abort() {
        hasAborted_ = true;
        curl_multi_wakeup(multi_);
    }

private:
    // Transfers waiting for others to the same host are not given to curl yet, since it keeps checking all that it has.
    struct Host {
        int running = 0;
        std::deque<std::shared_ptr<Transfer>> waiting;
    };

    void Run() {
        while (!stopping_) {
            if (Clock::now() - lastLook_ > std::chrono::milliseconds(500)) {
                LookForNetworkChange();
                lastLook_ = Clock::now();
            }
            std::vector<std::shared_ptr<Transfer>> started;
            {
                std::lock_guard lock(mutex_);
                started.swap(started_);
            }
            for (auto& transfer : started) {
                std::string host = HostOf(transfer->url);
                hosts_[host].waiting.push_back(std::move(transfer));
                StartNext(host);
            }
            if (hasAborted_.exchange(false)) EndAborted();
            int count = 0;
            curl_multi_perform(multi_, &count);
            while (CURLMsg* message = curl_multi_info_read(multi_, &count)) {
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            }
            EndStalled();
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
        DropAll();
    }

    void StartNext(const std::string& name) {
        Host& host = hosts_.at(name);
        while (!host.waiting.empty() && host.running < mostPerHost_) {
            auto transfer = std::move(host.waiting.front());
            host.waiting.pop_front();
            if (GoesToSilentHost(*transfer)) {
                End(*transfer, "");
                continue;
            }
            auto running = std::make_unique<RunningTransfer>(std::move(transfer));
            ++host.running;
            running->host = name;
            running->Prepare();
            curl_multi_add_handle(multi_, running->easy);
            running_.emplace(running->easy, std::move(running));
        }
        if (host.running == 0) hosts_.erase(name);
    }

    void EndAborted() {
        auto isAborted = [](auto& transfer) { return transfer->aborted.load(); };
        for (auto& [name, host] : hosts_) {
            auto aborted = std::ranges::stable_partition(host.waiting, std::not_fn(isAborted));
            std::vector<std::shared_ptr<Transfer>> ending(aborted.begin(), aborted.end());
            host.waiting.erase(aborted.begin(), aborted.end());
            for (auto& transfer : ending) End(*transfer, curl_easy_strerror(CURLE_ABORTED_BY_CALLBACK));
        }
        EndWhere([&](RunningTransfer& running) { return isAborted(running.transfer); }, CURLE_ABORTED_BY_CALLBACK);
    }
    void EndStalled() {
        EndWhere([](RunningTransfer& running) { return running.StandsStill(); }, CURLE_OPERATION_TIMEDOUT);
    }
    template <class Condition> void EndWhere(Condition condition, CURLcode reason) {
        std::vector<CURL*> ending;
        for (auto& [easy, running] : running_) {
            if (condition(*running)) ending.push_back(easy);
        }
        for (CURL* easy : ending) Finish(easy, reason);
    }

    void Finish(CURL* easy, CURLcode code) {
        curl_multi_remove_handle(multi_, easy);
        RunningTransfer& running = *running_.at(easy);
        Transfer& transfer = *running.transfer;
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        transfer.status = static_cast<int>(status);
        if (code == CURLE_OK && Redirect(running) && !GoesToSilentHost(transfer)) {
            curl_multi_add_handle(multi_, easy);
            return;
        }
        auto finished = running_.extract(easy);
        const char* error = code == CURLE_OK ? "" : *running.error ? running.error : curl_easy_strerror(code);
        bool isHostToBlame = *error && !transfer.aborted && !transfer.failure;
        if (isHostToBlame) CountSilence(HostOf(transfer.url), running.SilentSeconds(), error);
        --hosts_.at(running.host).running;
        StartNext(std::string(running.host));
        End(transfer, error);
    }
    static void End(Transfer& transfer, const char* error) {
        if (transfer.error.empty()) transfer.error = error;
        std::exchange(transfer.finish, nullptr)();
    }

    // For shutdown, when nobody waits any more. `finish` may hold its own transfer, which would then never be freed.
    void DropAll() {
        for (auto& [easy, running] : running_) {
            curl_multi_remove_handle(multi_, easy);
            running->transfer->finish = nullptr;
        }
        running_.clear();
        for (auto& [name, host] : hosts_) {
            for (auto& transfer : host.waiting) transfer->finish = nullptr;
        }
        for (auto& transfer : started_) transfer->finish = nullptr;
    }

    const int mostPerHost_;
    Clock::time_point lastLook_;
    CURLM* multi_ = curl_multi_init();
    std::mutex mutex_;
    std::vector<std::shared_ptr<Transfer>> started_;
    std::atomic<bool> hasAborted_ = false, stopping_ = false;
    std::unordered_map<CURL*, std::unique_ptr<RunningTransfer>> running_;
    std::unordered_map<std::string, Host> hosts_;
    std::thread thread_;
};

struct Networks {
    CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    Network documents{DocumentsPerHost}, files{FilesPerHost};
};

Networks& TheNetworks() {
    static Networks networks;
    return networks;
}

}  // namespace

bool IgnoreCase::operator()(const std::string& a, const std::string& b) const { return strcasecmp(a.c_str(), b.c_str()) < 0; }

void SetHeader(Headers& headers, std::string_view name, std::string_view value) {
    auto isControl = [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 0x7f; };
    if (std::ranges::any_of(name, isControl) || std::ranges::any_of(value, isControl)) {
        throw Error("A header must not hold control characters: " + std::string(name));
    }
    headers[std::string(name)] = value;
}

void StartTransfer(std::shared_ptr<Transfer> transfer) {
    Network& network = transfer->sink ? TheNetworks().files : TheNetworks().documents;
    network.Start(std::move(transfer));
}
void AbortTransfers() {
    TheNetworks().documents.Abort();
    TheNetworks().files.Abort();
}

}  // namespace Vantrel::Web
