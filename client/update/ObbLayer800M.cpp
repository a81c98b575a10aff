#include "client/update/ObbLayer800M.h"

#include "client/assets/AssetMgr.h"
#include "client/update/ObbLayer.h"
#include "engine/core/Console.h"
#include "engine/core/Preferences.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
bool ObbLayer800M::ShowObbLayer800M()
{
    const std::string name = "ObbLayer800M ShowObbLayer800M ";
    if (!AssetMgr::UseABB800M)
    {
        Console::Info(name + "return false 0 不是ABB800M的包");
        return false;
    }
    if (ObbLayer::IsInstalled())
    {
        const std::string last = Preferences::GetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY));
        const std::string &current = AssetMgr::Instance->PackageVersion;
        Console::Info(name + "last pakageversion = " + last);
        Console::Info(name + "cur pakageversion = " + current);
        if (last == current && ObbLayer::IsUpToDate())
        {
            Console::Info(name + "return false 1 不需要热更");
            return false;
        }
    }
    return ObbLayer::Show("ObbLayer800M");
}
}
