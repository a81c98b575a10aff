/*
 * Takes pictures of the screen or of a camera's view, and keeps those of the screen by name. A
 * screen photo is taken in a routine at the end of the frame; from then on it can be shown or
 * saved by that name. Saving encodes and writes in a task while a routine waits for it. Camera
 * pictures go straight to their file and aren't kept by name.
 */
#include "client/ui/backdrops/ScreenCaptureAgent.h"

#include "client/core/EnvPath.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Task.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Routine.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::Log;
using Quillmark::Framework::Enviornment::EnvPath;

static const auto description = Describe<ScreenCaptureAgent, Component>("ScreenCaptureAgent")
                                    .Members<&ScreenCaptureAgent::SetTexture, &ScreenCaptureAgent::SaveTexture,
                                             &ScreenCaptureAgent::CameraCapture>()
                                    .Defaults<&ScreenCaptureAgent::SaveTexture>({Value()})
                                    .Property<&ScreenCaptureAgent::Instance>();
static const bool registered = (GameEnd::On<&ScreenCaptureAgent::Clear>(EGameEnd::PARTS), true);

namespace
{
/// Whole pixels; what is no number, or far beyond all pictures, is none.
glm::ivec2 ToPixels(const Vector2 &aPlace)
{
    // The comparison is false for NaN as well, and it keeps the conversion within what an int32_t
    // can hold.
    const auto whole = [](float aPart) { return std::abs(aPart) < 1e6f ? int32_t(aPart) : 0; };
    return {whole(aPlace.x), whole(aPlace.y)};
}

/// As large as it was asked for, whatever of it is there.
PixelTexture *Capture(const Rect &aPart, RenderTexture *aFrom)
{
    const glm::ivec2 corner = ToPixels(aPart.Position), size = ToPixels(aPart.Size);
    Picture::CheckSize(size.x, size.y);
    const glm::ivec2 all = aFrom ? glm::ivec2(aFrom->Width(), aFrom->Height()) : glm::ivec2(Screen::Size());
    // The part that is there: for a corner at (-10, 0) and a size of 100 x 50, it begins at (0, 0)
    // and is 90 x 50. Its rows are then copied to x = 10 of the whole picture.
    const glm::ivec2 from = glm::max(corner, 0), part = glm::min(corner + size, all) - from;
    const bool isSeen = part.x > 0 && part.y > 0;
    PixelTexture *seen = isSeen ? PixelTexture::Capture({Vector2(from), Vector2(part)}, aFrom) : nullptr;
    if (part == size) return seen;

    Picture whole(size.x, size.y);
    for (int32_t y = 0; isSeen && y < part.y; ++y)
        std::copy_n(&seen->Content().At(0, y), part.x, &whole.At(from.x - corner.x, from.y - corner.y + y));
    Destroy(seen);
    return New<PixelTexture>("capture", std::move(whole));
}
}

// A photo that has been destroyed leaves its entry behind, but gives none here, so its name can be
// used again.
PixelTexture *ScreenCaptureAgent::Find(const std::string &aPhotoName) const
{
    const auto found = mPhotos.find(aPhotoName);
    return found == mPhotos.end() ? nullptr : found->second.Get();
}

// The name and the callback are taken by value, as the routine goes on after the caller's own may
// be gone.
Routine ScreenCaptureAgent::ScreenCapture(Vector2 aCenter, Vector2 aSize, std::string aPhotoName,
                                          PhotoCallback aCallback)
{
    co_await EndOfFrame();
    // Checked after the wait, so that it also finds a photo which another routine took at the end
    // of this same frame.
    if (Find(aPhotoName)) throw std::invalid_argument("there is a photo \"" + aPhotoName + "\" already");
    PixelTexture *photo = Capture({aCenter, aSize}, nullptr);
    mPhotos[aPhotoName] = photo;
    if (!aCallback.IsGone()) aCallback(aPhotoName, photo);
}

void ScreenCaptureAgent::SetTexture(RawImage *aRawImage, const std::string &aPhotoName) const
{
    PixelTexture *photo = Find(aPhotoName);
    if (!aRawImage || !photo) return;
    aRawImage->SetTexture(photo);
    aRawImage->SetNativeSize();
}

void ScreenCaptureAgent::SaveTexture(const std::string &aPhotoName, const PathCallback &aCallback)
{
    const PixelTexture *photo = Find(aPhotoName);
    if (!photo) return;
    if (!FileUtils::IsFileName(aPhotoName)) return Log::Warn("a photo can't be saved as \"" + aPhotoName + "\"");
    // The routine holds a share of the picture, which lasts even if the photo is destroyed during
    // the write.
    Start(Save(EnvPath::PersistData() + "/" + aPhotoName + ".png", photo->Share(), aCallback));
}

Routine ScreenCaptureAgent::Save(std::string aPath, std::shared_ptr<const Picture> aPhoto, PathCallback aCallback)
{
    Task<bool> work(
        [&]
        {
            Files::Write(aPath, aPhoto->ToPng());
            return true;
        });
    // The task uses the path and the picture of this routine by reference, so they mustn't go
    // before it is done. A shared_ptr calls its deleter even for a null pointer; declared after
    // the task, it waits before anything the task uses is destroyed.
    const std::shared_ptr<void> end(nullptr, [&](void *) { work.Wait(); }); // also if the game begins anew meanwhile
    co_await Until([&] { return work.IsDone(); });
    if (Guard("a photo", [&] { work.Result(); }) && !aCallback.IsGone()) aCallback(aPath);
}

Texture *ScreenCaptureAgent::CameraCapture(Camera *aCamera, const Rect &aRect, const std::string &aFileName)
{
    if (!aCamera) return nullptr;
    const glm::ivec2 size = ToPixels(aRect.Size);
    auto *target = New<RenderTexture>("photo", size.x, size.y);
    // Asked for this early, so that no way out below leaves the target behind.
    Destroy(target); // at the end of the frame
    // The camera's object stays active afterwards.
    aCamera->Owner().SetActive(true);
    aCamera->DrawOn(target);
    PixelTexture *photo = Capture(aRect, target);
    // The photo isn't in mPhotos, so Clear doesn't end it.
    if (Guard("a photo", [&] { Files::Write(aFileName, photo->ToPng()); })) return photo;
    Destroy(photo);
    return nullptr;
}

void ScreenCaptureAgent::Clear()
{
    // Saves that still run here are stopped first. Each waits for its write as it ends, but no
    // longer calls back.
    StopRoutines();
    for (const auto &[name, photo] : mPhotos) Destroy(photo);
    mPhotos.clear();
}
