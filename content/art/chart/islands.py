"""Draws the islands of the sea chart: blender -b --python islands.py

With names behind "--", only those; with "rough" among them, small and quickly. It tells which fields each of them covers,
as tables/Land.csv has them."""

import math
import os
import random
import sys
from dataclasses import dataclass

import bpy
import numpy
from mathutils import Quaternion, Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import view

import shape

shape.COLORS = {
    "leaf": ("#1c3a48", "#8fb07c"),
    "fir": ("#1a2f48", "#5f9486"),
    "palm": ("#27485a", "#9bbf86"),
    "trunk": ("#4a2743", "#b9806c"),
    "rock": ("#3c2c5c", "#9c7c9c"),
    "wall": ("#8c6a94", "#ffe6c8"),
    "roof": ("#8e2f52", "#ee7272"),
    "slate": ("#2b2050", "#6a5690"),
    "plank": ("#3f2540", "#a8686c"),
    "dark": ("#17112c", "#33284e"),
    "red": ("#a83250", "#ea5f70"),
    "cream": ("#d8b4b0", "#fff1dc"),
}
PIXELS = 80  # to a unit
STEP = 0.07  # of the ground


@dataclass
class Island:
    """Hills are circles at x and y, with their radius and height; those below 0 make bays. `long` and `wide` are fields to
    the lower right and to the upper right."""

    long: int
    wide: int
    hills: tuple
    high: float  # what stands on it needs so much
    things: object = None
    seed: int = 1


def ground(island, x, y):
    """How high it is there. The sea is at 0, and its floor lies half a unit deeper."""
    height = numpy.full(numpy.shape(x), -0.5)
    bays = numpy.zeros(numpy.shape(x))
    wild = random.Random(island.seed)
    waves = [(wild.uniform(0.7, 2.6), wild.uniform(0, 7), wild.uniform(0, 7)) for _ in range(7)]
    noise = sum(numpy.sin(x * k * math.cos(a) + y * k * math.sin(a) + b) / (1 + k) for k, a, b in waves)
    for hill_x, hill_y, radius, top in island.hills:
        far = numpy.hypot(x - hill_x, y - hill_y) / radius * (1 + 0.1 * noise)
        part = numpy.clip(1 - far * far, 0, 1)
        if top < 0:
            bays += part * part * top
        else:
            shore = numpy.interp(part, (0, 0.24, 0.32, 0.5, 1), (-0.5, -0.08, 0.01, 0.16, 0.2))
            shore = numpy.where(shore > 0, shore * min(1, radius / 2.6), shore)
            creases = numpy.sin(numpy.arctan2(y - hill_y, x - hill_x) * 9 + 2.5 * noise) * part * (1 - part)
            height = numpy.maximum(
                height, shore + top * (numpy.clip(part * 1.4 - 0.4, 0, 1) ** 1.7 + 0.16 * creases * part)
            )
    land = height + bays
    return land + numpy.clip(land, 0, 1) * noise * 0.12


def top(island):
    """How high it reaches in the picture."""
    line = numpy.linspace(-9, 9, 200)
    x, y = numpy.meshgrid(line, line)
    height = ground(island, x, y)
    return (height * view.UP.z + y * view.UP.y)[height > 0].max()


def fields(island):
    """Rows of them, 1 where land is."""
    rows = []
    for j in range(island.wide):
        row = []
        for i in range(island.long):
            a = numpy.linspace(-0.45, 0.45, 10)
            dx, dy = numpy.meshgrid(i - (island.long - 1) / 2 + a, j - (island.wide - 1) / 2 + a)
            row.append(int((ground(island, (dx + dy) * 1.5, (dy - dx) * 1.5) > 0).mean() > 0.25))
        rows.append(row)
    return rows


