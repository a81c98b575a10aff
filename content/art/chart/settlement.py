"""What people and the sea have put on the chart."""

import math

import bpy
import numpy
from mathutils import Quaternion, Vector

import ground
import nature
import shape
import view

COLORS = shape.COLORS = {  # by day: the hour colours what stands on the chart
    "leaf": ("#1d4a3e", "#a5c266"),
    "fir": ("#173f42", "#5c9a6c"),
    "palm": ("#2a5c4c", "#a9cb6e"),
    "trunk": ("#543a3c", "#c79a76"),
    "rock": ("#564f6c", "#c4b4ac"),
    "wall": ("#b09ca0", "#fff3dc"),
    "roof": ("#a03a3c", "#f47c62"),
    "slate": ("#36426c", "#7f95bf"),
    "plank": ("#5c4040", "#c9987a"),
    "dark": ("#1c1a34", "#3c3a5c"),
    "red": ("#b4323f", "#f25e5a"),
    "cream": ("#d6c8c4", "#fffaec"),
}
# What flags show, as polygons. The star is the captain's, and the pirates have had lunch.
STAR = [
    [(math.sin(i * math.pi / 4) * size, math.cos(i * math.pi / 4) * size) for i, size in enumerate([0.17, 0.045] * 4)]
]
FISH = [
    [(-0.12, -0.015), (0.12, -0.015), (0.12, 0.015), (-0.12, 0.015)],
    [(0.08, -0.08), (0.22, 0), (0.08, 0.08)],
    [(-0.1, 0), (-0.2, -0.08), (-0.2, 0.08)],
    [(-0.05, -0.08), (-0.02, -0.08), (-0.02, 0.08), (-0.05, 0.08)],
    [(0.02, -0.09), (0.05, -0.09), (0.05, 0.09), (0.02, 0.09)],
]


