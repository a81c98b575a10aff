/*
 * Plays an update from end to end for the tests: a package is packed and started, newer content
 * goes to two servers, and a file with the platform's answers leads the app there. Ship has to
 * come before Finish, Confirm and Read, as it starts the app and opens its bundles. RestartGame
 * only sets mHasRestarted, which Finish waits for while frames run, and then it begins anew.
 */
#include "Updating.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/list/AssetListParser.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/config/QMConfig.h"
#include "client/sdk/Platform.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/scene/Scene.h"
#include "tools/pack/Pack.h"
#include "tools/pack/Publish.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Game;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
/// Only what the update needs: how the game's own looks is for others to see.
constexpr const char *SCREEN =
    R"({ "rect": {}, "components": [{ "type": "Engine.Canvas" }, { "type": "Quillmark.Game.ObbLayer",
        "mPanel": "@Panel", "mObj_character": "@Character", "mDownloadContent": "@Progress", "mTipContent": "@Tips",
        "mLogo": "@Logo", "mProgressBar": "@Progress", "mProgressText": "@Text", "mTipText": "@Tip",
        "mTxtConfirm": "@Confirm", "mTxtCancel": "@Cancel", "mTxtHint": "@Hint" }],
        "children": [{ "name": "Panel" }, { "name": "Character" }, { "name": "Tips" },
            { "name": "Logo", "rect": {}, "components": [{ "type": "Engine.Image" }] },
            { "name": "Progress", "rect": {}, "components": [{ "type": "Engine.Slider" }] },
            { "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }] },
            { "name": "Tip", "rect": {}, "components": [{ "type": "Engine.Label" }] },
            { "name": "Confirm", "rect": {}, "components": [{ "type": "Engine.Label" }] },
            { "name": "Cancel", "rect": {}, "components": [{ "type": "Engine.Label" }] },
            { "name": "Hint", "rect": {}, "components": [{ "type": "Engine.Label" }] }] })";

std::string Config()
{
    Json entries = Json::array();
    const auto add = [&](const std::string &aId, const std::string &aValue) {
        entries.push_back({{"id", aId}, {"value", aValue}});
    };
    for (const char *number : {"TargetFramerate", "EnableConsole", "WriteInterval", "OutputToConsole", "OutputLevel",
                               "NativeLogLevel", "UploadLevel", "UploadInterval", "CleanInterval"})
        add(number, "1");
    for (const char *text : {"LogLevel", "LogServerUrl", "VersionType"}) add(text, "");
    add("HostEnvLogLevel", "Log");
    // Counts from 1: 1 gives "text 1", but 3 and 12 give "text 3 {0}" and "text 12 {0}", with a
    // place for an argument.
    for (int i = 1; i <= 12; ++i)
        add("obbLayer" + std::to_string(i) + "_en", "text " + std::to_string(i) + (i == 3 || i == 12 ? " {0}" : ""));
    return entries.dump();
}
}

// Gives the folder back so that the constructor's initializers can make it before a ContentServer
// gets it. One that exists already is no error.
static std::filesystem::path Made(const std::filesystem::path &aFolder)
{
    std::filesystem::create_directories(aFolder);
    return aFolder;
}

Updating::Updating() : mMain(Made(mFolder / "main/files")), mSpare(Made(mFolder / "spare/files"))
{
    Console::Shown = ELine::WARNING;
    setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
    Enter(*this);
    Console::OnLine += mListener;
}

// The listener goes first, since it holds this and would still write to mLines while the scene
// ends. It is a member so that the same delegate can be taken off.
Updating::~Updating()
{
    Console::OnLine -= mListener;
    Scene::EndAll();
    Resources::Close();
    Leave(*this);
    unsetenv("VESPER_SDK");
}

// Takes the content by value, so what is added here doesn't reach the caller's. Both config files
// get the same text, so it doesn't matter which one is read.
void Updating::Ship(Content aContent, const std::string &aVersion)
{
    aContent["Resources/ObbLayer.objtpl"] = SCREEN;
    aContent["misc/app_config_debug.json"] = aContent["misc/app_config_release.json"] = Config();
    Pack(aContent, aVersion);
    Begin();
    QMConfig::Init();
    const auto stream = std::make_shared<BundleFileStream>();
    // A failure here leaves Ship only: the test is marked as failed but goes on, with Resources
    // not opened.
    ASSERT_TRUE(stream->OpenFile("resources", true, true, false));
    Resources::Open(stream);
}