def soil():
    """Sand, meadows and rocks by height and slope; below the sea, light water that fades away."""
    material = bpy.data.materials.new("Soil")
    material.use_nodes = True
    nodes, links = material.node_tree.nodes, material.node_tree.links
    nodes.clear()

    def node(kind, **inputs):
        made = nodes.new("ShaderNode" + kind)
        for name, value in inputs.items():
            socket = made.inputs[int(name[1:]) if name[0] == "_" else name]
            if isinstance(value, (int, float, tuple)):
                socket.default_value = value
            else:
                links.new(value, socket)
        return made.outputs

    def ramp(value, low, high, stops):
        """Colours by value, each with its own."""
        part = node("MapRange", Value=value, **{"From Min": low, "From Max": high})[0]
        made = nodes.new("ShaderNodeValToRGB")
        links.new(part, made.inputs[0])
        elements = made.color_ramp.elements
        while len(elements) < len(stops):
            elements.new(0.5)
        for element, (at, color) in zip(elements, stops):
            element.position = (at - low) / (high - low)
            element.color = [channel**2.2 for channel in shape.from_hex(color)] + [1]
        return made.outputs[0]

    place = node("NewGeometry")
    height = node("SeparateXYZ", Vector=place["Position"])[2]
    slope = node("SeparateXYZ", Vector=place["Normal"])[2]
    noise = node("TexNoise", Vector=place["Position"], Scale=1.6, Detail=2.0)[0]
    shifted = node("Math", _0=height, _1=node("MapRange", Value=noise, **{"To Min": -0.09, "To Max": 0.09})[0])[0]
    meadow = [
        (0, "#a87c92"),
        (0.03, "#eebf9f"),
        (0.11, "#ffdfb4"),
        (0.13, "#7f9a7e"),
        (0.5, "#55807a"),
        (1.2, "#5d7088"),
        (1.8, "#80608a"),
    ]
    land = ramp(shifted, 0, 2, meadow)
    rock = ramp(height, 0, 3, [(0, "#523e70"), (1.2, "#6f4f80"), (3, "#94688c")])
    steep = node("MapRange", Value=slope, **{"From Min": 0.74, "From Max": 0.68})[0]
    color = node("MixRGB", Fac=steep, Color1=land, Color2=rock)[0]
    lit = node("BsdfDiffuse", Color=color)[0]
    water = node(
        "Emission",
        Color=ramp(height, -0.4, 0, [(-0.4, "#5f68ad"), (-0.12, "#8a8cc4"), (-0.03, "#b4a6cc"), (0, "#ffe3cf")]),
    )[0]
    depth = nodes.new("ShaderNodeMapRange")
    depth.interpolation_type = "SMOOTHSTEP"
    links.new(height, depth.inputs["Value"])
    depth.inputs["From Min"].default_value, depth.inputs["From Max"].default_value = -0.46, 0
    depth.inputs["To Max"].default_value = 0.85
    clear = node("MixShader", Fac=depth.outputs[0], _1=node("BsdfTransparent")[0], _2=water)[0]
    dry = node("Math", _0=height, _1=0.0)
    nodes[-1].operation = "GREATER_THAN"
    out = node("MixShader", Fac=dry[0], _1=clear, _2=lit)[0]
    links.new(out, nodes.new("ShaderNodeOutputMaterial").inputs["Surface"])
    return material


def lay_ground(island):
    half = (island.long + island.wide) * 0.75 + 0.6
    line = numpy.arange(-half, half, STEP)
    x, y = numpy.meshgrid(line, line)
    points = numpy.stack([x, y, ground(island, x, y)], -1).reshape(-1, 3)
    count = len(line)
    corner = (numpy.arange(count - 1)[:, None] * count + numpy.arange(count - 1)).ravel()
    faces = numpy.stack([corner, corner + 1, corner + 1 + count, corner + count], -1)
    faces = faces[points[faces, 2].max(1) > -0.47]
    mesh = bpy.data.meshes.new("Ground")
    mesh.from_pydata(points.tolist(), [], faces.tolist())
    mesh.polygons.foreach_set("use_smooth", [True] * len(faces))
    mesh.materials.append(soil())
    bpy.context.collection.objects.link(bpy.data.objects.new("Ground", mesh))


