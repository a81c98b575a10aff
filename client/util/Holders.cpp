/*
 * Registers the classes of Holders.h with the engine under fixed names, along with the members
 * that can be reached by name. The constants exist for their initializers, which do the
 * registering during static initialization.
 */
#include "client/util/Holders.h"

#include "engine/core/Describe.h"

using namespace Engine;

// The components name their base and list no constructor, unlike the plain structs below, which
// are described as constructible without arguments.
static const auto blockRate = Describe<BlockRate, Component>("BlockRate").Members<&BlockRate::rate>();
static const auto luaUnit = Describe<LuaUnit, Component>("LuaUnit").Members<&LuaUnit::Script, &LuaUnit::Clzname>();
static const auto dungeonModule = Describe<DungeonModuleSE, Component>("DungeonModuleSE");
static const auto testScript = Describe<TestSVNScript, Component>("TestSVNScript");

// Folders belongs to each rule, while DataPath and LuaPath are constants of the class and the same
// for all rules.
static const auto rebootRule =
    Describe<LuaHotRebootRule>("LuaHotRebootRule")
        .Constructor<>()
        .Members<&LuaHotRebootRule::Folders, &LuaHotRebootRule::DataPath, &LuaHotRebootRule::LuaPath>();
static const auto luaValue =
    Describe<LuaValueInfo>("LuaValueInfo")
        .Constructor<>()
        .Members<&LuaValueInfo::name, &LuaValueInfo::valueType, &LuaValueInfo::valueStr, &LuaValueInfo::isValue>();
static const auto searchValue =
    Describe<SearchValueInfo>("SearchValueInfo")
        .Constructor<>()
        .Members<&SearchValueInfo::value, &SearchValueInfo::key, &SearchValueInfo::luaValueInfo>();
static const auto riskSort =
    Describe<RiskObjTypeSort>("RiskObjTypeSort")
        .Constructor<>()
        .Members<&RiskObjTypeSort::ObjType, &RiskObjTypeSort::TypeDesc, &RiskObjTypeSort::SortingWeight>();
// Only mDebugConsole is held per object; the keys and the two functions are static.
static const auto consoleDisplay =
    Describe<RuntimeConsoleDisplay>("RuntimeConsoleDisplay")
        .Constructor<>()
        .Members<&RuntimeConsoleDisplay::mDebugConsole, &RuntimeConsoleDisplay::KEY_CONSOLE,
                 &RuntimeConsoleDisplay::PATH_CONSOLE, &RuntimeConsoleDisplay::Check,
                 &RuntimeConsoleDisplay::Disable>();
