#pragma once

#include <string>

namespace Quillmark::Game::Config
{
/// Texts of a game in one language, by where they are shown. Only those of its pages have a field so far.
struct LocalizeUi
{
    std::string Text;
};

struct LocalizeGame
{
};

struct LocalizeItem
{
};

struct LocalizeSkill
{
};
}
