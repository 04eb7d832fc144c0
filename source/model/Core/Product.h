// What belongs to this build of the program: its version, and where its maker's services are. Tests replace the record.
#pragma once
#include "base/String.h"

namespace Vantrel {

struct Product {
    String version = "1.1.5";
    String platform = "Linux";

    // The hosts below do not exist. So a server on this machine stands in for them, on this port if it is free, and players
    // find it in their list. A build for real use names its own hosts below, and 0 here.
    int samplePort = 28730;
    String sampleServer;  // the address of that server while it runs

    // Scheme and host, without a "/" at the end.
    String accountService = "https://account.vantrel.example";
    String contentHost = "https://content.vantrel.example";
    String translationHost = "https://translations.vantrel.example";
    String communityHost = "https://community.vantrel.example";
    String newsServer = "https://community.vantrel.example/official";
    String serverListPost = "servers";  // a post on the news server that tells where to find more servers
    String multiplayerHost = "https://multiplayer.vantrel.example";
    String website = "https://vantrel.example";
    String supportEmail = "support@vantrel.example";
    // Where volunteers translate the program's texts.
    String translationProject = "https://translate.vantrel.example";
    // Web links on this host open in the program.
    String linkHost = "link.vantrel.example";

    // The key with which the account service signs: a point of the curve P-256, as URL-safe Base64.
    String signatureKeyX = "ygsSVyn5_CLCBEj_GFLgJhIDKUBaCdAWu0bNuDITgSw";
    String signatureKeyY = "OTgCPN2KchIB0dFby3gEmUgDIj4smHhiCu7bMhtirbA";

    static const Product& Current() { return Instance(); }
    static void Replace(Product product) { Instance() = std::move(product); }

private:
    static Product& Instance() {
        [[clang::no_destroy]] static Product current;
        return current;
    }
};

}  // namespace Vantrel
