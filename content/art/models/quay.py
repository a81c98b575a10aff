"""Makes the sample's quay: blender -b --python quay.py

It is 8 m long and 4 m deep, with the sea on all sides. Its planks lie at height 0, the water is 1.1 m below. The object
"Lantern" is where its light comes from."""

import math
import os
import random
import sys

import bpy
from mathutils import Quaternion, Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import shape

LENGTH, FRONT, BACK, WATER = 8.0, -2.0, 2.0, -1.1


def turned(x=0.0, y=0.0, z=0.0):
    return (
        Quaternion((0, 0, 1), math.radians(z))
        @ Quaternion((0, 1, 0), math.radians(y))
        @ Quaternion((1, 0, 0), math.radians(x))
    )


def make_ground(quay):
    count = 16
    wide = LENGTH / count
    for i in range(count):
        light = random.uniform(0.35, 0.75)
        middle = (-LENGTH / 2 + (i + 0.5) * wide, random.uniform(-0.02, 0.02), -0.05 - random.uniform(0, 0.012))
        quay.box(
            middle,
            (wide - 0.03, BACK - FRONT - 0.1, 0.1),
            random.choice(("plank", "plank2")),
            turned(0, random.uniform(-0.5, 0.5), 0),
            lights=(light * 0.3, light),
            taper=(0.97, 0.998),
        )
    quay.box((0, 0, -0.2), (LENGTH - 0.2, BACK - FRONT - 0.2, 0.1), "dark", lights=(0, 0))
    for angle, long, out in (
        (0, LENGTH, -FRONT),
        (90, BACK - FRONT, LENGTH / 2),
        (180, LENGTH, BACK),
        (270, BACK - FRONT, LENGTH / 2),
    ):
        make_wall(quay, long, out, turned(z=angle))


def make_wall(quay, long, out, turn):
    """One of the sides, so far out from the middle, with a beam on top."""
    box = lambda place, *rest, **more: quay.box(turn @ Vector(place), *rest, turn, **more)
    box((0, 0.08 - out, 0), (long, 0.2, 0.2), "beam", lights=(0.2, 0.9), taper=(1, 0.85))
    count = round(long * 7 / 8)
    for row in range(3):
        shift = 0.5 if row % 2 else 0
        joints = [((i + shift) / count - 0.5) * long + random.uniform(-0.08, 0.08) for i in range(1, count)]
        joints = [-long / 2] + joints + [long / 2]
        for begin, end in zip(joints, joints[1:]):
            light = random.uniform(0.3, 0.65) * (0.65 + 0.2 * row)
            box(
                ((begin + end) / 2, 0.3 - out, WATER - 0.3 + 0.41 * (row + 0.5)),
                (end - begin - 0.03, random.uniform(0.44, 0.54), 0.385),
                random.choice(("stone", "stone2")),
                lights=(light * 0.6, light),
            )
    box((0, 0.42 - out, -0.75), (long - 0.3, 0.5, 1.2), "dark", lights=(0, 0))


def make_pile(quay, x, y):
    lean = 0.01
    quay.tube(
        [
            ((x, y, WATER - 0.4), (0.13, 0.13), 0.0, None),
            ((x, y, -0.3), (0.13, 0.13), 0.4, None),
            ((x + lean, y, 0.38), (0.12, 0.12), 0.9, None),
            ((x + lean, y, 0.44), (0.09, 0.09), 1, None),
        ],
        "beam",
        8,
    )
    quay.tube(
        [((x, y, 0.22), (0.135, 0.135), 0.4, None), ((x, y, 0.3), (0.135, 0.135), 0.9, None)], "rope", 8, (True, True)
    )


