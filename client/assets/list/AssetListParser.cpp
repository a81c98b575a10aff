#include "client/assets/list/AssetListParser.h"

#include "client/assets/manager/Log.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <stdexcept>

namespace Quillmark::AssetManager::ResourceProvider
{
namespace
{
/// Goes through the text once. Each step tells in the log why it fails, and leaves the place where it did.
class Reader
{
public:
    Reader(std::string_view aText, BundleFileMap &aBundles, ResFileMap &aResFiles, ExtraInfoMap &aExtraInfos)
        : mText(aText), mBundles(aBundles), mResFiles(aResFiles), mExtraInfos(aExtraInfos)
    {
    }

    bool Read()
    {
        mPlace = mText.find(';'); // whatever stands before is passed over
        if (mPlace == mText.npos) return Fail("expect ;");
        mPlace = mText.find('\n', mPlace);
        if (mPlace == mText.npos) return Fail("expect Bundle");
        ++mPlace;

        while (IsAt('+'))
            if (!parseBundleFileInfo()) return FailHere();
        if (!FindDependencies()) return false;
        while (IsAt(';'))
            if (!parseResFileInfo()) return FailHere();
        while (IsAt('#'))
            if (!parseExtraInfo()) return FailHere();
        return true;
    }

private:
    bool parseBundleFileInfo()
    {
        ++mPlace;
        std::string_view name;
        if (!TakeTo(' ', name)) return Fail("expect space");
        auto info = std::make_shared<BundleFileInfo>();
        info->size = TakeNumber();
        info->hash = AssetListParser::ParseHashInFileName(name);
        std::vector<int64_t> dependencies;
        for (; IsAt(' ') || IsAt(',') || IsAtDigit();)
            if (IsAtDigit()) dependencies.push_back(TakeNumber());
            else ++mPlace;
        if (!IsAtEnd() && !IsAt('\n')) return Fail("expect LF");
        ++mPlace;
        if (!mBundles.emplace(name, info).second) return Fail("already has bundle " + std::string(name));
        mRecords.push_back({name, info.get(), std::move(dependencies)});
        return IsAtEnd() || IsAt('+') || IsAt(';') || ReadPaths(*info);
    }

    bool ReadPaths(BundleFileInfo &aInfo)
    {
        std::string_view root, path;
        if (!TakeTo('\n', root)) return Fail("expect LF");
        while (!IsAtEnd() && !IsAt('+') && !IsAt(';'))
            if (TakeLine(path); !path.empty()) aInfo.AssetSubPathArr.emplace_back(path);
        if (aInfo.AssetSubPathArr.empty() && !root.empty()) aInfo.AssetSubPathArr.emplace_back(root);
        else aInfo.AssetPathRoot = root;
        return true;
    }

    bool FindDependencies()
    {
        std::vector<const Record *> latest(mRecords.size()); // the last record that named each bundle: once is enough
        for (const Record &record : mRecords)
            for (const int64_t index : record.Dependencies)
            {
                if (size_t(index) >= mRecords.size())
                    return Fail("invalid deps for bundle:" + std::string(record.Name) +
                                " dep:" + std::to_string(index));
                if (std::exchange(latest[size_t(index)], &record) == &record) continue;
                if (const Record &other = mRecords[size_t(index)]; &other != &record)
                    record.Info->DepBundles.emplace_back(other.Name);
                else Log::Warn(std::string(record.Name) + " dependent self");
            }
        return true;
    }

    bool parseResFileInfo()
    {
        ++mPlace;
        std::string_view type;
        if (!TakeTo('\n', type)) return Fail("expect LF");
        const auto [section, isNew] = mResFiles.try_emplace(std::string(type));
        if (!isNew) return Fail("already has resType:" + std::string(type));
        while (!IsAtEnd() && !IsAt(';') && !IsAt('#'))
        {
            std::string_view name;
            if (!TakeTo(' ', name)) return Fail("expect space");
            auto info = std::make_shared<ResFileInfo>();
            info->size = TakeNumber();
            info->hash = AssetListParser::ParseHashInFileName(name);
            if (IsAt('\n')) ++mPlace;
            if (!section->second.emplace(name, std::move(info)).second)
                return Fail("already has resFile:" + std::string(name));
        }
        return true;
    }

    bool parseExtraInfo()
    {
        ++mPlace;
        std::string_view name, line;
        if (!TakeTo('\n', name)) return Fail("expect LF");
        const auto [section, isNew] = mExtraInfos.try_emplace(std::string(name));
        if (!isNew) return Fail("already has extraInfo:" + std::string(name));
        while (!IsAtEnd() && !IsAt('#'))
        {
            if (!TakeTo('\n', line)) return Fail("expect LF");
            section->second.emplace_back(line);
        }
        return true;
    }

    bool IsAtEnd() const { return mPlace >= mText.size(); }
    bool IsAt(char aMark) const { return !IsAtEnd() && mText[mPlace] == aMark; }
    bool IsAtDigit() const { return !IsAtEnd() && mText[mPlace] >= '0' && mText[mPlace] <= '9'; }

