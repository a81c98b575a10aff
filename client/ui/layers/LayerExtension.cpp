#include "client/ui/layers/LayerExtension.h"

#include "client/ui/layers/BindingKinds.h"
#include "engine/core/Describe.h"

using Engine::Describe;

namespace Quillmark::Framework::UI
{
static const auto bindTypes =
    Describe<EBindType>("Quillmark.Framework.UI.EBindType")
        .Members<EBindType::TEXT, EBindType::IMAGE, EBindType::REDDOT, EBindType::TEXT_EFFECT>();
static const auto assetTypes = Describe<EAssetType>("Quillmark.Framework.UI.EAssetType")
                                   .Members<EAssetType::IMAGE, EAssetType::SKELETON, EAssetType::EFFECT>();
static const auto description = Describe<LayerExtension, Engine::Component>("Quillmark.Framework.UI.LayerExtension");
}