class Site(shape.Shape):
    """What stands on an island. Places are x and y."""

    def __init__(self, island):
        super().__init__()
        self.island = island
        self.wild = random.Random(island.seed + 7)
        self.halos = []

    def at(self, x, y, up=0.0):
        return Vector((x, y, float(ground(self.island, numpy.array(x), numpy.array(y))) + up))

    def blob(self, middle, size, color, flat=1.0):
        """Round, and light on top."""
        rows = ((-0.5, 0.6, 0.1), (-0.1, 1, 0.35), (0.4, 0.86, 0.65), (0.8, 0.45, 0.95), (0.92, 0.1, 1))
        turn = self.wild.uniform(0, 1)
        rings = [
            self.ring(
                middle + Vector((0, 0, z * size * flat)),
                (size * wide, size * wide),
                light,
                None,
                9,
                Quaternion((0, 0, 1), turn),
            )
            for z, wide, light in rows
        ]
        for ring in rings[1:4]:
            for i in ring:
                self.points[i] += Vector([self.wild.uniform(-0.13, 0.13) * size for _ in range(3)])
        self.skin(rings, color, (False, True))

    def fir(self, x, y, size):
        foot = self.at(x, y)
        for low, high, wide in ((0.12, 0.62, 0.3), (0.42, 0.86, 0.23), (0.68, 1.1, 0.15)):
            rings = [
                self.ring(foot + Vector((0, 0, z * size)), (r * size, r * size), light, None, 8)
                for z, r, light in ((low, wide, 0.15), (low + 0.04, wide, 0.45), (high, 0.01, 0.95))
            ]
            self.skin(rings, "fir", (True, False))

    def palm(self, x, y, size, lean=0.0):
        foot = self.at(x, y)
        top = foot + Vector((lean * size, -0.1 * size, size))
        middle = foot.lerp(top, 0.5) - Vector((lean * size * 0.25, 0, 0))
        wide = lambda part: (0.05 * size * part, 0.05 * size * part)
        self.tube([(foot, wide(1.5), 0.2, None), (middle, wide(1), 0.5, None), (top, wide(0.8), 0.9, None)], "trunk", 6)
        for i in range(8):
            angle = i * math.tau / 8 + 0.3 * self.wild.random()
            out, side = Vector((math.cos(angle), math.sin(angle), 0)), Vector((-math.sin(angle), math.cos(angle), 0))
            ribs = []
            for along, up, across, light in (
                (0, 0.04, 0.03, 0.9),
                (0.3, 0.14, 0.11, 1),
                (0.58, 0.02, 0.1, 0.65),
                (0.8, -0.2, 0.01, 0.25),
            ):
                spine = top + (out * along + Vector((0, 0, up))) * size * 0.75
                edge = side * across * size - Vector((0, 0, across * size * 0.6))
                ribs.append(
                    [
                        self.point(spine + edge, light * 0.7),
                        self.point(spine, light),
                        self.point(spine - side * across * size - Vector((0, 0, across * size * 0.6)), light * 0.7),
                    ]
                )
            for low, high in zip(ribs, ribs[1:]):
                for a in (0, 1):
                    self.face((low[a], low[a + 1], high[a + 1], high[a]), "palm")

    def stone(self, x, y, size, tall=1.0):
        middle = self.at(x, y)
        middle.z = max(middle.z, -0.1)
        rings = []
        lean = Vector((self.wild.uniform(-0.2, 0.2), self.wild.uniform(-0.2, 0.2), 0)) * size
        for z, wide, light in ((-0.2, 1.1, 0.05), (0.25, 1, 0.3), (0.7, 0.75, 0.6), (1, 0.4, 0.95)):
            ring = self.ring(
                middle + Vector((0, 0, z * size * tall)) + lean * z, (size * wide, size * wide * 0.8), light, None, 7
            )
            for i in ring:
                self.points[i] += (
                    Vector((self.wild.uniform(-1, 1), self.wild.uniform(-1, 1), self.wild.uniform(-0.6, 0.6)))
                    * size
                    * 0.13
                )
            rings.append(ring)
        self.skin(rings, "rock", (False, True))

    def house(self, x, y, size, turn=0.0, roof="roof"):
        foot, spin = self.at(x, y, -0.05), Quaternion((0, 0, 1), math.radians(turn))
        self.box(foot + Vector((0, 0, 0.3 * size)), (size, size * 0.75, 0.6 * size), "wall", spin, lights=(0.25, 0.8))
        low, high = [], []
        for a, b, z in ((-0.58, -0.46, 0.55), (0.58, -0.46, 0.55), (0.58, 0.46, 0.55), (-0.58, 0.46, 0.55)):
            low.append(self.point(foot + spin @ Vector((a, b, z)) * size, 0.25))
        for a in (-0.5, 0.5):
            high.append(self.point(foot + spin @ Vector((a, 0, 1.0)) * size, 1))
        for corners in (
            (low[0], low[1], high[1], high[0]),
            (low[2], low[3], high[0], high[1]),
            (low[1], low[2], high[1]),
            (low[3], low[0], high[0]),
            low[::-1],
        ):
            self.face(corners, roof)
        for a in (-0.24, 0.2):
            self.box(foot + spin @ Vector((a, -0.375, 0.3)) * size, (0.16 * size, 0.04, 0.2 * size), "glow", spin)
        self.box(foot + spin @ Vector((0.5, 0.02, 0.3)) * size, (0.04, 0.16 * size, 0.2 * size), "glow", spin)

    def halo(self, place, size, color="#ffc070", strength=0.7):
        self.halos.append((Vector(place), size, color, strength))

    def flag(self, foot, tall, color, mark):
        """On a pole of its own; the wind comes from the left."""
        top = foot + Vector((0, 0, tall))
        self.tube([(foot, (0.035, 0.035), 0.2, None), (top, (0.025, 0.025), 0.9, None)], "trunk", 6)
        rings = []
        for i in range(6):
            x = 0.13 * i
            y = 0.06 * math.sin(i * 1.5)
            rings.append(
                [
                    self.point(
                        top + Vector((x + 0.02, y + off, z - 0.03 * i)),
                        0.85 - 0.25 * math.sin(i * 1.5 + 0.7) * 0.8 - 0.2,
                    )
                    for off, z in ((0.015, -0.03), (0.015, -0.5), (-0.015, -0.5), (-0.015, -0.03))
                ]
            )
        self.skin(rings, color, (True, True))
        middle = top + Vector((0.34, -0.09, -0.35))
        for points in mark:
            front = [self.point(middle + Vector((a, 0, b)), 0.9) for a, b in points]
            self.face(front, "cream" if color != "cream" else "red")

    def build_all(self, lamps="#ffd88a"):
        self.build("Things", {None: shape.palette(), "glow": shape.glowing("Light", lamps)}, 40)
        halo = view.flat("Halo") if self.halos else None
        for place, size, color, strength in self.halos:
            rgb = [channel**2.2 for channel in shape.from_hex(color)]
            rings = ((0.0, 1), (0.12, 0.75), (0.3, 0.36), (0.55, 0.13), (0.8, 0.03), (1, 0))
            points, faces, alphas = [], [], []
            right, up, near = Vector((1, 0, 0)), view.UP, view.BACK
            for far, alpha in rings:
                for i in range(24):
                    angle = i * math.tau / 24
                    points.append(place + near * 0.5 + (right * math.cos(angle) + up * math.sin(angle)) * size * far)
                    alphas.append(alpha * strength)
            for row in range(len(rings) - 1):
                for i in range(24):
                    j = (i + 1) % 24
                    faces.append((row * 24 + i, row * 24 + j, row * 24 + 24 + j, row * 24 + 24 + i))
            mesh = bpy.data.meshes.new("Halo")
            mesh.from_pydata(points, [], faces)
            colors = mesh.color_attributes.new("Color", "FLOAT_COLOR", "POINT")
            for item, alpha in zip(colors.data, alphas):
                item.color = (*rgb, alpha)
            mesh.materials.append(halo)
            thing = bpy.data.objects.new("Halo", mesh)
            thing.visible_shadow = thing.visible_diffuse = False
            bpy.context.collection.objects.link(thing)


