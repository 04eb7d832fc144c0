// The script machine against Lua and against the same work in C++. All keep their numbers in arrays, as scripts do.
#include "Benchmark.h"
#include "Lua.h"
#include "Runtimes/Script/Optimizer.h"
#include "support/ScriptText.h"

namespace Vantrel::Benchmarks {
namespace {

using namespace Runtimes::Script;

void RaceLua(Race& race, const std::function<void()>& ours, const std::string& program, const std::function<void()>& native) {
    Lua lua54(Lua::Lua54, program), luaJitOff(Lua::LuaJitOff, program), luaJit(Lua::LuaJit, program);
    race.Run(ours, {{"lua5.4", [&] { lua54.Run(); }}, {"luajit-off", [&] { luaJitOff.Run(); }},
        {"luajit", [&] { luaJit.Run(); }}, {"native", native}});
}

const Benchmark counting("scripts/counting", [](Race& race) {
    State state(Mode::Play, {}, Tests::ScriptText("While(Less(IncrementPost(10000, 0), 1000000), 0)").Build());
    Context& context = state.GetContext();
    context.Begin(4);
    Optimize(context);
    Code code = state.Compile(0, true);
    RaceLua(race, [&] {
        context.temporary[0] = 0;
        context.Run(code);
    }, R"(
        local memory = {0}
        function run()
            memory[1] = 0
            while true do
                memory[1] = memory[1] + 1
                if not (memory[1] < 1000000) then break end
            end
        end)",
        [] {
            static volatile float memory[1];
            memory[0] = 0;
            do memory[0] = memory[0] + 1;
            while (memory[0] < 1000000);
        });
});

// 0 counts, 1 and 2 are the ends, 3 is the value between them, 4 the sum, 5 the rest of the way.
const Benchmark easing("scripts/easing", [](Race& race) {
    State state(Mode::Play, {}, Tests::ScriptText(R"(Execute(
        Set(10000, 0, 0), Set(10000, 1, 0.2), Set(10000, 2, 3.5), Set(10000, 4, 0),
        While(Less(IncrementPost(10000, 0), 1000000), Execute(
            Set(10000, 5, Subtract(1, Multiply(Get(10000, 0), 1e-6))),
            Set(10000, 3, Lerp(Get(10000, 1), Get(10000, 2),
                Subtract(1, Multiply(Get(10000, 5), Get(10000, 5), Get(10000, 5))))),
            Set(10000, 4, Add(Get(10000, 4), Multiply(Get(10000, 3), 0.5)))))))").Build());
    Context& context = state.GetContext();
    context.Begin(4);
    Optimize(context);
    Code code = state.Compile(0, true);
    RaceLua(race, [&] { context.Run(code); }, R"(
        local m = {0, 0, 0, 0, 0, 0}
        function run()
            m[1], m[2], m[3], m[5] = 0, 0.2, 3.5, 0
            while true do
                m[1] = m[1] + 1
                if not (m[1] < 1000000) then break end
                m[6] = 1 - m[1] * 1e-6
                m[4] = m[2] + (m[3] - m[2]) * (1 - m[6] * m[6] * m[6])
                m[5] = m[5] + m[4] * 0.5
            end
        end)",
        [] {
            static volatile float m[6];
            m[0] = 0;
            m[1] = 0.2f;
            m[2] = 3.5f;
            m[4] = 0;
            while (true) {
                m[0] = m[0] + 1;
                if (!(m[0] < 1000000)) break;
                m[5] = 1 - m[0] * 1e-6f;
                m[3] = m[1] + (m[2] - m[1]) * (1 - m[5] * m[5] * m[5]);
                m[4] = m[4] + m[3] * 0.5f;
            }
        });
});

}  // namespace
}  // namespace Vantrel::Benchmarks