void Updating::Publish(Content aContent, const std::string &aVersion)
{
    aContent["misc/app_config_debug.json"] = aContent["misc/app_config_release.json"] = Config();
    MakePackage(mFolder / "new content", mFolder / "update", aContent, aVersion);
    // The leading :: is needed, as the method hides the function of that name. mList ends up as
    // the spare site's list, and the answer names it for both servers.
    for (const char *site : {"main/files", "spare/files"}) mList = ::Publish(mFolder / "update", mFolder / site).List;
    Answer(LeadTo(mList));
}

std::string Updating::LeadTo(const std::string &aList) const
{
    return R"({ "errornu": 0, "error_id": "0", "base": [], "static_url": ")" + mMain.Address() +
           R"(", "spare_static_url": ")" + mSpare.Address() +
           R"(", "script": [{ "path": "files", "total_size": 2048, "forceExit": 0, "forceUpdate": false, "file": ")" +
           aList + R"(" }] })";
}

// aVersion goes in as bare JSON, so it must be a whole value such as LeadTo gives. Leaving
// aNetwork out means wifi again, so another network has to be set after Publish, which calls this
// too.
void Updating::Answer(const std::string &aVersion, const std::string &aNetwork)
{
    Files::Write(mFolder / "sdk.json", R"({ "answers": { "initSDK": [{ "type": 1, "tells": { "errornu": 0 } }],
        "getARMode": [{ "type": 19, "tells": { "errornu": 0, "applereview": false } }],
        "getVersionInfo": [{ "type": 5, "tells": )" +
                                           aVersion + R"( }] },
        "results": { "getUUID": "u-1", "getDeviceInfo": { "Network": ")" +
                                           aNetwork + R"(" } } })");
}

bool Updating::Finish()
{
    if (!RunUntil([this] { return mHasRestarted; })) return false;
    // Cleared before the new beginning, so that the next Finish waits for another restart instead
    // of seeing this one.
    mHasRestarted = false;
    Begin();
    return true;
}

bool Updating::Confirm(const std::string &aText)
{
    auto *screen = SceneObject::Find("ObbLayer")->Get<ObbLayer>();
    const bool isAsked = RunUntil([&] { return screen->mTipContent->Active() && Text("Tip") == aText; });
    if (isAsked) screen->OnConfirmClick();
    return isAsked;
}

// A part that isn't there is no error, but one that is must have a Label, as Tip has and Panel
// hasn't.
std::string Updating::Text(const std::string &aPart)
{
    const auto *part = SceneObject::Find("ObbLayer/" + aPart);
    return part ? part->Get<Label>()->Text() : "";
}

std::string Updating::Read(const std::string &aType, const std::string &aName)
{
    bool isHotfix = false;
    return Files::ReadText(AssetMgr::Instance->GetResPath(aName, aType, true, isHotfix));
}

std::string Updating::Read(const std::string &aAsset)
{
    const auto *text = AssetMgr::GetAssetTextAsset(aAsset, nullptr);
    return text ? text->text() : "";
}

// The multiset sorts the names but keeps repeats: a file "a" asked of both servers and a "b" asked
// of one give "a a b ", with a space after the last.
std::string Updating::Fetched() const
{
    std::multiset<std::string> names;
    for (const ContentServer *server : {&mMain, &mSpare})
        for (const std::string &name : server->Asked())
            if (!name.starts_with("AssetList.")) names.insert(AssetListParser::RemoveHashInFileName(name));
    std::string text;
    for (const std::string &name : names) text += name + " ";
    return text;
}

// Searches the main site only, and the name keeps its subfolder. If files differ just by their
// hash, the first one met wins, in no specified order.
std::string Updating::NameOf(const std::string &aFile) const
{
    const std::filesystem::path site = mFolder / "main/files";
    for (const auto &file : std::filesystem::recursive_directory_iterator(site))
        if (const std::string name = file.path().lexically_relative(site);
            AssetListParser::RemoveHashInFileName(name) == aFile)
            return name;
    throw std::runtime_error("nobody has published " + aFile);
}
