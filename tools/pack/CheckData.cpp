#include "tools/pack/CheckData.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/Files.h"

#include <nlohmann/json.hpp>

using namespace Engine;

void CheckData(const Part &aPart, Faults &aFaults)
{
    if (aPart.Kind != Part::EKind::BUNDLE && aPart.Kind != Part::EKind::RESOURCES) return;
    for (const Source &source : aPart.Sources)
    {
        if (!IsData(source.Path)) continue;
        const std::string text = Files::ReadText(source.File);
        try
        {
            for (const JsonError &fault : FaultsInData(source.Path, ParseJson(text)))
                aFaults.push_back(Tell(source, text, fault));
        }
        catch (const JsonError &)
        {
            // It is no JSON, and that has been told.
        }
    }
    Objects::Sweep();
}
