"""Makes what lies on the horizon of a sea battle, or passes by: blender -b --python islets.py

"Rocks", "Palms", "Arch" and "Cliff" are 10 to 20 m wide, with room for a sloop below the arch. "Coast" is 120 m long, and
to be seen from afar. They stand in the water at height 0, each at its own place."""

import math
import os
import sys

from mathutils import Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import nature
import shape

shape.COLORS = {
    **nature.COLORS,
    "sand": ("#a06a84", "#ffd9ac"),
    "grass": ("#2c4a58", "#7f9a78"),
}


def mound(land, x, y, size, high, colors=("sand", "sand", "grass", "grass", "rock", "rock")):
    """A hill with a beach round it; `size` is half of its width and depth."""
    bends = [land.wild.uniform(0, math.tau) for _ in range(2)]
    rows = ((1.15, -1.5, 0), (1, 0.3, 0.4), (0.86, 0.9, 0.9), (0.76, 1.3, 0.4), (0.55, 0.45 * high, 0.6))
    rows += ((0.28, 0.85 * high, 0.8), (0.08, high, 1))
    rings = []
    for wide, z, light in rows:
        ring = land.ring((x, y, z), (size[0] * wide, size[1] * wide), light, None, 14)
        for i, point in enumerate(ring):
            angle = i * math.tau / 14
            bend = 1 + 0.14 * math.sin(2 * angle + bends[0]) + 0.09 * math.sin(3 * angle + bends[1])
            land.points[point].x = x + (land.points[point].x - x) * bend
            land.points[point].y = y + (land.points[point].y - y) * bend
        if z > 0.7:
            land.shake(ring, 0.05 * high)
        rings.append(ring)
    land.skin(rings, lambda row, i: colors[row], (False, True))


def make_rocks(land):
    for x, y, size, tall in ((-2, 0, 2.2, 3.2), (2.4, 0.8, 1.8, 2.3), (0.8, -1.8, 1.2, 1.5), (-4.6, -1, 1, 1.1)):
        land.stone((x, y, -0.8), size, tall)


def make_palms(land):
    mound(land, 0, 0, (6.5, 5), 2.0, ("sand", "sand", "sand", "grass", "grass", "grass"))
    for x, y, size, lean in ((-1, 0.4, 6.4, -0.22), (0.8, 0.8, 5.4, 0.28), (2.6, -0.4, 4.2, 0.4)):
        land.palm(Vector((x, y, 1.3)), size, lean)
    land.bush((-2.2, -0.6, 1.7), 0.9)
    land.stone((4.6, -1.6, 0), 0.8)


def make_arch(land):
    """One can look through it."""
    stations = []
    for i in range(9):
        angle = math.pi * (1.08 - 1.16 * i / 8)
        thick = 3.2 - 1.5 * math.sin(angle)
        place = (7.5 * math.cos(angle), 0, 13 * math.sin(angle) - 0.5)
        stations.append((place, (thick, thick), 0.2 + 0.7 * max(0, math.sin(angle)), None))
    first = len(land.points)
    land.tube(stations, "rock", 8, (False, False))
    land.shake(range(first, len(land.points)), 0.75)
    for x, size in ((-2.4, 1.2), (-0.6, 1.5), (1.6, 1.1)):
        land.bush((x, 0, 14 - 0.2 * x * x), size)
    land.stone((-10.2, -1, -0.5), 1.6, 1.4)
    land.stone((10.5, 1, -0.5), 1.3)


def make_cliff(land):
    mound(land, 0, 0, (9, 7), 6.5, ("rock", "rock", "rock", "rock", "grass", "grass"))
    for x, y, z, size in (
        (-1.8, 0, 5.3, 4),
        (0.5, 0.8, 6, 4.6),
        (2.6, -0.4, 4.6, 3.4),
        (-4, -0.6, 3, 3),
        (4.6, 0.8, 2.8, 3.2),
    ):
        land.fir(Vector((x, y, z - 0.5)), size)


def make_coast(land):
    for x, wide, high in ((-44, 18, 6), (-24, 20, 13), (2, 24, 8), (26, 19, 15), (47, 15, 5)):
        mound(land, x, land.wild.uniform(-4, 4), (wide, 9), high, ("rock", "sand", "grass", "grass", "grass", "rock"))
    for i in range(36):
        x, size = -52 + 3 * i + land.wild.uniform(-1, 1), land.wild.uniform(2.2, 4)
        foot = Vector((x, 6.4, 0.4))
        land.tube(
            [(foot, (0.3 * size, 0.3 * size), 0.2, None), (foot + Vector((0, 0, size)), (0.05, 0.05), 0.9, None)],
            "fir",
            5,
        )


ISLETS = {"Rocks": make_rocks, "Palms": make_palms, "Arch": make_arch, "Cliff": make_cliff, "Coast": make_coast}

if __name__ == "__main__":
    shape.clear()
    palette = shape.palette()
    for i, (name, make) in enumerate(ISLETS.items()):
        land = nature.Nature(i)
        make(land)
        land.build(name, {None: palette}, 50).location.x = 30 * i + (50 if name == "Coast" else 0)
    shape.export("islets")
