"""Makes the sample's sailor: blender -b --python sailor.py

He has the captain's bones and his walk, but neither his beard nor his coat. What the material "Cloth" paints is nearly
white, so that each sailor can have a colour of his own."""

import os
import sys

from mathutils import Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import captain
import clips
import shape

CLOTH = "cream"  # in the palette


def make_shirt(body):
    chest, spine, hips = {"Chest": 1}, {"Spine": 1}, {"Hips": 1}
    rows = (  # height, half of width and depth, light, bones
        (1.25, 0.07, 0.07, 0.8, chest),
        (1.2, 0.135, 0.105, 1.0, chest),
        (1.13, 0.19, 0.14, 0.95, chest),
        (1.06, 0.2, 0.155, 0.85, chest),
        (0.99, 0.198, 0.16, 0.75, {"Chest": 1, "Spine": 1}),
        (0.92, 0.195, 0.162, 0.65, spine),
        (0.85, 0.195, 0.165, 0.6, spine),
        (0.78, 0.2, 0.168, 0.5, {"Spine": 1, "Hips": 1}),
        (0.71, 0.205, 0.172, 0.35, hips),
        (0.7, 0.17, 0.14, 0.0, hips),
    )
    rings = [body.ring((0, 0.015, z), (wide, deep), light, bones, 10) for z, wide, deep, light, bones in rows]
    body.skin(rings, stripes, (False, False))
    # The neckerchief with its ends
    body.skin(
        [
            body.ring((0, 0.01, z), size, light, chest, 8)
            for z, size, light in ((1.265, (0.1, 0.09), 0.9), (1.235, (0.14, 0.125), 0.8), (1.185, (0.16, 0.135), 0.3))
        ],
        "red",
        (False, False),
    )
    for side in (-1, 1):
        body.tube(
            [
                ((side * 0.005, -0.13, 1.205), (0.03, 0.025), 1, chest),
                ((side * 0.035, -0.155, 1.14), (0.035, 0.014), 0.8, chest),
                ((side * 0.06, -0.165, 1.07), (0.006, 0.006), 0.5, chest),
            ],
            "red",
            4,
        )


def stripes(row, place):
    return CLOTH if row % 2 else "white"


def make_arm(body):
    chest, upper, lower = {"Chest": 1}, {"UpperArm.L": 1}, {"LowerArm.L": 1}
    body.tube(
        [
            ((0.12, 0.025, 1.145), (0.06, 0.06), 0.9, chest),
            ((0.19, 0.03, 1.125), (0.077, 0.08), 0.9, {"Chest": 1, "UpperArm.L": 2}),
            ((0.24, 0.033, 1.085), (0.074, 0.075), 0.8, upper),
            ((0.28, 0.036, 1.04), (0.072, 0.072), 0.7, upper),
            ((0.32, 0.039, 0.995), (0.073, 0.073), 0.55, upper),
            ((0.31, 0.038, 1.005), (0.045, 0.045), 0, upper),
        ],
        stripes,
        6,
        (False, False),
    )
    body.tube(
        [
            ((0.3, 0.037, 1.02), (0.048, 0.048), 0.3, upper),
            ((0.335, 0.04, 0.98), (0.047, 0.047), 0.6, {"UpperArm.L": 3, "LowerArm.L": 1}),
            ((0.365, 0.036, 0.94), (0.046, 0.045), 0.6, {"UpperArm.L": 1, "LowerArm.L": 3}),
            ((0.48, 0.002, 0.79), (0.034, 0.031), 0.7, lower),
        ],
        "skin",
        6,
        (False, False),
    )
    captain.make_hand(body)


def make_leg(body):
    hips, upper, lower = {"Hips": 1}, {"UpperLeg.L": 1}, {"LowerLeg.L": 1}
    body.tube(
        [
            ((0.09, 0.012, 0.75), (0.1, 0.13), 0.4, hips),
            ((0.1, 0.01, 0.66), (0.105, 0.125), 0.5, hips),
            ((0.114, 0.005, 0.53), (0.1, 0.105), 0.5, upper),
            ((0.12, -0.005, 0.39), (0.096, 0.1), 0.6, {"UpperLeg.L": 2, "LowerLeg.L": 1}),
            ((0.12, -0.002, 0.27), (0.1, 0.105), 0.75, lower),
            ((0.12, -0.002, 0.235), (0.11, 0.115), 0.95, lower),
            ((0.12, -0.002, 0.2), (0.11, 0.115), 0.6, lower),
            ((0.12, 0.0, 0.22), (0.06, 0.065), 0, lower),
        ],
        CLOTH,
        7,
        (False, False),
    )
    body.tube(
        [
            ((0.12, 0.0, 0.26), (0.05, 0.052), 0.1, lower),
            ((0.12, 0.012, 0.15), (0.046, 0.05), 0.6, lower),
            ((0.122, 0.015, 0.09), (0.05, 0.06), 0.5, {"LowerLeg.L": 1, "Foot.L": 1}),
        ],
        "skin",
        6,
        (False, False),
    )
    captain.make_foot(body)


