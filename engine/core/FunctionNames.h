#pragma once

#include <string>

namespace Engine
{
/// What the compiler calls a function or a type, as one writes it in the source.
std::string ReadableName(const std::string &aSymbol);
/// The function that the place lies in, as one writes it in the source; empty where it has no name. That takes long.
std::string FunctionNameAt(void *aPlace);
}
