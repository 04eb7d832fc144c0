// The script machine against Lua and against the same work in C++. All keep their numbers in arrays, as scripts do.
#include "Benchmark.h"
#include "Lua.h"
#include "Machine/Optimizer.h"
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
            float memory[1] = {0};
            do memory[0] = memory[0] + 1;
            while (memory[0] < 1000000);
            Keep(memory[0]);
        });
});

// In memory: 0 is the counter, 1 and 2 are the ends, 3 is the value between them, 4 the sum, 5 the rest of the way.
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
            float m[6] = {0, 0.2f, 3.5f, 0, 0, 0};
            while (true) {
                m[0] = m[0] + 1;
                if (!(m[0] < 1000000)) break;
                m[5] = 1 - m[0] * 1e-6f;
                m[3] = m[1] + (m[2] - m[1]) * (1 - m[5] * m[5] * m[5]);
                m[4] = m[4] + m[3] * 0.5f;
            }
            Keep(m[4]);
        });
});

// The most common copy in scripts: a part of their memory to another place.
const Benchmark copying("scripts/copying", [](Race& race) {
    State state(Mode::Play, {}, Tests::ScriptText("Copy(10000, 0, 10000, 1000, 1000)").Build());
    Context& context = state.GetContext();
    context.Begin(4);
    Code code = state.Compile(0, true);
    race.Run([&] { context.Run(code); }, {{"memmove", [&] {
        std::memmove(&context.temporary[1000], &context.temporary[0], 1000 * sizeof(float));
        Keep(context.temporary[1000]);
    }}});
});

// A note with a tail of ten segments: some 400 instructions for each of a thousand entities.
const Benchmark notes("scripts/notes", [](Race& race) {
    constexpr int count = 1000;
    State state(Mode::Play, {.entities = count, .entityMemory = 32, .entityData = 4}, Tests::ScriptText(R"(Execute(
        Set(10000, 0, Subtract(Get(1001, 0), Get(4001, 0))),
        Set(10000, 1, Unlerp(-1.5, 0, Get(10000, 0))),
        If(Less(Get(10000, 1), 0), 0, Execute(
            Set(10000, 2, Lerp(0.1, 1, Multiply(Get(10000, 1), Get(10000, 1)))),
            Set(10000, 3, Multiply(Subtract(Get(4001, 1), 3.5), Get(10000, 2))),
            Set(10000, 4, Multiply(Get(4001, 2), Get(10000, 2), 0.5)),
            Set(4000, 0, Subtract(Get(10000, 3), Get(10000, 4))),
            Set(4000, 1, Add(Get(10000, 3), Get(10000, 4))),
            Set(4000, 2, Subtract(0.9, Multiply(1.8, Get(10000, 2)))),
            Set(4000, 3, If(And(Greater(Get(10000, 0), -0.1), Less(Get(10000, 0), 0.1)), 1, 0.5)),
            Set(10000, 5, 0),
            While(Less(Get(10000, 5), 10), Execute(
                Set(10000, 6, Clamp(Subtract(Get(10000, 1), Multiply(Get(10000, 5), 0.08)), 0, 1)),
                Set(10000, 7, Lerp(0.1, 1, Multiply(Get(10000, 6), Get(10000, 6)))),
                Set(10000, 8, Multiply(Add(Subtract(Get(4001, 1), 3.5), Multiply(Get(10000, 5), Get(4001, 3))), Get(10000, 7))),
                Set(4000, Add(4, Multiply(Get(10000, 5), 2)),
                    Subtract(Get(10000, 8), Multiply(Get(4001, 2), Get(10000, 7), 0.5))),
                Set(4000, Add(5, Multiply(Get(10000, 5), 2)), Subtract(0.9, Multiply(1.8, Get(10000, 7)))),
                Set(10000, 5, Add(Get(10000, 5), 1))))))))").Build());
    for (int i = 0; i < count; ++i) {
        float* data = &state[Block::EntityData][4 * i];
        data[0] = static_cast<float>(i) * 0.001f;
        data[1] = static_cast<float>(i % 8);
        data[2] = 1.5f;
        data[3] = 0.1f;
    }
    Context& context = state.GetContext();
    context.Begin(0);
    Optimize(context);
    Code code = state.Compile(0, true);
    std::vector<float> memory(count * 32);
    const std::vector<float>& allData = state[Block::EntityData];
    RaceLua(race, [&] {
        context.Begin(7);
        for (int i = 0; i < count; ++i) {
            context.Enter({.index = i});
            context.Run(code);
        }
    }, R"(
        local update, t, data, memory = {0}, {}, {}, {}
        for i = 1, 9 do t[i] = 0 end
        for i = 1, 1000 do
            data[i] = {(i - 1) * 0.001, (i - 1) % 8, 1.5, 0.1}
            memory[i] = {}
            for k = 1, 32 do memory[i][k] = 0 end
        end
        local function note(d, m)
            t[1] = update[1] - d[1]
            t[2] = (t[1] + 1.5) / 1.5
            if t[2] < 0 then return end
            t[3] = 0.1 + 0.9 * (t[2] * t[2])
            t[4] = (d[2] - 3.5) * t[3]
            t[5] = d[3] * t[3] * 0.5
            m[1] = t[4] - t[5]
            m[2] = t[4] + t[5]
            m[3] = 0.9 - 1.8 * t[3]
            if t[1] > -0.1 and t[1] < 0.1 then m[4] = 1 else m[4] = 0.5 end
            t[6] = 0
            while t[6] < 10 do
                t[7] = t[2] - t[6] * 0.08
                if t[7] < 0 then t[7] = 0 elseif t[7] > 1 then t[7] = 1 end
                t[8] = 0.1 + 0.9 * (t[7] * t[7])
                t[9] = (d[2] - 3.5 + t[6] * d[4]) * t[8]
                m[5 + t[6] * 2] = t[9] - d[3] * t[8] * 0.5
                m[6 + t[6] * 2] = 0.9 - 1.8 * t[8]
                t[6] = t[6] + 1
            end
        end
        function run()
            for i = 1, 1000 do note(data[i], memory[i]) end
        end)",
        [&] {
            for (int i = 0; i < count; ++i) {
                const float* d = &allData[4 * i];
                float* m = &memory[32 * i];
                float time = -d[0], way = (time + 1.5f) / 1.5f;
                if (way < 0) continue;
                float scale = 0.1f + 0.9f * (way * way), x = (d[1] - 3.5f) * scale, half = d[2] * scale * 0.5f;
                m[0] = x - half;
                m[1] = x + half;
                m[2] = 0.9f - 1.8f * scale;
                m[3] = time > -0.1f && time < 0.1f ? 1 : 0.5f;
                for (int k = 0; k < 10; ++k) {
                    auto step = static_cast<float>(k);
                    float along = std::clamp(way - step * 0.08f, 0.0f, 1.0f), size = 0.1f + 0.9f * (along * along);
                    m[4 + 2 * k] = (d[1] - 3.5f + step * d[3]) * size - d[2] * size * 0.5f;
                    m[5 + 2 * k] = 0.9f - 1.8f * size;
                }
            }
        });
});

