// One thread carries all transfers, so that their speed does not depend on the frame rate.
#include "web/Transfer.h"

#include <curl/curl.h>
#include <strings.h>

#include <mutex>
#include <thread>

#include "web/Uri.h"

namespace Vantrel::Web {

namespace {

// Whatever a server sends, it does not fill the memory.
constexpr size_t MostAnswerBytes = size_t(1) << 30, MostAnswerHeaders = 1000;
constexpr int MostRedirects = 10;
constexpr long ConnectSeconds = 60;
constexpr long ConnectionsPerHost = 8;

// A transfer under way, with what the library needs for it.
struct Running {
    std::shared_ptr<Transfer> transfer;
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    char error[CURL_ERROR_SIZE] = "";
    int redirects = 0;

    explicit Running(std::shared_ptr<Transfer> started) : transfer(std::move(started)) {}
    Running(const Running&) = delete;
    ~Running() {
        curl_easy_cleanup(easy);
        curl_mime_free(form);
        curl_slist_free_all(headers);
    }
    void Prepare();
};

std::string_view Trim(std::string_view text) {
    size_t start = text.find_first_not_of(" \t\r\n");
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(" \t\r\n") + 1 - start);
}

size_t ReceiveHeader(char* data, size_t, size_t size, void* context) {
    auto& transfer = *static_cast<Transfer*>(context);
    std::string_view line = Trim({data, size});
    if (line.starts_with("HTTP/")) {  // a new answer: the last of several counts
        transfer.answerHeaders.clear();
        transfer.answer.clear();
        transfer.statusLine = line;
    } else if (size_t colon = line.find(':'); colon != line.npos) {
        if (transfer.answerHeaders.size() == MostAnswerHeaders) return 0;
        transfer.answerHeaders[std::string(line.substr(0, colon))] = Trim(line.substr(colon + 1));
    }
    return size;
}

size_t ReceiveBody(char* data, size_t, size_t size, void* context) {
    auto& answer = static_cast<Transfer*>(context)->answer;
    if (answer.size() + size > MostAnswerBytes) return 0;
    answer.append(data, size);
    return size;
}

// What is sent counts while there is anything to send, then what comes back.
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

bool IsLoopback(const Uri& uri) { return uri.host == "localhost" || uri.host == "[::1]" || uri.host.starts_with("127."); }

void Running::Prepare() {
    curl_easy_reset(easy);
    curl_slist_free_all(std::exchange(headers, nullptr));
    curl_mime_free(std::exchange(form, nullptr));
    Transfer& t = *transfer;

    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    set(CURLOPT_URL, t.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_ERRORBUFFER, error);
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_TCP_KEEPALIVE, 1L);  // notices a peer that has vanished
    set(CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(t.timeout * 1000));
    set(CURLOPT_USERAGENT, "Vantrel");
    if (IsLoopback(Uri::Parse(t.url).value_or(Uri()))) set(CURLOPT_PROXY, "");
    set(CURLOPT_HEADERFUNCTION, ReceiveHeader);
    set(CURLOPT_HEADERDATA, &t);
    set(CURLOPT_WRITEFUNCTION, ReceiveBody);
    set(CURLOPT_WRITEDATA, &t);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, ReportProgress);
    set(CURLOPT_XFERINFODATA, &t);
    // No encoding is ever asked for or undone: resources are named by the exact bytes that a server sends.

    for (auto& [name, value] : t.headers) headers = curl_slist_append(headers, (name + ": " + value).c_str());
    if (t.method == Transfer::Method::Head) {
        set(CURLOPT_NOBODY, 1L);
    } else if (t.method == Transfer::Method::Post) {
        headers = curl_slist_append(headers, "Expect:");  // or the library waits a second for servers that don't answer it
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

// Goes to where a redirecting answer points; false when there is nothing to follow. Our own headers hold sessions and
// tokens: they do not go on to another host, nor from https back to http.
bool Redirect(Running& running) {
    Transfer& t = *running.transfer;
    char* target = nullptr;
    curl_easy_getinfo(running.easy, CURLINFO_REDIRECT_URL, &target);
    if (t.method == Transfer::Method::Post || t.status == 304 || !target || running.redirects++ == MostRedirects) return false;
    auto from = Uri::Parse(t.url), to = Uri::Parse(target);
    if (!from || !to || (to->scheme != "http" && to->scheme != "https")) return false;
    bool isUpgrade = from->scheme == "http" && to->scheme == "https" && from->port.value_or(80) == 80 && to->port.value_or(443) == 443;
    bool isSame = from->host == to->host && (isUpgrade || (from->scheme == to->scheme && from->port == to->port));
    if (!isSame) {
        std::erase_if(t.headers, [](auto& header) { return strncasecmp(header.first.c_str(), "Vantrel-", 8) == 0; });
    }
    t.url = to->Text();
    running.Prepare();
    return true;
}

class Network {
public:
    Network() {
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, ConnectionsPerHost);
        thread_ = std::thread([this] { Run(); });
    }
    // Before the library's own clean-up at the program's end.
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
    void Run() {
        while (!stopping_) {
            std::vector<std::shared_ptr<Transfer>> started;
            {
                std::lock_guard lock(mutex_);
                started.swap(started_);
            }
            for (auto& transfer : started) {
                auto running = std::make_unique<Running>(std::move(transfer));
                running->Prepare();
                curl_multi_add_handle(multi_, running->easy);
                running_.emplace(running->easy, std::move(running));
            }
            if (hasAborted_.exchange(false)) EndAborted();
            int count = 0;
            curl_multi_perform(multi_, &count);
            while (CURLMsg* message = curl_multi_info_read(multi_, &count)) {
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            }
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
        for (auto& [easy, running] : running_) {
            curl_multi_remove_handle(multi_, easy);
            started_.push_back(running->transfer);
        }
        running_.clear();
        for (auto& transfer : started_) transfer->finish = nullptr;  // it may hold the transfer itself
    }

    void EndAborted() {
        std::vector<CURL*> aborted;
        for (auto& [easy, running] : running_) {
            if (running->transfer->aborted) aborted.push_back(easy);
        }
        for (CURL* easy : aborted) Finish(easy, CURLE_ABORTED_BY_CALLBACK);
    }

    void Finish(CURL* easy, CURLcode code) {
        curl_multi_remove_handle(multi_, easy);
        Running& running = *running_.at(easy);
        Transfer& transfer = *running.transfer;
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        transfer.status = static_cast<int>(status);
        if (code == CURLE_OK && Redirect(running)) {
            curl_multi_add_handle(multi_, easy);
            return;
        }
        if (code != CURLE_OK) transfer.error = *running.error ? running.error : curl_easy_strerror(code);
        auto finished = running_.extract(easy);
        std::exchange(transfer.finish, nullptr)();
    }

    CURLM* multi_ = curl_multi_init();
    std::mutex mutex_;
    std::vector<std::shared_ptr<Transfer>> started_;
    std::atomic<bool> hasAborted_ = false, stopping_ = false;
    std::unordered_map<CURL*, std::unique_ptr<Running>> running_;
    std::thread thread_;
};

Network& TheNetwork() {
    static CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    static Network network;
    (void)ready;
    return network;
}

}  // namespace

bool IgnoreCase::operator()(const std::string& a, const std::string& b) const { return strcasecmp(a.c_str(), b.c_str()) < 0; }

void StartTransfer(std::shared_ptr<Transfer> transfer) { TheNetwork().Start(std::move(transfer)); }
void AbortTransfers() { TheNetwork().Abort(); }

}  // namespace Vantrel::Web
