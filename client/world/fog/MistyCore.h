#pragma once

#include "client/core/SingletonMono.h"
#include "client/world/fog/FogImage.h"
#include "client/world/fog/MistyRevealer.h"
#include "engine/core/Task.h"
#include "engine/render/PixelTexture.h"

#include <optional>

namespace Quillmark::Game::Adventure
{
/// The fog over a world in the plane of x and y: where revealers are, one sees; where they have been, it stays
/// explored. At most ten times a second another thread works that out, which no frame waits for.
class MistyCore : public Framework::SingletonMono<MistyCore>
{
public:
    using Vector3 = Engine::Vector3;
    using Revealer = std::shared_ptr<IMistyRevealer>;

    /// Lays fog over a world around that place; earlier fog and its revealers go. What lies around the explored places,
    /// as far as a player sees, is lifted already. The ratio is for whoever draws the fog.
    void Init(const Vector3 &aPos, float aWorldSizeWidth, float aWorldSizeHeight, float aRatio, float aPlayerRadius,
              const std::vector<Vector3> &aExploredPosArr);

    /// Revealers count from the next change of the picture on. None is let pass. One that was added twice goes with the
    /// first `RemoveRevealer`.
    static void AddRevealer(const Revealer &aRevealer);
    static void RemoveRevealer(const Revealer &aRevealer);

    // As the picture shows it; beyond its edges as at the nearest one. Without fog, neither is true.
    bool IsVisible(const Vector3 &aPos) const;
    bool IsExplored(const Vector3 &aPos) const;

    /// Waits for what the other thread does, and takes all fog away.
    void Dispose();

    float Ratio() const { return mRatio; }
    /// How far the picture has gone from its start to its target, from 0 to 1.
    float BlendFactor() const { return mBlendFactor; }
    float WorldSizeWidth() const { return mWorldSizeWidth; }
    float WorldSizeHeight() const { return mWorldSizeHeight; }
    /// The picture, as `FogImage` makes it. None without fog.
    Engine::Texture *Texture() const { return mTexture.Get(); }
    /// How much of the texture the world covers, from the lower left corner on.
    Engine::Vector2 Part() const;

    void OnUpdate() override;
    void OnDestroy() override { Dispose(); }

    /// 1 if there is none below.
    static int32_t GetNearestPower2(int32_t aNum);

private:
    using Spots = std::vector<FogImage::Spot>;

    Engine::Vector2 ToTexture(const Vector3 &aPos) const;
    /// What somebody there lights who sees so many units far.
    FogImage::Spot SpotAt(const Vector3 &aPos, float aRadius) const;
    Engine::Pixel PixelAt(const Vector3 &aPos) const;
    void AskForUpdate();
    void UpdateTexture();

    static std::vector<Revealer> mRevealers;

    float mWorldSizeWidth = 512, mWorldSizeHeight = 512;
    Engine::Vector2 mOrigin{};
    float mWorldToTex = 1; // pixels of a unit
    float mRatio = 0;
    float mBlendFactor = 0;
    double mNextUpdate = 0;
    double mElapsed = 0; // seconds that the last change took
    Engine::Ref<Engine::PixelTexture> mTexture;

    // The other thread has both while there is a task.
    std::optional<FogImage> mImage;
    Spots mSpots;
    bool mIsChanged = false;
    std::optional<Engine::Task<double>> mUpdate;
};
}
