/*
 * Switches a grey material on and off for an object and what is below it, loading it at the first
 * change.
 */
#include "client/ui/widgets/GrayGroup.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::UI
{
static const auto description = Describe<GrayGroup, Veil>("Quillmark.UI.GrayGroup")
                                    .Members<&GrayGroup::gray>()
                                    .Derived<&GrayGroup::Gray, &GrayGroup::SetGray>();

void GrayGroup::SetGray(bool aGray)
{
    // The flag is stored even on a template, where nothing is shown.
    if (std::exchange(gray, aGray) == aGray || Owner().IsTemplate()) return;
    if (!Look) Look = AssetMgr::GetAssetMaterial(matpath, nullptr); // `Show` also takes it off pictures stored with it
    Show(gray ? Look.Get() : nullptr);
}

void GrayGroup::OnCreate()
{
    // Cleared first, since `SetGray` would otherwise see no change and return.
    if (std::exchange(gray, false)) SetGray(true);
}
}
