#include "Debugging/DebugRoutes.h"
#include "loop/Window.h"
#include "shell/Routing/RoutingFixture.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;
using namespace Vantrel::Runtimes::Routes;
using Script::Function;
using Script::Node;

TEST(DebugNodeTest, ACallIsWrittenOnOneLineUnlessItHoldsOthers) {
    Script::Program program({Node(1), Node(2.5f), Node(Function::Add, 0, 2), Node(Function::If, 2, 3), Node(Function::Execute0, 0, 0)},
        {0, 1, 2, 1, 4});
    EXPECT_EQ(DebugNodeRoute::PrettyPrint(program, 2), "Add(1 2.5)");
    EXPECT_EQ(DebugNodeRoute::PrettyPrint(program, 3), "If(\n    Add(1 2.5)\n    2.5\n    Execute0()\n)");
}

TEST(DebugNodeTest, SharedCallsDoNotMakeAnEndlessText) {
    std::vector<Node> nodes{Node(1)};
    std::vector<int> args;
    for (int i = 0; i < 40; ++i) {
        nodes.emplace_back(Function::Add, 2 * i, 2);
        args.insert(args.end(), {i, i});
    }
    size_t length = DebugNodeRoute::PrettyPrint(Script::Program(nodes, args), 40).size();
    EXPECT_GT(length, 100'000);
    EXPECT_LT(length, 501'000);
}

class DebugRoutesTest : public Routing::RoutingTest {};

TEST_F(DebugRoutesTest, NodesAreListedAsTheEngineHasThem) {
    Script::Program program({Node(1), Node(2.5f), Node(Function::Add, 0, 2)}, {0, 1});
    auto router = New<Routing::MainRouter>()->Activate()->Push([&] { return DebugNodesRoute("Nodes", program); });
    Wait(1);
    EXPECT_TRUE(device.Shows("2.5") && device.Shows("Add(...)"));
    EXPECT_FALSE(device.Shows("3"));
    router->RemoveAll();
    Wait(1);
}

TEST_F(DebugRoutesTest, TheLogCanBeCopied) {
    DebugLogEntry logs[] = {{"12:Note.Touch", 2, 1e12f}, {"Spawned:Spark.Initialize", 1.5f, 0.25f}};
    auto router = New<Routing::MainRouter>()->Activate()->Push([&] { return DebugLogRoute("Log", logs); });
    Wait(1);
    EXPECT_TRUE(device.Shows("12:Note.Touch"));
    EXPECT_TRUE(device.Shows("2.000"));
    device.TapOn("Copy");
    Wait(0.1);
    EXPECT_EQ(Loop::GetClipboard(), "12:Note.Touch 2.000 1E+12\nSpawned:Spark.Initialize 1.500 0.25");
    router->RemoveAll();
    Wait(1);
}