def make_face(body):
    """The left half."""
    captain.make_ear(body)
    captain.make_eye(body)
    first = len(body.points)
    captain.make_eyebrow(body, "boot")
    for i in range(first, len(body.points)):
        x, y, z = body.points[i]
        body.change("Frown", i, (x - 0.008, y - 0.006, z - 0.034 + 0.45 * (x - 0.02)))
    # Half of the mouth
    first = len(body.points)
    body.tube(
        [
            ((0, -0.137, 1.335), (0.011, 0.009), 0.2, {"Head": 1}),
            ((0.025, -0.136, 1.335), (0.011, 0.009), 0.2, {"Head": 1}),
            ((0.046, -0.131, 1.337), (0.009, 0.008), 0.2, {"Head": 1}),
            ((0.062, -0.122, 1.341), (0.004, 0.004), 0.2, {"Head": 1}),
        ],
        "dark",
        4,
    )
    for i in range(first, len(body.points)):
        x, y, z = body.points[i]
        opened = max(0, 0.024 - 8 * x * x) if z < 1.336 else 0
        body.change("Smile", i, (x * 1.2, y - 0.005 + 0.12 * x, z - 0.006 - opened + 7 * x * x))
        body.change("Frown", i, (x * 0.9, y - 0.004, z + 0.012 - 9 * x * x))


def make_cap(body):
    head = {"Head": 1}
    rows = (
        (1.5, 0.168, 0.3),
        (1.505, 0.18, 0.6),
        (1.56, 0.178, 0.9),
        (1.585, 0.22, 0.55),
        (1.62, 0.235, 0.9),
        (1.655, 0.2, 1),
        (1.675, 0.08, 0.95),
    )
    rings = [body.ring((0, 0.035, z), (size, size), light, head, 10) for z, size, light in rows]
    for ring in rings:
        for i in ring:  # it sits on the back of the head
            body.points[i].z -= 0.22 * (body.points[i].y - 0.035)
    body.skin(rings, lambda row, place: "coat" if row < 2 else "white", (False, True))
    body.tube(
        [
            ((0, 0.035, 1.665), (0.03, 0.03), 0.4, head),
            ((0, 0.036, 1.69), (0.05, 0.05), 0.7, head),
            ((0, 0.037, 1.72), (0.045, 0.045), 0.95, head),
            ((0, 0.038, 1.74), (0.02, 0.02), 1, head),
        ],
        CLOTH,
        6,
    )


def make_body():
    body = shape.Shape()
    make_shirt(body)
    captain.make_head(body, "boot")
    make_cap(body)
    for part in (make_arm, make_leg, make_face):
        before = body.mark()
        part(body)
        body.mirror(before, captain.other_side)
    palette = shape.palette()
    cloth = palette.copy()
    cloth.name = "Cloth"
    return body.build("Sailor", {CLOTH: cloth, None: palette})


def hand_up(actor, wrist, fingers, part=1.0):
    """The right hand is there, and points that way; or it is only a part of the way up."""
    bones = ["UpperArm.R", "LowerArm.R", "Hand.R"]
    poses = [actor.rig.pose.bones[bone] for bone in bones]
    before = [pose.rotation_quaternion.copy() for pose in poses]
    shoulder, hand = actor.rest[bones[0]].translation, actor.rest[bones[2]]
    turned = actor.bend(bones, Vector(wrist) - shoulder, Vector((-1, 0, -0.5)))
    actor.set(bones[2], hand.col[1].xyz.rotation_difference(turned.inverted() @ Vector(fingers)))
    for pose, low in zip(poses, before):
        pose.rotation_quaternion = low.slerp(pose.rotation_quaternion, part)


def look_out(actor, part):
    """From under his hand."""
    clips.idle(actor, part)
    actor.turn("Head", -3, 0, 0)
    hand_up(actor, (-0.21, -0.18, 1.475), (1, -0.25, 0.1))


def greet(actor, part):
    """He salutes."""
    clips.idle(actor, part / 2)
    up = min(1, part / 0.2, (1 - part) / 0.3)
    up = up * up * (3 - 2 * up)
    actor.turn("Chest", -4 * up, 0, 0)
    actor.turn("Head", 2 - 6 * up, 0, 0)
    hand_up(actor, (-0.27, -0.1, 1.47), (0.55, -0.1, 0.8), up)


CLIPS = {
    "Idle": clips.CLIPS["Idle"],
    "Walk": clips.CLIPS["Walk"],
    "Look": (4.0, look_out, {}),
    "Greet": (1.6, greet, {}),
}

if __name__ == "__main__":
    shape.clear()
    body = make_body()
    clips.animate(captain.make_bones(body), body, CLIPS)
    shape.export("sailor")
