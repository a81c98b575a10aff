/*
 * Keeps the picture of the fog over a world and answers from it what is seen and explored.
 * OnUpdate asks for a new picture at most every tenth of a second; a task then works on mImage and
 * mSpots, which OnUpdate leaves alone until it is done, and a later frame copies the result into
 * the texture. PixelAt reads that texture and not the image, which may be half done.
 */
#include "client/world/fog/MistyCore.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <bit>
#include <cmath>
#include <cstring>

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::Game::Adventure
{
static const auto description = Describe<MistyCore, Component>("Quillmark.Game.Adventure.MistyCore")
                                    .Property<&MistyCore::Instance>()
                                    .Members<&MistyCore::Init, &MistyCore::AddRevealer, &MistyCore::RemoveRevealer,
                                             &MistyCore::IsVisible, &MistyCore::IsExplored, &MistyCore::Dispose>()
                                    .Defaults<&MistyCore::Init>({Value()})
                                    .Property<&MistyCore::Ratio>()
                                    .Property<&MistyCore::BlendFactor>()
                                    .Property<&MistyCore::WorldSizeWidth>()
                                    .Property<&MistyCore::WorldSizeHeight>()
                                    .Property<&MistyCore::Texture>();

namespace
{
constexpr float BLEND_TIME = 0.3f; // seconds from the start to the target
constexpr double UPDATE_FREQUENCY = 0.1;
constexpr uint8_t LIFTED = 64;    // of 255: clouds hide what is lit less
constexpr float LEAST_RADIUS = 2; // pixels: soft edges leave nothing of less
}

std::vector<MistyCore::Revealer> MistyCore::mRevealers;

// 300 gives 512, and 256 stays.
int32_t MistyCore::GetNearestPower2(int32_t aNum) { return aNum > 1 ? int32_t(std::bit_ceil(uint32_t(aNum))) : 1; }

void MistyCore::Init(const Vector3 &aPos, float aWorldSizeWidth, float aWorldSizeHeight, float aRatio,
                     float aPlayerRadius, const std::vector<Vector3> &aExploredPosArr)
{
    // A task still running would use the image that is replaced below. This also clears the
    // revealers, so they have to be added after Init.
    Dispose();
    const float larger = std::max(aWorldSizeWidth, aWorldSizeHeight), worldToTex = FogImage::WIDTH / larger;
    const auto isSize = [](float aSize) { return aSize > 0 && std::isfinite(aSize); };
    if (!isSize(aWorldSizeWidth) || !isSize(aWorldSizeHeight) || !isSize(worldToTex))
        return Log::Fatal("WorldSize can't less and equal than 0.");

    Transform().SetLocalPosition(aPos);
    mWorldSizeWidth = aWorldSizeWidth;
    mWorldSizeHeight = aWorldSizeHeight;
    mWorldToTex = worldToTex;
    mOrigin = Vector2(Transform().Position()) - Vector2(aWorldSizeWidth, aWorldSizeHeight) * 0.5f;
    mRatio = aRatio;
    // The height goes up to a power of two, so the world may fill only the lower part of the
    // image: 300 rows of 512, say. Part tells how much.
    mImage.emplace(GetNearestPower2(int32_t(aWorldSizeHeight / larger * FogImage::WIDTH)));
    mSpots.clear();
    for (const Vector3 &place : aExploredPosArr) mSpots.push_back(SpotAt(place, aPlayerRadius));
    mImage->Renew(mSpots, 0);
    auto *texture = New<PixelTexture>("fog", Picture(FogImage::WIDTH, mImage->Height()));
    texture->HasColors = false;
    mTexture = texture;
    // Sets the blend factor to 0, so the 1 has to come after.
    UpdateTexture();
    mBlendFactor = 1; // nobody sees clouds lift from where they never were
}

Vector2 MistyCore::ToTexture(const Vector3 &aPos) const { return (Vector2(aPos) - mOrigin) * mWorldToTex; }

// At an eighth of a pixel for each unit, a radius of 8 would be 1 pixel and becomes 2; a radius of
// 1 becomes 1 pixel, and 0 stays 0.
FogImage::Spot MistyCore::SpotAt(const Vector3 &aPos, float aRadius) const
{
    const Vector2 pixel = ToTexture(aPos);
    // Where a pixel is more than a unit, it may be more than somebody sees.
    return {pixel.x, pixel.y, std::max(aRadius * mWorldToTex, std::min(aRadius, LEAST_RADIUS))};
}

Vector2 MistyCore::Part() const
{
    const Vector2 pixels = Vector2(mWorldSizeWidth, mWorldSizeHeight) * mWorldToTex;
    return mTexture ? pixels / Vector2(mTexture->Width(), mTexture->Height()) : Vector2(1);
}

void MistyCore::AddRevealer(const Revealer &aRevealer)
{
    if (aRevealer) mRevealers.push_back(aRevealer);
}

void MistyCore::RemoveRevealer(const Revealer &aRevealer) { std::erase(mRevealers, aRevealer); }

void MistyCore::OnUpdate()
{
    mBlendFactor = std::min(mBlendFactor + Time::Delta() / BLEND_TIME, 1.0f);
    if (!mImage) return;
    if (mUpdate)
    {
        if (!mUpdate->IsDone()) return;
        mElapsed = mUpdate->Result();
        mUpdate.reset();
        if (mIsChanged) UpdateTexture();
    }
    else if (Time::Now() > mNextUpdate)
    {
        mNextUpdate = Time::Now() + UPDATE_FREQUENCY;
        AskForUpdate();
    }
}

void MistyCore::AskForUpdate()
{
    mSpots.clear();
    for (const Revealer &revealer : mRevealers)
        if (revealer->IsValid()) mSpots.push_back(SpotAt(revealer->GetPosition(), revealer->GetRadius()));
    // Guesses how far the fade will be when the picture is done, as if it took as long as the last
    // one: 0.5 and 0.03 seconds give 0.6. The new start is then close to what is on screen, and
    // the fade can begin again at 0 without a visible jump.
    const float progress = std::min(mBlendFactor + float(mElapsed) / BLEND_TIME, 1.0f);
    mUpdate.emplace(
        [this, progress]
        {
            const double start = Time::Real();
            mIsChanged = mImage->Renew(mSpots, progress);
            return Time::Real() - start;
        });
}

void MistyCore::UpdateTexture()
{
    std::memcpy(mTexture->Change().data(), mImage->Pixels().data(), mImage->Pixels().size());
    mBlendFactor = 0;
}

Pixel MistyCore::PixelAt(const Vector3 &aPos) const
{
    if (!mTexture) return {};
    const Vector2 pixel = ToTexture(aPos);
    // The limit comes before the conversion, as a float beyond the range of int32_t has no defined
    // result.
    const auto within = [](float aPlace, int32_t aCount) // 0 also for what is no number
    { return aPlace > 0 ? int32_t(std::nearbyint(std::min(aPlace, float(aCount - 1)))) : 0; };
    return mTexture->Content().At(within(pixel.x, mTexture->Width()), within(pixel.y, mTexture->Height()));
}

bool MistyCore::IsVisible(const Vector3 &aPos) const
{
    const Pixel pixel = PixelAt(aPos);
    // Red is the start and blue the target, so a place stays visible while it fades either way:
    // 200 and 0 count, 64 and 64 don't.
    return std::max(pixel.r, pixel.b) > LIFTED;
}

// Green is the start alone: what is lit for the first time doesn't count before the start has
// moved towards it.
bool MistyCore::IsExplored(const Vector3 &aPos) const { return PixelAt(aPos).g > 0; }

void MistyCore::Dispose()
{
    mUpdate.reset(); // waits for the other thread
    // Only now, as the task writes into it.
    mImage.reset();
    mRevealers.clear();
    DestroyNow(mTexture);
}
}