// Preparing a large engine's program, while the player waits, and one ten times as large: time may grow only linearly.
void Prepare(Race& race, int callbacks, const char* limit, double seconds) {
    Tests::ScriptText text;
    std::vector<int> roots;
    for (int i = 0; i < callbacks; ++i) {
        roots.push_back(text.Add(R"(Block(Execute(
            Set(10000, 0, Subtract(Get(1001, 0), Add(Get(4001, 0), Get(2001, 0), 0))),
            If(Get(2002, 1), Set(10000, 1, Lerp(0.1, 1, Multiply(Get(10000, 0), Divide(1, 3)))),
                Draw(3, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1)),
            JumpLoop(Execute(Set(10000, 2, 0), 1), If(Less(IncrementPost(10000, 2), 5), 1, 2),
                Execute(And(Equal(Get(10000, 1), 1), Break(1, 0)), 3), 0),
            Set(4000, 2, Clamp(Get(10000, 1), 0, 1)))))"));
    }
    race.Run([&] {
        State state(Mode::Play, {.options = 4}, text.Build());
        for (int callback : {1, 0}) {
            state.GetContext().Begin(callback);
            Optimize(state.GetContext());
            state.ForgetCode();
            for (int root : roots) state.Compile(root, true);
        }
    }, {{limit, seconds}});
}
const Benchmark preparing("scripts/prepare-100000-nodes", [](Race& race) { Prepare(race, 1250, "50ms", 0.05); });
const Benchmark preparingMore("scripts/prepare-1000000-nodes", [](Race& race) { Prepare(race, 12500, "500ms", 0.5); });

}  // namespace
}  // namespace Vantrel::Benchmarks
