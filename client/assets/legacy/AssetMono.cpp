/*
 * Gives each AssetMono a BundleApproach of its own on creation, which then serves its requests and
 * updates.
 */
#include "client/assets/legacy/AssetMono.h"

#include "client/assets/legacy/BundleApproach.h"
#include "engine/core/Describe.h"

namespace Quillmark::Asset
{
static const auto description = Engine::Describe<AssetMono, Engine::Component>("Quillmark.Asset.AssetMono");

void AssetMono::OnCreate() { mApproach = std::make_unique<BundleApproach>(); }
}
