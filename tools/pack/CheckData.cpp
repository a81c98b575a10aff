#include "tools/pack/CheckData.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/render/CheckShader.h"
#include "engine/render/Surface.h"
#include "engine/scene/Template.h"
#include "tools/pack/Assemble.h"

#include <nlohmann/json.hpp>

using namespace Engine;

void CheckData(const Part &aPart, Faults &aFaults)
{
    if (aPart.Kind != Part::EKind::BUNDLE && aPart.Kind != Part::EKind::RESOURCES) return;
    for (const Source &source : aPart.Sources)
    {
        if (!IsData(source.Path)) continue;
        try
        {
            if (IsTemplate(source.Path))
            {
                const Assembled whole(source);
                for (const JsonError &fault : FaultsInTemplate(whole.Data())) aFaults.push_back(whole.Tell(fault));
                continue;
            }
            const std::string text = Files::ReadText(source.File);
            for (const JsonError &fault : FaultsInData(source.Path, ParseJson(text)))
                aFaults.push_back(Tell(source.File, text, fault));
        }
        catch (const JsonError &)
        {
            // It is no JSON, and that has been told.
        }
    }
    Objects::Sweep();
}

void CheckShaders(const std::vector<const Part *> &aParts, Faults &aFaults)
{
    std::unique_ptr<Surface> surface; // opened by the first one
    for (const Part *part : aParts)
        for (const Source &source : part->Sources)
        {
            if (!source.Path.ends_with(".shader")) continue;
            const std::string text = Files::ReadText(source.File);
            std::optional<ShaderText> shader;
            try
            {
                shader = ShaderText::Read(text);
            }
            catch (const JsonError &)
            {
                continue; // that has been told
            }
            try
            {
                if (!Surface::Current())
                    surface = Surface::Open({.Width = 1, .Height = 1, .Kind = Surface::EKind::OFF_SCREEN});
                CheckShader(*shader);
            }
            catch (const JsonError &error)
            {
                aFaults.push_back(Tell(source.File, text, error));
            }
            catch (const std::runtime_error &error)
            {
                return Console::Warn(std::string("shaders haven't been checked: ") + error.what());
            }
        }
}
