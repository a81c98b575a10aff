/*
 * Declares small data carriers: components that sit on scene objects, and plain structs for tools
 * and scripts. They hold values and do no work on them, so whoever fills one in must keep its
 * fields consistent.
 */
#pragma once

#include "engine/scene/SceneObject.h"

/// What scenes, tools and scripts fill in, each for its own use.

class BlockRate : public Engine::Component
{
public:
    float rate = 0.2f;
};

class LuaUnit : public Engine::Component
{
public:
    std::string Script, Clzname;
};

// It has no fields, so its presence on an object is all that it adds.
class DungeonModuleSE : public Engine::Component
{
};

class TestSVNScript : public Engine::Component
{
};

struct LuaHotRebootRule
{
    static constexpr std::string_view DataPath = "Assets/Dev/LuaHotRebootRule.asset";
    static constexpr std::string_view LuaPath = "Assets/Dev/Lua/";

    std::vector<std::string> Folders;
};

struct LuaValueInfo
{
    std::string name, valueType, valueStr;
    bool isValue = false;
};

struct SearchValueInfo
{
    Engine::Value value;
    std::string key;
    // Null until somebody sets it. Copies of a SearchValueInfo share the one LuaValueInfo, so a
    // change made through one copy shows in the others.
    std::shared_ptr<LuaValueInfo> luaValueInfo;
};

struct RiskObjTypeSort
{
    int32_t ObjType = 0;
    std::string TypeDesc;
    int32_t SortingWeight = 0;
};

struct RuntimeConsoleDisplay
{
    static constexpr std::string_view KEY_CONSOLE = "KEY_CONSOLE";
    static constexpr std::string_view PATH_CONSOLE = "others/debug_console";

    static void Check() {}
    static void Disable() {}

    Engine::Ref<Engine::SceneObject> mDebugConsole;
};
