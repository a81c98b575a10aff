#pragma once

#include "engine/models/ModelFile.h"
#include "tools/models/Gltf.h"

/// Turns a mesh of glTF into one of ours. Each of its primitives becomes a part; `aSkin` is none if no bones carry it.
Engine::ModelFile::Mesh MakeMesh(const Gltf &aFile, const tinygltf::Mesh &aMesh, const tinygltf::Skin *aSkin);
/// Whether it is drawn: loose edges and points aren't.
bool HasTriangles(const tinygltf::Primitive &aPart);