def make_bollard(quay, x, y):
    rows = (
        (0, 0.2, 0.1),
        (0.06, 0.2, 0.7),
        (0.1, 0.13, 0.3),
        (0.3, 0.11, 0.5),
        (0.36, 0.19, 0.7),
        (0.43, 0.19, 0.95),
        (0.48, 0.12, 1),
    )
    quay.skin([quay.ring((x, y, z), (size, size), light, count=10) for z, size, light in rows], "iron", (False, True))
    for i, (height, tilt) in enumerate(((0.16, 3), (0.22, -4), (0.275, 5))):
        make_loop(quay, (x, y, height), 0.155, 0.03, tilt)


def make_loop(quay, middle, size, thick, tilt=0.0, count=10):
    """A ring of rope."""
    turn = turned(tilt, tilt)
    rings = []
    for i in range(count):
        angle = i * math.tau / count
        out = Vector((math.cos(angle), math.sin(angle), 0))
        rings.append(
            [
                quay.point(Vector(middle) + turn @ (out * (size + thick * a) + Vector((0, 0, thick * b))), light)
                for a, b, light in ((1, 0, 0.5), (0, 1, 1), (-1, 0, 0.3), (0, -1, 0))
            ]
        )
    quay.skin(rings + rings[:1], "rope", (False, False))


def make_crate(quay, place, size, angle, color="plank"):
    turn, half = turned(z=angle), size / 2
    middle = Vector(place) + Vector((0, 0, half))
    quay.box(middle, (size * 0.9, size * 0.9, size * 0.9), color, turn, lights=(0.2, 0.6))
    board = size * 0.13
    for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1)):
        quay.box(
            middle + turn @ Vector((x, y, 0)) * (half - board / 2),
            (board, board, size),
            "plank2",
            turn,
            lights=(0.3, 0.95),
        )
    for z in (-1, 1):
        for a, b in (
            ((0, -1, z), (size - 2 * board, board, board)),
            ((0, 1, z), (size - 2 * board, board, board)),
            ((-1, 0, z), (board, size - 2 * board, board)),
            ((1, 0, z), (board, size - 2 * board, board)),
        ):
            quay.box(
                middle + turn @ Vector(a) * (half - board / 2),
                b,
                "plank2",
                turn,
                lights=(0.4 + 0.2 * z, 0.6 + 0.35 * z),
            )


def make_barrel(quay, place, size=1.0, turn=None):
    turn = turn or Quaternion()
    rows = (
        (0, 0.21, 0.1, "plank"),
        (0.12, 0.25, 0.3, "iron"),
        (0.2, 0.268, 0.45, "plank"),
        (0.4, 0.285, 0.65, "plank"),
        (0.56, 0.268, 0.75, "iron"),
        (0.64, 0.25, 0.85, "plank"),
        (0.76, 0.21, 1, "plank"),
        (0.76, 0.175, 0.9, "plank2"),
        (0.72, 0.17, 0.5, "plank2"),
    )
    rings = []
    for z, wide, light, _ in rows:
        ring = quay.ring((0, 0, 0), (wide * size, wide * size), light, count=10)
        for i in ring:
            quay.points[i] = Vector(place) + turn @ (quay.points[i] + Vector((0, 0, z * size)))
        rings.append(ring)
    quay.skin(rings, lambda row, i: rows[row][3])


