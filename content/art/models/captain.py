"""Makes the sample's captain: blender -b --python captain.py

He looks along -y, as models in Blender do, and is 1.9 m tall with his hat. A round of "Walk" takes 0.8 s and goes 0.8 m:
moved by 1 m a second, his feet stand still on the ground."""

import math
import os
import sys

import bpy
from mathutils import Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import clips
import shape

# Where bones begin and end, by their parents. Those on the left have a twin on the right.
BONES = {
    "Hips": (None, (0, 0.01, 0.66), (0, 0.01, 0.80)),
    "Spine": ("Hips", (0, 0.01, 0.80), (0, 0.02, 0.98)),
    "Chest": ("Spine", (0, 0.02, 0.98), (0, 0.03, 1.20)),
    "Head": ("Chest", (0, 0.03, 1.24), (0, 0.03, 1.60)),
    "Beard": ("Head", (0, -0.12, 1.32), (0, -0.20, 1.06)),
    "Tail.L": ("Hips", (0.12, 0.16, 0.74), (0.14, 0.22, 0.44)),
    "UpperArm.L": ("Chest", (0.20, 0.03, 1.14), (0.35, 0.04, 0.96)),
    "LowerArm.L": ("UpperArm.L", (0.35, 0.04, 0.96), (0.48, 0.00, 0.79)),
    "Hand.L": ("LowerArm.L", (0.48, 0.00, 0.79), (0.55, -0.02, 0.70)),
    "UpperLeg.L": ("Hips", (0.11, 0.01, 0.62), (0.12, -0.01, 0.36)),
    "LowerLeg.L": ("UpperLeg.L", (0.12, -0.01, 0.36), (0.12, 0.02, 0.10)),
    "Foot.L": ("LowerLeg.L", (0.12, 0.02, 0.10), (0.13, -0.14, 0.04)),
}


# What not all captains have, and in which colours the first one has it
PARTS = {
    "hair": shape.COLORS["white"],
    "beard": shape.COLORS["white"],
    "mouth": shape.COLORS["boot"],
    "hat": shape.COLORS["coat"],
    "braid": shape.COLORS["trim"],
    "star": shape.COLORS["trim"],
    **dict.fromkeys(("cap", "brim", "knot", "curls", "braids", "glasses", "feather", "patch", "beak", "scarf")),
}
BARE = dict.fromkeys(("hat", "braid", "star", "beard"))
RED, BLACK, GREY = ("#8f2f1c", "#f5904c"), ("#17122b", "#40356a"), ("#9a93b8", "#f0ebff")
BROWN, YELLOW, ORANGE = ("#24131d", "#63394a"), ("#b5741c", "#ffd257"), ("#b55a1f", "#ffb14c")

# As in tables/Portrait.csv
LOOKS = [
    {**shape.COLORS, **PARTS, **look}
    for look in (
        {},
        {
            "coat": ("#0e3f48", "#2f968a"), "hat": ("#4f1733", "#a03c5e"), "hair": RED, "curls": RED, "beard": None,
            "star": None, "feather": shape.COLORS["cream"],
        },
        {
            **BARE, "coat": ("#47152c", "#983853"), "skin": ("#4a2a28", "#935c48"), "nose": ("#5c302c", "#a8695a"),
            "hair": BLACK, "beard": BLACK, "cap": ORANGE, "patch": shape.COLORS["dark"],
        },
        {
            "coat": ("#a99fc4", "#fff8ee"), "hat": ("#1d2b78", "#4468cc"), "skin": ("#d99c8c", "#ffe6d4"),
            "nose": ("#d99084", "#ffd0be"), "hair": BLACK, "curls": BLACK, "beard": None, "star": shape.COLORS["red"],
        },
        {
            **BARE, "coat": YELLOW, "skin": ("#8a4a38", "#d8935f"), "nose": ("#8f4a3c", "#dc8f64"), "hair": BROWN,
            "braids": BROWN, "cap": YELLOW, "brim": YELLOW,
        },
        {
            **BARE, "coat": ("#35225c", "#7456b4"), "skin": ("#3f2322", "#86523f"), "nose": ("#4a2a28", "#935c48"),
            "hair": GREY, "cap": GREY, "knot": GREY, "glasses": shape.COLORS["trim"], "scarf": shape.COLORS["red"],
        },
        {
            "coat": ("#59648c", "#c3cde2"), "skin": GREY, "hair": GREY, "hat": ("#241a4c", "#4b4093"), "beard": None, "nose": None, "mouth": None,
            "beak": ORANGE, "scarf": shape.COLORS["red"],
        },
    )
]


