/*
 * Keeps track of which cells are taken and sets the ships on their first ones. OnCreate finds the
 * cells, then gives each pair of walker and model a free one. TakePosition and ReleasePosition
 * keep positions and randomRange in step: a cell is in randomRange just while its entry in
 * positions is 0. PrintMap shows that state as colours in each update.
 */
#include "client/world/battle/HeroMoveManager.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

// The cast picks one of the two overloads, as the bare name would be ambiguous here.
static constexpr auto BY_CELL =
    static_cast<Vector3 (HeroMoveManager::*)(const Vector2 &) const>(&HeroMoveManager::GetRealPosition);
static constexpr auto BY_NUMBER =
    static_cast<Vector3 (HeroMoveManager::*)(int32_t) const>(&HeroMoveManager::GetRealPosition);
static const auto description =
    Describe<HeroMoveManager, Component>("HeroMoveManager")
        .Members<&HeroMoveManager::modelRoot, &HeroMoveManager::mapRoot, &HeroMoveManager::chaseRoot,
                 &HeroMoveManager::disableMapPos, &HeroMoveManager::moveHeroList, BY_CELL, BY_NUMBER,
                 &HeroMoveManager::RandomPosition, &HeroMoveManager::IsFree, &HeroMoveManager::TakePosition,
                 &HeroMoveManager::ReleasePosition, &HeroMoveManager::PrintMap, &HeroMoveManager::Paint>()
        .Derived<&HeroMoveManager::Map>()
        .Derived<&HeroMoveManager::MapSize>()
        .Derived<&HeroMoveManager::Positions>()
        .Derived<&HeroMoveManager::RandomRange>()
        .Derived<&HeroMoveManager::RandomEffectRange>();

int32_t HeroMoveManager::NumberOf(const Vector2 &aCell)
{
    // Checked before the fraction is cut off, as -0.5 would otherwise become 0 and pass for a
    // cell. (2.7, 1.2) counts as (2, 1).
    const auto isInside = [](float aPlace) { return aPlace >= 0 && aPlace < SIDE; };
    return isInside(aCell.x) && isInside(aCell.y) ? int32_t(aCell.y) + SIDE * int32_t(aCell.x) : -1;
}

// 11 gives (2, 1). Numbers without a cell give places that NumberOf refuses: 27 becomes (5, 2) and
// -1 becomes (0, -1).
Vector2 HeroMoveManager::CellOf(int32_t aNumber) { return {aNumber / SIDE, aNumber % SIDE}; }

void HeroMoveManager::OnCreate()
{
    // Has to come first: until then no cell is free, and no walker would get a place.
    FindCells();
    PlaceWalkers();
}

void HeroMoveManager::FindCells()
{
    std::string missing;
    for (int32_t cell = 0; cell < CELLS; ++cell)
    {
        const std::string name = "Cube" + std::to_string(cell);
        Engine::Transform *found = mapRoot ? mapRoot->Find(name) : nullptr;
        if (found) mTiles[size_t(cell)].Renderer = found->Owner().Get<Drawable>();
        else if (missing.empty()) missing = name;
        // Cells that weren't found get an entry too, so that the index in map stays the cell's
        // number.
        map.emplace_back(found);
        // These cells keep the 1 that they began with, so they count as taken for good.
        if (!found || std::ranges::find(disableMapPos, cell) != disableMapPos.end()) continue;
        positions[size_t(cell)] = 0;
        randomEffectRange.push_back(cell);
    }
    if (!missing.empty()) Console::Warn(ToText() + " has no \"" + missing + "\" below its mapRoot");
    // Both lists begin alike; from here on randomRange changes with the ships, while
    // randomEffectRange stays as it is.
    randomRange = randomEffectRange;
}

template <class T>
static std::vector<T *> Below(const Ref<Engine::Transform> &aRoot)
{
    return aRoot ? aRoot->Owner().GetAllBelow<T>() : std::vector<T *>();
}

