#pragma once

#include <string>
#include <vector>

namespace Quillmark::RuntimeConsoleLite
{
/// What the console offers behind the command "bcr".
struct ToggleAutocomplete
{
    static constexpr const char *PARAM_ON = "on", *PARAM_OFF = "off", *PARAM_LEFT = "left", *PARAM_RIGHT = "right";

    static std::vector<std::string> ParamsAutocomplete() { return {PARAM_ON, PARAM_OFF, PARAM_LEFT, PARAM_RIGHT}; }
};
}