def other_side(bone):
    return bone[:-1] + "R" if bone.endswith(".L") else bone


def make_coat(body):
    """From the collar down to the hem, and up again inside."""
    angles = [-13, 13, 20, 48, 82, 112, 142, 168, 192, 218, 248, 278, 312, 340]  # dense at the front, where it is open
    chest, spine, hips = {"Chest": 1}, {"Spine": 1}, {"Hips": 1}
    rows = [  # height, half of width and depth, light, bones
        (1.26, 0.10, 0.09, 0.9, chest),
        (1.21, 0.15, 0.115, 1.0, chest),
        (1.12, 0.215, 0.16, 0.9, chest),
        (0.98, 0.235, 0.20, 0.7, {"Chest": 1, "Spine": 1}),
        (0.86, 0.25, 0.225, 0.5, spine),
        (0.77, 0.25, 0.215, 0.7, hips),
        (0.62, 0.285, 0.24, 0.35, hips),
        (0.49, 0.32, 0.27, 0.15, None),
        (0.46, 0.328, 0.278, 0.6, None),
        (0.48, 0.29, 0.24, 0.0, None),
        (0.68, 0.2, 0.16, 0.0, hips),
    ]
    rings = []
    for height, width, depth, light, bones in rows:
        ring = []
        for angle in angles:
            x, y = math.sin(math.radians(angle)), -math.cos(math.radians(angle))
            own = bones
            if not own:  # the tails hang on bones; the rest of the hem goes along with the legs
                side = "L" if x > 0 else "R"
                own = {"Tail." + side: 4, "Hips": 1} if y > 0.1 else {"UpperLeg." + side: 1, "Hips": 1}
            ring.append(body.point((x * width, 0.015 + y * depth, height), light, own))
        rings.append(ring)

    def color(row, place):
        if row == 4:
            return "red"  # the sash
        if row > 7:
            return "dark"
        if row == 7 or place in (1, 13):
            return "trim"
        return "cream" if place == 0 and row < 5 else "dark" if place == 0 else "coat"

    body.skin(rings, color, (False, False))
    # The sash's end
    body.tube(
        [
            ((-0.13, -0.2, 0.82), (0.035, 0.03), 0.9, hips),
            ((-0.15, -0.225, 0.76), (0.03, 0.018), 0.7, hips),
            ((-0.17, -0.25, 0.62), (0.045, 0.012), 0.3, hips),
        ],
        "red",
        4,
    )
    for height, y in ((0.93, -0.21), (1.03, -0.177)):
        for side in (-1, 1):
            button(body, (side * 0.095, y, height), 0.017, {"Spine": 1} if height < 0.95 else {"Chest": 1})


def button(body, place, size, bones):
    edge = [
        body.point(Vector(place) + Vector((x * size, 0, z * size)), 0.6, bones)
        for x, z in ((-1, 0), (0, -1), (1, 0), (0, 1))
    ]
    tip = body.point(Vector(place) - Vector((0, size, 0)), 1, bones)
    for i in range(4):
        body.face((edge[i], edge[(i + 1) % 4], tip), "trim")


