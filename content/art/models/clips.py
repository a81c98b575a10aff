"""How the captain moves, and those who have learnt it from him."""

import math

import bpy
from mathutils import Quaternion, Vector

RATE = 30  # frames a second
WALK_TIME, WALK_WAY = 0.8, 0.8
# Of the left foot, as it stands.
ANKLE, HEEL, TOES = Vector((0.12, 0.02, 0.10)), Vector((0.12, 0.1, 0)), Vector((0.12, -0.2, 0))


class Actor:
    """Poses the bones. What turns them is told along the axes of the world, as if all above stood still."""

    def __init__(self, rig):
        self.rig = rig
        self.rest = {bone.name: bone.matrix_local for bone in rig.data.bones}

    def turn(self, bone, x=0.0, y=0.0, z=0.0):
        """By degrees: forward about x, to the side about y, about the upright z. On the right, the mirrored way. Not
        everybody has a beard to turn."""
        if bone not in self.rest:
            return
        if bone.endswith(".R"):
            y, z = -y, -z
        turn = (
            Quaternion((0, 0, 1), math.radians(z))
            @ Quaternion((0, 1, 0), math.radians(y))
            @ Quaternion((1, 0, 0), math.radians(x))
        )
        self.set(bone, turn)

    def set(self, bone, turn):
        rest = self.rest[bone].to_quaternion()
        self.rig.pose.bones[bone].rotation_quaternion = rest.inverted() @ turn @ rest

    def move(self, bone, way):
        self.rig.pose.bones[bone].location = self.rest[bone].to_quaternion().inverted() @ Vector(way)

    def bend(self, bones, goal, joint):
        """Turns the first two of three bones, so that the third begins there, as seen from where the first does. The
        joint between them points that way. Returns how the third one is turned by that."""
        upper, lower, end = (self.rest[bone].translation for bone in bones)
        long, short = (lower - upper).length, (end - lower).length
        far = min(goal.length, (long + short) * 0.9995)
        along = goal.normalized()
        aside = (joint - along * along.dot(joint)).normalized()
        part = (long**2 - short**2 + far**2) / (2 * far)
        middle = along * part + aside * math.sqrt(max(long**2 - part**2, 0))
        first = (lower - upper).rotation_difference(middle)
        second = (end - lower).rotation_difference(first.inverted() @ (along * far - middle))
        self.set(bones[0], first)
        self.set(bones[1], second)
        return first @ second

    def stand(self, side, ankle, pitch=0.0):
        """Bends a leg so that its ankle is there; the foot turns by degrees, its heel up."""
        hips = self.rig.pose.bones["Hips"]
        moved = self.rest["Hips"] @ hips.matrix_basis @ self.rest["Hips"].inverted()
        bones = ["UpperLeg" + side, "LowerLeg" + side, "Foot" + side]
        goal = moved.inverted() @ Vector(ankle) - self.rest[bones[0]].translation
        turned = moved.to_quaternion() @ self.bend(bones, goal, Vector((0, -1, 0)))
        self.set(bones[2], turned.inverted() @ Quaternion((1, 0, 0), math.radians(pitch)))


def rolled(about, pitch, ground):
    """The ankle of a foot that is turned by degrees about one of its points, with the ground that far behind."""
    turned = Quaternion((1, 0, 0), math.radians(pitch)) @ (ANKLE - about)
    return about + turned + Vector((0, ground, 0))


def step(part):
    """Ankle and pitch of the left foot at a part of a round: it lands, rolls over the ground, and swings."""
    stands = 0.58
    ground = lambda at: (at - stands / 2) * WALK_WAY - 0.02
    landing = lambda at: (rolled(HEEL, -22 * (1 - at / 0.1), ground(at)), -22 * (1 - at / 0.1))
    leaving = lambda at: (rolled(TOES, 34 * ((at - 0.38) / 0.2) ** 1.5, ground(at)), 34 * ((at - 0.38) / 0.2) ** 1.5)
    if part < 0.1:
        return landing(part)
    if part < 0.38:
        return rolled(HEEL, 0, ground(part)), 0
    if part < stands:
        return leaving(part)
    # On from where it left the ground to where it will land, with the speeds that it has there.
    t, span, little = (part - stands) / (1 - stands), 1 - stands, 1e-3
    (a, pitch_a), (b, pitch_b) = leaving(stands), landing(0)
    from_a, to_b = (a - leaving(stands - little)[0]) / little * span, (landing(little)[0] - b) / little * span
    place = (
        a * (2 * t**3 - 3 * t**2 + 1)
        + from_a * (t**3 - 2 * t**2 + t)
        + b * (3 * t**2 - 2 * t**3)
        + to_b * (t**3 - t**2)
    )
    place.z += 0.05 * math.sin(math.pi * t) ** 2
    return place, pitch_a + (pitch_b - pitch_a) * (3 * t**2 - 2 * t**3)


def arms_down(actor, lift=0.0):
    for side in (".L", ".R"):
        actor.turn("UpperArm" + side, 4, 24 - lift, 0)
        actor.turn("LowerArm" + side, -14, 10, 0)
        actor.turn("Hand" + side, 0, 4, 0)