def scatter(site, count, apart, low, high, put):
    """Where the ground is between those heights, and not steep."""
    half = (site.island.long + site.island.wide) * 0.75
    done = []
    for _ in range(count * 30):
        if len(done) == count:
            break
        x, y = site.wild.uniform(-half, half), site.wild.uniform(-half, half)
        z = site.at(x, y).z
        steep = abs(site.at(x + 0.15, y).z - z) + abs(site.at(x, y + 0.15).z - z)
        if (
            low < z < high
            and steep < 0.17
            and all(math.hypot(x - a, y - b) > apart for a, b in done + getattr(site, "taken", []))
        ):
            done.append((x, y))
            put(x, y)


def wood(site, count, low=0.18, high=1.6, size=0.3):
    def tree(x, y):
        own = size * site.wild.uniform(0.75, 1.25)
        if site.wild.random() < 0.3:
            site.fir(x, y, own * 2.4)
        else:
            site.blob(site.at(x, y, own * 0.5), own, "leaf", 1.05)

    scatter(site, count, size * 1.25, low, high, tree)


def beach(site, count):
    def tree(x, y):
        site.palm(x, y, site.wild.uniform(0.75, 1.0), site.wild.uniform(-0.3, 0.35))

    scatter(site, count, 0.5, 0.08, 0.15, tree)


