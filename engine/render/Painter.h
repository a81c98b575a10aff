#pragma once

#include "engine/render/Crop.h"
#include "engine/render/Lighting.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <optional>

namespace Engine
{
/// What triangles are drawn with.
struct Paint
{
    /// Masks let what is drawn later show only where they are.
    enum class EMask : uint8_t
    {
        NONE,
        BEGIN,
        BEGIN_UNSEEN, // the mask itself is not drawn
        END,
    };

    Engine::Material *Material = nullptr; // none: as the picture is
    Texture *Picture = nullptr;           // none: white
    /// The picture holds distances to the edges of letters: `Vertex::Extra` has the one to draw up to, and how soft.
    bool IsDistance = false;
    /// No triangle has corners of different colours.
    bool IsFlat = true;
    bool NeedsMipmaps = false;
    /// Triangles of a few pixels, which are soon drawn.
    bool IsFine : 1 = false;
    /// Is drawn within an `Inset`, and covers nothing there by being nearer.
    bool IsInset : 1 = false;
    /// Shows how bright all is, without the colours.
    bool IsGray : 1 = false;
    /// The surface of a body: covers what is behind it, and is seen from its front alone, unless its material says
    /// else.
    bool IsSolid = false;
    EMask Mask = EMask::NONE;
    /// Within so many masks.
    uint8_t MaskDepth = 0;
    static constexpr uint8_t ALL_PASSES = UINT8_MAX;
    /// The only one of its shader's that is drawn.
    uint8_t Pass = ALL_PASSES;

    bool operator==(const Paint &) const = default;
};

/// A place among flat pictures. What is added there is drawn as one of them, in the order in which it comes: bodies
/// too, with the colour and the picture of their materials, but without light.
struct Inset
{
    /// Comes on top of all colours.
    Pixel Tint{255};
    /// All that can be seen of it, in the world. None is everything.
    std::optional<Crop> Window;
    /// Within so many masks.
    uint8_t MaskDepth = 0;
    bool IsGray = false;
};

/// Draws triangles in the order in which they come, with as few calls as that allows.
class Painter
{
public:
    Painter();
    ~Painter();
    Painter(const Painter &) = delete;

    /// From the world to what is drawn on: x and y from -1 to 1 from edge to edge. A unit of the world is so many
    /// pixels large, with perspective where it is one unit away. One that is mirrored shows the fronts of things all
    /// the same.
    void SetView(const Matrix &aToView, float aPixelsPerUnit, bool aIsMirrored = false);
    const Matrix &ToView() const { return mToView; }
    float PixelsPerUnit(const Vector3 &aPoint) const
    {
        return mPixelsPerUnit /
               (mToView[0].w * aPoint.x + mToView[1].w * aPoint.y + mToView[2].w * aPoint.z + mToView[3].w);
    }

    /// In the world.
    void Add(const Quad &aQuad, const Paint &aPaint);
    /// Room for so many: to be filled in before anything else is added.
    std::span<Quad> Add(size_t aCount, const Paint &aPaint);
    /// A part of a mesh, from its space to the world. Small ones are put together, unless they have a pose.
    void Add(Mesh &aMesh, size_t aPart, Material *aMaterial, const Matrix &aToWorld, const MeshBuffer *aPose = nullptr);
    /// So many indices of the mesh, from the given one on; from the mesh's space to the world.
    void Draw(const MeshBuffer &aMesh, size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToWorld);
    /// Over all that is drawn on, whatever the view.
    void Fill(const Paint &aPaint);
    /// Behind all that has been drawn. The square from -1 to 1 gives the shader its `place` by that way.
    void FillBehind(const Paint &aPaint, const Matrix &aToPlace);
    /// All that is added until the end of it is in there.
    void Begin(const Inset &aInset);
    void EndInset();
    /// Draws what has been added.
    void Flush();

    Engine::Lighting &Lighting() { return mLighting; }
    /// How light falls on what is added from now on.
    void Receive(const Reception &aReception);
    /// From now on, all leaves its depth alone in the map that is drawn on.
    void BeginShadows();
    void EndShadows();

    /// What the target has besides colours, once something has needed that.
    struct Layers
    {
        bool HasMasks = false, HasDepth = false;
    };
    /// Those of another one, as it is drawn on from now on.
    Layers Exchange(const Layers &aLayers) { return std::exchange(mLayers, aLayers); }
    /// All is drawn with this shader in place of its own; none ends that.
    void Replace(Shader *aShader) { mReplacement = aShader; }

private:
    struct Run
    {
        Engine::Paint Paint;
        size_t End; // of its quads or indices
        size_t EndOfFirst;
    };
    /// From a mesh's space to the picture, and to the world.
    struct Way
    {
        Matrix ToView, ToWorld{1};
        bool HasDepth = true;
    };

    /// Adds a mesh as pictures, in the order of its triangles.
    void AddFlat(const Mesh &aMesh, const Mesh::Indices &aPart, Material *aMaterial, const Matrix &aToWorld);
    /// Tints and cuts what has been added to the inset since the last time.
    void FitInset();
    void DrawSquare(float aDepth, const Paint &aPaint, const Way &aWay);
    /// The picture is seen smaller than it is on a triangle in the world.
    bool IsSmall(const MeshVertex &aOne, const MeshVertex &aTwo, const MeshVertex &aThree,
                 const Texture &aPicture) const;
    void Join(const Paint &aPaint, size_t aEnd);
    /// Of the buffer in use, which belongs to a thing.
    void DrawKept(size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToWorld);
    Programs &ProgramsFor(const Paint &aPaint);
    void DrawIndices(size_t aFirst, size_t aCount, const Paint &aPaint, const Way &aWay);
    void DrawTriangles(size_t aFirst, size_t aCount, bool aIsFine);
    void Count(size_t aCount, const Material *aMaterial, const Program &aProgram);
    void UseDepth(ShaderText::EDepth aDepth);

    Matrix mToView{1};
    float mPixelsPerUnit = 1;
    Vector2 mHalf{}; // the size of what is drawn on, in pixels
    bool mIsMirrored = false;
    // Either quads or small meshes are waiting.
    std::vector<Quad> mQuads;
    std::vector<MeshVertex> mVertices;
    std::vector<uint32_t> mIndices;
    std::vector<Run> mRuns;
    bool mAreRunsLit = false; // some of them; others look alike in any light
    std::optional<Inset> mInset;
    size_t mFitted = 0; // so many quads are tinted and cut for it already
    MeshBuffer mQuadBuffer, mMeshBuffer;
    const std::shared_ptr<Programs> mStandard = Programs::Standard();
    Programs mDistance;
    Ref<Shader> mReplacement;
    Engine::Lighting mLighting;
    Reception mReception, mAsked; // as shaders need it, and as it was given
    bool mIsCasting = false;
    uint32_t mWhite = 0; // OpenGL's number of a texture
    Layers mLayers;
    std::pair<const Material *, const Program *> mLast;  // that something was drawn with
    size_t mPortion = SIZE_MAX, mPortionLeft = SIZE_MAX; // indices until the card is told to begin
};
}
