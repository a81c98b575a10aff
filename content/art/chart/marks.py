"""Draws what else one meets on the sea chart: blender -b --python marks.py"""

import math
import os
import sys

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import view  # first: it knows where the others are
from mathutils import Matrix, Quaternion, Vector

import fleets
import quay
import settlement
import shape
import ship

shape.COLORS = {
    **fleets.COLORS,
    **settlement.COLORS,
    "plank2": ("#584244", "#c8906c"),
    "skin": ("#7c3450", "#ec8c86"),
    "belly": ("#c09aa0", "#ffe4d4"),
    "whale": ("#2c4468", "#86a8c8"),
}
ROW = 3
WIDE, HIGH, BELOW, PIXELS = 2.4, 1.9, 0.6, 80  # units, and pixels to each


def tube(site, way, color, count=10):
    """Along places with their thickness."""
    stations = [(place, (thick, thick), 0.25 + 0.7 * i / len(way), None) for i, (place, thick) in enumerate(way)]
    site.tube(stations, color, count)


def buoy(site):
    disc = lambda z, wide, light: site.ring((0.08 * z, 0, z), (wide, wide), light, None, 12)
    rings = [
        disc(z, wide, light)
        for z, wide, light in ((-0.1, 0.3, 0.2), (0.12, 0.34, 0.7), (0.3, 0.24, 0.9), (0.5, 0.14, 0.9))
    ]
    site.skin(rings + [disc(0.78, 0.08, 1)], lambda row, i: "cream" if row == 2 else "red")
    site.skin([disc(0.8, 0.07, 1), disc(0.94, 0.07, 1)], "glow")
    site.skin([disc(0.94, 0.11, 0.4), disc(1.04, 0.01, 1)], "slate")
    site.halo((0.07, 0, 0.87), 0.75, "#ffc070", 0.8)
    site.foam(0, 0, 0.75)


def wreck(site):
    """A pirate's stern with what is left of its masts."""
    first = len(site.points)
    look = ship.LOOKS["pirate"]
    ship.make_hull(site, look)
    ship.make_masts(site, look)
    lies = Matrix.Translation((0.25, 0, -0.2)) @ Matrix.Scale(0.165, 4)
    for axis, angle in (("Z", 64), ("X", 15), ("Y", -14)):
        lies = lies @ Matrix.Rotation(math.radians(angle), 4, axis)
    for point in site.points[first:]:
        point.xyz = lies @ point
    site.foam(0.2, 0, 1.1)


def kraken(site):
    """Three of its arms."""
    for x, y, high, turn, curl in ((-0.45, 0.1, 1.15, 1, 1.0), (0.2, 0.3, 0.95, -1, 0.8), (0.55, -0.25, 0.7, 1, 0.9)):
        place, angle, way = Vector((x, y, -0.2)), math.pi / 2, []
        for i in range(15):
            part = i / 14
            way.append((place.copy(), 0.155 * high * (1 - part) ** 0.8 + 0.015))
            angle += turn * (0.02 + 0.62 * part**2) * curl
            place += Vector((math.cos(angle), 0, math.sin(angle))) * 0.125 * high
        tube(site, way, "skin")
        for (here, thick), (there, _) in list(zip(way, way[1:]))[3:-3]:
            along = (there - here).normalized()
            inner = Vector((-along.z, 0, along.x)) * turn
            site.bush(here + inner * thick * 0.85 + Vector((0, -thick * 0.4, 0)), thick * 0.36, "belly")
        site.foam(x, y, 0.5)


