#include "core/HotFix.h"

#include "engine/Log.h"

#include <fmt/format.h>
#include <lua5.4/lua.hpp>

#include <algorithm>

namespace Tolvane::HotFix {

namespace {

lua_State* environment = nullptr;  // of the one manager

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
  lua_rawgeti(environment, LUA_REGISTRYINDEX, function_);
  for (const ScriptValue& argument : arguments) Push(environment, argument);
  if (lua_pcall(environment, static_cast<int>(arguments.size()), 1, 0) != LUA_OK) {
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
  environment = luaL_newstate();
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
  lua_register(environment, "hotfix", [](lua_State* lua) { return FillSlot(lua); });
}

HotFixManager::~HotFixManager() {
  for (Slot* slot : AllSlots()) slot->function_ = -1;
  lua_close(std::exchange(environment, nullptr));
}

bool HotFixManager::Init(std::span<const Script> assets) {
  for (const Script& script : assets) {
    const bool runs = luaL_loadbufferx(environment, script.text.data(), script.text.size(), "=chunk", "t") == LUA_OK &&
                      lua_pcall(environment, 0, 0, 0) == LUA_OK;
    if (runs) continue;
    Engine::LogError(fmt::format("The hot fix {} ends: {}", script.name, TakeError(environment)));
    return false;
  }
  return true;
}

}  // namespace Tolvane::HotFix
