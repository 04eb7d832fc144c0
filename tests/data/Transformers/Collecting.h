// Shared by the tests that copy items: a user's data folder with all stores, and servers to copy from.
#pragma once
#include <gtest/gtest.h>

#include "AppData/AppDataSystem.h"
#include "Clients/CustomServerClient.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "support/ContentServer.h"
#include "support/MakersHosts.h"
#include "support/SampleItems.h"
#include "support/ScriptedPopups.h"

namespace Vantrel {

class Collecting : public testing::Test {
protected:
    MakersHosts hosts;

    Collecting() { Start(); }
    static void Start() {
        AppData::AppDataSystem::Initialize();
        Content::ContentSystem::Initialize();
        Settings::SettingsSystem::Initialize();
    }
    static Handle<Clients::ServerClient> ClientOf(const Testing::LocalServer& server) {
        return New<Clients::CustomServerClient>(nullptr, server.Address());
    }
};

}  // namespace Vantrel
