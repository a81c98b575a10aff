/*
 * Gathers quads and small meshes in world space and draws them in the order in which they came,
 * with neighbours of the same paint in one call. Add appends corners, Join extends the last run or
 * begins another, and Flush uploads what waits and sends each run through DrawIndices, which sets
 * the state for each pass. Outside an inset, large or posed meshes flush first and are drawn at
 * once. Waiting triangles are drawn with the view, light and flags in force at the flush, so those
 * may change only once nothing that depends on them waits.
 */
#include "engine/render/Painter.h"

#include "engine/render/FrameCost.h"
#include "engine/render/Screen.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{
FrameCost FrameCost::Now, FrameCost::Last;
bool FrameCost::IsTimed = false;

namespace
{
// `extra.x` is the distance to draw up to and `extra.y` the least softness. At one texel to a
// pixel both ways, soft is (1 + 1) * 0.3 / 16 = 0.0375, so an edge at 0.5 fades in from 0.4625 to
// 0.5375.
constexpr const char *DISTANCE = R"(
#pragma fragment
void main()
{
    // A pixel covers so many texels, each a sixteenth of the way from 0 to 1; edges are softened over about one.
    vec2 texels = fwidth(uv) * vec2(textureSize(_MainTex, 0));
    float soft = max(extra.y, (texels.x + texels.y) * 0.3 / 16.0);
    float distance = texture(_MainTex, uv).r;
    result = tint * smoothstep(max(extra.x - soft, 0.0), extra.x + soft, distance);
})";

