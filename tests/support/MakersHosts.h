// A local server that stands in for all of the maker's hosts, and a data folder for the program: what the systems above the
// stores need to start. The server also has a few items, for tests that add it as a game server.
#pragma once
#include "AppData/UserState.h"
#include "Core/Product.h"
#include "Json/Json.h"
#include "Resources/Repository.h"
#include "Resources/ResourceClient.h"
#include "support/ContentServer.h"
#include "support/Frames.h"
#include "support/TestFolder.h"

namespace Vantrel {

class MakersHosts {
public:
    TestFolder folder;
    Testing::ContentServer server;
    Testing::AccountService& account = server.account;

    MakersHosts() {
        Product product;
        product.accountService = product.contentHost = product.translationHost = server.Address();
        product.signatureKeyX = account.keyX;
        product.signatureKeyY = account.keyY;
        Product::Replace(product);
        Clients::ResourceClient::Initialize();
    }
    ~MakersHosts() {
        Frame::CancelAll();
        Lifetime::EndApp();
        Product::Replace({});
    }

    // Signs in without a browser.
    void SignIn() {
        Testing::Json answer = account.SignIn();
        AppData::UserState::Login(answer["token"].get<std::string>(),
            Json::Deserialize<Core::Service::ServiceUserInfo>(answer["userInfo"].dump()));
    }

    // Serves the info document with a theme for each name. All colours are red, and all pictures have the hash of the name.
    void ServeInfo(const std::string& version, std::initializer_list<const char*> themes, const char* eTag) {
        auto hashOf = [](const char* name) { return AppData::Repository::GetHash(name).ToStd(); };
        std::string text = "{\"version\":\"" + version + "\",\"themes\":[";
        for (const char* name : themes) {
            text +=
                std::string(text.ends_with('}') ? "," : "") + "{\"name\":\"" + name + "\",\"title\":\"" + name + "\"";
            for (const char* color : {"mainSurface", "mainBackground", "mainBackgroundAltFirst",
                     "mainBackgroundAltSecond", "mainSuccess", "mainWarning", "textNormal", "textDisabled",
                     "buttonNormal", "buttonHighlighted", "buttonPressed", "buttonDisabled"}) {
                text += ",\"" + std::string(color) + "\":\"#ff0000\"";
            }
            for (const char* image :
                {"thumbnail", "background", "avatar", "avatarBackground", "banner", "multiplayerBanner"}) {
                text += ",\"" + std::string(image) + "\":{\"hash\":\"" + hashOf(name) + "\",\"url\":\"/" + image + "\"}";
            }
            text += "}";
        }
        server.Serve("/info.json", {200, text + "]}", {{"ETag", eTag}}});
    }
};

}  // namespace Vantrel
