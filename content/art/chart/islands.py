"""Draws the islands of the sea chart: blender -b --python islands.py

With names behind "--", only those; with "rough" among them, small and quickly. It tells which fields each of them covers,
as tables/Land.csv has them."""

import os
import sys

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import view  # first: it knows where the others are
from mathutils import Vector

import ground
import shape
from ground import Island
from settlement import FISH, STAR, Site

PIXELS = 80  # to a unit


def rocks(site):
    for x, y, size, tall in (
        (-0.25, 0.15, 0.42, 2.4),
        (0.38, -0.05, 0.3, 1.7),
        (0.05, -0.4, 0.2, 1),
        (-0.62, -0.3, 0.15, 1),
    ):
        site.stone(site.at(x, y), size, tall)


def palms(site):
    site.palm(site.at(-0.15, 0.1), 1.05, -0.2)
    site.palm(site.at(0.2, 0.2), 0.85, 0.35)
    site.stone(site.at(0.5, -0.3), 0.12)
    site.bush(site.at(-0.3, 0.3, 0.05), 0.17)


def reef(site):
    stone = lambda place: site.stone(place, site.wild.uniform(0.1, 0.26), site.wild.uniform(0.7, 1.5))
    site.scatter(26, 0.5, (-0.3, 0.3), stone)


def woods(site):
    site.beach(5)
    site.wood(75)


def ridge(site):
    site.beach(6)
    site.wood(80)


def volcano(site):
    crater = site.at(0.1, 0.5, 0.16)
    site.skin([site.ring(crater, (0.55, 0.55), 0.5, None, 16)] * 2, "lava", (False, True))
    site.halo(crater + Vector((0, 0, 0.55)), 2.3, "#ff7040", 0.9)
    site.beach(9)
    site.wood(120, (0.18, 0.95), 0.32)


def harbour(site):
    """The captain's own, with its lighthouse."""
    red = ((-2.9, -0.9, 15), (-1.0, -1.5, -8), (-0.3, -2.5, 12), (1.6, -1.2, -20), (1.1, -0.2, -12))
    blue = ((-2.1, -1.9, 5), (0.7, -1.9, -5), (-0.1, -0.5, 8), (-1.7, -0.4, 4), (2.3, -0.2, -30))
    for roof, houses in (("roof", red), ("slate", blue)):
        for x, y, turn in houses:
            site.house(x, y, 0.72, turn, roof)
            site.halo(site.at(x, y - 0.4, 0.2), 0.7, "#ffa050", 0.5)
    site.jetty(0.9, -3.4, 2.3)
    site.jetty(-1.4, -3.5, 1.9)
    site.lighthouse(4.1, -0.9)
    site.flag(site.at(2.6, -2.3), 1.7, "red", STAR)
    site.beach(4)
    site.wood(60)


def lair(site, flag="dark", mark=FISH):
    """A palisade with torches at its gate, a tower, and huts behind them."""
    site.palisade((0.1, 0.1), (2.05, 1.75), 30)
    site.house(-0.85, 0.35, 0.95, 12, "slate")
    site.house(0.95, 0.45, 0.85, -14, "slate")
    site.house(-0.65, -0.65, 0.6, 30, "roof")
    foot = site.at(0.25, 0.9)
    for x, y in ((-0.25, -0.25), (0.25, -0.25), (0.25, 0.25), (-0.25, 0.25)):
        site.box(foot + Vector((x, y, 0.8)), (0.1, 0.1, 1.7), "plank")
    site.box(foot + Vector((0, 0, 1.6)), (0.8, 0.8, 0.3), "plank", taper=(1.1, 1.1))
    site.flag(foot + Vector((0, 0, 1.6)), 1.6, flag, mark)
    site.torch(-0.6, -1.95)
    site.torch(0.8, -1.95)
    site.jetty(0.1, -2.8, 1.7)
    site.taken += [(0.1, y / 2) for y in range(-6, 3)] + [(0.7, -0.5)]
    site.beach(4)
    site.wood(34, (0.17, 1.5), 0.27)


def won_lair(site):
    lair(site, "red", STAR)


LAIR = (0, 0, 4.1, 0.15), (-2.1, 2.0, 1.5, 1.5)
ISLANDS = {
    "rocks": Island(1, 1, ((0, 0, 1.15, 0.05),), rocks, 3),
    "palms": Island(1, 1, ((0, 0.05, 1.3, 0.1),), palms, 4),
    "reef": Island(3, 2, ((-1.6, 0.6, 1.6, 0), (0.2, 1.4, 1.5, 0), (1.7, 0.1, 1.5, 0), (1.1, -1.5, 1.3, 0)), reef, 5),
    "woods": Island(3, 3, ((0, 0, 3.7, 0.25), (-0.6, 0.7, 2.3, 1.3), (1.2, 0.3, 1.6, 0.7)), woods, 6),
    "ridge": Island(
        5, 2, ((-3.2, 3.2, 2.2, 0.5), (-1.0, 1.2, 2.5, 1.7), (1.2, -1.2, 2.3, 1.0), (3.1, -3.3, 1.9, 0.2)), ridge, 8
    ),
    "harbour": Island(
        4, 4, ((0, -0.3, 5.2, 0.2), (-1.7, 2.2, 3.1, 2.9), (0.9, 2.4, 2.3, 1.3), (4.0, -0.8, 1.9, 0.1)), harbour, 14
    ),
    "lair": Island(3, 3, LAIR, lair, 21),
    "lair-won": Island(3, 3, LAIR, won_lair, 21),
    "volcano": Island(5, 5, ((0, 0, 5.9, 0.4), (0.1, 0.5, 4.2, 4.4), (0.1, 0.5, 0.85, -1.1)), volcano, 11),
}


def draw(name, island, rough):
    shape.clear()
    ground.lay(island)
    site = Site(island, island.seed + 7)
    island.build(site)
    site.finish()
    wide = (island.long + island.wide) * 1.5 + 0.5
    below = (island.long + island.wide) * 0.375 + 0.2
    high = below + max(site.top(), ground.top(island) + 0.15, below)
    view.draw(name, wide, high, PIXELS / 2 if rough else PIXELS, below, 12 if rough else 64)
    view.describe(name, PIXELS, [(name, (0, 0), (wide, high), below)])
    rows = ",".join(str(row).replace(" ", "") for row in ground.fields(island))
    print(f'{name},Chart/{name}.png[{name}],,"{rows}"')


if __name__ == "__main__":
    chosen = sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []
    for name, island in ISLANDS.items():
        if name in chosen or not set(chosen) - {"rough"}:
            draw(name, island, "rough" in chosen)
