#include "tools/pack/CheckData.h"

#include "engine/assets/DataAsset.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Files.h"

using namespace Engine;

void CheckData(const Part &aPart, Faults &aFaults)
{
    // What it refers to has been found, or is a fault already.
    const AssetFinder none = [](std::string_view, const Class &) { return nullptr; };
    for (const Source &source : aPart.Sources)
    {
        const bool isBank = source.Path.ends_with(".bank");
        if (!isBank && !IsData(source.Path)) continue;
        const Bytes content = Files::Read(source.File);
        const std::string_view text(reinterpret_cast<const char *>(content.data()), content.size());
        const auto readBeside = [&](const std::string &aName)
        { return Files::Read(source.File.parent_path() / aName); };
        try
        {
            if (isBank) SoundBank::Read(text, readBeside);
            else
                for (Object *object : AssetKind::Read({source.Path, content, {}}).Make(none)) DestroyNow(object);
        }
        catch (const JsonError &error)
        {
            aFaults.push_back(source.File.string() + ":" + std::to_string(FindLine(text, error.Place())) + ": " +
                              error.what());
        }
    }
    Objects::Sweep();
}
