#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Maths.h"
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

class DungeonModuleSE : public Engine::Component
{
};

class TestSVNScript : public Engine::Component
{
};

/// Points of the world, for the tools that show them.
class HeightDataGameView : public Engine::Component
{
public:
    std::vector<Engine::Vector3> mPointList;

    void InitPoint(const std::vector<Engine::Vector3> &aPointList) { mPointList = aPointList; }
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

namespace Quillmark
{
namespace UI
{
/// Keeps a place in templates, and does nothing.
class DummyApp : public Engine::Component
{
public:
    bool Dummy = true;
};
}

namespace Public
{
/// Marks an object as part of the head-up display.
class UIElementHUD : public Engine::Component
{
};

/// Scenes have these to begin the sound. Here it begins by itself, and needs no settings.
class SoundInitializerPublic : public Engine::Component
{
};
class SoundInitializationSettings : public Engine::Asset
{
};
}

namespace Tools::SceneEditor
{
/// A cell of a map's grid.
struct BridgeCell
{
    int32_t x = 0, y = 0;
};

/// Where a bridge begins and ends, for the tools that build maps.
class BridgeSE : public Engine::Component
{
public:
    BridgeCell StartPos, EndPos;
};
}
}

template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::Tools::SceneEditor::BridgeCell> = true;