def rocks(site):
    for x, y, size, tall in (
        (-0.25, 0.15, 0.42, 2.4),
        (0.38, -0.05, 0.3, 1.7),
        (0.05, -0.4, 0.2, 1.1),
        (-0.62, -0.3, 0.15, 1),
    ):
        site.stone(x, y, size, tall)


def palms(site):
    site.palm(-0.15, 0.1, 1.05, -0.2)
    site.palm(0.2, 0.2, 0.85, 0.35)
    site.stone(0.5, -0.3, 0.12)
    site.blob(site.at(-0.3, 0.3, 0.05), 0.17, "leaf")


def reef(site):
    scatter(
        site,
        26,
        0.5,
        -0.3,
        0.3,
        lambda x, y: site.stone(x, y, site.wild.uniform(0.1, 0.26), site.wild.uniform(0.7, 1.5)),
    )


def woods(site):
    beach(site, 5)
    wood(site, 75)


def ridge(site):
    beach(site, 6)
    wood(site, 80)


def volcano(site):
    crater = site.at(0.1, 0.5)
    site.skin(
        [site.ring((crater.x, crater.y, crater.z + 0.16), (0.55, 0.55), 0.5, None, 16)] * 2, "glow", (False, True)
    )
    site.halo(crater + Vector((0, 0, 0.5)), 1.7, "#ff8a5a", 0.5)
    beach(site, 9)
    wood(site, 120, 0.18, 0.95, 0.32)


def harbour(site):
    """Port Hesper, with its lighthouse."""
    houses = (
        (-2.9, -0.9, 15, "roof"),
        (-2.1, -1.9, 5, "slate"),
        (-1.0, -1.5, -8, "roof"),
        (-0.3, -2.5, 12, "roof"),
        (0.7, -1.9, -5, "slate"),
        (1.6, -1.2, -20, "roof"),
        (-0.1, -0.5, 8, "slate"),
        (1.1, -0.2, -12, "roof"),
        (-1.7, -0.4, 4, "slate"),
        (2.3, -0.2, -30, "slate"),
    )
    site.taken = [(x, y) for x, y, _, _ in houses]
    for x, y, turn, roof in houses:
        site.house(x, y, 0.72, turn, roof)
        site.halo(site.at(x, y - 0.4, 0.2), 0.55, "#ffb060", 0.35)
    jetty(site, 0.9, -3.4, 1.7)
    jetty(site, -1.4, -3.5, 1.4)
    lighthouse(site, 4.1, -0.9)
    site.flag(site.at(2.6, -2.3), 1.7, "red", STAR)
    beach(site, 4)
    wood(site, 60, 0.2, 1.5, 0.3)