def idle(actor, part):
    breath, sway = math.sin(math.tau * part * 2), math.sin(math.tau * part)
    actor.move("Hips", (0.012 * sway, 0, -0.012 + 0.004 * breath))
    actor.turn("Hips", 0, 1.2 * sway, 0)
    actor.turn("Spine", -1 - breath, -1.2 * sway, 0)
    actor.turn("Chest", -1.5 * breath, 0, 1.5 * sway)
    actor.turn("Head", 2 + 1.5 * breath, 0, 7 * math.sin(math.tau * part - 0.6))
    actor.turn("Beard", 2 * math.sin(math.tau * part * 2 - 0.9), 0, 0)
    arms_down(actor, 2 * breath)
    for side, sign in ((".L", 1), (".R", -1)):
        actor.turn("Tail" + side, breath, 0, 0)
        actor.stand(side, (ANKLE.x * sign, ANKLE.y, ANKLE.z))


def walk(actor, part):
    swing = math.cos(math.tau * part)  # 1 when the left foot lands
    bounce = math.cos(math.tau * part * 2 - 0.5)
    actor.move("Hips", (0.022 * math.sin(math.tau * part), -0.01, -0.032 - 0.016 * bounce))
    actor.turn("Hips", 3, -3 * math.sin(math.tau * part), -7 * swing)
    actor.turn("Spine", 1, 2 * math.sin(math.tau * part), 6 * swing)
    actor.turn("Chest", 1 + 1.5 * bounce, 1.5 * math.sin(math.tau * part), 8 * swing)
    actor.turn("Head", -3 - 1.5 * bounce, 0, -7 * swing)
    actor.turn("Beard", 5 * math.cos(math.tau * part * 2 - 1.6), 0, -3 * swing)
    for side, sign in ((".L", 1), (".R", -1)):
        forward = -swing * sign
        actor.turn("UpperArm" + side, -30 * forward, 20, 0)
        actor.turn("LowerArm" + side, -28 - 14 * forward, 8, 0)
        actor.turn("Hand" + side, -6 * forward, 4, 0)
        actor.turn("Tail" + side, 7 + 9 * math.cos(math.tau * part * 2 - 1.8) - 6 * swing * sign, 0, 0)
        ankle, pitch = step((part + (0 if sign > 0 else 0.5)) % 1)
        actor.stand(side, (ankle.x * sign, ankle.y, ankle.z), pitch)


def wave(actor, part):
    idle(actor, part * 0.5)
    up = min(1, part / 0.22, (1 - part) / 0.22)
    up = up * up * (3 - 2 * up)
    to_and_fro = math.sin(math.tau * part * 4) * up
    actor.turn("Spine", -2 * up, 3 * up, 0)
    actor.turn("Chest", -3 * up, 4 * up, -6 * up)
    actor.turn("Head", 2 - 5 * up, -6 * up, 4 * up)
    actor.turn("UpperArm.R", 4 - 14 * up, 24 - 104 * up, 0)
    actor.turn("LowerArm.R", -14 - 10 * up, 10 - (52 + 18 * to_and_fro) * up, 0)
    actor.turn("Hand.R", 0, 4 - 14 * to_and_fro, 0)


def bump(part, middle, width):
    return max(0.0, 1 - abs(part - middle) / width)


CLIPS = {  # seconds, a pose by the part of the clip, and blend shapes so
    "Idle": (4.0, idle, {"Blink": lambda part: max(bump(part, 0.3, 0.03), bump(part, 0.84, 0.03))}),
    "Walk": (WALK_TIME, walk, {}),
    "Wave": (2.0, wave, {"Smile": lambda part: min(1, part / 0.2, (1 - part) / 0.2)}),
}


def animate(rig, body, clips):
    """Each clip is an action on a track of its name, of the bones and of the blend shapes."""
    actor = Actor(rig)
    shapes = body.data.shape_keys
    rig.animation_data_create()
    shapes.animation_data_create()
    bpy.context.scene.render.fps = RATE
    for bone in rig.pose.bones:
        bone.rotation_mode = "QUATERNION"
    for name, (seconds, pose, faces) in clips.items():
        rig.animation_data.action = bpy.data.actions.new(name)
        shapes.animation_data.action = bpy.data.actions.new(name + " face")
        frames = round(seconds * RATE)
        for frame in range(frames + 1):
            pose(actor, frame / frames)
            for bone in rig.pose.bones:
                bone.keyframe_insert("rotation_quaternion", frame=frame)
            rig.pose.bones["Hips"].keyframe_insert("location", frame=frame)
            for shape_name in body.data.shape_keys.key_blocks.keys()[1:]:
                key = shapes.key_blocks[shape_name]
                key.value = faces.get(shape_name, lambda part: 0)(frame / frames)
                key.keyframe_insert("value", frame=frame)
        for data in (rig.animation_data, shapes.animation_data):
            track = data.nla_tracks.new()
            track.name = name
            track.strips.new(data.action.name, 0, data.action)
            data.action = None