class Site(nature.Nature):
    """Stands on an island, or in the sea if there is none."""

    def __init__(self, island=None, seed=1):
        super().__init__(seed)
        self.island = island
        self.taken = []  # places where nothing grows
        self.halos, self.waters = [], []

    def at(self, x, y, up=0.0):
        low = ground.height_at(self.island, numpy.array(x), numpy.array(y)) if self.island else 0
        return Vector((x, y, float(low) + up))

    def scatter(self, count, apart, heights, put):
        """Calls `put` with places at such heights that aren't steep."""
        half = (self.island.long + self.island.wide) * 0.75
        for _ in range(count * 30):
            if not count:
                return
            x, y = self.wild.uniform(-half, half), self.wild.uniform(-half, half)
            place = self.at(x, y)
            steep = abs(self.at(x + 0.15, y).z - place.z) + abs(self.at(x, y + 0.15).z - place.z)
            if not heights[0] < place.z < heights[1] or steep > 0.17:
                continue
            if all(math.hypot(x - a, y - b) > apart for a, b in self.taken):
                self.taken.append((x, y))
                put(place)
                count -= 1

    def wood(self, count, heights=(0.18, 1.6), size=0.3):
        def tree(place):
            own = size * self.wild.uniform(0.75, 1.25)
            if self.wild.random() < 0.3:
                self.fir(place, own * 2.4)
            else:
                self.bush(place + Vector((0, 0, own * 0.5)), own, "leaf", 1.05)

        self.scatter(count, size * 1.25, heights, tree)

    def beach(self, count):
        tree = lambda place: self.palm(place, self.wild.uniform(0.75, 1.0), self.wild.uniform(-0.3, 0.35))
        self.scatter(count, 0.5, (0.08, 0.15), tree)

    def house(self, x, y, size, turn=0.0, roof="roof"):
        foot, spin = self.at(x, y, -0.05), Quaternion((0, 0, 1), math.radians(turn))
        at = lambda a, b, z: foot + spin @ Vector((a, b, z)) * size
        self.box(at(0, 0, 0.3), (size, size * 0.75, 0.6 * size), "wall", spin, lights=(0.25, 0.8))
        low = [
            self.point(at(a, b, 0.55), 0.25) for a, b in ((-0.58, -0.46), (0.58, -0.46), (0.58, 0.46), (-0.58, 0.46))
        ]
        high = [self.point(at(a, 0, 1.0), 1) for a in (-0.5, 0.5)]
        self.face((low[0], low[1], high[1], high[0]), roof)
        self.face((low[2], low[3], high[0], high[1]), roof)
        for corners in ((low[1], low[2], high[1]), (low[3], low[0], high[0]), low[::-1]):
            self.face(corners, roof)
        for a in (-0.24, 0.2):
            self.box(at(a, -0.375, 0.3), (0.16 * size, 0.04, 0.2 * size), "glow", spin)
        self.box(at(0.5, 0.02, 0.3), (0.04, 0.16 * size, 0.2 * size), "glow", spin)
        self.taken.append((x, y))

    def jetty(self, x, y, long):
        """From there towards the viewer, with its end across."""
        for wide, deep, off in ((0.36, long - 0.36, 0), (0.85, 0.36, long - 0.36)):
            self.box((x, y - off - deep / 2, 0.13), (wide, deep, 0.06), "plank", lights=(0.3, 1))
        for a, b in (
            (-0.18, long * 0.4),
            (0.18, long * 0.4),
            (-0.4, long),
            (0.4, long),
            (-0.4, long - 0.36),
            (0.4, long - 0.36),
        ):
            foot = Vector((x + a, y - b, 0))
            self.tube(
                [(foot, (0.04, 0.04), 0.1, None), (foot + Vector((0, 0, 0.3)), (0.04, 0.04), 0.8, None)], "trunk", 6
            )

    def lighthouse(self, x, y):
        foot = self.at(x, y)
        disc = lambda z, wide, light: self.ring(foot + Vector((0, 0, z)), (wide, wide), light, None, 14)
        tower = [disc(z, wide, 0.85) for z, wide in ((0, 0.3), (0.42, 0.27), (0.8, 0.245), (1.2, 0.22), (1.6, 0.2))]
        self.skin(tower, lambda row, i: "red" if row % 2 else "cream")
        self.skin([disc(1.6, 0.3, 0.4), disc(1.68, 0.3, 0.9)], "slate")
        self.skin([disc(1.68, 0.16, 0.5), disc(1.98, 0.16, 0.5)], "glow")
        self.skin([disc(1.98, 0.26, 0.3), disc(2.24, 0.02, 1)], "slate")
        self.halo(foot + Vector((0, 0, 1.83)), 1.7, "#ffcf80", 0.85)
        self.taken.append((x, y))

    def torch(self, x, y):
        foot = self.at(x, y)
        self.tube([(foot, (0.05, 0.05), 0.3, None), (foot + Vector((0, 0, 0.75)), (0.06, 0.06), 0.9, None)], "trunk", 6)
        self.bush(foot + Vector((0, 0, 0.85)), 0.1, "glow", 1.5)
        self.halo(foot + Vector((0, 0, 0.9)), 0.85, "#ff9a50", 0.8)

    def palisade(self, middle, size, gate):
        """Logs in a ring, with a gate in front that leaves out so many degrees."""
        for i in range(44):
            angle = math.radians(gate / 2 - 90 + i * (360 - gate) / 43)
            foot = Vector((middle[0] + size[0] * math.cos(angle), middle[1] + size[1] * math.sin(angle), 0.1))
            tall = self.wild.uniform(0.62, 0.85)
            log = ((0, 0.13, 0.1), (tall, 0.13, 0.7), (tall + 0.2, 0.013, 1))
            self.tube([(foot + Vector((0, 0, z)), (wide, wide), light, None) for z, wide, light in log], "plank", 6)

    def flag(self, foot, tall, color, mark):
        """On a pole of its own; the wind comes from the left."""
        top = foot + Vector((0, 0, tall))
        self.tube([(foot, (0.035, 0.035), 0.2, None), (top, (0.025, 0.025), 0.9, None)], "trunk", 6)
        rings = []
        for i in range(6):
            fold = top + Vector((0.02 + 0.13 * i, 0.06 * math.sin(i * 1.5), -0.03 * i))
            light = 0.65 - 0.2 * math.sin(i * 1.5 + 0.7)
            edges = ((0.015, -0.03), (0.015, -0.5), (-0.015, -0.5), (-0.015, -0.03))
            rings.append([self.point(fold + Vector((0, y, z)), light) for y, z in edges])
        self.skin(rings, color)
        middle = top + Vector((0.34, -0.09, -0.35))
        for corners in mark:
            self.face([self.point(middle + Vector((x, 0, z)), 0.9) for x, z in corners], "cream")

    def halo(self, place, size, color="#ffb060", strength=0.35):
        self.halos.append((Vector(place), size, color, strength))

    def top(self):
        """How high it reaches in the picture."""
        things = max(point.dot(view.UP) for point in self.points)
        return max([things + 0.2] + [place.dot(view.UP) + 0.8 * size for place, size, _, _ in self.halos])

    def foam(self, x, y, size):
        """White water round what stands in it."""
        self.waters.append((Vector((x, y, 0.01)), size, "#e8f4f4", 0.9))

    def finish(self, place=(0, 0, 0)):
        """Puts it there."""
        lights = {"glow": shape.glowing("Light", "#ffc870"), "lava": shape.glowing("Lava", "#ff7a48")}
        things = [self.build("Site", {None: shape.palette(), **lights}, 40)]
        if not self.island:
            view.cut(things[0])
        things += [shine("Halo", *halo, view.UP, view.BACK * max(0.5, halo[1] * 0.7)) for halo in self.halos]
        things += [lamp(*halo) for halo in self.halos]
        things += [shine("Foam", *water, Vector((0, 1, 0)), Vector()) for water in self.waters]
        for thing in things:
            thing.location = place


def lamp(place, size, color, strength):
    """What it throws on all around."""
    thing = bpy.data.objects.new("Halo lamp", bpy.data.lights.new("Lamp", "POINT"))
    thing.data.color = [channel**2.2 for channel in shape.from_hex(color)]
    thing.data.energy, thing.data.shadow_soft_size = 30 * strength * size * size, 0.1
    thing.location = place
    bpy.context.collection.objects.link(thing)
    return thing


def shine(name, place, size, color, strength, up, off):
    """A round picture that fades towards its edge."""
    count = 24
    rings = ((0.0, 1), (0.12, 0.68), (0.3, 0.24), (0.55, 0.055), (0.8, 0.007), (1, 0))
    points, faces = [], []
    for row, (far, _) in enumerate(rings):
        for i in range(count):
            angle, j = i * math.tau / count, (i + 1) % count
            out = Vector((math.cos(angle), 0, 0)) + up * math.sin(angle)
            points.append(place + off + out * size * far)
            if row:
                faces.append([row * count + k for k in (i - count, j - count, j, i)])
    mesh = bpy.data.meshes.new(name)
    mesh.from_pydata(points, [], faces)
    colors = mesh.color_attributes.new("Color", "FLOAT_COLOR", "POINT")
    linear = [channel**2.2 for channel in shape.from_hex(color)]
    for i, point in enumerate(colors.data):
        point.color = (*linear, rings[i // count][1] * strength)
    mesh.materials.append(bpy.data.materials.get(name) or view.flat(name))
    thing = bpy.data.objects.new(name, mesh)
    thing.visible_shadow = thing.visible_diffuse = False
    bpy.context.collection.objects.link(thing)
    return thing
