#pragma once

#include <string>
#include <vector>

namespace Quillmark::RuntimeConsoleLite
{
/// What the console offers behind the command "bs": how battles end that aren't fought.
struct ToggleIgnoreBattle
{
    static constexpr const char *Defeat = "0", *OneStar = "1", *TwoStar = "2", *ThreeStar = "3", *StartUpBattle = "4";

    static std::vector<std::string> ParamsAutocomplete()
    {
        return {Defeat, OneStar, TwoStar, ThreeStar, StartUpBattle};
    }
};
}
