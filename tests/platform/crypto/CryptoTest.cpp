#include "crypto/Crypto.h"

#include <gtest/gtest.h>

#include "base/Error.h"

using namespace Vantrel;

// Published test vectors: the digests of "abc", and a signature over "sample".
TEST(Crypto, DigestsAndSignaturesMatchPublishedValues) {
    EXPECT_EQ(Crypto::ToHex(Crypto::Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Crypto::ToHex(Crypto::Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");

    std::string key = *Crypto::FromBase64("YP7UuiVanTHJYet0xjVtaMBJuJI7Yfps5mliLmDyn7Y=") +
                      *Crypto::FromBase64("eQP+EAi4vJmkGunpVii8ZPLxsgwtfp9Rd6PClNRGIpk=");
    std::string signature =
        *Crypto::FromBase64("79SLKqy2qP0RQN2c1F6B1p0sh3tWqvmRw00OqE6vNxb3yxyULWV8QdQ2x6G24p9l8+kA27mv9AZNxKsvhDrNqA==");
    EXPECT_TRUE(Crypto::IsSignedBy(key, "sample", signature));
    EXPECT_FALSE(Crypto::IsSignedBy(key, "samplE", signature));
    EXPECT_FALSE(Crypto::IsSignedBy(key, "sample", std::string(64, '\0')));
    EXPECT_THROW(Crypto::IsSignedBy(key, "sample", signature.substr(1)), Error);
    key[0] ^= 1;
    EXPECT_THROW(Crypto::IsSignedBy(key, "sample", signature), Error) << "no point of the curve";
}

TEST(Crypto, Base64ReadsOnlyWhatItWrites) {
    for (std::string bytes : {"", "f", "fo", "foo", "\xff\xfe\xfd\xfc"}) {
        EXPECT_EQ(Crypto::FromBase64(Crypto::ToBase64(bytes)), bytes);
    }
    EXPECT_EQ(Crypto::ToBase64("fo"), "Zm8=");
    for (const char* text : {"Zm8", "Zm8 ", "Z=8=", "Zm9v\n", "Zm-_", "====", "="}) {
        EXPECT_EQ(Crypto::FromBase64(text), std::nullopt) << text;
    }
}

TEST(Crypto, GuidsAreRandomAndWellFormed) {
    std::string guid = Crypto::NewGuid();
    EXPECT_EQ(guid.size(), 36u);
    EXPECT_NE(guid, Crypto::NewGuid());
    Crypto::SetRandomSource([](size_t count) { return std::string(count, '\xff'); });
    EXPECT_EQ(Crypto::NewGuid(), "ffffffff-ffff-4fff-bfff-ffffffffffff");
    Crypto::SetRandomSource(nullptr);
}
