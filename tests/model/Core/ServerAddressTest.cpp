#include "Core/ServerAddress.h"

#include <gtest/gtest.h>

using namespace Vantrel;

TEST(ServerAddress, WhatIsTypedBecomesAnAddress) {
    for (auto [typed, address, title] : {
             std::array{"example.org/", "https://example.org", "example.org"},
             {" 192.168.1.5:8080/sub// \n", "http://192.168.1.5:8080/sub", "sub"},
             {"\u3000example.org\u00a0", "https://example.org", "example.org"},
             {"example.org:8080", "https://example.org:8080", "example.org:8080"},
             {"localhost:8080/sub/?a=b", "https://localhost:8080/sub/?a=b", "?a=b"},
             {"mailto:1a", "mailto:1a", "mailto:1a"},
             {"[::1]:80", "https://[::1]:80", "[::1]:80"},
             {"HTTPS://Example.org:443/Sub/", "https://example.org/Sub", "Sub"},
             {"ftp://a", "ftp://a", "a"},
             {"not an address", "not an address", "not an address"},
             {"", "", ""},
         }) {
        EXPECT_EQ(Core::SanitizeInputAddress(typed), address);
        EXPECT_EQ(Core::GetDefaultTitle(address), title);
    }
    EXPECT_EQ(Core::GetDefaultTitle("https://a/"), "");
}

TEST(ServerAddress, OneServerIsSpelledInManyWays) {
    for (const char* same : {"https://a.org/Sub", "http://A.org:80/Sub/", "HTTPS://a.ORG:443/Sub", "a.org/Sub/"}) {
        EXPECT_TRUE(Core::IsSameServer(same, "https://a.org/Sub")) << same;
    }
    EXPECT_TRUE(Core::IsSameServer("https://BÜCHER.example", "https://xn--bcher-kva.example"));
    for (const char* other : {"https://a.org/sub", "https://a.org:80/Sub", "https://b.org/Sub", ""}) {
        EXPECT_FALSE(Core::IsSameServer(other, "https://a.org/Sub")) << other;
    }
}