def make_arm(body):
    chest, upper, lower = {"Chest": 1}, {"UpperArm.L": 1}, {"LowerArm.L": 1}
    body.tube(
        [
            ((0.14, 0.025, 1.15), (0.06, 0.06), 0.9, chest),
            ((0.21, 0.03, 1.13), (0.083, 0.085), 0.85, {"Chest": 1, "UpperArm.L": 2}),
            ((0.28, 0.035, 1.045), (0.075, 0.075), 0.7, upper),
            ((0.335, 0.04, 0.98), (0.07, 0.07), 0.6, {"UpperArm.L": 3, "LowerArm.L": 1}),
            ((0.365, 0.036, 0.94), (0.07, 0.068), 0.55, {"UpperArm.L": 1, "LowerArm.L": 3}),
            ((0.42, 0.02, 0.87), (0.07, 0.065), 0.5, lower),
        ],
        "coat",
        6,
        (False, False),
    )
    body.tube(
        [
            ((0.41, 0.022, 0.885), (0.078, 0.072), 0.9, lower),
            ((0.42, 0.02, 0.87), (0.088, 0.082), 0.8, lower),
            ((0.468, 0.005, 0.81), (0.082, 0.076), 0.4, lower),
            ((0.46, 0.007, 0.82), (0.05, 0.045), 0, lower),
        ],
        lambda row, place: ("trim", "red", "dark")[row],
        7,
        (False, False),
    )
    make_hand(body)
    # The epaulette
    both = {"Chest": 1, "UpperArm.L": 2}
    body.tube(
        [
            ((0.215, 0.03, 1.165), (0.115, 0.1), 0.25, both),
            ((0.205, 0.03, 1.19), (0.11, 0.095), 0.8, both),
            ((0.19, 0.03, 1.222), (0.06, 0.055), 1, both),
        ],
        "trim",
        7,
        (True, True),
    )


def make_hand(body):
    hand = {"Hand.L": 1}
    body.tube(
        [
            ((0.465, 0.006, 0.81), (0.04, 0.036), 0.4, hand),
            ((0.53, -0.013, 0.735), (0.052, 0.036), 0.8, hand),
            ((0.56, -0.022, 0.69), (0.024, 0.02), 0.9, hand),
        ],
        "skin",
        5,
    )
    body.tube(
        [
            ((0.485, -0.03, 0.775), (0.018, 0.018), 0.6, hand),
            ((0.5, -0.065, 0.735), (0.017, 0.017), 0.8, hand),
            ((0.51, -0.07, 0.715), (0.006, 0.006), 0.9, hand),
        ],
        "skin",
        3,
    )


def make_leg(body):
    hips, upper, lower = {"Hips": 1}, {"UpperLeg.L": 1}, {"LowerLeg.L": 1}
    body.tube(
        [
            ((0.1, 0.01, 0.68), (0.09, 0.1), 0.2, hips),
            ((0.112, 0.01, 0.56), (0.095, 0.1), 0.3, upper),
            ((0.118, 0, 0.43), (0.08, 0.083), 0.6, upper),
            ((0.12, -0.005, 0.375), (0.066, 0.068), 0.6, {"UpperLeg.L": 2, "LowerLeg.L": 1}),
            ((0.12, -0.005, 0.33), (0.055, 0.055), 0.3, lower),
        ],
        "cream",
        6,
        (True, False),
    )
    body.tube(
        [
            ((0.12, -0.003, 0.34), (0.075, 0.077), 0.3, lower),
            ((0.12, -0.005, 0.365), (0.1, 0.1), 0.9, lower),
            ((0.12, -0.002, 0.29), (0.098, 0.098), 0.7, lower),
            ((0.12, 0.0, 0.275), (0.076, 0.08), 0.1, lower),
            ((0.12, 0.015, 0.16), (0.068, 0.076), 0.4, lower),
            ((0.122, 0.015, 0.09), (0.074, 0.086), 0.4, {"LowerLeg.L": 1, "Foot.L": 1}),
        ],
        "boot",
        7,
        (False, False),
    )
    make_foot(body)


def make_foot(body):
    foot = {"Foot.L": 1}
    rings = []
    for y, width, top, light in (
        (0.11, 0.045, 0.09, 0.4),
        (0.085, 0.07, 0.15, 0.45),
        (-0.03, 0.076, 0.155, 0.6),
        (-0.12, 0.085, 0.1, 0.85),
        (-0.185, 0.07, 0.075, 0.95),
        (-0.215, 0.035, 0.05, 0.9),
    ):
        x = 0.124 - y * 0.08
        rings.append(
            [
                body.point((x + side * width, y, height), shade, foot)
                for side, height, shade in (
                    (-0.9, 0, 0),
                    (0.9, 0, 0),
                    (1, 0.03, light * 0.6),
                    (0.55, top, light),
                    (-0.55, top, light),
                    (-1, 0.03, light * 0.6),
                )
            ]
        )
    body.skin(rings, lambda row, place: "dark" if place in (0, 1, 5) else "boot")


