#pragma once

#include "client/assets/manager/AssetReference.h"
#include "engine/ui/Image.h"

namespace Quillmark::Framework::UI
{
/// Shows on an image what is loaded from a path: the latest one that was asked for, whichever arrives last. That stays
/// loaded until another one is shown, or this ends.
class LoadedSprite
{
public:
    LoadedSprite() = default;
    LoadedSprite(const LoadedSprite &) = delete;
    ~LoadedSprite() { Cancel(); }

    /// The image is off until the sprite is there, and stays off if there is none.
    void Show(Engine::Image &aImage, const std::string &aPath, bool aHasNativeSize);
    /// What is on its way won't be shown.
    void Cancel();

private:
    struct Request
    {
        LoadedSprite *Owner; // none once nobody waits for it
        Engine::Ref<Engine::Image> Image;
        std::string Key;
        bool HasNativeSize;

        void Answer(const Quillmark::AssetManager::AssetReferencePtr &aReference) const;
    };

    std::shared_ptr<Request> mLatest;
    Quillmark::AssetManager::AssetReferencePtr mShown;
};
}