def make_lantern(quay, x, y):
    quay.tube(
        [
            ((x, y, 0), (0.13, 0.13), 0.1, None),
            ((x, y, 0.12), (0.12, 0.12), 0.5, None),
            ((x, y, 0.16), (0.07, 0.07), 0.3, None),
            ((x, y, 2.35), (0.05, 0.05), 0.8, None),
            ((x, y, 2.45), (0.02, 0.02), 1, None),
        ],
        "iron",
        8,
    )
    arm = [(x, y - out, z) for out, z in ((0, 1.95), (0.2, 2.22), (0.42, 2.3), (0.55, 2.24), (0.56, 2.14))]
    quay.tube([(place, (0.026, 0.026), 0.7, None) for place in arm], "iron", 5)
    light = Vector((x, y - 0.56, 1.9))
    ring = lambda z, size, shade: quay.ring(light + Vector((0, 0, z)), (size, size), shade, count=6)
    quay.skin([ring(-0.19, 0.07, 0.2), ring(-0.17, 0.11, 0.6), ring(-0.14, 0.11, 0.9)], "trim")
    quay.skin([ring(-0.14, 0.085, 0.5), ring(0.1, 0.125, 0.5)], "glow", (False, False))
    quay.skin([ring(0.1, 0.17, 0.1), ring(0.13, 0.165, 0.6), ring(0.23, 0.05, 0.9), ring(0.27, 0.03, 1)], "iron")
    for i in range(6):
        angle = math.radians((i + 0.5) * 60)
        out = Vector((math.sin(angle), -math.cos(angle), 0))
        quay.tube(
            [
                (light + out * 0.09 + Vector((0, 0, -0.14)), (0.009, 0.009), 0.4, None),
                (light + out * 0.13 + Vector((0, 0, 0.1)), (0.009, 0.009), 0.8, None),
            ],
            "iron",
            3,
            (False, False),
        )
    return light


def make_rope(quay, begin, end, sag):
    stations = []
    for i in range(7):
        part = i / 6
        place = Vector(begin).lerp(Vector(end), part) - Vector((0, 0, sag * 4 * part * (1 - part)))
        stations.append((place, (0.025, 0.025), 0.6, None))
    quay.tube(stations, "rope", 5)


def make_line(quay, begin, end):
    """For messages in bottles: a rope that rises from the lantern's post to a pole of its own, above the evening star."""
    top = end[2] + 0.15
    quay.tube([((*end[:2], 0), (0.05, 0.05), 0.2, None), ((*end[:2], top), (0.035, 0.035), 0.9, None)], "beam", 6)
    quay.tube([((*end[:2], top), (0.055, 0.055), 0.6, None), ((*end[:2], top + 0.06), (0.03, 0.03), 1, None)], "trim", 6)
    for x, y, z in (begin, end):
        quay.tube([((x, y, z - 0.04), (0.07, 0.07), 0.4, None), ((x, y, z + 0.04), (0.07, 0.07), 0.9, None)], "rope", 8)
    make_rope(quay, begin, end, 0.12)


def make_boat(quay, place, angle):
    """With two oars in it. The place is in the water, below its middle."""
    turn = turned(z=angle)
    at = lambda x, y, z: Vector(place) + turn @ Vector((x, y, z))
    rings = []
    for y, wide, high in ((-1.15, 0.3, 0.44), (-0.6, 0.44, 0.37), (0, 0.48, 0.34), (0.6, 0.36, 0.39), (1.2, 0.03, 0.52)):
        outside = ((1, high, 0.9), (0.86, high * 0.4, 0.5), (0.3, -0.12, 0.1))
        inside = ((0.25, 0.05, 0.2), (0.72, high * 0.5, 0.4), (0.86, high, 0.9))
        half = [(wide * x, z, light) for x, z, light in outside]
        floor = [(wide * x, z, light) for x, z, light in inside]
        section = half + [(-x, z, light) for x, z, light in reversed(half)]
        section += [(-x, z, light) for x, z, light in reversed(floor)] + floor
        rings.append([quay.point(at(x, y, z), light) for x, z, light in section])
    colors = ("red", "red", "red", "red", "red", "trim", "plank", "plank", "plank", "plank", "plank", "trim")
    quay.skin(rings, lambda row, i: colors[i])
    for y, wide in ((-0.55, 0.72), (0.3, 0.72)):
        quay.box(at(0, y, 0.26), (wide, 0.2, 0.035), "plank2", turn)
    for side in (-1, 1):
        oar = [(0.16 * side, -1.0, 0.38), (0.13 * side, 0.55, 0.33), (0.1 * side, 0.95, 0.36)]
        wide = (0.016, 0.016, 0.06)
        quay.tube([(at(*step), (size, 0.014), 0.8, None) for step, size in zip(oar, wide)], "cream", 5, (True, True))