def make_head(body, hair="hair"):
    head = {"Head": 1}
    rows = (
        (1.23, 0.07, 0.4),
        (1.27, 0.125, 0.5),
        (1.34, 0.162, 0.55),
        (1.42, 0.172, 0.7),
        (1.5, 0.163, 0.9),
        (1.57, 0.13, 1),
    )
    rings = [body.ring((0, 0.02, height), (size, size * 0.97), light, head, 10) for height, size, light in rows]
    body.skin(rings, lambda row, place: hair if 2 <= place <= 6 else "skin", (False, False))
    body.tube(
        [
            ((0, -0.14, 1.425), (0.022, 0.02), 0.5, head),
            ((0, -0.175, 1.415), (0.035, 0.033), 0.7, head),
            ((0, -0.205, 1.405), (0.033, 0.03), 0.9, head),
            ((0, -0.222, 1.402), (0.014, 0.012), 1, head),
        ],
        "nose",
        6,
    )


def make_beard(body):
    head, beard = {"Head": 1}, {"Beard": 1}
    both = {"Head": 1, "Beard": 1}
    body.skin(
        [
            body.ring((0, y, height), size, light, bones, 9)
            for height, y, size, light, bones in (
                (1.45, -0.01, (0.165, 0.10), 0.9, head),
                (1.385, -0.035, (0.188, 0.135), 0.9, head),
                (1.30, -0.06, (0.19, 0.15), 0.75, head),
                (1.21, -0.095, (0.165, 0.135), 0.6, both),
                (1.12, -0.13, (0.115, 0.10), 0.45, beard),
                (1.05, -0.16, (0.05, 0.045), 0.3, beard),
            )
        ],
        "beard",
        (False, True),
    )


def make_ear(body):
    head = {"Head": 1}
    body.tube(
        [((0.155, 0.0, 1.425), (0.03, 0.022), 0.4, head), ((0.19, 0.012, 1.43), (0.042, 0.026), 0.9, head)], "skin", 5
    )


def make_eye(body):
    """With a glint. It blinks and smiles."""
    head = {"Head": 1}
    for middle, size, color, light in (
        ((0.066, -0.139, 1.452), (0.02, 0.029), "dark", 0.3),
        ((0.059, -0.149, 1.462), (0.006, 0.008), "white", 1),
    ):
        corners = []
        for i in range(8 if size[0] > 0.01 else 4):
            angle = i * math.tau / (8 if size[0] > 0.01 else 4)
            x, z = math.cos(angle), math.sin(angle)
            point = body.point(
                (middle[0] + x * size[0], middle[1] + x * size[0] * 0.6, middle[2] + z * size[1]), light, head
            )
            corners.append(point)
            place = body.points[point]
            closed = 1.447 + z * size[1] * 0.12 - 1.5 * (place.x - 0.066) ** 2 * 8
            body.change("Blink", point, (place.x, place.y + (0.03 if color == "white" else -0.007), closed))
            if color == "dark":
                body.change("Smile", point, (place.x, place.y, max(place.z, 1.45 - 25 * (place.x - 0.066) ** 2)))
        middle_point = body.point((middle[0], middle[1] - 0.004, middle[2]), light, head)
        for i, corner in enumerate(corners):
            body.face((corner, corners[(i + 1) % len(corners)], middle_point), color)
        body.change("Blink", middle_point, (middle[0], middle[1] + (0.03 if color == "white" else -0.007), 1.447))


def make_eyebrow(body, color="hair"):
    head = {"Head": 1}
    first = len(body.points)
    body.tube(
        [
            ((0.025, -0.145, 1.497), (0.008, 0.01), 0.9, head),
            ((0.07, -0.135, 1.507), (0.014, 0.013), 1, head),
            ((0.12, -0.098, 1.49), (0.006, 0.006), 0.8, head),
        ],
        color,
        4,
    )
    for i in range(first, len(body.points)):
        body.change("Smile", i, body.points[i] + Vector((0, 0, 0.014)))
        body.change("Blink", i, body.points[i] - Vector((0, 0, 0.006)))


