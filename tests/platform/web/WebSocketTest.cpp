#include "web/WebSocket.h"

#include <gtest/gtest.h>
#include <openssl/ec.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <thread>

#include "support/Frames.h"
#include "support/LocalServer.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using Web::WebSocket;
namespace asio = boost::asio;
using asio::ip::tcp;

namespace {

// A TLS server that says hello. Its certificate for "localhost" is self-signed.
class SecureServer {
public:
    SecureServer(const std::string& certificateFile, int visitors) {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* certificate = X509_new();
        X509_set_version(certificate, 2);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        auto* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX_use_certificate(secret_.native_handle(), certificate);
        SSL_CTX_use_PrivateKey(secret_.native_handle(), key);
        FILE* file = fopen(certificateFile.c_str(), "w");
        PEM_write_X509(file, certificate);
        fclose(file);
        X509_free(certificate);
        EVP_PKEY_free(key);
        thread_ = std::thread([this, visitors] {
            for (int i = 0; i < visitors; ++i) Serve();
        });
    }
    ~SecureServer() { thread_.join(); }

    std::string At(const char* host) const {
        return std::string("wss://") + host + ":" + std::to_string(acceptor_.local_endpoint().port());
    }

private:
    void Serve() {
        boost::beast::websocket::stream<asio::ssl::stream<tcp::socket>> socket(acceptor_.accept(), secret_);
        boost::system::error_code error;
        socket.next_layer().handshake(asio::ssl::stream_base::server, error);
        if (!error) socket.accept(error);
        if (!error) socket.write(asio::buffer("Hello", 5), error);
        boost::beast::flat_buffer rest;
        if (!error) socket.read(rest, error);  // until the other side has gone
    }

    asio::io_context context_;
    asio::ssl::context secret_{asio::ssl::context::tls_server};
    tcp::acceptor acceptor_{context_, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    std::thread thread_;
};

std::string FailureOf(const Task<>& opening) {
    try {
        Await(opening);
        return "";
    } catch (const Error& error) {
        return error.what();
    }
}

}  // namespace

TEST(WebSocketTest, SecureLinesLeadToTrustedServersOnly) {
    TestFolder folder;
    SecureServer server(folder / "certificate", 3);
    EXPECT_NE(FailureOf(WebSocket(server.At("localhost")).Open({})), "") << "nobody knows this server";

    setenv("SSL_CERT_FILE", (folder / "certificate").c_str(), 1);
    EXPECT_NE(FailureOf(WebSocket(server.At("127.0.0.1")).Open({})), "") << "it goes by another name";
    WebSocket socket(server.At("localhost"));
    EXPECT_EQ(FailureOf(socket.Open({})), "");
    std::optional<std::string> text;
    RunFramesUntil([&] { return (text = socket.TakeText()).has_value(); });
    EXPECT_EQ(text, "Hello");
}

TEST(WebSocketTest, WhereOneAddressOfAHostIsDeadTheNextIsTried) {
    std::optional<Testing::LocalServer> server(std::in_place);
    std::string port = server->Address().substr(server->Address().rfind(':'));
    asio::io_context context;
    tcp::acceptor full(context, tcp::endpoint(asio::ip::make_address("127.0.0.2"), std::stoi(port.substr(1))));
    full.listen(0);
    tcp::socket first(context), late(context);
    first.connect(full.local_endpoint());  // fills the queue: whoever comes next hears nothing
    EXPECT_NE(FailureOf(WebSocket("ws://bücher.double" + port).Open({})), "") << "it is no server of web sockets";
    EXPECT_EQ(server->Requests().at(0).Header("host"), "xn--bcher-kva.double" + port);

    server.reset();
    WebSocket socket("ws://slow.double" + port);
    auto opening = socket.Open({});
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    full.accept();
    full.non_blocking(true);
    boost::system::error_code none;
    RunFramesUntil([&] { return full.accept(late, none), !none || opening.IsDone(); });
    EXPECT_FALSE(opening.IsDone()) << "where the other address refuses, a slow one is tried again";
}
