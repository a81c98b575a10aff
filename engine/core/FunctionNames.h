#pragma once

#include <string>

namespace Engine
{
/// The function that the place lies in, as one writes it in the source; empty where it has no name. That takes long.
std::string FunctionNameAt(void *aPlace);
}
