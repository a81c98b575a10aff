/*
 * Bends a mesh to its bones on the processor and draws the result. `Draw` works out one matrix for
 * each bone and compares these, the mesh and the shape weights with those of the last time. If
 * needed, `Shape` first moves the points within the mesh's own space, then `Pose` carries them
 * into the world and fills `mPose`. If nothing has changed, as for a second camera in the same
 * frame, the buffer is drawn again as it is.
 */
#include "engine/render/SkinnedRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/Four.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description =
    Describe<SkinnedRenderer, LitRenderer>("Engine.SkinnedRenderer")
        .Members<&SkinnedRenderer::Mesh, &SkinnedRenderer::Bones, &SkinnedRenderer::ShapeWeights,
                 &SkinnedRenderer::ShapeWeight, &SkinnedRenderer::SetShapeWeight>();

namespace
{
Vector3 ToVector(const Four &aFour) { return {aFour[0], aFour[1], aFour[2]}; }

/// What several bones together do to a point.
struct Joint
{
    // The columns of the weighted sum of the bones' matrices. Since each of these has a 1 at the
    // end of its last column, `At[3]` adds up the weights.
    Four X{}, Y{}, Z{}, At{};

    void Add(const Matrix &aBone, float aWeight)
    {
        X += ToFour(aBone[0]) * aWeight;
        Y += ToFour(aBone[1]) * aWeight;
        Z += ToFour(aBone[2]) * aWeight;
        At += ToFour(aBone[3]) * aWeight;
    }
    // Without `At`, so directions only turn; for a position the caller adds it.
    Four Turn(const Vector3 &aPoint) const { return X * aPoint.x + Y * aPoint.y + Z * aPoint.z; }
};
}

float SkinnedRenderer::ShapeWeight(int32_t aShape) const
{
    const Engine::Mesh *mesh = Mesh.Get();
    if (!mesh || aShape < 0 || aShape >= std::ssize(mesh->Shapes)) return 0;
    // Weights are kept by name, so shapes of the same name share one, and a shape that was never
    // set has 0.
    const float *weight = ShapeWeights.Find(mesh->Shapes[size_t(aShape)].Name);
    return weight ? *weight : 0;
}

void SkinnedRenderer::SetShapeWeight(int32_t aShape, float aWeight)
{
    const Engine::Mesh *mesh = Mesh.Get();
    if (mesh && aShape >= 0 && aShape < std::ssize(mesh->Shapes))
        ShapeWeights[mesh->Shapes[size_t(aShape)].Name] = aWeight;
}

Matrix SkinnedRenderer::Way(size_t aBone) const
{
    // `Draw` asks for one place past the last bone on purpose, and gets the object's own matrix
    // for points that no bone carries.
    const Engine::Transform *bone = aBone < Bones.size() ? Bones[aBone].Get() : nullptr;
    return bone && aBone < Mesh->FromMeshToBones.size() ? bone->ToWorld() * Mesh->FromMeshToBones[aBone]
                                                        : Transform().ToWorld();
}

Bounds SkinnedRenderer::Bounds() const
{
    std::optional<std::pair<Vector3, Vector3>> box;
    if (Engine::Mesh *mesh = Mesh.Get())
    {
        const std::vector<Engine::Bounds> &boxes = mesh->BoneBounds();
        for (size_t i = 0; i < boxes.size(); ++i)
        {
            // A negative extent marks a box with nothing in it, which must not count towards the
            // whole.
            if (boxes[i].Extents.x < 0) continue;
            const Engine::Bounds part = boxes[i].Through(Way(i));
            const Vector3 min = part.Center - part.Extents, max = part.Center + part.Extents;
            box = box ? std::pair(glm::min(box->first, min), glm::max(box->second, max)) : std::pair(min, max);
        }
    }
    // Without a mesh or any filled box, the bounds are a single point where the object is.
    if (!box) return {Transform().Position(), {}};
    return {(box->first + box->second) * 0.5f, (box->second - box->first) * 0.5f};
}

Vector3 SkinnedRenderer::Place() const
{
    const Engine::Transform *bone = Bones.empty() ? nullptr : Bones.front().Get();
    return (bone ? *bone : Transform()).Position();
}

// `Draw`, `Shape` and `Pose` use `Mesh` without looking whether it is there, so this has to be
// asked before drawing.
bool SkinnedRenderer::IsFor(const Camera *aCamera) const { return aCamera && Mesh; }

