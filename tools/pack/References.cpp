#include "tools/pack/References.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <unordered_map>

using Engine::ToLower;

namespace
{
class Finder
{
public:
    Finder(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade, Faults &aFaults)
        : mParts(aParts), mMade(aMade), mFaults(aFaults)
    {
    }

    std::vector<std::set<size_t>> Find()
    {
        Note();
        for (Asset &asset : mAssets) Follow(asset);
        for (bool hasGrown = true; hasGrown;) // what a bundle's dependencies need, it needs too
        {
            hasGrown = false;
            for (auto &needs : mNeeds)
            {
                const size_t before = needs.size();
                for (const size_t other : std::set(needs)) needs.insert(mNeeds[other].begin(), mNeeds[other].end());
                hasGrown |= needs.size() > before;
            }
        }
        for (size_t i = 0; i < mNeeds.size(); ++i) mNeeds[i].erase(i);
        return std::move(mNeeds);
    }

private:
    struct Asset
    {
        const MadeAsset *Made;
        size_t Part;
        enum
        {
            NEW,
            OPEN, // on the way from an asset to what it refers to
            DONE,
        } State = NEW;
    };

    void Note()
    {
        std::unordered_map<std::string, const std::string *> seen;
        for (size_t part = 0; part < mMade.size(); ++part)
            for (const MadeAsset &asset : mMade[part].Assets)
            {
                mAssets.push_back({&asset, part});
                const auto [other, isNew] = seen.emplace(ToLower(asset.Path), &asset.Path);
                if (!isNew) Refuse(part, asset, 0, "but for the letter case, it has the name of " + *other->second);
            }
        for (Asset &asset : mAssets) mByPath[asset.Made->Path] = &asset;
    }

    void Follow(Asset &aAsset)
    {
        if (aAsset.State != Asset::NEW) return;
        aAsset.State = Asset::OPEN;
        const MadeAsset &made = *aAsset.Made;
        for (size_t i = 0; i < made.References.size(); ++i)
        {
            const std::string &reference = made.References[i];
            const auto [path, name] = Engine::SplitReference(reference);
            const auto found = mByPath.find(path);
            if (found == mByPath.end()) Refuse(aAsset.Part, made, made.Lines[i], "there is no " + reference);
            else if (!name.empty() &&
                     std::ranges::find(found->second->Made->Names, name) == found->second->Made->Names.end())
                Refuse(aAsset.Part, made, made.Lines[i],
                       "there is no \"" + std::string(name) + "\" in " + std::string(path));
            else if (found->second->State == Asset::OPEN)
                Refuse(aAsset.Part, made, made.Lines[i],
                       reference + " refers back to this file, be it by way of others");
            else
            {
                Follow(*found->second);
                Need(aAsset.Part, found->second->Part, made, made.Lines[i]);
            }
        }
        aAsset.State = Asset::DONE;
    }

    void Need(size_t aPart, size_t aOther, const MadeAsset &aAsset, int32_t aLine)
    {
        if (mParts[aOther].Kind == Part::EKind::RESOURCES) return; // always there
        if (mParts[aPart].Kind == Part::EKind::RESOURCES)
            Refuse(aPart, aAsset, aLine, "what is in Resources can refer to nothing outside");
        mNeeds[aPart].insert(aOther);
    }

    void Refuse(size_t aPart, const MadeAsset &aAsset, int32_t aLine, const std::string &aReason)
    {
        for (const Source &source : mParts[aPart].Sources)
            if (source.Path == aAsset.Path)
                mFaults.push_back(source.File.string() + (aLine ? ":" + std::to_string(aLine) : "") + ": " + aReason);
    }

    const std::vector<Part> &mParts;
    const std::vector<MadePart> &mMade;
    Faults &mFaults;
    std::vector<Asset> mAssets;
    std::unordered_map<std::string_view, Asset *> mByPath;
    std::vector<std::set<size_t>> mNeeds{mParts.size()};
};
}

std::vector<std::set<size_t>> FindDependencies(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade,
                                               Faults &aFaults)
{
    return Finder(aParts, aMade, aFaults).Find();
}
