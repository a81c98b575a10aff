#pragma once

#include "engine/render/RenderTexture.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
class Drawable;

/// What surfaces mirror that are in the box around it: a picture of all its surroundings, seen from its object.
class ReflectionProbe : public Component
{
public:
    enum class ESlicing : int32_t
    {
        ALL_AT_ONCE,
        SIDE_BY_SIDE, // one in each frame: none of them takes long
    };

    /// Along the axes of the world, relative to the object. Of several boxes around a thing, the smallest counts.
    Vector3 BoxCenter{}, BoxSize{10};
    /// A cube. Without one, it draws its own as soon as it can.
    Texture *Picture() const { return mPicture.Get(); }
    void SetPicture(Texture *aPicture) { mPicture = aPicture; }
    /// None if it has drawn that itself: its copies see something else.
    Texture *GivenPicture() const { return Picture() == mOwn.Get() ? nullptr : Picture(); }

    // How it is drawn.
    bool IsHdr = true;  // what shines brighter than white does so in the mirror too
    int32_t Size = 128; // of each side, in pixels
    ESlicing Slicing = ESlicing::ALL_AT_ONCE;
    int32_t Layers = ~0;
    float Near = 0.1f, Far = 1000;
    Color Background{0, 0, 0, 1};

    /// Draws it anew, together with this frame, however often it is called.
    void Render() { mIsOld = true; }

    /// The one whose box is around the middle of a thing, or none.
    static ReflectionProbe *For(const Drawable &aThing);
    /// In the world.
    Bounds Box() const { return {Transform().Position() + BoxCenter, glm::abs(BoxSize) * 0.5f}; }

    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnEnd() override;

private:
    void Draw();
    /// Makes what it draws with and on.
    void Prepare();

    Ref<Texture> mPicture;
    Ref<RenderTexture> mOwn;
    Ref<SceneObject> mEye; // in no scene, so that it draws nothing by itself
    bool mIsOld = false;
    int32_t mNext = 6; // the side that is drawn next; 6: all are there
};
}