def whale(site):
    """Its back, its tail, and its breath."""
    back = [(-0.8 + 0.13 * i, math.sin(math.pi * (0.06 + 0.088 * i))) for i in range(11)]
    tube(site, [(Vector((x, 0, -0.12 + 0.2 * bow)), 0.06 + 0.24 * bow) for x, bow in back], "whale", 14)
    tail = ((0.62, -0.1, 0.1), (0.74, 0.14, 0.075), (0.82, 0.34, 0.05), (0.87, 0.5, 0.04))
    tube(site, [(Vector((x, 0, z)), thick) for x, z, thick in tail], "whale")
    for side in (-1, 1):
        fluke = [
            Vector((0.86, 0, 0.46)),
            Vector((0.8, 0, 0.66)),
            Vector((0.86 + 0.14 * side, 0.03, 0.74)),
            Vector((0.88 + 0.42 * side, 0.05, 0.72)),
        ]
        fluke.append(Vector((0.86 + 0.2 * side, 0, 0.54)))
        rings = [
            [site.point(corner + Vector((0, y, 0)), 0.5 + 0.4 * (y < 0)) for corner in fluke] for y in (-0.025, 0.025)
        ]
        site.skin(rings, "whale")
    for x, z, size in (
        (-0.5, 0.45, 0.05),
        (-0.53, 0.56, 0.06),
        (-0.58, 0.68, 0.08),
        (-0.46, 0.7, 0.07),
        (-0.5, 0.82, 0.06),
    ):
        site.bush((x, 0, z), size, "cream")
    site.foam(-0.2, 0, 0.95)
    site.foam(0.66, 0, 0.35)


def gulls(site):
    """Three in the air. What their shadows would be is too far below."""
    for x, y, z, size, turn in ((-0.35, 0, 0.75, 0.36, 20), (0.3, 0, 0.95, 0.3, -15), (0.25, 0, 0.45, 0.26, 35)):
        spin = Quaternion((0, 0, 1), math.radians(turn))
        at = lambda a, b, c: Vector((x, y, z)) + spin @ Vector((a, b, c)) * size
        tube(
            site,
            [
                (at(0, 0.32, 0), 0.02),
                (at(0, 0.1, 0.02), 0.08 * size),
                (at(0, -0.2, 0.03), 0.09 * size),
                (at(0, -0.36, 0.02), 0.02),
            ],
            "cream",
            7,
        )
        for side in (-1, 1):
            wing = (
                (0, -0.16, 0.04),
                (0.4 * side, -0.26, 0.22),
                (0.95 * side, -0.02, 0.1),
                (0.45 * side, 0.02, 0.18),
                (0, 0.1, 0.04),
            )
            rings = [[site.point(at(a, b, c + off), 0.95 - 0.5 * abs(a)) for a, b, c in wing] for off in (0, 0.04)]
            site.skin(rings, "cream")


def flotsam(site):
    """Driftwood, which nobody takes for treasure."""
    at = lambda *way: [(Vector(place), thick) for *place, thick in way]
    root, top = ((-0.8, 0.05, 0.1, 0.17), (-0.66, 0.04, 0.08, 0.12)), ((0.5, 0.06, 0.1, 0.1), (0.85, 0.1, 0.2, 0.06))
    tube(site, at(*root, (0, 0, 0.07, 0.12), *top), "trunk")
    tube(site, at((0.1, 0, 0.1, 0.07), (0.24, 0, 0.34, 0.05), (0.22, 0, 0.56, 0.03)), "trunk", 7)
    tube(site, at((0.23, 0, 0.3, 0.04), (0.42, 0, 0.46, 0.02)), "trunk", 7)
    tube(site, at((-0.35, 0, 0.12, 0.05), (-0.46, 0, 0.36, 0.03)), "trunk", 7)
    for x, y, turn in ((-0.1, -0.5, 12), (0.5, -0.42, -24)):
        site.box((x, y, 0.03), (0.62, 0.13, 0.05), "plank2", quay.turned(0, 4, turn))
        site.foam(x, y, 0.42)
    for x in (-0.55, 0, 0.5):
        site.foam(x, 0.04, 0.5)


MARKS = (buoy, wreck, kraken, whale, gulls, flotsam)

if __name__ == "__main__":
    rough = "rough" in sys.argv
    shape.clear()
    rows = len(MARKS) // ROW
    for i, mark in enumerate(MARKS):
        site = settlement.Site(None, i)
        mark(site)
        row, column = divmod(i, ROW)
        place = Vector(((column + 0.5 - ROW / 2) * WIDE, 0, 0)) + view.UP * (rows - 1 - row) * HIGH
        site.finish(place + view.BACK * i * 8)  # out of each other's shadows
    view.draw("marks", ROW * WIDE, rows * HIGH, PIXELS, BELOW, 12 if rough else 64)
    places = [(i % ROW * WIDE, (rows - 1 - i // ROW) * HIGH) for i in range(len(MARKS))]
    sprites = [(mark.__name__, place, (WIDE, HIGH), BELOW) for mark, place in zip(MARKS, places)]
    view.describe("marks", PIXELS, sprites)
