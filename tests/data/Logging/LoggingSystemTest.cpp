#include "Logging/LoggingSystem.h"

#include <gmock/gmock.h>

#include "base/Frame.h"

using namespace Vantrel;
using namespace Vantrel::Logging;

TEST(LoggingSystem, KeepsTheLastHundredLinesNewestFirst) {
    Log(LogLevel::Log, "before the start");
    Frame::SetRealTime([] { return 1234.5678; });
    LoggingSystem::Initialize();
    ASSERT_EQ(LoggingSystem::Logs().size(), 1u);
    EXPECT_EQ(LoggingSystem::Logs()[0], "[1234.568:Log] Logging system initialized: version=1.1.5 platform=Linux");
    Error error("{0} lost");
    error.subject = "https://example.org/info";
    LogException(std::make_exception_ptr(error));
    EXPECT_THAT(LoggingSystem::Logs()[0].ToStd(), testing::StartsWith("[1234.568:Exception] Error: {0} lost\n"
        "for https://example.org/info\nat Logging/LoggingSystemTest.cpp:"));
    for (int i = 1; i <= 150; ++i) Log(LogLevel::Warning, std::to_string(i));
    auto logs = LoggingSystem::Logs();
    EXPECT_EQ(logs.size(), 100u);
    EXPECT_EQ(logs.front(), "[1234.568:Warning] 150");
    EXPECT_EQ(logs.back(), "[1234.568:Warning] 51");
    Frame::SetRealTime(nullptr);
}

TEST(LoggingSystem, AnErrorThatComesAgainCostsLittle) {
    auto sink = SetLogSink([](LogLevel, std::string_view) {});
    auto time = [](const Error& error, int times) {
        auto start = std::clock();  // processor time, since the machine may be busy
        for (int i = 0; i < times; ++i) LogException(std::make_exception_ptr(error));
        return std::clock() - start;
    };
    time(Error("the first, for which all is read"), 1);
    Error error("another");
    auto first = time(error, 1);
    EXPECT_LT(time(error, 100), 50 * first);
    SetLogSink(sink);
}
