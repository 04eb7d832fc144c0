#include <gtest/gtest.h>
#include <sys/socket.h>

#include <csignal>

#include "process/Process.h"
#include "process/Surroundings.h"

using namespace Vantrel;

namespace {
std::string ReadAll(Process& process) {
    std::string text;
    char bytes[100];
    while (size_t got = process.Read(bytes, sizeof bytes)) text.append(bytes, got);
    return text;
}
}  // namespace

TEST(ProcessTest, ArgumentsArriveAsTheyAreAndNoShellReadsThem) {
    Process process({"printf", "%s|", "a b", "$HOME `id`", "\"; exit 3"});
    EXPECT_EQ(ReadAll(process), "a b|$HOME `id`|\"; exit 3|");
    EXPECT_EQ(process.Wait(), 0);
    EXPECT_THROW(Process({"no-such-program"}), Error);
}

TEST(ProcessTest, AChildHoldsNoConnectionOfThisProgram) {
    int connection = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_EQ(Process({"test", "-e", "/proc/self/fd/" + std::to_string(connection)}).Wait(), 1);
    close(connection);
}

TEST(ProcessTest, AChildOutlivesItsSoftLimitOfProcessorTime) {
    Process process({"sh", "-c", "trap 'exit 9' XCPU; kill -XCPU $$; echo alive >&2; exit 4"}, Process::Errors::MixIn);
    EXPECT_EQ(ReadAll(process), "alive\n");
    EXPECT_EQ(process.Wait(), 4);
}

TEST(ProcessTest, KillingReturnsWhenTheChildIsGone) {
    Process process({"sh", "-c", "echo $$; exec sleep 60"});
    char id[20] = {};
    process.Read(id, sizeof id - 1);
    EXPECT_EQ(process.ExitCode(), std::nullopt);
    process.Kill();
    EXPECT_EQ(process.ExitCode(), -1);
    EXPECT_NE(kill(std::stoi(id), 0), 0);
    EXPECT_EQ(process.ReadArrived(), "");
}

TEST(ProcessTest, TheDriverKeepsNoShadersWhereThereIsNoRoom) {
    for (const char* folder : {"/tmp", "/proc/self"}) {  // the second has no room at all
        setenv("MESA_SHADER_CACHE_DIR", folder, 1);
        unsetenv("MESA_SHADER_CACHE_DISABLE");
        PrepareProcess();
        EXPECT_EQ(std::getenv("MESA_SHADER_CACHE_DISABLE") != nullptr, folder != std::string("/tmp"));
    }
}