    /// What comes before the mark, which is passed too.
    bool TakeTo(char aMark, std::string_view &aPart)
    {
        const size_t end = mText.find(aMark, mPlace);
        if (end == mText.npos) return false;
        aPart = mText.substr(mPlace, end - mPlace);
        mPlace = end + 1;
        return true;
    }
    /// The last one needs no line break.
    void TakeLine(std::string_view &aLine)
    {
        if (TakeTo('\n', aLine)) return;
        aLine = mText.substr(mPlace);
        mPlace = mText.size();
    }
    /// 0 if there is none; the largest there is for one that is too large.
    int64_t TakeNumber()
    {
        int64_t number = 0;
        if (!IsAtDigit()) return number;
        const auto result = std::from_chars(mText.data() + mPlace, mText.data() + mText.size(), number);
        while (IsAtDigit()) ++mPlace;
        return result.ec == std::errc::result_out_of_range ? std::numeric_limits<int64_t>::max() : number;
    }

    static bool Fail(const std::string &aReason)
    {
        Log::Fatal(aReason);
        return false;
    }
    bool FailHere() const
    {
        return Fail("Parse assetList failed. " + std::string(mText.substr(std::min(mPlace, mText.size()), 32)));
    }

    struct Record
    {
        std::string_view Name;
        BundleFileInfo *Info;
        std::vector<int64_t> Dependencies;
    };

    const std::string_view mText;
    size_t mPlace = 0;
    std::vector<Record> mRecords; // in the text's order, by which dependencies are numbered
    BundleFileMap &mBundles;
    ResFileMap &mResFiles;
    ExtraInfoMap &mExtraInfos;
};

/// The entries in the order of their names.
template <class Map>
std::vector<typename Map::const_pointer> Sorted(const Map &aMap)
{
    std::vector<typename Map::const_pointer> entries;
    for (const auto &entry : aMap) entries.push_back(&entry);
    std::ranges::sort(entries, {}, [](const auto *aEntry) -> const std::string & { return aEntry->first; });
    return entries;
}

void WriteBundles(const BundleFileMap &aBundles, std::string &aText)
{
    const auto bundles = Sorted(aBundles);
    std::unordered_map<std::string_view, size_t> places;
    for (size_t i = 0; i < bundles.size(); ++i) places[bundles[i]->first] = i;

    aText += ";Bundle\n";
    for (const auto *entry : bundles)
    {
        const BundleFileInfo &info = *entry->second;
        aText += "+" + entry->first + " " + std::to_string(info.size);
        std::vector<size_t> dependencies;
        for (const std::string &name : info.DepBundles)
        {
            const auto found = places.find(name);
            if (found == places.end())
                throw std::invalid_argument(entry->first + " needs the bundle " + name + ", which isn't in the list");
            Engine::Console::Info(name);
            dependencies.push_back(found->second);
        }
        std::ranges::sort(dependencies);
        for (size_t i = 0; i < dependencies.size(); ++i) aText += (i ? "," : " ") + std::to_string(dependencies[i]);
        aText += "\n";
        // The first of several lines is always read as their folder, be it empty.
        if (!info.AssetPathRoot.empty() || info.AssetSubPathArr.size() > 1) aText += info.AssetPathRoot + "\n";
        for (const std::string &path : info.AssetSubPathArr) aText += path + "\n";
    }
}
}

bool AssetListParser::ParseAssetList(std::string_view aContent, BundleFileMap &aBundles, ResFileMap &aResFiles,
                                     ExtraInfoMap &aExtraInfos)
{
    return Reader(aContent, aBundles, aResFiles, aExtraInfos).Read();
}

std::string AssetListParser::Serialize(const std::string &aVersion, const BundleFileMap *aBundles,
                                       const ResFileMap *aResFiles, const ExtraInfoMap *aExtraInfos)
{
    std::string text = aVersion + "\n";
    if (aBundles) WriteBundles(*aBundles, text);
    if (aResFiles)
        for (const auto *section : Sorted(*aResFiles))
        {
            text += ";" + section->first + "\n";
            for (const auto *file : Sorted(section->second))
                text += file->first + " " + std::to_string(file->second->size) + "\n";
        }
    if (!aExtraInfos || aExtraInfos->empty()) return text;
    // Right behind the bundles, these sections would be read as paths of the last one's assets.
    if (!aResFiles || aResFiles->empty()) text += ";misc\n";
    for (const auto *section : Sorted(*aExtraInfos))
    {
        text += "#" + section->first + "\n";
        for (const std::string &line : section->second) text += line + "\n";
    }
    return text;
}

std::string AssetListParser::ParseHashInFileName(std::string_view aFileName)
{
    const size_t last = aFileName.rfind('.');
    const size_t first = last == aFileName.npos || last == 0 ? aFileName.npos : aFileName.rfind('.', last - 1);
    return std::string(first == aFileName.npos ? "" : aFileName.substr(first + 1, last - first - 1));
}

std::string AssetListParser::RemoveHashInFileName(std::string_view aFileName)
{
    const size_t last = aFileName.rfind('.');
    const size_t first = last == aFileName.npos || last == 0 ? aFileName.npos : aFileName.rfind('.', last - 1);
    if (first == aFileName.npos) return {};
    return std::string(aFileName.substr(0, first)).append(aFileName.substr(last));
}
}