// With MULTIPLY the result is source * target + target * (1 - alpha), so a pixel with no colour
// and no alpha leaves the target as it was.
void Blend(ShaderText::EBlend aBlend, bool aIsSolid)
{
    using enum ShaderText::EBlend;
    if (aBlend == NONE || (aBlend == USUAL && aIsSolid))
    {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    // Colours are multiplied by alpha already. Light that is added covers nothing, wherever the picture is shown.
    if (aBlend == ADD) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
    else glBlendFunc(aBlend == MULTIPLY ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// Makes the texture on the first call, while its number is still 0, and leaves it bound to unit 0.
// Shaders can then look up and multiply by 1 where a paint has no picture.
void UseWhite(GLuint &aTexture)
{
    glActiveTexture(GL_TEXTURE0);
    if (!aTexture)
    {
        constexpr Pixel WHITE(255);
        glGenTextures(1, &aTexture);
        glBindTexture(GL_TEXTURE_2D, aTexture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &WHITE);
        // As all others are: for each way of looking up, the card makes a program of its own.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        // The usual filter for smaller sizes needs mipmaps. With only one level the texture would
        // be incomplete and would not read as white.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    }
    glBindTexture(GL_TEXTURE_2D, aTexture);
}

/// Fronts go clockwise, and the other way round in a mirror.
void ShowSides(const Paint &aPaint, const Matrix &aToWorld, bool aIsMirrored)
{
    // Only solid paints are culled, so only for them does it matter that a matrix with a negative
    // determinant turns the corners round. Two turns, by the matrix and by the mirror, cancel out.
    // Joined meshes come with the identity here, as Add has turned their corners already.
    const bool isTurned = aPaint.IsSolid && glm::determinant(glm::mat3(aToWorld)) < 0;
    glFrontFace(isTurned != aIsMirrored ? GL_CCW : GL_CW);
    if (!aPaint.IsSolid || (aPaint.Material && aPaint.Material->TwoSided)) glDisable(GL_CULL_FACE);
    else glEnable(GL_CULL_FACE);
}

/// Counts the masks around each pixel.
void Mask(const Paint &aPaint, bool &aHasCounts)
{
    using enum Paint::EMask;
    const bool isSeen = aPaint.Mask == NONE;
    glColorMask(isSeen, isSeen, isSeen, isSeen);
    if (aPaint.Mask == NONE && aPaint.MaskDepth == 0)
    {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    // The counts are cleared when a mask is first needed on this target, so targets without masks
    // don't pay for it.
    if (!std::exchange(aHasCounts, true)) glClear(GL_STENCIL_BUFFER_BIT);
    glEnable(GL_STENCIL_TEST);
    // A mask at depth 0 raises the pixels it covers from 0 to 1. What is inside has depth 1 and
    // passes there alone. END, again with depth 0, looks for 1 and lowers it to 0. Where triangles
    // of one mask overlap, the second finds 1 instead of 0 and doesn't count again.
    glStencilFunc(GL_EQUAL, aPaint.Mask == END ? aPaint.MaskDepth + 1 : aPaint.MaskDepth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, aPaint.Mask == NONE ? GL_KEEP : aPaint.Mask == END ? GL_DECR : GL_INCR);
}
}

// Needs a current OpenGL context, as state is set right here.
Painter::Painter() : mDistance("", DISTANCE, ShaderText::Read(DISTANCE))
{
    glDepthFunc(GL_LEQUAL);        // further passes of a shader draw at the same place
    glVertexAttrib3f(4, 0, 0, -1); // normals of what has none
    // Without a graphics card the processor's other cores draw, and begin only when told. A card is better left alone.
    constexpr size_t PORTION = 3500 * 6; // some ms of work
    if (Screen::IsDrawnByProcessor()) mPortion = mPortionLeft = PORTION;
}

Painter::~Painter()
{
    Programs::Forget();
    if (mWhite) glDeleteTextures(1, &mWhite);
}

void Painter::SetView(const Matrix &aToView, float aPixelsPerUnit, bool aIsMirrored)
{
    // What waits is in world space and needs the old view to be drawn.
    Flush();
    mToView = aToView;
    mPixelsPerUnit = aPixelsPerUnit;
    mIsMirrored = aIsMirrored;
    const auto length = [&](int aRow)
    { return glm::length(Vector3(aToView[0][aRow], aToView[1][aRow], aToView[2][aRow])); };
    // The length of a row is how far one unit of the world goes in x or y, where -1 to 1 is the
    // whole target. At 100 pixels per unit and a length of 0.25, half the width is 400 pixels.
    mHalf = aPixelsPerUnit / Vector2(length(0), length(1));
    // Both are reset together, so that the early return in Receive compares with what really is in
    // force.
    mAsked = {};
    mReception = mLighting.Simplify({}); // the last view may have had other lights
}

// Compares the two edges that meet in the second corner, in pixels and in texels. An edge over 64
// texels counts as small up to 44.8 pixels. The comparison is negated so that a NaN, from a corner
// that has no finite place on the picture, counts as small too and keeps the mipmaps.
bool Painter::IsSmall(const MeshVertex &aOne, const MeshVertex &aTwo, const MeshVertex &aThree,
                      const Texture &aPicture) const
{
    const auto see = [&](const MeshVertex &aVertex)
    {
        const Vector4 seen = mToView * Vector4(aVertex.Position, 1);
        return Vector2(seen) * mHalf / seen.w;
    };
    const Vector2 middle = see(aTwo), size(aPicture.Width(), aPicture.Height());
    const auto isSmall = [&](const MeshVertex &aEnd)
    { return !(glm::distance(see(aEnd), middle) > glm::length((aEnd.Uv - aTwo.Uv) * size) * 0.7f); };
    return isSmall(aOne) || isSmall(aThree);
}

/// What is painted alike goes on with the last run.
void Painter::Join(const Paint &aPaint, size_t aEnd)
{
    // Takes over the marks of the inset and starts again. IsInset is set by then, so this happens
    // once.
    if (mInset && !aPaint.IsInset)
    {
        Paint inset = aPaint;
        inset.IsInset = true;
        inset.MaskDepth = mInset->MaskDepth;
        inset.IsGray = mInset->IsGray;
        return Join(inset, aEnd);
    }
    if (!mRuns.empty())
    {
        Paint &last = mRuns.back().Paint;
        Paint alike = aPaint;
        // Differing needs for mipmaps don't part a run: it uses them as soon as one of its members
        // does.
        alike.NeedsMipmaps = last.NeedsMipmaps;
        if (alike.Material != last.Material && alike.Material && last.Material &&
            alike.Material->LooksLike(*last.Material))
            alike.Material = last.Material;
        if (alike == last)
        {
            last.NeedsMipmaps |= aPaint.NeedsMipmaps;
            mRuns.back().End = aEnd;
            return;
        }
    }
    // Both ends are equal at first. When End has moved on by the flush, the run was joined from
    // several.
    mRuns.push_back({aPaint, aEnd, aEnd});
    // Lets Receive leave the waiting runs alone when none of them would look different in another
    // light.
    mAreRunsLit |=
        std::ranges::any_of(ProgramsFor(aPaint).Text().Passes, [&](const ShaderText::Pass &aPass)
                            { return Programs::KnowsLight(aPass, uint32_t(aPaint.IsSolid) * Programs::SOLID); });
}

void Painter::Add(const Quad &aQuad, const Paint &aPaint) { Add(1, aPaint).front() = aQuad; }

// With 990 quads waiting, 20 more flush first and then start at 0. A single request above the
// limit still gets its room, in a batch of its own. A count of 0 gives an empty span and makes no
// run.
std::span<Quad> Painter::Add(size_t aCount, const Paint &aPaint)
{
    constexpr size_t MOST = 1000; // stay in the processor's caches, and give the card its work early
    if (!mIndices.empty() || mQuads.size() + aCount > MOST) Flush();
    const size_t first = mQuads.size();
    mQuads.resize(first + aCount);
    if (aCount > 0) Join(aPaint, mQuads.size());
    return std::span(mQuads).subspan(first);
}

// Takes one of three ways: within an inset the part becomes quads, a large or special one is drawn
// at once from the mesh's own buffers, and a small one is copied into the waiting list, already in
// world space.
void Painter::Add(Mesh &aMesh, size_t aPart, Material *aMaterial, const Matrix &aToWorld, const MeshBuffer *aPose)
{
    constexpr size_t SMALL = 256; // vertices: as many take as long as a call of their own
    const std::vector<MeshVertex> &vertices = aMesh.Vertices();
    const Mesh::Indices &indices = aMesh.Parts()[aPart];
    if (indices.empty()) return;
    if (mInset) return AddFlat(aMesh, indices, aMaterial, aToWorld);

    // For shadows, most are alike.
    if (mIsCasting && aMaterial && !aMaterial->Shader && !aMaterial->TwoSided && !aMaterial->HasKeyword("CUTOUT"))
        aMaterial = nullptr;
    static const PropertyName PICTURE("_MainTex");
    const Ref<Texture> *texture = aMaterial ? aMaterial->Textures.Find(PICTURE) : nullptr;
    Texture *picture = texture ? texture->Get() : nullptr;
    Paint paint{.Material = aMaterial,
                .Picture = picture,
                .IsFlat = false,
                .NeedsMipmaps = picture && picture->HasMipmaps,
                .IsSolid = true};
    const Shader *shader = aMaterial ? aMaterial->Shader.Get() : nullptr;
    const bool isFaded = aMaterial && aMaterial->IsSeenThrough(); // it may also be seen through others like it
    if (vertices.size() > SMALL || (shader && shader->Text().KnowsMeshes) || mReplacement || aPose || isFaded)
    {
        // What waits came earlier and has to be drawn earlier. Flush also sets buffers of its own,
        // so those of the mesh are chosen after it.
        Flush();
        const auto [first, count] = aMesh.Use(aPart);
        if (aPose) aPose->Use();
        return DrawKept(first, count, paint, aToWorld);
    }

    // A flush draws either quads or meshes, and the ends of runs count one or the other, so the
    // two never wait together.
    if (!mQuads.empty()) Flush();
    const auto first = uint32_t(mVertices.size());
    const glm::mat3 turn(aToWorld);
    // Normals stay upright on surfaces that are stretched.
    const glm::mat3 upright(glm::cross(turn[1], turn[2]), glm::cross(turn[2], turn[0]), glm::cross(turn[0], turn[1]));
    // The dot product is the determinant of `turn`. Stretched by 2 along x, `upright` scales by
    // (1, 2, 2): the normal (1, 1, 0) becomes (1, 2, 0), at a right angle to the stretched
    // surface's (2, -1, 0). In a mirroring matrix these normals point the wrong way, which `side`
    // undoes. They are not brought back to length 1 here.
    const bool isMirrored = glm::dot(upright[0], turn[0]) < 0;
    const float side = isMirrored ? -1 : 1;
    mVertices.resize(first + vertices.size());
    MeshVertex *to = mVertices.data() + first;
    for (const MeshVertex &vertex : vertices)
    {
        *to = vertex;
        to->Position = turn * vertex.Position + Vector3(aToWorld[3]);
        to->Normal = upright * vertex.Normal * side;
        to->Tangent = Vector4(turn * Vector3(vertex.Tangent), vertex.Tangent.w);
        ++to;
    }
    const size_t firstIndex = mIndices.size();
    for (const uint32_t index : indices) mIndices.push_back(first + index);
    static const PropertyName LIE("_MainTex_ST");
    // One or two triangles are cheap to measure, and the first stands for both. Mipmaps are needed
    // only with a picture, and that comes from the material, so neither pointer is null here. With
    // a `_MainTex_ST` the corners' Uv alone don't tell how large the picture is shown.
    if (paint.NeedsMipmaps && indices.size() <= 6 && !aMaterial->Vectors.Find(LIE)) // such as the tiles of maps
    {
        const auto corner = [&](size_t aNumber) { return mVertices[mIndices[firstIndex + aNumber]]; };
        paint.NeedsMipmaps = IsSmall(corner(0), corner(1), corner(2), *picture);
    }
    // Flush draws with the identity, which turns nothing, so mirrored triangles have to get their
    // usual direction back here.
    if (isMirrored)
        for (size_t i = firstIndex; i + 2 < mIndices.size(); i += 3) std::swap(mIndices[i], mIndices[i + 1]);
    Join(paint, mIndices.size());
}

void Painter::AddFlat(const Mesh &aMesh, const Mesh::Indices &aPart, Material *aMaterial, const Matrix &aToWorld)
{
    static const PropertyName PICTURE("_MainTex"), COLOR("_Color"), LIE("_MainTex_ST");
    const bool isPlain = aMaterial && !aMaterial->Shader; // shaders see to their colours themselves
    const Color *own = isPlain ? aMaterial->Colors.Find(COLOR) : nullptr;
    const Vector4 color = own ? Vector4(own->r, own->g, own->b, own->a) : Vector4(1);
    const Vector4 *lie = aMaterial ? aMaterial->Vectors.Find(LIE) : nullptr;
    const Ref<Texture> *texture = aMaterial ? aMaterial->Textures.Find(PICTURE) : nullptr;
    Texture *picture = texture ? texture->Get() : nullptr;

    // The lists keep their memory from one call to the next, so only one thread at a time may be
    // in here.
    static std::vector<Vertex> corners;
    static std::vector<Vector3> seen; // without depth
    corners.clear();
    seen.clear();
    const Matrix toView = mToView * aToWorld;
    for (const MeshVertex &vertex : aMesh.Vertices())
    {
        const Vector4 tint = vertex.Color * color;
        corners.push_back({Vector3(aToWorld * Vector4(vertex.Position, 1)), ToPixel({tint.r, tint.g, tint.b, tint.a}),
                           lie ? vertex.Uv * Vector2(lie->x, lie->y) + Vector2(lie->z, lie->w) : vertex.Uv,
                           vertex.Extra});
        const Vector4 place = toView * Vector4(vertex.Position, 1);
        seen.emplace_back(place.x, place.y, place.w);
    }
    const bool showsAll = aMaterial && aMaterial->TwoSided;
    const bool isTurned = (glm::determinant(glm::mat3(aToWorld)) < 0) != mIsMirrored;
    const auto isFirst = [&](const Vertex &aCorner) { return aCorner.Color == corners.front().Color; };
    static std::vector<Quad> quads;
    quads.clear();
    for (size_t i = 0; i + 2 < aPart.size(); i += 3)
    {
        const uint32_t a = aPart[i], b = aPart[i + 1], c = aPart[i + 2];
        // The sign tells which way the corners go on the picture. With w in place of a division it
        // holds for corners behind the eye as well. (0, 0), (0, 1), (1, 1), all with w 1, go
        // clockwise and give -1: a front.
        const bool isFront = glm::determinant(glm::mat3(seen[a], seen[b], seen[c])) < 0;
        // Culling is done here because quads are drawn without it. The third corner comes twice,
        // so the other half of the quad covers nothing.
        if (showsAll || isFront != isTurned) quads.push_back({corners[a], corners[b], corners[c], corners[c]});
    }
    const Paint paint{.Material = aMaterial,
                      .Picture = picture,
                      .IsFlat = std::ranges::all_of(corners, isFirst),
                      .NeedsMipmaps = picture && picture->HasMipmaps};
    std::ranges::copy(quads, Add(quads.size(), paint).begin());
}

// An inset consists of quads, so only waiting meshes have to go. Quads may stay: with 40 waiting,
// mFitted is 40 and the tint and the window leave those alone.
void Painter::Begin(const Inset &aInset)
{
    if (!mIndices.empty()) Flush();
    mInset = aInset;
    mFitted = mQuads.size();
}

void Painter::EndInset()
{
    // Has to come before the reset, as it needs the tint and the window. The quads go on waiting,
    // now in their final form.
    FitInset();
    mInset.reset();
}

// Works on the quads from mFitted on and then moves mFitted to the end, so that none is tinted
// twice when a flush comes in the middle of an inset.
void Painter::FitInset()
{
    const auto begin = mQuads.begin() + ptrdiff_t(mFitted);
    if (mInset->Tint != Pixel(255))
        for (auto quad = begin; quad != mQuads.end(); ++quad)
            for (Vertex &corner : *quad) corner.Color = Times(corner.Color, mInset->Tint);
    const auto isWhole = [&](const Quad &aQuad) { return mInset->Window->Has(aQuad); };
    // The list is built anew only if some quad sticks out of the window.
    if (mInset->Window && !std::all_of(begin, mQuads.end(), isWhole))
    {
        static std::vector<Quad> before;
        before.assign(begin, mQuads.end());
        size_t next = mFitted;
        mQuads.resize(mFitted);
        // Cutting makes none, one or several quads out of one, so the ends of the runs move. With
        // mFitted at 10 and a run up to 14, one quad cut in two lets the run end at 15. Runs that
        // ended before the inset keep their ends.
        for (Run &run : mRuns)
        {
            for (; next < run.End; ++next)
            {
                const Quad &quad = before[next - mFitted];
                if (isWhole(quad)) mQuads.push_back(quad);
                else std::ranges::copy(mInset->Window->Cut(quad), std::back_inserter(mQuads));
            }
            if (run.End > mFitted) run.End = mQuads.size();
            run.EndOfFirst = std::min(run.EndOfFirst, run.End);
        }
        size_t last = 0;
        // A run that ends where the one before it ends has lost all its quads.
        std::erase_if(mRuns, [&](const Run &aRun) { return std::exchange(last, aRun.End) == aRun.End; });
    }
    mFitted = mQuads.size();
}

void Painter::Draw(const MeshBuffer &aMesh, size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToWorld)
{
    Flush();
    aMesh.Use();
    DrawKept(aFirst, aCount, aPaint, aToWorld);
}

// One thing may take several calls, for its passes or as a mask, so the difference is counted.
void Painter::DrawKept(size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToWorld)
{
    const int32_t before = FrameCost::Now.DrawCalls;
    DrawIndices(aFirst, aCount, aPaint, {mToView * aToWorld, aToWorld});
    FrameCost::Now.KeptCalls += FrameCost::Now.DrawCalls - before;
}

void Painter::DrawSquare(float aDepth, const Paint &aPaint, const Way &aWay)
{
    Flush();
    // Goes from 0..1, which serves as Uv, to -1..1, which with the identity as view is the whole
    // target.
    const auto corner = [&](float aX, float aY) {
        return Vertex{{aX * 2 - 1, aY * 2 - 1, aDepth}, Pixel(255), {aX, aY}};
    };
    const Quad quad{corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)};
    mQuadBuffer.SetQuads({&quad, 1});
    DrawIndices(0, 6, aPaint, aWay);
}

// Without depth, DrawIndices also leaves out light and the mirror.
void Painter::Fill(const Paint &aPaint) { DrawSquare(0, aPaint, {.ToView = Matrix(1), .HasDepth = false}); }

void Painter::FillBehind(const Paint &aPaint, const Matrix &aToPlace)
{
    // Depth 1 is the far end, and a cleared buffer holds 1 as well. GL_LEQUAL thus lets the square
    // through just where nothing nearer has been written.
    DrawSquare(1, aPaint, {.ToView = Matrix(1), .ToWorld = aToPlace});
}

// Different receptions may come down to the same simplified one, and then nothing is flushed.
// Where a flush is needed it comes before mReception changes, as DrawIndices reads that when it
// draws.
void Painter::Receive(const Reception &aReception)
{
    if (aReception == mAsked) return;
    mAsked = aReception;
    const Reception reception = mLighting.Simplify(aReception);
    if (reception == mReception) return;
    if (mAreRunsLit) Flush();
    mReception = reception;
}

// Call it with nothing waiting, as after SetView: mIsCasting takes effect when triangles are
// drawn, not when they are added. For the same reason EndShadows flushes before it resets the
// flag.
void Painter::BeginShadows()
{
    mIsCasting = true;
    mLayers.HasDepth = false; // has the map cleared
    UseDepth(ShaderText::EDepth::WRITE);
    // Surfaces that the sun grazes would shade themselves.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
}

void Painter::EndShadows()
{
    Flush();
    mIsCasting = false;
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Painter::Flush()
{
    if (mInset) FitInset();
    if (mRuns.empty()) return;
    // A quad is six indices, while the runs of meshes count indices themselves. Runs of quads that
    // end at 3 and 5 draw the indices 0 to 18 and 18 to 30.
    const size_t indices = mQuads.empty() ? 1 : 6;
    if (mQuads.empty()) mMeshBuffer.Set(mVertices, mIndices);
    else mQuadBuffer.SetQuads(mQuads);
    size_t begin = 0;
    for (const Run &run : mRuns)
    {
        DrawIndices(begin * indices, (run.End - begin) * indices, run.Paint, {mToView});
        FrameCost::Now.JoinedCalls += run.End > run.EndOfFirst;
        begin = run.End;
    }
    mQuads.clear();
    mVertices.clear();
    mIndices.clear();
    mRuns.clear();
    mAreRunsLit = false;
    // An inset may still be open. Its next quads start at 0 again.
    mFitted = 0;
}

void Painter::UseDepth(ShaderText::EDepth aDepth)
{
    using enum ShaderText::EDepth;
    // Before anything has written depth there is nothing to compare with, so testing is left off.
    if (aDepth == NONE || (aDepth == TEST && !mLayers.HasDepth))
    {
        glDisable(GL_DEPTH_TEST);
        return;
    }
    glEnable(GL_DEPTH_TEST);
    glDepthMask(aDepth == WRITE);
    // The first write clears the depth, and glClear obeys glDepthMask, so the mask has to be set
    // before.
    if (aDepth == WRITE && !std::exchange(mLayers.HasDepth, true)) glClear(GL_DEPTH_BUFFER_BIT);
}

// A replacement goes before the material's shader, and that before the programs for letters or
// plain pictures.
Programs &Painter::ProgramsFor(const Paint &aPaint)
{
    Shader *shader = mReplacement ? mReplacement.Get() : aPaint.Material ? aPaint.Material->Shader.Get() : nullptr;
    return shader ? *shader->Programs() : aPaint.IsDistance ? mDistance : *mStandard;
}

// Sets all state anew for each call, so it relies on nothing but the buffers that are bound. Masks
// and sides hold for the whole call; depth, program and blending are chosen for each pass.
void Painter::DrawIndices(size_t aFirst, size_t aCount, const Paint &aPaint, const Way &aWay)
{
    if (aPaint.Mask == Paint::EMask::BEGIN)
    {
        // First as a picture like others: a mask counts once where its own triangles overlap, and would hide some.
        Paint picture = aPaint;
        picture.Mask = Paint::EMask::NONE;
        DrawIndices(aFirst, aCount, picture, aWay);
    }

    Programs &programs = ProgramsFor(aPaint);
    const bool isLit = !mIsCasting && aWay.HasDepth;
    const uint32_t form = uint32_t(aPaint.IsFlat) * Programs::FLAT |
                          uint32_t(aPaint.Mask != Paint::EMask::NONE) * Programs::CUT |
                          uint32_t(aPaint.IsSolid) * Programs::SOLID | uint32_t(aPaint.IsGray) * Programs::GRAY |
                          uint32_t(mIsCasting) * Programs::CASTING |
                          uint32_t(!mReplacement && aPaint.Material && aPaint.Material->IsFaded()) * Programs::FADED;
    static const ShaderValues NONE;
    const ShaderValues &own = aPaint.Material ? *aPaint.Material : NONE;
    const int32_t usual = aPaint.IsSolid ? Material::SOLID_QUEUE : Material::CLEAR_QUEUE;
    // Unlike `aPaint.IsSolid`, this goes by the queue: a body whose material is in a later queue
    // is blended and doesn't write depth by itself.
    const bool isSolid =
        !aPaint.IsInset && (aPaint.Material ? aPaint.Material->DrawnQueue(usual) : usual) <= Material::LAST_SOLID_QUEUE;
    const bool isFaded = aPaint.IsSolid && aWay.HasDepth && aPaint.Material && aPaint.Material->IsSeenThrough();

    const ShaderText &text = programs.Text();
    if (aPaint.Picture && !aPaint.Picture->IsCube()) aPaint.Picture->Use(aPaint.NeedsMipmaps || text.ChoosesMipmaps);
    else UseWhite(mWhite);
    Mask(aPaint, mLayers.HasMasks);
    ShowSides(aPaint, aWay.ToWorld, mIsMirrored && aWay.HasDepth); // what fills a target is in no mirror
    for (size_t pass = 0; pass < text.Passes.size(); ++pass)
    {
        if (aPaint.Pass != Paint::ALL_PASSES && aPaint.Pass != pass) continue;
        ShaderText::EDepth depth = text.Passes[pass].Depth;
        if (aPaint.IsInset && depth == ShaderText::EDepth::WRITE) depth = ShaderText::EDepth::TEST;
        UseDepth(!aWay.HasDepth                       ? ShaderText::EDepth::NONE
                 : depth != ShaderText::EDepth::USUAL ? depth
                 : isSolid                            ? ShaderText::EDepth::WRITE
                                                      : ShaderText::EDepth::TEST);
        uint32_t lit = form;
        // Passes that know no light keep the same form in any light, so they need no further
        // programs for it.
        if (Programs::KnowsLight(text.Passes[pass], form))
            lit |= isLit ? mLighting.Use(mReception) : uint32_t(Programs::UNLIT);
        Program &program = programs.Get(pass, lit, {&own, &ShaderValues::Global});
        program.Use();
        program.SetPlacement(aWay.ToView, aWay.ToWorld);
        program.SetValues({&own, &ShaderValues::Global, &text.Defaults}, aPaint.IsSolid || text.ChoosesMipmaps);
        Blend(text.Passes[pass].Blend, isSolid);
        // Draws the triangles twice: first depth alone, then colours. The second time only the
        // nearest surface passes, at equal depth, thanks to GL_LEQUAL.
        if (pass == 0 && isFaded)
        {
            UseDepth(ShaderText::EDepth::WRITE); // what is nearest, which then alone is seen
            glColorMask(false, false, false, false);
            DrawTriangles(aFirst, aCount, aPaint.IsFine);
            glColorMask(true, true, true, true);
            Count(aCount, aPaint.Material, program);
        }
        DrawTriangles(aFirst, aCount, aPaint.IsFine);
        Count(aCount, aPaint.Material, program);
    }
}

// A switch is counted when either the material or the program differs from the last call's.
void Painter::Count(size_t aCount, const Material *aMaterial, const Program &aProgram)
{
    FrameCost &cost = FrameCost::Now;
    ++cost.DrawCalls;
    cost.Triangles += int32_t(aCount / 3);
    cost.Vertices += int32_t(aCount);
    const std::pair now(aMaterial, &aProgram);
    cost.MaterialSwitches += std::exchange(mLast, now) != now;
}

// With a portion of 21000, 48000 usual indices go as 21000, 21000 and 6000, with a glFlush after
// each of the first two and 15000 left for the next call. Fine ones use up a third as much. The
// portion is a multiple of 3 and shrinks by multiples of 3, so no triangle is split.
void Painter::DrawTriangles(size_t aFirst, size_t aCount, bool aIsFine)
{
    const size_t alike = aIsFine ? 3 : 1; // so many take as long as a usual one
    while (aCount > 0)
    {
        const size_t count = aCount / alike < mPortionLeft ? aCount : mPortionLeft * alike;
        glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void *>(aFirst * sizeof(uint32_t)));
        aFirst += count;
        aCount -= count;
        mPortionLeft -= count / alike / 3 * 3; // whole triangles
        if (mPortionLeft > 0) continue;
        glFlush();
        mPortionLeft = mPortion;
    }
}
}
