/*
 * Finds out which parts each part depends on by following the references between their assets.
 * `Note` first indexes all assets by path, `Follow` then walks the references depth first and
 * records the direct needs, and `Find` extends these until nothing is added. Faults are collected
 * with file and line, and the walk goes on after each, so one run tells them all.
 */
#include "tools/pack/References.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/Files.h"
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
        // If 0 needs 1 and 1 needs 2, a pass makes 0 need both. Passes repeat until no set grows,
        // which must happen, as there are only so many parts.
        for (bool hasGrown = true; hasGrown;) // what a bundle's dependencies need, it needs too
        {
            hasGrown = false;
            for (auto &needs : mNeeds)
            {
                const size_t before = needs.size();
                // Walks over a copy, because the set itself grows meanwhile.
                for (const size_t other : std::set(needs)) needs.insert(mNeeds[other].begin(), mNeeds[other].end());
                hasGrown |= needs.size() > before;
            }
        }
        // A part gets its own index when its assets refer to each other. It also does when two
        // bundles need each other by way of different assets, which is no ring of assets and thus
        // allowed.
        for (size_t i = 0; i < mNeeds.size(); ++i) mNeeds[i].erase(i);
        return std::move(mNeeds);
    }

private:
    struct Asset
    {
        const MadeAsset *Made;
        size_t Part;
        // Each asset goes through these once, in this order, so its references are followed only
        // once however many others lead to it.
        enum
        {
            NEW,
            OPEN, // on the way from an asset to what it refers to
            DONE,
        } State = NEW;
    };

    void Note()
    {
        for (size_t part = 0; part < mMade.size(); ++part)
            for (const MadeAsset &asset : mMade[part].Assets)
            {
                mAssets.push_back({&asset, part});
                // Only the letter case is ignored here, so `UI/A.png` and `ui/a.png` collide. The
                // pointer leads to the path in `mMade`, which doesn't move.
                const auto [other, isNew] = mByLowerPath.emplace(ToLower(asset.Path), &asset.Path);
                if (!isNew) Refuse(mAssets.back(), 0, "but for the letter case, it has the name of " + *other->second);
            }
        // A second loop, because `mAssets` may move its elements while it grows, and pointers
        // taken earlier would dangle.
        for (Asset &asset : mAssets) mByPath[asset.Made->Path] = &asset;
    }

    // Meeting an asset that is still open means a ring: with a to b to c and back to a, the fault
    // is told for c. An asset that refers to itself is caught in the same way.
    void Follow(Asset &aAsset)
    {
        if (aAsset.State != Asset::NEW) return;
        aAsset.State = Asset::OPEN;
        for (const std::string &reference : aAsset.Made->References)
        {
            const auto refuse = [&](const std::string &aReason) { Refuse(aAsset, LineOf(aAsset, reference), aReason); };
            const auto [path, name] = Engine::SplitReference(reference);
            const auto found = mByPath.find(path);
            if (found == mByPath.end()) refuse("there is no " + reference + Meant(std::string(path)));
            else if (!name.empty() && !Has(*found->second->Made, name))
                refuse("there is no \"" + std::string(name) + "\" in " + std::string(path));
            else if (found->second->State == Asset::OPEN)
                refuse(reference + " refers back to this file, be it by way of others");
            else
            {
                Follow(*found->second);
                // Such a target is no dependency, but it has been followed above, so its own
                // references are checked.
                if (mParts[found->second->Part].Kind == Part::EKind::RESOURCES) continue; // always there
                if (mParts[aAsset.Part].Kind == Part::EKind::RESOURCES)
                    refuse("what is in Resources can refer to nothing outside");
                mNeeds[aAsset.Part].insert(found->second->Part);
            }
        }
        aAsset.State = Asset::DONE;
    }

    static bool Has(const MadeAsset &aAsset, std::string_view aName)
    {
        // An asset that lists `ANYTHING` accepts every name.
        return std::ranges::any_of(aAsset.Names, [&](const auto &aOne) { return aOne == aName || aOne == ANYTHING; });
    }

    /// ", but ...", if only the letter case differs.
    std::string Meant(const std::string &aPath) const
    {
        const auto other = mByLowerPath.find(ToLower(aPath));
        return other == mByLowerPath.end() ? "" : ", but " + *other->second;
    }

    /// Where the file has that text; 0 if it names its references otherwise.
    int32_t LineOf(const Asset &aAsset, const std::string &aText) const
    {
        const std::string text = Engine::Files::ReadText(SourceOf(mParts[aAsset.Part], *aAsset.Made).File);
        const size_t place = text.find(aText);
        return place == text.npos ? 0 : 1 + int32_t(std::ranges::count(text.substr(0, place), '\n'));
    }

    void Refuse(const Asset &aAsset, int32_t aLine, const std::string &aReason)
    {
        mFaults.push_back(SourceOf(mParts[aAsset.Part], *aAsset.Made).File.string() +
                          (aLine ? ":" + std::to_string(aLine) : "") + ": " + aReason);
    }

    const std::vector<Part> &mParts;
    const std::vector<MadePart> &mMade;
    Faults &mFaults;
    std::vector<Asset> mAssets;
    std::unordered_map<std::string_view, Asset *> mByPath;
    std::unordered_map<std::string, const std::string *> mByLowerPath;
    // One set for each part. `mParts` is declared above and so is set before its size is asked
    // for.
    std::vector<std::set<size_t>> mNeeds{mParts.size()};
};
}

std::vector<std::set<size_t>> FindDependencies(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade,
                                               Faults &aFaults)
{
    return Finder(aParts, aMade, aFaults).Find();
}
