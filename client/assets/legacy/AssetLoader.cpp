/*
 * Makes a persistent loader at the first request and forgets it on Cleanup; its approach and
 * updates come from AssetMono.
 */
#include "client/assets/legacy/AssetLoader.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace ResourceManagementUnit
{
static const auto description =
    Describe<AssetLoader, Quillmark::Asset::AssetMono>("ResourceManagementUnit.AssetLoader");

static Ref<AssetLoader> own;

AssetLoader *AssetLoader::instance()
{
    if (!own)
    {
        SceneObject *object = SceneObject::Make("[AssetLoader]");
        object->Persist();
        own = object->Add<AssetLoader>();
    }
    return own.Get();
}

void AssetLoader::Cleanup()
{
    // Cleared before the object ends, so that the next instance() makes a new loader.
    own = nullptr;
    Destroy(&Owner());
}
}
