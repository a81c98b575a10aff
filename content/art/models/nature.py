"""Trees and stones, for whatever has land. Sizes are in metres."""

import math
import random

from mathutils import Quaternion, Vector

import shape

COLORS = {
    "leaf": ("#1c3a48", "#8fb07c"),
    "fir": ("#1a2f48", "#5f9486"),
    "palm": ("#27485a", "#9bbf86"),
    "trunk": ("#4a2743", "#b9806c"),
    "rock": ("#3c2c5c", "#9c7c9c"),
}


class Nature(shape.Shape):
    def __init__(self, seed):
        super().__init__()
        self.wild = random.Random(seed)

    def shake(self, ring, much):
        for i in ring:
            self.points[i] += Vector([self.wild.uniform(-much, much) for _ in range(3)])

    def bush(self, middle, size, color="leaf", flat=1.0):
        """Round, and light on top."""
        rows = ((-0.5, 0.6, 0.1), (-0.1, 1, 0.35), (0.4, 0.86, 0.65), (0.8, 0.45, 0.95), (0.92, 0.1, 1))
        turn = Quaternion((0, 0, 1), self.wild.uniform(0, 1))
        rings = []
        for z, wide, light in rows:
            place = Vector(middle) + Vector((0, 0, z * size * flat))
            rings.append(self.ring(place, (size * wide, size * wide), light, None, 9, turn))
            self.shake(rings[-1], 0.11 * size)
        self.skin(rings, color, (False, True))

    def fir(self, foot, size):
        for low, high, wide in ((0.12, 0.62, 0.3), (0.42, 0.86, 0.23), (0.68, 1.1, 0.15)):
            rings = [
                self.ring(foot + Vector((0, 0, z * size)), (r * size, r * size), light, None, 8)
                for z, r, light in ((low, wide, 0.15), (low + 0.04, wide, 0.45), (high, 0.01, 0.95))
            ]
            self.skin(rings, "fir", (True, False))

    def palm(self, foot, size, lean=0.0):
        top = foot + Vector((lean * size, -0.1 * size, size))
        middle = foot.lerp(top, 0.5) - Vector((lean * size * 0.25, 0, 0))
        trunk = ((foot, 0.075, 0.2), (middle, 0.05, 0.5), (top, 0.04, 0.9))
        self.tube([(place, (wide * size, wide * size), light, None) for place, wide, light in trunk], "trunk", 6)
        for i in range(8):
            angle = i * math.tau / 8 + 0.3 * self.wild.random()
            out, side = Vector((math.cos(angle), math.sin(angle), 0)), Vector((-math.sin(angle), math.cos(angle), 0))
            leaf = ((0, 0.03, 0.03, 0.9), (0.22, 0.1, 0.11, 1), (0.44, 0.015, 0.1, 0.65), (0.6, -0.15, 0.01, 0.25))
            ribs = []
            for along, up, wide, light in leaf:
                spine = top + (out * along + Vector((0, 0, up))) * size
                fall = Vector((0, 0, -0.6 * wide * size))
                edges = [self.point(spine + side * wide * size * sign + fall, light * 0.7) for sign in (1, -1)]
                ribs.append((edges[0], self.point(spine, light), edges[1]))
            for low, high in zip(ribs, ribs[1:]):
                for a in (0, 1):
                    self.face((low[a], low[a + 1], high[a + 1], high[a]), "palm")

    def stone(self, foot, size, tall=1.0):
        lean = Vector((self.wild.uniform(-0.2, 0.2), self.wild.uniform(-0.2, 0.2), 0)) * size
        rings = []
        for z, wide, light in ((-0.2, 1.1, 0.05), (0.25, 1, 0.3), (0.7, 0.75, 0.6), (1, 0.4, 0.95)):
            place = Vector(foot) + Vector((0, 0, z * size * tall)) + lean * z
            rings.append(self.ring(place, (size * wide, size * wide * 0.8), light, None, 7))
            self.shake(rings[-1], 0.12 * size)
        self.skin(rings, "rock", (False, True))