void SkinnedRenderer::Shape()
{
    const Engine::Mesh &mesh = *Mesh;
    mShaped.clear();
    for (size_t i = 0; i < mesh.Shapes.size(); ++i)
    {
        // 100 becomes 1, the whole way, and 50 half of it. Nothing is clamped, so 150 goes half as
        // far again.
        const float weight = ShapeWeight(int32_t(i)) / 100;
        // A single weight that isn't finite would spoil all the points it is added to.
        if (weight == 0 || !std::isfinite(weight)) continue;
        // Copied only once a shape has an effect. Otherwise `mShaped` stays empty, and `Pose`
        // takes the mesh's own vertices.
        if (mShaped.empty()) mShaped = mesh.Vertices();
        const auto add = [&](const std::vector<Vector3> &aWays, Vector3 MeshVertex::*aField)
        {
            // A shape may list fewer normals or points than the mesh has, or none; the rest stay
            // where they are.
            for (size_t j = 0; j < std::min(mShaped.size(), aWays.size()); ++j) mShaped[j].*aField += aWays[j] * weight;
        };
        add(mesh.Shapes[i].Points, &MeshVertex::Position);
        add(mesh.Shapes[i].Normals, &MeshVertex::Normal);
    }
}

void SkinnedRenderer::Pose()
{
    // Shared by all renderers to spare allocations, so no two may be posed at the same time.
    static std::vector<PosedVertex> posed;
    Engine::Mesh &mesh = *Mesh;
    const std::span<const MeshVertex> vertices = mShaped.empty() ? mesh.Vertices() : mShaped;
    const Engine::Mesh::Hold loose{{}, Vector4(0)};
    const std::span<const Engine::Mesh::Hold> holds = mesh.Holds;
    const Matrix *const ways = mWays.data();
    // `mWays` must not be empty here; `Draw` puts in at least the matrix for points without bones.
    const size_t last = mWays.size() - 1;
    posed.resize(vertices.size());
    PosedVertex *const to = posed.data();
    for (size_t i = 0; i < vertices.size(); ++i)
    {
        const Engine::Mesh::Hold &hold = i < holds.size() ? holds[i] : loose;
        Joint joint;
        for (size_t j = 0; j < 4; ++j)
            if (const float weight = hold.Weights[int(j)]; weight > 0)
                joint.Add(ways[std::min<size_t>(hold.Bones[j], last)], weight);
        // A point without any weight goes with the object. This also keeps the division below from
        // being one by 0.
        if (joint.At[3] == 0) joint.Add(ways[last], 1);
        const MeshVertex &vertex = vertices[i];
        // Dividing by the sum evens out weights that don't add up to 1: 0.5 and 0.3 count as 0.625
        // and 0.375. Normals and tangents aren't divided, so their length can differ from 1.
        to[i] = {ToVector((joint.Turn(vertex.Position) + joint.At) / joint.At[3]), ToVector(joint.Turn(vertex.Normal)),
                 Vector4(ToVector(joint.Turn(Vector3(vertex.Tangent))), vertex.Tangent.w)};
    }
    mPose.SetPose(mesh.Buffer(), posed);
}

void SkinnedRenderer::Draw(Painter &aPainter)
{
    Engine::Mesh &mesh = *Mesh;
    std::vector<Matrix> ways;
    for (size_t i = 0; i <= mesh.FromMeshToBones.size(); ++i) ways.push_back(Way(i));
    // The painter turns the triangles of a mirrored character, if it learns of the mirror.
    Matrix mirror(1);
    if (glm::determinant(glm::mat3(ways.front())) < 0) mirror[0].x = -1;
    // The points are mirrored once more here and the same mirror is handed to `DrawParts`, so the
    // two cancel out: x = 3 is posed at -3 and drawn at 3.
    if (mirror[0].x < 0)
        for (Matrix &way : ways) way = mirror * way;
    // Each `exchange` stores the new version while comparing. The one for the shapes stands left
    // of `&&`, or a changed mesh would skip it and cause the same work again in the next call.
    const bool isSameMesh = std::exchange(mMeshVersion, mesh.Version()) == mesh.Version(),
               isSameShape =
                   std::exchange(mShapesVersion, ShapeWeights.Version()) == ShapeWeights.Version() && isSameMesh;
    // `mWays` is empty at first and `ways` never is, so the first call always poses.
    if (!isSameShape || ways != mWays)
    {
        const FrameTimer timer(FrameCost::Now.Skinning);
        // Moving bones alone leave the shaped points valid, so only `Pose` runs again.
        if (!isSameShape) Shape();
        // Has to come before `Pose`, which reads the matrices from `mWays`.
        mWays = std::move(ways);
        Pose();
    }
    DrawParts(aPainter, mesh, mirror, &mPose);
}
}
