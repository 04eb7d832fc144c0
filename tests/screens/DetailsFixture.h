// The program with a server, to open the screens of its items: OpenItem(router->Activate(), source, ...).
#pragma once
#include <gmock/gmock.h>

#include "Details/Details.h"
#include "Routing/MainRouter.h"
#include "support/StartedApp.h"

namespace Vantrel {

class DetailsFixture : public testing::Test {
protected:
    StartedApp app{800, 1422};
    Device& device = app.device;
    Testing::ContentServer server;
    Handle<Clients::CustomServerClient> source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    Handle<Routing::Router> router = New<Routing::MainRouter>();

    explicit DetailsFixture(Testing::Content content = Testing::Content::Sample()) : server(std::move(content)) {}
    ~DetailsFixture() override { device.Advance(1); }  // until no screen moves any more

    template <class T> T Wait(const Task<T>& task) {
        device.WaitUntil([&] { return task.IsDone(); });
        return task.Result();
    }
    // The paths of the forms that were sent since the last call.
    std::vector<std::string> TakePosts() {
        std::vector<std::string> posts;
        for (auto& line : server.TakeLines()) {
            if (line.starts_with("POST")) posts.push_back(line.substr(5, line.find('?') - 5));
        }
        return posts;
    }
    // Waits until a request for a path that contains this has come since the last call.
    void WaitForRequest(const std::string& part) {
        device.WaitUntil([&] {
            return std::ranges::any_of(server.TakeLines(), [&](auto& line) { return line.contains(part); });
        });
    }
};

}  // namespace Vantrel
