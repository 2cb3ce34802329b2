#include "core/HotFix.h"

#include "engine/Log.h"

#include <fmt/format.h>
#include <lua5.4/lua.hpp>

#include <algorithm>
#include <chrono>
#include <cstdlib>

namespace Tolvane::HotFix {

namespace {

lua_State* environment = nullptr;  // of the one manager

// What all scripts together may use. A mistake in one of them must not stop every player's game.
constexpr std::size_t kMemory = 64 << 20;
constexpr std::chrono::seconds kLongestRun{2};
constexpr int kInstructions = 1000;  // between two looks at the clock

std::size_t used = 0;
std::chrono::steady_clock::time_point runEnds;

void* Allocate(void*, void* old, std::size_t before, std::size_t after) {
  if (!old) before = 0;  // it names a kind of object then
  if (after == 0) {
    std::free(old);
    used -= before;
    return nullptr;
  }
  if (after > before && used + (after - before) > kMemory) return nullptr;
  void* const memory = std::realloc(old, after);
  if (memory) used += after - before;
  return memory;
}

// From its end on each instruction fails, so that a script's own pcall and coroutines don't go on.
void CheckTime(lua_State* lua, lua_Debug*) {
  if (std::chrono::steady_clock::now() < runEnds) return;
  lua_sethook(lua, CheckTime, LUA_MASKCOUNT, 1);
  luaL_error(lua, "it takes too long");
}

bool Calls(lua_State* lua, int arguments, int results) {
  runEnds = std::chrono::steady_clock::now() + kLongestRun;
  lua_sethook(lua, CheckTime, LUA_MASKCOUNT, kInstructions);
  return lua_pcall(lua, arguments, results, 0) == LUA_OK;
}

std::vector<Slot*>& AllSlots() {
  static std::vector<Slot*> slots;
  return slots;
}

void Push(lua_State* lua, const ScriptValue& value) {
  if (const auto* truth = std::get_if<bool>(&value)) return lua_pushboolean(lua, *truth);
  if (const auto* whole = std::get_if<std::int64_t>(&value)) return lua_pushinteger(lua, *whole);
  if (const auto* number = std::get_if<double>(&value)) return lua_pushnumber(lua, *number);
  if (const auto* text = std::get_if<std::string>(&value)) {
    lua_pushlstring(lua, text->data(), text->size());
  } else if (const auto* object = std::get_if<const void*>(&value)) {
    lua_pushlightuserdata(lua, const_cast<void*>(*object));
  } else {
    lua_pushnil(lua);
  }
}

ScriptValue Take(lua_State* lua, int at) {
  switch (lua_type(lua, at)) {
    case LUA_TBOOLEAN:
      return lua_toboolean(lua, at) != 0;
    case LUA_TNUMBER:
      if (lua_isinteger(lua, at)) return std::int64_t{lua_tointeger(lua, at)};
      return lua_tonumber(lua, at);
    case LUA_TSTRING: {
      std::size_t size = 0;
      const char* const text = lua_tolstring(lua, at, &size);
      return std::string(text, size);
    }
    default:
      return {};
  }
}

// A replaced method's call. Its arguments are pushed here, within the protected part: scripts may have left no memory.
struct Job {
  int function;
  std::span<const ScriptValue> arguments;
};
int RunJob(lua_State* lua) {
  const Job& job = *static_cast<const Job*>(lua_touserdata(lua, 1));
  const int count = static_cast<int>(job.arguments.size());
  luaL_checkstack(lua, count + 1, nullptr);
  lua_rawgeti(lua, LUA_REGISTRYINDEX, job.function);
  for (const ScriptValue& argument : job.arguments) Push(lua, argument);
  lua_call(lua, count, 1);
  return 1;
}

// Refuses finalizers: they run where nobody looks at the clock. The library's own function does the rest.
int SetMetatable(lua_State* lua) {
  if (lua_istable(lua, 2)) {
    lua_pushliteral(lua, "__gc");
    if (lua_rawget(lua, 2) != LUA_TNIL) return luaL_error(lua, "there are no finalizers");
    lua_pop(lua, 1);
  }
  const int count = lua_gettop(lua);
  lua_pushvalue(lua, lua_upvalueindex(1));
  lua_insert(lua, 1);
  lua_call(lua, count, 1);
  return 1;
}

std::string TakeError(lua_State* lua) {
  const char* const text = lua_tostring(lua, -1);
  std::string error = text ? text : "an error without a text";
  lua_pop(lua, 1);
  return error;
}

}  // namespace

Slot::Slot(std::string_view className, std::string_view name) : className_(className), name_(name) {
  AllSlots().push_back(this);
}

ScriptValue Slot::Run(std::span<const ScriptValue> arguments) const {
  const Job job{function_, arguments};
  lua_pushcfunction(environment, RunJob);
  lua_pushlightuserdata(environment, const_cast<Job*>(&job));
  if (!Calls(environment, 1, 1)) {
    Engine::LogError(fmt::format("The hot fix of {}.{} failed: {}", className_, name_, TakeError(environment)));
    return {};
  }
  ScriptValue result = Take(environment, -1);
  lua_pop(environment, 1);
  return result;
}

// hotfix(class, slot, function or nil)
int HotFixManager::FillSlot(void* state) {
  auto* const lua = static_cast<lua_State*>(state);
  const std::string_view className = luaL_checkstring(lua, 1), name = luaL_checkstring(lua, 2);
  const auto slot = std::ranges::find_if(
      AllSlots(), [&](const Slot* slot) { return slot->className_ == className && slot->name_ == name; });
  if (slot == AllSlots().end()) {  // of another version of the client: the other fixes are still wanted
    Engine::LogError(fmt::format("There is no method {}.{} to replace.", className, name));
    return 0;
  }
  if (!lua_isnoneornil(lua, 3)) luaL_checktype(lua, 3, LUA_TFUNCTION);
  luaL_unref(lua, LUA_REGISTRYINDEX, (*slot)->function_);
  (*slot)->function_ = -1;
  if (lua_isnoneornil(lua, 3)) return 0;
  lua_settop(lua, 3);
  (*slot)->function_ = luaL_ref(lua, LUA_REGISTRYINDEX);
  return 0;
}

HotFixManager::HotFixManager() {
  environment = lua_newstate(Allocate, nullptr);
  if (!environment) throw std::bad_alloc();
  constexpr luaL_Reg libraries[] = {{LUA_GNAME, luaopen_base},        {LUA_TABLIBNAME, luaopen_table},
                                    {LUA_STRLIBNAME, luaopen_string}, {LUA_MATHLIBNAME, luaopen_math},
                                    {LUA_UTF8LIBNAME, luaopen_utf8},  {LUA_COLIBNAME, luaopen_coroutine}};
  for (const auto& [name, open] : libraries) {
    luaL_requiref(environment, name, open, 1);
    lua_pop(environment, 1);
  }
  for (const char* const name : {"dofile", "loadfile", "load"}) {  // files, and code that isn't text
    lua_pushnil(environment);
    lua_setglobal(environment, name);
  }
  lua_getglobal(environment, "setmetatable");
  lua_pushcclosure(environment, SetMetatable, 1);
  lua_setglobal(environment, "setmetatable");
  lua_register(environment, "hotfix", [](lua_State* lua) { return FillSlot(lua); });
}

HotFixManager::~HotFixManager() {
  for (Slot* slot : AllSlots()) slot->function_ = -1;
  lua_close(std::exchange(environment, nullptr));
}

bool HotFixManager::Init(std::span<const Script> assets) {
  for (const Script& script : assets) {
    const bool runs = luaL_loadbufferx(environment, script.text.data(), script.text.size(), "=chunk", "t") == LUA_OK &&
                      Calls(environment, 0, 0);
    if (runs) continue;
    Engine::LogError(fmt::format("The hot fix {} ends: {}", script.name, TakeError(environment)));
    return false;
  }
  return true;
}

}  // namespace Tolvane::HotFix
