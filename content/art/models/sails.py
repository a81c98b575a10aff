"""The sails and pennants of ships."""

import math
import random

from mathutils import Vector

import shape


class Cloth(shape.Shape):
    """Sails and pennants. Each hangs on a bone that points where the wind blows: the longer it is, the fuller they are."""

    def __init__(self, look):
        super().__init__()
        self.look = look
        self.places = {}  # of the bones, and where they point

    def sheet(self, bone, at, size, color):
        """`at` tells the place of a point and its light: u goes along the sheet and v down, from 0 to 1. It has a back
        too, sewn to its front along the hem."""
        columns, rows = size
        back = self.places[bone][1] * -0.03
        fronts, backs = {}, {}
        for v in range(rows + 1):
            for u in range(columns + 1):
                place, light = at(u / columns, v / rows)
                fronts[u, v] = backs[u, v] = self.point(place, light, {bone: 1})
                if 0 < u < columns and 0 < v < rows:
                    backs[u, v] = self.point(place + back, light * 0.7, {bone: 1})
        for v in range(rows):
            for u in range(columns):
                corners = [(u, v), (u + 1, v), (u + 1, v + 1), (u, v + 1)]
                if (u, v) in ((columns - 1, 0), (0, rows - 1)):
                    corners = corners[1:] + corners[:1]  # so that no triangle has all of its points on the hem
                for triangle in (corners[:3], [corners[0]] + corners[2:]):
                    self.face([fronts[corner] for corner in triangle], color(v, u))
                    self.face([backs[corner] for corner in reversed(triangle)], color(v, u))

    def square(self, bone, y, top, bottom, half_top, half_bottom):
        """Below a yard. Returns how to find places on it."""
        high = top - bottom
        rags = [random.uniform(-0.2, 0.14) if self.look.torn else 0 for _ in range(9)]

        def at(u, v):
            c = 2 * u - 1
            half = half_top + (half_bottom - half_top) * v
            foot = 0.16 * high * (1 - c * c) * v * v + rags[round(u * 8)] * high * (v == 1)
            belly = 0.62 * half_top * math.sin(math.pi * (0.05 + 0.8 * v**0.9)) * (1 - 0.72 * c * c)
            light = 0.5 + 0.5 * math.sin(math.pi * min(1, 0.2 + 0.75 * v)) * (1 - 0.5 * c * c)
            return (
                Vector((0, y, 0))
                + self.look.before_the_wind @ Vector((c * half, -0.24 - belly, top - high * v + foot)),
                light,
            )

        columns = 8 if self.look.torn else 6
        patch = random.randrange(columns) if self.look.torn else -1
        self.sheet(
            bone, at, (columns, 5), lambda row, i: "patch" if (row, i) == (1, patch) else self.look.paint + "sail"
        )
        return at

    def triangle(self, bone, head, tack, clew, deep):
        """Between a mast's top and two points below."""

        def at(u, v):
            v = 0.04 + 0.96 * v
            belly = deep * math.sin(math.pi * u) * math.sin(math.pi * (0.1 + 0.75 * v))
            edge = head + (tack + (clew - tack) * u - head) * v
            edge.z += 0.3 * math.sin(math.pi * u) * v**3
            return edge + self.places[bone][1] * belly, 0.5 + 0.45 * math.sin(math.pi * (0.1 + 0.7 * u))

        self.sheet(bone, at, (5, 5), lambda row, i: self.look.paint + "sail")

    def pennant(self, name, foot, long):
        """It hangs on two bones, one behind the other."""
        way = self.look.before_the_wind @ Vector((math.copysign(0.35, self.look.wind), -1, 0)).normalized()
        self.places[name] = (foot, way * long * 0.4)
        self.places[name + " end"] = (foot + way * long * 0.4, way * long * 0.6)
        corners = [(0, 0.26, -0.26), (0.3, 0.2, -0.24), (0.6, 0.2, -0.16), (1, 0.16, -0.2)]
        rings = []
        for part, high, low in corners:
            bones = {name: 1} if part < 0.4 else {name + " end": 1}
            middle = foot + way * part * long - Vector((0, 0, 0.28))
            across = Vector((-way.y, way.x, 0)) * 0.02
            heights = (high, 0 if part < 1 else 0.02, low)
            ring = [middle + across + Vector((0, 0, z)) for z in heights]
            ring += [middle - across + Vector((0, 0, z)) for z in reversed(heights)]
            if part == 1:  # it is forked
                for i in (1, 4):
                    ring[i] -= way * 0.3 * long
            rings.append([self.point(point, 0.9 - 0.5 * part, bones) for point in ring])
        self.skin(rings, self.look.paint + "mark" if not self.look.torn else "port")

    def mark(self, bone, at, middle, corners):
        """Sewn through a sail, so that one sees it from both sides. Corners are places from 0 to 1 across the sail."""
        wind = self.places[bone][1]
        rings = []
        for off in (-0.1, 0.18):
            rings.append(
                [self.point(at(middle[0] + x, middle[1] + y)[0] + wind * off, 0.8, {bone: 1}) for x, y in corners]
            )
        tips = [self.point(at(*middle)[0] + wind * off, 0.8, {bone: 1}) for off in (-0.1, 0.18)]
        color = self.look.paint + "mark"
        self.skin(rings, color, (False, False))
        for ring, tip in zip(rings, tips):
            for i, _ in enumerate(ring):
                self.face((ring[i], ring[(i + 1) % len(ring)], tip), color)


def make_mark(cloth, bone, at):
    """The evening star; the pirates' is what they had for lunch."""
    if not cloth.look.torn:
        corners = []
        for i in range(8):
            size = 0.1 if i % 2 else 0.5
            corners.append((math.sin(i * math.pi / 4) * size * 0.78, math.cos(i * math.pi / 4) * size))
        cloth.mark(bone, at, (0.5, 0.5), corners)
        return
    bone_at = lambda x, y, wide, high: cloth.mark(
        bone, at, (0.5 + x, 0.48 + y), [(-wide, -high), (wide, -high), (wide, high), (-wide, high)]
    )
    for x in (-0.16, -0.04, 0.08):
        bone_at(x, 0, 0.06, 0.022)
    for x, high in ((-0.12, 0.1), (-0.02, 0.13), (0.08, 0.1)):
        bone_at(x, -high / 2 - 0.02, 0.016, high / 2)
        bone_at(x, high / 2 + 0.02, 0.016, high / 2)
    cloth.mark(bone, at, (0.22, 0.48), [(0.07, 0), (-0.07, -0.13), (-0.03, 0), (-0.07, 0.13)])
    cloth.mark(bone, at, (0.71, 0.48), [(-0.09, -0.12), (0.03, -0.09), (0.13, 0), (0.03, 0.09), (-0.09, 0.12)])