def make_gull(quay, place):
    """It looks to the side, out to sea."""
    x, y, z = place
    at = lambda a, b, c: (x + a, y + b, z + c)
    quay.tube(
        [
            (at(0.2, 0, 0.13), (0.012, 0.03), 0.2, None),
            (at(0.1, 0, 0.15), (0.05, 0.055), 0.5, None),
            (at(0, 0, 0.165), (0.075, 0.075), 0.6, None),
            (at(-0.08, 0, 0.2), (0.06, 0.055), 0.9, None),
            (at(-0.115, 0, 0.27), (0.045, 0.04), 1, None),
            (at(-0.13, 0, 0.32), (0.045, 0.04), 1, None),
            (at(-0.135, 0, 0.36), (0.02, 0.02), 1, None),
        ],
        "white",
        7,
    )
    quay.tube(
        [
            (at(-0.16, 0, 0.318), (0.018, 0.015), 0.7, None),
            (at(-0.21, 0, 0.312), (0.015, 0.011), 0.9, None),
            (at(-0.24, 0, 0.298), (0.004, 0.004), 0.4, None),
        ],
        "trim",
        5,
    )
    for side in (-1, 1):
        quay.tube(
            [
                (at(-0.06, side * 0.055, 0.185), (0.012, 0.03), 0.6, None),
                (at(0.03, side * 0.078, 0.18), (0.016, 0.05), 0.4, None),
                (at(0.15, side * 0.05, 0.16), (0.012, 0.03), 0.2, None),
                (at(0.27, side * 0.018, 0.14), (0.003, 0.004), 0.0, None),
            ],
            "stone2",
            5,
        )
        quay.tube(
            [(at(0, side * 0.03, 0), (0.008, 0.008), 0.8, None), (at(0, side * 0.03, 0.11), (0.008, 0.008), 0.8, None)],
            "trim",
            3,
        )
        quay.box(at(-0.145, side * 0.037, 0.33), (0.014, 0.008, 0.016), "dark")


if __name__ == "__main__":
    random.seed(7)
    shape.clear()
    quay = shape.Shape()
    make_ground(quay)
    for y in (FRONT - 0.08, BACK + 0.08):
        for x in (-3.0, 0.2, 3.0):
            make_pile(quay, x, y)
        make_rope(quay, (-3.0, y, 0.3), (0.2, y, 0.3), 0.3)
        make_rope(quay, (0.2, y, 0.3), (3.0, y, 0.3), 0.24)
    make_bollard(quay, -1.5, -1.5)
    make_crate(quay, (2.3, 1.35, 0), 0.8, 8)
    make_crate(quay, (3.2, 1.4, 0), 0.7, -14, "plank2")
    make_crate(quay, (2.5, 1.4, 0.8), 0.55, 31)
    make_barrel(quay, (-2.9, 1.5, 0))
    make_barrel(quay, (-2.3, 1.3, 0), 0.9)
    make_barrel(quay, (-3.4, 0.95, 0.25), 0.85, turned(90, 0, 62))
    lantern = make_lantern(quay, -0.9, 1.75)
    make_line(quay, (-0.9, 1.75, 2.28), (1.7, 1.75, 3.0))
    make_gull(quay, (3.0, FRONT - 0.08, 0.44))
    make_boat(quay, (5.0, 0.3, WATER), 8)
    make_rope(quay, (3.0, BACK + 0.08, 0.26), (4.84, 1.45, WATER + 0.5), 0.12)
    quay.build("Quay", {None: shape.palette(), "glow": shape.glowing("Light", "#ffd88a")}, 35)
    bpy.ops.object.empty_add(location=lantern)
    bpy.context.object.name = "Lantern"
    shape.export("quay")