def make_mouth(body):
    """The left half, which a beard hides."""
    head = {"Head": 1}
    body.tube(
        [
            ((0.0, -0.152, 1.345), (0.006, 0.009), 0.3, head),
            ((0.03, -0.148, 1.349), (0.006, 0.008), 0.3, head),
            ((0.056, -0.138, 1.362), (0.004, 0.004), 0.3, head),
        ],
        "mouth",
        4,
    )


def make_moustache(body):
    head = {"Head": 1}
    first = len(body.points)
    body.tube(
        [
            ((0.0, -0.185, 1.375), (0.02, 0.022), 0.9, head),
            ((0.045, -0.195, 1.365), (0.03, 0.028), 1, head),
            ((0.1, -0.175, 1.345), (0.024, 0.022), 0.9, head),
            ((0.145, -0.15, 1.355), (0.006, 0.006), 0.8, head),
        ],
        "beard",
        5,
    )
    for i in range(first, len(body.points)):
        place = body.points[i]
        body.change("Smile", i, place + Vector((0.12 * place.x, 0, 2.6 * place.x * place.x + 0.002)))


def make_face(body):
    """The left half."""
    make_ear(body)
    make_mouth(body)
    make_moustache(body)
    make_eye(body)
    make_eyebrow(body)


def make_hat(body):
    head = {"Head": 1}
    rings = []
    for x, bottom, top, deep in (
        (-0.335, 1.545, 1.585, 0.015),
        (-0.28, 1.515, 1.625, 0.06),
        (-0.18, 1.515, 1.745, 0.145),
        (-0.075, 1.53, 1.84, 0.185),
        (0.075, 1.53, 1.84, 0.185),
        (0.18, 1.515, 1.745, 0.145),
        (0.28, 1.515, 1.625, 0.06),
        (0.335, 1.545, 1.585, 0.015),
    ):
        high = top - bottom
        edge = max(top - 0.028, bottom + high * 0.6)
        rings.append(
            [
                body.point((x, 0.02 + y, z), light, head)
                for y, z, light in (
                    (-deep, bottom, 0.15),
                    (-deep * 0.98, bottom + high * 0.4, 0.5),
                    (-deep * 0.36 - 0.008, edge, 0.9),
                    (0, top, 1),
                    (deep * 0.36 + 0.008, edge, 0.8),
                    (deep * 0.98, bottom + high * 0.4, 0.4),
                    (deep, bottom, 0.1),
                )
            ]
        )
    body.skin(rings, lambda row, place: "braid" if place in (2, 3) else "hat")
    # The star, on the slope of the hat's front
    place = lambda x, z, off: (x, -0.161 + (z - 1.654) * 0.675 - off, z)
    middle = body.point(place(0, 1.73, 0.01), 1, head)
    corners = []
    for i in range(8):
        size = (0.07 if i % 4 == 0 else 0.05) if i % 2 == 0 else 0.018
        x, z = math.sin(i * math.pi / 4) * size, math.cos(i * math.pi / 4) * size
        corners.append(body.point(place(x, 1.73 + z, 0.004), 0.85, head))
    for i in range(8):
        body.face((corners[i], corners[(i + 1) % 8], middle), "star")


def make_cap(body):
    """Also what hair is seen without a hat, with its knot."""
    head = {"Head": 1}
    rows = ((1.475, 0.178, 0.3), (1.54, 0.175, 0.6), (1.6, 0.145, 0.85), (1.645, 0.09, 1), (1.665, 0.03, 1))
    body.skin([body.ring((0, 0.025, z), (size, size), light, head, 10) for z, size, light in rows], "cap", (False, True))
    rows = ((1.5, 0.17, 0.2), (1.475, 0.33, 0.7), (1.485, 0.335, 1), (1.52, 0.17, 0.7))
    body.skin([body.ring((0, 0.03, z), (size, size), light, head, 12) for z, size, light in rows], "brim", (False, False))
    rows = ((1.64, 0.05, 0.2), (1.68, 0.085, 0.6), (1.73, 0.085, 0.9), (1.77, 0.04, 1))
    body.skin([body.ring((0, 0.06, z), (size, size), light, head, 8) for z, size, light in rows], "knot")


