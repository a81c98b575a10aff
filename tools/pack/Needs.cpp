#include "tools/pack/Needs.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>

using Engine::ToLower;

namespace
{
/// All that the content has for others.
class Offers
{
public:
    Offers(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade)
    {
        for (size_t i = 0; i < aParts.size(); ++i)
        {
            if (aParts[i].Kind == Part::EKind::LISTED) Add(aParts[i].Place);
            for (const MadeAsset &asset : aMade[i].Assets) AddFrom(asset);
        }
    }

    /// What is wrong with counting on that, or nothing.
    std::string Fault(const Need &aNeed) const
    {
        const auto &[what, kind, line, column, name] = aNeed;
        const bool serves = mTemplates.contains({kind, ToLower(what)});
        switch (kind)
        {
        case ENeed::SOUND:
            if (!mHasBanks || mHasAnySound || mSounds.contains(what)) return "";
            return "no sound bank has the event \"" + what + '"';
        case ENeed::ASSET: return FaultOfAsset(what);
        case ENeed::BOUND:
            if (!serves || Has(name) || mHasAnyModule) return "";
            return "there is no " + name + " for what is bound in " + what;
        case ENeed::PAGE:
        case ENeed::SECTION:
            if (serves || !Has(what)) break;
            return what + " has no Quillmark.UI.UILua" + (kind == ENeed::PAGE ? "Page" : "Section") + " on top";
        case ENeed::PATH:
            if (mHasAnyModule && what.starts_with("Lua/")) return "";
        }
        return Has(what) ? "" : "there is no " + what;
    }

    /// The client loads a script anew for each spelling of its name. Nothing if there is one, or this is the file's
    /// own.
    std::string Doubt(const Need &aNeed) const
    {
        const auto script = mScripts.find(ToLower(aNeed.What));
        if (script == mScripts.end() || script->second.Required.size() < 2) return "";
        const std::string &own = script->second.Own;
        if (own.empty() || own == aNeed.Name) return "";
        return aNeed.Name + " becomes another module than " + own + ": spell it so, too";
    }

private:
    struct Script
    {
        std::string Own; // the name that its file has
        std::set<std::string> Required;
    };

    /// "Game.Bag" of "Lua/Game/Bag.lua".
    static std::string ModuleOf(const std::string &aFile)
    {
        std::string name = aFile.substr(4, aFile.size() - 8);
        std::ranges::replace(name, '/', '.');
        return name;
    }

    void Add(const std::string &aWhat) { mOthers.insert(ToLower(aWhat)); }
    bool Has(const std::string &aWhat) const { return mOthers.contains(ToLower(aWhat)); }

    /// Whose letter case matters, unlike the path's.
    static std::string SubAsset(const std::string &aPath, std::string_view aName)
    {
        return ToLower(aPath) + "[" + std::string(aName) + "]";
    }

    std::string FaultOfAsset(const std::string &aReference) const
    {
        const auto [path, name] = Engine::SplitReference(aReference);
        const std::string file(path);
        if (!Has(file)) return "there is no " + file;
        if (name.empty()) return "";
        for (const std::string_view one : {name, std::string_view(ANYTHING)})
            if (mOthers.contains(SubAsset(file, one))) return "";
        return "there is no \"" + std::string(name) + "\" in " + file;
    }

    void AddFrom(const MadeAsset &aAsset)
    {
        const std::string &path = aAsset.Path;
        const bool isScript = path.ends_with(".lua.txt"), isBank = path.ends_with(".bank");
        mHasBanks |= isBank;
        const std::string file = path.substr(0, path.size() - 4 * isScript);
        Add(file);
        if (isScript) mScripts[ToLower(file)].Own = ModuleOf(file);
        for (const Need &need : aAsset.Needs)
            if (need.What.starts_with("Lua/")) mScripts[ToLower(need.What)].Required.insert(need.Name);
        for (const ENeed kind : aAsset.Serves) mTemplates.emplace(kind, ToLower(path));
        for (const std::string &name : aAsset.Names)
        {
            const bool isAnything = name == ANYTHING;
            mHasAnyModule |= isAnything && isScript;
            mHasAnySound |= isAnything && isBank;
            if (isBank) mSounds.insert(name);
            else if (isScript) Add(name);
            else mOthers.insert(SubAsset(path, name));
        }
    }

    std::unordered_set<std::string> mOthers, mSounds;   // in sounds, the letter case matters
    std::unordered_map<std::string, Script> mScripts;   // by name in small letters
    std::set<std::pair<ENeed, std::string>> mTemplates; // by what they serve as, and their path
    bool mHasBanks = false, mHasAnySound = false, mHasAnyModule = false;
};

/// Where a template plays that: sounds stand behind a key of their own. 1 if it doesn't.
int32_t LineOfPlayed(const std::string &aText, const Need &aNeed)
{
    const std::string key = aNeed.Kind == ENeed::SOUND ? "udioEv" : "videoPath", value = '"' + aNeed.What + '"';
    for (size_t place = aText.find(key), next; place != aText.npos; place = next)
    {
        next = aText.find(key, place + 1);
        const size_t found = aText.find(value, place);
        if (found < next) return 1 + int32_t(std::ranges::count(aText.substr(0, found), '\n'));
    }
    return 1;
}
}

void CheckNeeds(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade, Faults &aFaults)
{
    const Offers offers(aParts, aMade);
    for (size_t i = 0; i < aParts.size(); ++i)
        for (const MadeAsset &asset : aMade[i].Assets)
            for (const Need &need : asset.Needs)
            {
                const std::string fault = offers.Fault(need), doubt = offers.Doubt(need);
                if (fault.empty() && doubt.empty()) continue;
                const std::filesystem::path &file = SourceOf(aParts[i], asset).File;
                const int32_t at = need.Line ? need.Line : LineOfPlayed(Engine::Files::ReadText(file), need);
                const std::string place =
                    file.string() + ":" + std::to_string(at) + ": " + (need.Column.empty() ? "" : need.Column + ": ");
                if (fault.empty()) Engine::Console::Warn(place + doubt);
                else aFaults.push_back(place + fault);
            }
}
