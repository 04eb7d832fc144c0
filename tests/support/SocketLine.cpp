#include "support/SocketLine.h"

#include <sys/socket.h>

#include <array>

#include "crypto/Crypto.h"

namespace Vantrel::Testing {

static std::string BigEndian(uint64_t number, size_t bytes) {
    std::string text;
    while (bytes-- > 0) text += static_cast<char>(number >> (8 * bytes));
    return text;
}

std::string SocketLine::Frame(Kind kind, std::string_view content, bool isLast) {
    std::string frame(1, static_cast<char>(kind | (isLast ? 0x80 : 0)));
    if (content.size() < 126) frame += BigEndian(content.size(), 1);
    else if (content.size() < 65536) frame += "\x7e" + BigEndian(content.size(), 2);
    else frame += "\x7f" + BigEndian(content.size(), 8);
    return frame.append(content);
}

Answer SocketLine::Accept(const Request& request, std::function<void(SocketLine&)> run) {
    if (request.Header("sec-websocket-version") != "13") return {400, R"({"message":"This is for web sockets"})"};
    std::string digest = Crypto::Sha1(request.Header("sec-websocket-key") + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11");
    return {.status = 101,
        .headers = {{"Upgrade", "websocket"}, {"Connection", "Upgrade"}, {"Sec-WebSocket-Accept", Crypto::ToBase64(digest)}},
        .takeOver = [run](int socket) {
            SocketLine line(socket);
            run(line);
        }};
}

bool SocketLine::Read(void* bytes, size_t size) const {
    return size == 0 || recv(socket_, bytes, size, MSG_WAITALL) == static_cast<ssize_t>(size);
}

std::optional<std::string> SocketLine::Receive() {
    for (std::string text;;) {
        std::array<unsigned char, 2> head;
        if (!Read(head.data(), 2)) return {};
        uint64_t size = head[1] & 0x7f;
        if (size > 125) {
            std::array<unsigned char, 8> digits;
            size_t count = size == 126 ? 2 : 8;
            if (!Read(digits.data(), count)) return {};
            size = 0;
            for (size_t i = 0; i < count; ++i) size = size << 8 | digits[i];
        }
        std::array<char, 4> mask;
        bool isMasked = head[1] & 0x80;  // as everything that clients send must be
        if (!isMasked || size > (64 << 20) || !Read(mask.data(), 4)) return {};
        std::string content(size, '\0');
        if (!Read(content.data(), size)) return {};
        for (size_t i = 0; i < size; ++i) content[i] = static_cast<char>(content[i] ^ mask[i % 4]);

        int kind = head[0] & 0xf;
        if (kind == Close) {
            Send(Frame(Close, content));
            return {};
        }
        if (kind == Ping) Send(Frame(Pong, content));
        if (kind > Binary) continue;
        text += content;
        if (head[0] & 0x80) return text;
    }
}

void SocketLine::Send(std::string_view bytes) {
    std::lock_guard lock(mutex_);
    while (!bytes.empty()) {
        ssize_t sent = send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0) return;
        bytes.remove_prefix(static_cast<size_t>(sent));
    }
}
void SocketLine::Hangup() { shutdown(socket_, SHUT_RDWR); }
void SocketLine::Break() {
    linger atOnce{1, 0};
    setsockopt(socket_, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    shutdown(socket_, SHUT_RD);  // wakes the thread that reads, which then closes the socket
}

}  // namespace Vantrel::Testing
