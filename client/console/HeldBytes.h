#pragma once

#include <cstdint>

namespace Engine
{
class Object;
}

namespace Quillmark::Framework
{
/// The memory that an object takes beside its own fields: pixels, also on the graphics card, vertices, samples, files.
int64_t HeldBytes(const Engine::Object &aObject);
}