// Pairs walkers and models by their order in the two lists; whatever one list has more than the
// other is left out.
void HeroMoveManager::PlaceWalkers()
{
    const auto models = Below<CharacterController>(modelRoot);
    auto walkers = Below<MoveHero>(chaseRoot);
    if (walkers.size() < models.size()) Console::Warn(ToText() + " has more ships than MoveHeroes that lead them");
    walkers.resize(std::min(walkers.size(), models.size()));

    moveHeroList.clear(); // a copied sea has the list of its original
    // All take their places before the first sets out, and those that want a certain one come first.
    std::vector<Vector2> places(walkers.size(), Vector2(-1));
    // If two walkers want cell 7, the first gets it and the second draws a free cell in the second
    // pass.
    for (const bool isCertain : {true, false})
        for (size_t i = 0; i < walkers.size(); ++i)
        {
            if (NumberOf(places[i]) >= 0) continue;
            const Vector2 place = isCertain ? CellOf(walkers[i]->initPositionIndex) : RandomPosition();
            // Also refuses the (-1, -1) that RandomPosition gives when nothing is free.
            if (!IsFree(place)) continue;
            TakePosition(place);
            places[i] = place;
        }
    for (size_t i = 0; i < walkers.size(); ++i)
    {
        if (NumberOf(places[i]) < 0) continue; // no cell was free for it
        Vector3 place = GetRealPosition(places[i]);
        // Cells decide only x and z; the walker keeps its own height, and its model takes that
        // over.
        place.y = walkers[i]->Transform().Position().y;
        walkers[i]->Transform().SetPosition(place);
        models[i]->Transform().SetPosition(place);
        walkers[i]->controller = models[i];
        moveHeroList.emplace_back(walkers[i]);
        // Comes last, when the walker stands in its place and has its controller.
        walkers[i]->Init(places[i], this);
    }
}

Vector3 HeroMoveManager::GetRealPosition(int32_t aCell) const
{
    // A cell that is unknown or no longer exists gives the origin, which a caller can't tell from
    // a cell that lies there.
    const bool exists = aCell >= 0 && aCell < int32_t(map.size()) && map[size_t(aCell)];
    return exists ? map[size_t(aCell)]->Position() : Vector3(0);
}

Vector2 HeroMoveManager::RandomPosition() const
{
    return randomRange.empty() ? Vector2(-1) : CellOf(randomRange[Props::Any(randomRange.size())]);
}

bool HeroMoveManager::IsFree(const Vector2 &aCell) const
{
    const int32_t cell = NumberOf(aCell);
    return cell >= 0 && positions[size_t(cell)] == 0;
}

void HeroMoveManager::TakePosition(const Vector2 &aCell)
{
    // A cell that is taken already, or doesn't exist, is left as it is.
    if (!IsFree(aCell)) return;
    positions[size_t(NumberOf(aCell))] = 1;
    std::erase(randomRange, NumberOf(aCell));
}

void HeroMoveManager::ReleasePosition(const Vector2 &aCell)
{
    const int32_t cell = NumberOf(aCell);
    // randomEffectRange tells which cells may be free at all, so a closed one can't be opened by
    // releasing it.
    const bool isOpen = std::ranges::find(randomEffectRange, cell) != randomEffectRange.end();
    // Without the check for free cells, a second release would list the cell twice and make it
    // more likely to be drawn.
    if (!isOpen || IsFree(aCell)) return;
    positions[size_t(cell)] = 0;
    randomRange.push_back(cell);
}

void HeroMoveManager::PrintMap()
{
    for (int32_t cell = 0; cell < int32_t(positions.size()); ++cell)
        if (mTiles[size_t(cell)].Renderer)
            Paint(CellOf(cell), positions[size_t(cell)] ? Color{0, 0, 0, 1} : Color{0, 0, 1, 1});
}

// With OnUpdate running, a colour set from elsewhere lasts only until the next PrintMap.
void HeroMoveManager::Paint(const Vector2 &aCell, const Color &aColor)
{
    if (NumberOf(aCell) < 0) return;
    Tile &tile = mTiles[size_t(NumberOf(aCell))];
    // Touches the material only when the colour changes. Shown begins at -1 throughout, unlike
    // both colours of PrintMap, so their first paint gets through.
    if (!tile.Renderer || tile.Shown == aColor) return;
    tile.Shown = aColor;
    tile.Renderer->OwnMaterial()->Colors["_Color"] = aColor;
}