def make_long_hair(body):
    """The left half: loose, or in a braid."""
    head, chest = {"Head": 1}, {"Head": 1, "Chest": 1}
    body.tube(
        [
            ((0.1, 0.06, 1.53), (0.07, 0.09), 0.9, head),
            ((0.165, 0.06, 1.44), (0.07, 0.1), 0.8, head),
            ((0.19, 0.07, 1.34), (0.085, 0.11), 1, head),
            ((0.18, 0.09, 1.24), (0.075, 0.1), 0.5, chest),
            ((0.185, 0.1, 1.14), (0.085, 0.09), 0.8, chest),
            ((0.16, 0.11, 1.05), (0.03, 0.04), 0.2, chest),
        ],
        "curls",
        7,
    )
    stations = [((0.15, 0.02, 1.45), (0.04, 0.05), 0.8, head)]
    for i in range(7):
        place = (0.185 + 0.01 * math.sin(i), -0.03 - 0.022 * i, 1.38 - 0.055 * i)
        stations.append((place, (0.046, 0.046) if i % 2 else (0.03, 0.03), 1 if i % 2 else 0.2, head if i < 3 else chest))
    body.tube(stations, "braids", 6)


def make_glass(body):
    """The left one."""
    stations = []
    for i in range(9):
        x, z = math.sin(i * math.pi / 4), math.cos(i * math.pi / 4)
        stations.append(((0.068 + 0.05 * x, -0.168 + 0.03 * x, 1.452 + 0.05 * z), (0.008, 0.008), 0.8, {"Head": 1}))
    body.tube(stations, "glasses", 4)


def make_rest(body):
    """A feather, an eye patch, a beak and a scarf."""
    head = {"Head": 1}
    body.tube(
        [
            ((0.13, -0.12, 1.66), (0.015, 0.01), 0.4, head),
            ((0.2, -0.1, 1.76), (0.05, 0.015), 0.8, head),
            ((0.3, -0.05, 1.84), (0.055, 0.015), 1, head),
            ((0.4, 0.0, 1.85), (0.01, 0.008), 1, head),
        ],
        "feather",
        5,
    )
    rows = ((1.478, 0.176, 0.5), (1.5, 0.174, 0.5))
    body.skin([body.ring((0, 0.02, z), (size, size), light, head, 10) for z, size, light in rows], "patch", (False, False))
    body.tube(
        [((0.068, -0.13, 1.455), (0.05, 0.055), 0.5, head), ((0.074, -0.17, 1.455), (0.045, 0.05), 0.9, head)], "patch", 8
    )
    body.tube(
        [
            ((0, -0.12, 1.4), (0.075, 0.06), 0.5, head),
            ((0, -0.22, 1.4), (0.055, 0.045), 0.9, head),
            ((0, -0.34, 1.385), (0.035, 0.03), 0.8, head),
            ((0, -0.385, 1.36), (0.012, 0.012), 0.3, head),
        ],
        "beak",
        7,
    )
    rows = ((1.19, 0.17, 0.3), (1.235, 0.185, 0.9), (1.275, 0.14, 0.6))
    body.skin([body.ring((0, 0.01, z), (size, size * 0.9), light, {"Chest": 1}, 10) for z, size, light in rows], "scarf", (False, False))


def make_body():
    body = shape.Shape()
    make_coat(body)
    make_head(body)
    make_beard(body)
    make_hat(body)
    make_cap(body)
    make_rest(body)
    for part in (make_arm, make_leg, make_face, make_long_hair, make_glass):
        before = body.mark()
        part(body)
        body.mirror(before, other_side)
    return body.build("Captain", {None: shape.palette(LOOKS)}, looks=LOOKS)


def make_bones(body):
    """Those that it hangs on."""
    with shape.rigged(body, "Bones") as bones:
        for name, (parent, begin, end) in BONES.items():
            for own, side in ((name, 1), (other_side(name), -1)):
                if own in bones or own not in body.vertex_groups:
                    continue
                bone = bones.new(own)
                bone.head, bone.tail = [Vector((place[0] * side, place[1], place[2])) for place in (begin, end)]
                if parent:
                    bone.parent = bones[parent if side == 1 else other_side(parent)]
    return body.parent


if __name__ == "__main__":
    shape.clear()
    body = make_body()
    rig = make_bones(body)
    clips.animate(rig, body, clips.CLIPS)
    shape.export("captain")
