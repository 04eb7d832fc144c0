#include "web/Uri.h"

#include <gtest/gtest.h>

using Vantrel::Web::ForLog, Vantrel::Web::Uri;

TEST(Uri, PartsAreReadAndPutTogetherAgain) {
    struct Case {
        const char *text, *scheme, *host;
        int port;
        const char *path, *query, *whole;
    };
    for (auto& [text, scheme, host, port, path, query, whole] : {
        Case{"HTTP://Example.ORG", "http", "example.org", 0, "/", "", "http://example.org/"},
        Case{" vantrel://192.168.1.5:8080/sub/Levels/a%20b?x=1#top\n", "vantrel", "192.168.1.5", 8080, "/sub/Levels/a%20b", "x=1",
            "vantrel://192.168.1.5:8080/sub/Levels/a%20b?x=1#top"},
        Case{"https://h/a b/\xe3\x81\x82/50%?\"q\"", "https", "h", 0, "/a%20b/%E3%81%82/50%", "%22q%22",
            "https://h/a%20b/%E3%81%82/50%?%22q%22"},
        Case{"http://[::1]:80/x", "http", "[::1]", 80, "/x", "", "http://[::1]:80/x"},
        Case{"vantrel:levels", "vantrel", "", 0, "levels", "", "vantrel:levels"},
        Case{"vantrel:///levels/x", "vantrel", "", 0, "/levels/x", "", "vantrel:/levels/x"},
    }) {
        auto uri = Uri::Parse(text);
        ASSERT_TRUE(uri) << text;
        EXPECT_EQ(uri->scheme, scheme);
        EXPECT_EQ(uri->host, host);
        EXPECT_EQ(uri->port.value_or(0), port);
        EXPECT_EQ(uri->path, path);
        EXPECT_EQ(uri->query, query);
        EXPECT_EQ(uri->Text(), whole);
        EXPECT_EQ(uri->HasIPv4Host(), std::string_view(host).starts_with("192"));
    }
    for (const char* text : {"", " ", "hello", "/a", "192.168.1.5:8080", "://x", "http://a b", "http://a:99999", "http://a:x",
             "http://[::1", "http://[zz]", "http://user@", "http://:80"}) {
        EXPECT_FALSE(Uri::Parse(text)) << text;
    }
}

TEST(Uri, NamesInOtherScriptsLeadToNoOtherHost) {
    EXPECT_EQ(Uri::Parse("https://BÜCHER.example")->AsciiHost(), "xn--bcher-kva.example");
    EXPECT_EQ(Uri::Parse("https://نامه\u200cای.example")->AsciiHost(), "xn--mgba3gch31f060k.example") << "with its joiner";
    EXPECT_EQ(Uri::Parse("https://good.example\u2044bad.❤.example")->AsciiHost(), "good.xn--examplebad-896e.xn--qei.example")
        << "with signs, one of which only looks like a slash";
    for (const char* host : {"good.example＠bad.example", "bad.example／good.example", "[::1]"}) {
        EXPECT_EQ(Uri::Parse(std::string("https://") + host)->AsciiHost(), host);
    }
}

TEST(Uri, LogsHoldNoSecretOfAnAddress) {
    EXPECT_EQ(ForLog("https://name:p@ss@a.example/x@y?ticket=1#2"), "a.example/x@y");
    EXPECT_EQ(ForLog("name@a b?ticket"), "name@a b") << "no address";
}

TEST(Uri, SegmentsKeepTheirSlashes) {
    using Segments = std::vector<std::string>;
    EXPECT_EQ(Uri::Parse("vantrel://h/levels/a%2Fb")->Segments(), (Segments{"/", "levels/", "a%2Fb"}));
    EXPECT_EQ(Uri::Parse("vantrel://h/levels/x/")->Segments(), (Segments{"/", "levels/", "x/"}));
    EXPECT_EQ(Uri::Parse("vantrel://h")->Segments(), (Segments{"/"}));
}

TEST(Uri, EscapingGoesByteByByteAndBack) {
    using namespace Vantrel::Web;
    EXPECT_EQ(Escape("a b/\xc3\xa9~%"), "a%20b%2F%C3%A9~%25");
    EXPECT_EQ(Unescape("a%20b%2f%C3%A9~%25"), "a b/\xc3\xa9~%");
    EXPECT_EQ(Unescape("50%, %zz%4"), "50%, %zz%4");
}
