// The maker's hosts, played by one local server, with the program's own folder and log: what the systems above the stores
// need to start. The same server has a few items, for whoever adds it.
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

    // What a browser would bring about.
    void SignIn() {
        Testing::Json answer = account.SignIn();
        AppData::UserState::Login(answer["token"].get<std::string>(),
            Json::Deserialize<Core::Service::ServiceUserInfo>(answer["userInfo"].dump()));
    }

    // The info document with a theme of each of these names, whose surface is red. The name's hash is that of its pictures.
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
