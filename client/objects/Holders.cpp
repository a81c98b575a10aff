/*
 * Describes the plain data types, components and one asset class of the header to the engine,
 * under the names given as strings. The constants are there for their initializers, which run from
 * top to bottom within this file. Components and the asset name their base class; the plain types
 * name a constructor instead. A type without members is known by its name alone.
 */
#include "client/objects/Holders.h"

#include "engine/core/Describe.h"

using namespace Engine;
using namespace Quillmark;
using namespace Quillmark::Tools::SceneEditor;

static const auto blockRate = Describe<BlockRate, Component>("BlockRate").Members<&BlockRate::rate>();
static const auto luaUnit = Describe<LuaUnit, Component>("LuaUnit").Members<&LuaUnit::Script, &LuaUnit::Clzname>();
static const auto dungeonModule = Describe<DungeonModuleSE, Component>("DungeonModuleSE");
static const auto testScript = Describe<TestSVNScript, Component>("TestSVNScript");

static const auto heights = Describe<HeightDataGameView, Component>("HeightDataGameView")
                                .Members<&HeightDataGameView::mPointList, &HeightDataGameView::InitPoint>();
static const auto dummy = Describe<UI::DummyApp, Component>("Quillmark.UI.DummyApp").Members<&UI::DummyApp::Dummy>();
static const auto element = Describe<Public::UIElementHUD, Component>("Quillmark.Public.UIElementHUD");
static const auto sound =
    Describe<Public::SoundInitializerPublic, Component>("Quillmark.Public.SoundInitializerPublic");
// One class goes by five names, so the settings of the four platforms all lead to the same empty
// asset.
static const auto soundSettings =
    Describe<Public::SoundInitializationSettings, Asset>("Quillmark.Public.SoundInitializationSettings")
        .AlsoNamed("Quillmark.Public.SoundAndroidSettings")
        .AlsoNamed("Quillmark.Public.SoundiOSSettings")
        .AlsoNamed("Quillmark.Public.SoundMacSettings")
        .AlsoNamed("Quillmark.Public.SoundWindowsSettings");
// BridgeCell declares no constructor, so the arguments fill its fields in their order: (3, 7)
// gives x 3 and y 7. It stands before BridgeSE, whose two fields are of this type.
static const auto cell = Describe<BridgeCell>("Quillmark.Tools.SceneEditor.BridgeCell")
                             .Constructor<int32_t, int32_t>()
                             .Members<&BridgeCell::x, &BridgeCell::y>();
static const auto bridge = Describe<BridgeSE, Component>("Quillmark.Tools.SceneEditor.BridgeSE")
                               .Members<&BridgeSE::StartPos, &BridgeSE::EndPos>();

// Folders belongs to each rule, while DataPath and LuaPath are static constants that all rules
// share.
static const auto rebootRule =
    Describe<LuaHotRebootRule>("LuaHotRebootRule")
        .Constructor<>()
        .Members<&LuaHotRebootRule::Folders, &LuaHotRebootRule::DataPath, &LuaHotRebootRule::LuaPath>();
static const auto luaValue =
    Describe<LuaValueInfo>("LuaValueInfo")
        .Constructor<>()
        .Members<&LuaValueInfo::name, &LuaValueInfo::valueType, &LuaValueInfo::valueStr, &LuaValueInfo::isValue>();
// The luaValueInfo of a new one is null until it is set, and may be shared with other holders.
static const auto searchValue =
    Describe<SearchValueInfo>("SearchValueInfo")
        .Constructor<>()
        .Members<&SearchValueInfo::value, &SearchValueInfo::key, &SearchValueInfo::luaValueInfo>();
static const auto riskSort =
    Describe<RiskObjTypeSort>("RiskObjTypeSort")
        .Constructor<>()
        .Members<&RiskObjTypeSort::ObjType, &RiskObjTypeSort::TypeDesc, &RiskObjTypeSort::SortingWeight>();
// Check and Disable have empty bodies, so calling them changes nothing, mDebugConsole included.
static const auto consoleDisplay =
    Describe<RuntimeConsoleDisplay>("RuntimeConsoleDisplay")
        .Constructor<>()
        .Members<&RuntimeConsoleDisplay::mDebugConsole, &RuntimeConsoleDisplay::KEY_CONSOLE,
                 &RuntimeConsoleDisplay::PATH_CONSOLE, &RuntimeConsoleDisplay::Check,
                 &RuntimeConsoleDisplay::Disable>();
