#pragma once

#include "client/core/SingletonMono.h"
#include "engine/render/Camera.h"
#include "engine/render/PixelTexture.h"
#include "engine/ui/RawImage.h"

#include <map>

/// Photos of the screen, by names that scripts choose. One keeps its name until it is destroyed.
class ScreenCaptureAgent : public Quillmark::Framework::SingletonMono<ScreenCaptureAgent>
{
public:
    using PhotoCallback = Engine::Delegate<void(const std::string &aName, Engine::Texture *aPhoto)>;
    using PathCallback = Engine::Delegate<void(const std::string &aPath)>;

    /// Takes one at the end of this frame, and tells when that is done. The part of the screen begins at its lower left
    /// corner `aCenter`; what is beyond the screen is clear. Any component may run the routine.
    Engine::Routine ScreenCapture(Engine::Vector2 aCenter, Engine::Vector2 aSize, std::string aPhotoName,
                                  PhotoCallback aCallback);
    /// Shows one, pixel by pixel. Without an image, or a photo of that name, nothing happens; so below.
    void SetTexture(Engine::RawImage *aRawImage, const std::string &aPhotoName) const;
    /// Writes it as PNG to the folder of the app's own files while the frames go on, and then tells where it is. Names
    /// that lead elsewhere are refused.
    void SaveTexture(const std::string &aPhotoName, const PathCallback &aCallback);
    /// What a camera sees now, in that size. It is written to the file too before this returns; none if that fails.
    static Engine::Texture *CameraCapture(Engine::Camera *aCamera, const Engine::Rect &aRect,
                                          const std::string &aFileName);

    /// Ends all photos, as the game begins anew: their names are free again.
    void Clear();

    void OnDestroy() override { Clear(); }

private:
    Engine::PixelTexture *Find(const std::string &aPhotoName) const;
    static Engine::Routine Save(std::string aPath, std::shared_ptr<const Engine::Picture> aPhoto,
                                PathCallback aCallback);

    std::map<std::string, Engine::Ref<Engine::PixelTexture>> mPhotos;
};
