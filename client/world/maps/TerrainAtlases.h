#pragma once

#include "client/world/maps/TerrainAtlas.h"

namespace Quillmark::Game
{
namespace Adventure
{
/// Its size is the width and the height of a field's picture, and the height of the slab's sides there.
class AdventureTerrainAtlasInfo : public TerrainAtlas<Engine::Vector3>
{
};
}

namespace NationalWar
{
class NationalWarTerrainResInfo : public TerrainAtlas<Engine::Vector2>
{
};
}
}

namespace Quillmark::Public
{
// The names that assets and scripts may use.

class AdventureTerrainAtlasInfo : public Game::Adventure::AdventureTerrainAtlasInfo
{
};
class NationalWarTerrainResInfo : public Game::NationalWar::NationalWarTerrainResInfo
{
};
}