def jetty(site, x, y, long):
    site.box((x, y - long / 2, 0.2), (0.42, long, 0.07), "plank", lights=(0.2, 0.9))
    for i in range(4):
        for side in (-0.2, 0.2):
            site.box((x + side, y - long * (i + 0.3) / 3.6, 0.1), (0.09, 0.09, 0.46), "plank")


def lighthouse(site, x, y):
    foot = site.at(x, y)
    rows = ((0, 0.3), (0.42, 0.27), (0.8, 0.245), (1.2, 0.22), (1.6, 0.2))
    rings = [site.ring(foot + Vector((0, 0, z)), (wide, wide), 0.85, None, 14) for z, wide in rows]
    site.skin(rings, lambda row, i: "red" if row % 2 else "cream")
    disc = lambda z, wide, light: site.ring(foot + Vector((0, 0, z)), (wide, wide), light, None, 10)
    site.skin([disc(1.6, 0.3, 0.4), disc(1.68, 0.3, 0.9)], "slate")
    site.skin([disc(1.68, 0.16, 0.5), disc(1.98, 0.16, 0.5)], "glow")
    site.skin([disc(1.98, 0.26, 0.3), disc(2.24, 0.02, 1)], "slate")
    site.halo(foot + Vector((0, 0, 1.83)), 1.7, "#ffcf80", 0.85)


STAR = [
    [
        (math.sin(i * math.pi / 4) * (0.045 if i % 2 else 0.17), math.cos(i * math.pi / 4) * (0.045 if i % 2 else 0.17))
        for i in range(8)
    ]
]
FISH = [
    [(-0.12, -0.015), (0.12, -0.015), (0.12, 0.015), (-0.12, 0.015)],
    [(0.08, -0.08), (0.22, 0), (0.08, 0.08)],
    [(-0.1, 0), (-0.2, -0.08), (-0.2, 0.08)],
    [(-0.05, -0.08), (-0.02, -0.08), (-0.02, 0.08), (-0.05, 0.08)],
    [(0.02, -0.09), (0.05, -0.09), (0.05, 0.09), (0.02, 0.09)],
]


def lair(site, flag="dark", mark=FISH):
    """A palisade with a gate and torches, a tower, and huts behind them."""
    middle = (0.1, 0.1)
    for i in range(44):
        angle = math.radians(-90 + 15 + i * 330 / 43)
        x, y = middle[0] + 2.05 * math.cos(angle), middle[1] + 1.75 * math.sin(angle)
        foot, tall = Vector((x, y, 0.1)), site.wild.uniform(0.62, 0.85)
        size = lambda part: (0.13 * part, 0.13 * part)
        site.tube(
            [
                (foot, size(1), 0.1, None),
                (foot + Vector((0, 0, tall)), size(1), 0.7, None),
                (foot + Vector((0, 0, tall + 0.2)), size(0.1), 1, None),
            ],
            "plank",
            6,
        )
    site.taken = [middle, (-0.9, 0.5), (0.9, 0.6), (-0.5, -0.6), (0.8, -0.5)]
    site.house(-0.85, 0.35, 0.95, 12, "slate")
    site.house(0.95, 0.45, 0.85, -14, "slate")
    site.house(-0.6, -0.7, 0.65, 30, "roof")
    foot = site.at(0.25, 0.9)
    for x in (-0.25, 0.25):
        for y in (-0.25, 0.25):
            site.box(foot + Vector((x, y, 0.8)), (0.1, 0.1, 1.7), "plank")
    site.box(foot + Vector((0, 0, 1.6)), (0.8, 0.8, 0.3), "plank", taper=(1.1, 1.1))
    site.flag(foot + Vector((0, 0, 1.6)), 1.6, flag, mark)
    for x in (-0.6, 0.8):
        torch = site.at(x, -1.95)
        site.tube(
            [(torch, (0.05, 0.05), 0.3, None), (torch + Vector((0, 0, 0.75)), (0.06, 0.06), 0.9, None)], "trunk", 6
        )
        site.blob(torch + Vector((0, 0, 0.85)), 0.1, "glow", 1.5)
        site.halo(torch + Vector((0, 0, 0.9)), 0.85, "#ff9a50", 0.8)
    jetty(site, 0.1, -2.75, 1.0)
    wood(site, 16, 0.17, 1.5, 0.27)


