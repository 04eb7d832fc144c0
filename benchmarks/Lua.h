// Lua as a peer. The libraries of Lua and LuaJIT use the same function names, so each is loaded separately.
#pragma once
#include <dlfcn.h>

#include <stdexcept>
#include <string>

namespace Vantrel::Benchmarks {

class Lua {
public:
    enum Kind { Lua54, LuaJitOff, LuaJit };

    // The program defines a function `run`.
    Lua(Kind kind, const std::string& program) {
        library_ = dlopen(kind == Lua54 ? "liblua5.4.so.0" : "libluajit-5.1.so.2", RTLD_NOW | RTLD_LOCAL);
        if (!library_) throw std::runtime_error(dlerror());
        state_ = Find<void*()>("luaL_newstate")();
        Find<void(void*)>("luaL_openlibs")(state_);
        if (kind == LuaJitOff) Do("jit.off()");
        Do(program);
    }
    ~Lua() {
        Find<void(void*)>("lua_close")(state_);
        dlclose(library_);
    }
    Lua(const Lua&) = delete;

    void Run() { Do("run()"); }

private:
    template <class Function> Function* Find(const char* name) { return reinterpret_cast<Function*>(dlsym(library_, name)); }
    void Do(const std::string& program) {
        bool hasFailed = Find<int(void*, const char*)>("luaL_loadstring")(state_, program.c_str());
        if (auto call = Find<int(void*, int, int, int, intptr_t, void*)>("lua_pcallk")) {
            hasFailed = hasFailed || call(state_, 0, 0, 0, 0, nullptr);
        } else {
            hasFailed = hasFailed || Find<int(void*, int, int, int)>("lua_pcall")(state_, 0, 0, 0);
        }
        if (hasFailed) throw std::runtime_error(Find<const char*(void*, int, size_t*)>("lua_tolstring")(state_, -1, nullptr));
    }

    void* library_;
    void* state_;
};

}  // namespace Vantrel::Benchmarks
