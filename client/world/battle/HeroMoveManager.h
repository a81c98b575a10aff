#pragma once

#include "client/world/battle/MoveHero.h"
#include "engine/render/Drawable.h"
#include "engine/scene/Transform.h"

#include <array>

/// A sea of 5 x 5 cells over which ships wander without meeting. Each cell is an object, from "Cube0" to "Cube24",
/// numbered along y, column by column: (2, 1) is "Cube11".
class HeroMoveManager : public Engine::Component
{
public:
    /// The object above the ships that one sees, each with a character controller.
    Engine::Ref<Engine::Transform> modelRoot;
    /// The object above the cells.
    Engine::Ref<Engine::Transform> mapRoot;
    /// The object above the `MoveHero`s, each of which leads a ship.
    Engine::Ref<Engine::Transform> chaseRoot;
    /// Cells that nobody enters.
    std::vector<int32_t> disableMapPos;
    /// The `MoveHero`s that lead a ship.
    std::vector<Engine::Ref<MoveHero>> moveHeroList;

    const std::vector<Engine::Ref<Engine::Transform>> &Map() const { return map; }
    Engine::Vector2 MapSize() const { return {SIDE, SIDE}; }
    /// A number for each cell: 0 if it is free.
    const std::vector<int32_t> &Positions() const { return positions; }
    /// The free cells.
    const std::vector<int32_t> &RandomRange() const { return randomRange; }
    /// The cells where effects may appear: all but those that nobody enters.
    const std::vector<int32_t> &RandomEffectRange() const { return randomEffectRange; }

    /// Where a cell is in the world.
    Engine::Vector3 GetRealPosition(const Engine::Vector2 &aCell) const { return GetRealPosition(NumberOf(aCell)); }
    Engine::Vector3 GetRealPosition(int32_t aCell) const;

    /// Any free cell; (-1, -1) if there is none.
    Engine::Vector2 RandomPosition() const;
    bool IsFree(const Engine::Vector2 &aCell) const;
    void TakePosition(const Engine::Vector2 &aCell);
    void ReleasePosition(const Engine::Vector2 &aCell);

    /// Colours the cells: the free ones blue, the others black. Those that have no renderer stay unseen.
    void PrintMap();
    void Paint(const Engine::Vector2 &aCell, const Engine::Color &aColor);

    void OnCreate() override;
    void OnUpdate() override { PrintMap(); }

private:
    static constexpr int32_t SIDE = 5, CELLS = SIDE * SIDE;
    struct Tile
    {
        Engine::Ref<Engine::Drawable> Renderer;
        Engine::Color Shown{-1, -1, -1, -1};
    };

    /// The cell's number, or -1 if there is no such cell.
    static int32_t NumberOf(const Engine::Vector2 &aCell);
    static Engine::Vector2 CellOf(int32_t aNumber);
    void FindCells();
    void PlaceWalkers();

    std::vector<Engine::Ref<Engine::Transform>> map;
    std::vector<int32_t> positions = std::vector(size_t(CELLS), 1); // none is free until all are found
    std::vector<int32_t> randomRange, randomEffectRange;
    std::array<Tile, CELLS> mTiles;
};