def won_lair(site):
    lair(site, "red", STAR)


ISLANDS = {
    "rocks": Island(1, 1, ((0, 0, 1.15, 0.05),), 1.4, rocks, 3),
    "palms": Island(1, 1, ((0, 0.05, 1.3, 0.1),), 1.4, palms, 4),
    "reef": Island(
        3, 2, ((-1.6, 0.6, 1.6, 0), (0.2, 1.4, 1.5, 0), (1.7, 0.1, 1.5, 0), (1.1, -1.5, 1.3, 0)), 0.8, reef, 5
    ),
    "woods": Island(3, 3, ((0, 0, 3.7, 0.25), (-0.6, 0.7, 2.3, 1.3), (1.2, 0.3, 1.6, 0.7)), 1.6, woods, 6),
    "ridge": Island(
        5,
        2,
        ((-3.2, 3.2, 2.2, 0.5), (-1.0, 1.2, 2.5, 1.7), (1.2, -1.2, 2.3, 1.0), (3.1, -3.3, 1.9, 0.2)),
        1.4,
        ridge,
        8,
    ),
    "harbour": Island(
        4,
        4,
        ((0, -0.3, 5.2, 0.2), (-1.7, 2.2, 3.1, 2.9), (0.9, 2.4, 2.3, 1.3), (4.0, -0.8, 1.9, 0.1)),
        1.6,
        harbour,
        14,
    ),
    "lair": Island(3, 3, ((0, 0, 4.1, 0.15), (-2.1, 2.0, 1.5, 1.5)), 1.6, lair, 21),
    "lair-won": Island(3, 3, ((0, 0, 4.1, 0.15), (-2.1, 2.0, 1.5, 1.5)), 1.6, won_lair, 21),
    "volcano": Island(5, 5, ((0, 0, 5.9, 0.4), (0.1, 0.5, 4.2, 4.4), (0.1, 0.5, 0.85, -1.1)), 1.6, volcano, 11),
}


def draw(name, island, rough):
    shape.clear()
    lay_ground(island)
    site = Site(island)
    island.things(site)
    site.build_all()
    wide = (island.long + island.wide) * 1.5 + 0.5
    below = (island.long + island.wide) * 0.375 + 0.2
    high = below + max(max(point.dot(view.UP) for point in site.points) + 0.25, top(island) + 0.15, below)
    if site.halos:
        high = max(high, below + max(place.dot(view.UP) + 0.7 * size for place, size, _, _ in site.halos))
    view.draw(name, wide, high, PIXELS / 2 if rough else PIXELS, below, 12 if rough else 64)
    with open(f"{view.FOLDER}/{name}.png.settings", "w") as settings:
        settings.write(f'{{ "PixelsPerUnit": {PIXELS}, "Pivot": [0.5, {below / high:.4f}] }}\n')
    print(f'{name},Chart/{name}.png,,"{",".join(str(row).replace(" ", "") for row in fields(island))}"')


if __name__ == "__main__":
    chosen = sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []
    rough = "rough" in chosen
    for name, island in ISLANDS.items():
        if name in chosen or not set(chosen) - {"rough"}:
            draw(name, island, rough)
