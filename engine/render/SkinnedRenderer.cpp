#include "engine/render/SkinnedRenderer.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description =
    Describe<SkinnedRenderer, Drawable>("Engine.SkinnedRenderer")
        .Members<&SkinnedRenderer::Mesh, &SkinnedRenderer::Bones, &SkinnedRenderer::MoreMaterials,
                 &SkinnedRenderer::ShapeWeight, &SkinnedRenderer::SetShapeWeight>();

float SkinnedRenderer::ShapeWeight(int32_t aShape) const
{
    return aShape >= 0 && aShape < std::ssize(mShapeWeights) ? mShapeWeights[size_t(aShape)] : 0;
}

void SkinnedRenderer::SetShapeWeight(int32_t aShape, float aWeight)
{
    const Engine::Mesh *mesh = Mesh.Get();
    if (!mesh || aShape < 0 || aShape >= std::ssize(mesh->Shapes)) return;
    mShapeWeights.resize(mesh->Shapes.size());
    mShapeWeights[size_t(aShape)] = aWeight;
}

std::vector<Matrix> SkinnedRenderer::Ways() const
{
    std::vector<Matrix> ways;
    for (size_t i = 0; i < Mesh->FromMeshToBones.size(); ++i)
    {
        const Engine::Transform *bone = i < Bones.size() ? Bones[i].Get() : nullptr;
        ways.push_back((bone ? *bone : Transform()).ToWorld() * Mesh->FromMeshToBones[i]);
    }
    if (ways.empty()) ways.push_back(Transform().ToWorld());
    return ways;
}

Bounds SkinnedRenderer::Bounds() const
{
    const Engine::Mesh *mesh = Mesh.Get();
    if (!mesh) return {Transform().Position(), {}};
    std::optional<std::pair<Vector3, Vector3>> box;
    for (const Matrix &way : Ways())
    {
        const Engine::Bounds part = mesh->Bounds().Through(way);
        const Vector3 min = part.Center - part.Extents, max = part.Center + part.Extents;
        box = box ? std::pair(glm::min(box->first, min), glm::max(box->second, max)) : std::pair(min, max);
    }
    return {(box->first + box->second) * 0.5f, (box->second - box->first) * 0.5f};
}

bool SkinnedRenderer::IsFor(const Camera *aCamera) const { return aCamera && Mesh; }

void SkinnedRenderer::Draw(Painter &aPainter)
{
    const Engine::Mesh &mesh = *Mesh;
    const std::vector<Matrix> ways = Ways();
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (size_t i = 0; i < mShapeWeights.size() && i < mesh.Shapes.size(); ++i)
    {
        const Engine::Mesh::Shape &shape = mesh.Shapes[i];
        const float weight = mShapeWeights[i] / 100;
        if (weight == 0) continue;
        for (size_t j = 0; j < vertices.size() && j < shape.Points.size(); ++j)
            vertices[j].Position += shape.Points[j] * weight;
        for (size_t j = 0; j < vertices.size() && j < shape.Normals.size(); ++j)
            vertices[j].Normal += shape.Normals[j] * weight;
    }
    for (size_t i = 0; i < vertices.size(); ++i)
    {
        const Engine::Mesh::Hold hold = i < mesh.Holds.size() ? mesh.Holds[i] : Engine::Mesh::Hold();
        Matrix way(0);
        for (int j = 0; j < 4; ++j)
            if (hold.Weights[j] > 0 && hold.Bones[size_t(j)] < ways.size())
                way += ways[hold.Bones[size_t(j)]] * hold.Weights[j];
        MeshVertex &vertex = vertices[i];
        vertex.Position = Vector3(way * Vector4(vertex.Position, 1));
        vertex.Normal = glm::mat3(way) * vertex.Normal;
        vertex.Tangent = Vector4(glm::mat3(way) * Vector3(vertex.Tangent), vertex.Tangent.w);
    }
    if (!mPosed) mPosed = New<Engine::Mesh>(mesh.Name());
    mPosed->Set(std::move(vertices), mesh.Parts());
    Engine::Material *material = Material();
    for (size_t part = 0; part < mesh.Parts().size(); ++part)
    {
        if (part > 0 && part <= MoreMaterials.size()) material = MoreMaterials[part - 1].Get();
        aPainter.Add(*mPosed, part, material, Matrix(1));
    }
}

void SkinnedRenderer::OnEnd()
{
    Drawable::OnEnd();
    DestroyNow(mPosed);
}
}
