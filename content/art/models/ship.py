"""Makes the sample's ships: blender -b --python ship.py

They look along -y, as models in Blender do, and float in the water at height 0. The captain's flagship and the pirates'
are some 12 m long, the sloop 8 m. "Side" and "Side.R" are where their shots leave, half a second into "Attack"; "Mast" is
the top of the highest one."""

import math
import os
import random
import sys
from dataclasses import dataclass

import bpy
from mathutils import Quaternion, Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import clips
import shape
from sails import Cloth, make_mark

COLORS = shape.COLORS = {  # in place of the others' colours, which ships have no use for
    "hull": ("#2b1a3f", "#9a5264"),
    "deck": ("#4a2743", "#c98274"),
    "trim": ("#b8643c", "#ffd88a"),
    "sail": ("#cc8a86", "#fff4d4"),
    "mark": ("#9c3450", "#e2566a"),
    "spar": ("#2b1a3f", "#7a4660"),
    "port": ("#140f2a", "#2b2350"),
    "iron": ("#1d1840", "#6e64a0"),
    "pirate hull": ("#130e28", "#513052"),
    "pirate deck": ("#241838", "#6a4460"),
    "pirate trim": ("#5a2440", "#b0505e"),
    "pirate sail": ("#1c1638", "#5e3c6c"),
    "pirate mark": ("#a89ab8", "#f6ead6"),
    "patch": ("#6c2444", "#b8485c"),
}
RATE = 30  # frames a second


@dataclass
class Look:
    """What one ship has of its own. Places along the hull go from 0 at the bow to 1 at the stern."""

    size: float = 1.0
    paint: str = ""  # before the names of its colours
    lamps: str = "#ffd88a"
    glow: tuple = (0.04, 0.018, 0.006, 1)  # of the sails, through which the sun shines
    # Decks, from where to where; how high they are, and their rails.
    waist: tuple = (0.14, 0.7, 1.9, 2.2)
    castles: tuple = ((0.015, 0.2, 2.3, 2.72), (0.62, 0.995, 2.55, 2.98), (0.8, 0.992, 3.35, 3.78))
    cabin: int = 1  # the one that has windows
    ports: tuple = (0.27, 0.35, 0.43, 0.51, 0.59)
    # Place, height and thickness; square sails by the heights of their ends and half of their widths there.
    masts: tuple = (
        ("Main", 0.47, 10.3, 0.15, ((5.95, 2.95, 2.2, 2.5), (8.15, 6.2, 1.65, 2.05), (9.7, 8.4, 1.1, 1.45))),
        ("Fore", 0.17, 8.7, 0.13, ((5.35, 3.25, 1.75, 2.0), (7.75, 5.6, 1.3, 1.65))),
        ("Mizzen", 0.8, 7.6, 0.12, ()),
    )
    torn: bool = False
    wind: float = 34  # degrees by which it comes from the right behind, and turns the yards

    @property
    def before_the_wind(self):
        return Quaternion((0, 0, 1), math.radians(self.wind))


LOOKS = {
    "flagship": Look(),
    "pirate": Look(
        paint="pirate ",
        lamps="#c4f5ae",
        glow=(0, 0, 0, 1),
        castles=((0.015, 0.22, 2.35, 2.75), (0.66, 0.995, 2.75, 3.2)),
        torn=True,
    ),
    "sloop": Look(
        size=0.72,
        waist=(0.015, 0.75, 1.9, 2.2),
        castles=((0.7, 0.995, 2.3, 2.75),),
        cabin=0,
        ports=(0.36, 0.48, 0.6),
        masts=(("Main", 0.4, 9.2, 0.15, ((7.9, 5.2, 1.5, 2.1),)), ("Mizzen", 0.44, 8.4, 0.05, ())),
    ),
}

# Half of the hull's width, by height
BEAM = ((-1.2, 0.1), (-0.5, 0.85), (0.3, 1.3), (0.95, 1.5), (1.2, 1.52), (1.9, 1.44), (3.8, 1.12))


def mixed(table, key):
    for (a, low), (b, high) in zip(table, table[1:]):
        if key <= b:
            return low + (high - low) * max(0, (key - a) / (b - a))
    return table[-1][1]


def place(along, height, out=0.0):
    """Of a point on the hull's left side, that far outside of its planks. Decks rise towards both ends."""
    rise = 0.3 * (2 * along - 1) ** 2 * min(max(height, 0), 2)
    bow, stern = -3.6 - 0.45 * height, 4.0 + 0.22 * height
    sharp = min(1, along / (0.46 - 0.07 * height)) if height < 4 else 1
    behind = max(0, (along - 0.55) / 0.45)
    narrow = 1 - (0.22 + 0.2 * max(0, 1.2 - height)) * behind**2
    half = mixed(BEAM, height) * math.sin(sharp * math.pi / 2) ** 0.75 * max(narrow, 0.1) + 0.05
    return Vector((half + out, bow + (stern - bow) * along, height + rise))


def outward(along, height):
    """Turns the x axis out of the planks on the left side."""
    way = place(along + 0.02, height) - place(along - 0.02, height)
    return Quaternion((0, 0, 1), math.atan2(-way.x, way.y))


def planks(ship, look, stations, heights, colors):
    """A shell along the hull. Its section goes down the left side by heights and how far they are outside, with their
    lights, and up the other one; the colours are those of the left side from each height to the next."""
    rings = []
    for along in stations:
        left = [(place(along, height, out), light) for height, out, light in heights]
        right = [((-point.x, point.y, point.z), light) for point, light in reversed(left)]
        rings.append([ship.point(point, light) for point, light in left + right])
    colors = colors + colors[-2::-1] + colors[:1]
    ship.skin(rings, lambda row, i: look.paint + colors[i])


def make_hull(ship, look):
    stations = [0, 0.03, 0.08, 0.15, 0.24, 0.36, 0.5, 0.64, 0.78, 0.9, 1]
    heights = ((1.8, 0, 0.85), (1.22, 0, 0.75), (1.2, 0.05, 0.9), (0.97, 0.05, 0.6), (0.95, 0, 0.5), (0.3, 0, 0.3))
    heights += ((-0.5, 0, 0.1), (-1.2, 0, 0))
    planks(ship, look, stations, heights, ["hull", "trim", "trim", "trim", "hull", "hull", "hull", "hull"])
    for height, high in ((1.08, 0.25), (1.7, 0.1)):
        across = place(1, height)
        ship.box((0, across.y, across.z), (2 * across.x + 0.08, 0.12, high), look.paint + "trim")
    for begin, end, deck, rail in (look.waist,) + look.castles:
        count = max(3, round((end - begin) * 12))
        stations = [begin + (end - begin) * i / count for i in range(count + 1)]
        heights = ((deck, -0.14, 0.6), (rail, -0.14, 0.9), (rail, 0.07, 1), (rail - 0.13, 0.07, 0.7))
        heights += ((rail - 0.13, 0, 0.6), (1.7, 0, 0.8))
        planks(ship, look, stations, heights, ["deck", "trim", "trim", "trim", "hull", "deck"])
        if rail == look.castles[-1][3]:
            across = place(end, rail)
            ship.box((0, across.y - 0.02, across.z - 0.065), (2 * across.x, 0.2, 0.13), look.paint + "trim")
            ship.box((0, across.y - 0.02, across.z - 0.25), (2 * across.x - 0.1, 0.1, 0.4), look.paint + "hull")


def make_windows(ship, look):
    """Those of the stern are lit, and so is the lantern above them."""
    begin, _, deck, _ = look.castles[look.cabin]
    sill = deck - 0.62
    first = ship.mark()
    for along in (begin + 0.07, begin + 0.155, begin + 0.24):
        window(ship, look, place(along, sill + 0.2), outward(along, sill))
    ship.mirror(first, str)
    stern = Quaternion((0, 0, 1), math.radians(90))
    for side in (-0.72, 0, 0.72):
        window(ship, look, (side, place(1, sill + 0.2).y, place(1, sill + 0.2).z), stern)
    end = place(1, look.castles[-1][3])
    foot, lamp = Vector((0, end.y, end.z - 0.1)), Vector((0, end.y + 0.3, end.z + 0.6))
    line(ship, look, foot, lamp - Vector((0, 0, 0.25)), 0.05)
    ring = lambda z, size, light: ship.ring(lamp + Vector((0, 0, z)), (size, size), light, count=6)
    ship.skin([ring(-0.25, 0.13, 0.5), ring(0.16, 0.19, 0.5)], "glow")
    ship.skin([ring(0.16, 0.26, 0.4), ring(0.4, 0.04, 1)], look.paint + "trim")


def window(ship, look, middle, turn):
    ship.box(middle, (0.1, 0.44, 0.54), look.paint + "trim", turn)
    ship.box(middle, (0.16, 0.3, 0.4), "glow", turn)


def make_ports(ship, look):
    """On the left side."""
    for i, along in enumerate(look.ports):
        middle, turn = place(along, 1.52), outward(along, 1.5)
        ship.box(middle, (0.06, 0.4, 0.36), "port", turn)
        if look.torn and i % 3 == 1:
            continue  # they have lost this lid
        ship.box(
            middle + turn @ Vector((0.17, 0, 0.27)),
            (0.36, 0.42, 0.05),
            look.paint + "mark" if not look.torn else "patch",
            turn @ Quaternion((0, 1, 0), math.radians(-24)),
            lights=(0.2, 0.8),
        )


def make_guns(look, side):
    """As they are run out."""
    guns = shape.Shape()
    for along in look.ports:
        out = outward(along, 1.5) @ Vector((1, 0, 0))
        muzzle = place(along, 1.5) + out * 0.5
        guns.tube(
            [
                (muzzle - out * 0.8, (0.15, 0.15), 0.2, None),
                (muzzle - out * 0.08, (0.1, 0.1), 0.5, None),
                (muzzle - out * 0.07, (0.135, 0.135), 0.8, None),
                (muzzle, (0.13, 0.13), 1, None),
                (muzzle - out * 0.02, (0.07, 0.07), 0, None),
            ],
            "iron",
            7,
        )
    for point in guns.points:
        point.x *= side
    return guns


def line(ship, look, begin, end, thick=0.022):
    size = (thick, thick)
    ship.tube([(begin, size, 0.3, None), (end, size, 0.5, None)], look.paint + "spar", 3, (False, False))


def make_masts(ship, look):
    tops = []
    for _, along, height, thick, squares in look.masts:
        y = place(along, 0).y
        rows = ((1.5, 1.1, 0.2), (height * 0.6, 0.9, 0.6), (height, 0.45, 1))
        ship.tube([((0, y, z), (thick * a, thick * a), light, None) for z, a, light in rows], look.paint + "spar", 7)
        tops.append(Vector((0, y, height)))
        for top, _, half, _ in squares:
            way = look.before_the_wind @ Vector((half + 0.25, 0, 0))
            middle = Vector((0, y, top)) + look.before_the_wind @ Vector((0, -0.2, 0.04))
            size = lambda part: (thick * part, thick * part)
            yard = [
                (middle - way, size(0.3), 0.5, None),
                (middle, size(0.75), 0.7, None),
                (middle + way, size(0.3), 0.8, None),
            ]
            ship.tube(yard, look.paint + "spar", 5, (True, True))
        first = ship.mark()
        for shift in (-0.035, 0.045) if thick > 0.1 else ():
            foot = min(along + shift, 0.97)
            rail = max(rail for begin, end, _, rail in (look.waist,) + look.castles if begin <= foot <= end)
            line(ship, look, place(foot, rail, 0.03), (0, y, height * 0.74))
        ship.mirror(first, str)
    return tops


def make_ship(look):
    ship = shape.Shape()
    make_hull(ship, look)
    make_windows(ship, look)
    first = ship.mark()
    make_ports(ship, look)
    ship.mirror(first, str)
    tops = make_masts(ship, look)
    sprit = [Vector((0, place(0.07, 2).y, 2.45)), BOWSPRIT]
    ship.tube([(sprit[0], (0.13, 0.13), 0.4, None), (sprit[1], (0.05, 0.05), 1, None)], look.paint + "spar", 7)
    ends = sorted(tops, key=lambda top: top.y)
    stern = place(0.985, look.castles[-1][3])
    ends = [BOWSPRIT] + ends + [Vector((0, stern.y, stern.z))]
    for begin, end in zip(ends, ends[1:]):
        line(ship, look, begin, end)
    return ship, tops


def make_cloth(look, tops):
    cloth = Cloth(look)
    wind = look.before_the_wind @ Vector((0, -1, 0))
    masts = sorted(zip(look.masts, tops), key=lambda mast: mast[1].y)
    for (name, _, height, _, squares), top in masts:
        cloth.places[name] = (Vector((0, top.y, height * 0.6)) + wind * 0.24, wind)
        sails = [cloth.square(name, top.y, *square) for square in squares]
        if name == "Main":
            make_mark(cloth, name, sails[0])
        if squares:
            cloth.pennant(name + " pennant", top, 1.9 if name == "Main" else 1.4)
    # Those along the ship, on the bowsprit and on the last mast
    front, back = masts[0][1], masts[-1][1]
    aside = Vector((math.copysign(1, look.wind), 0, 0))
    cloth.places["Jib"] = (front.lerp(BOWSPRIT, 0.5), aside)
    cloth.triangle("Jib", front.lerp(BOWSPRIT, 0.12), BOWSPRIT.lerp(front, 0.08), place(0.1, 3.3, -0.6), 0.5)
    cloth.places["Spanker"] = (Vector((0, back.y, 4)), aside)
    foot = place(0.97, look.castles[-1][3] + 0.5)
    cloth.triangle(
        "Spanker",
        back + Vector((0, 0.12, -0.4)),
        Vector((0, back.y - 0.9, foot.z)),
        Vector((aside.x * 0.5, foot.y, foot.z)),
        0.55,
    )
    return cloth


def hang(cloth, look, material):
    """Makes the mesh of the cloth, and the bones that carry it."""
    material.name = "Sails"
    shader = material.node_tree.nodes["Principled BSDF"]
    shader.inputs["Emission"].default_value = look.glow
    sails = cloth.build("Cloth", {None: material})
    with shape.rigged(sails, "Rig") as bones:
        for name, (begin, way) in cloth.places.items():
            bone = bones.new(name)
            bone.head, bone.tail = begin, begin + way
            if name.endswith(" end"):
                bone.parent = bones[name[:-4]]
    return sails.parent


def wave(part, rounds=1, late=0.0):
    return math.sin(math.tau * (part * rounds - late))


def ringing(seconds, rounds, fades):
    """What has been knocked at 0."""
    return math.sin(math.tau * seconds * rounds) * math.exp(-fades * seconds) if seconds > 0 else 0


def smooth(part):
    part = min(max(part, 0), 1)
    return part * part * (3 - 2 * part)


IN = -0.45  # where guns stand when they are not run out


@dataclass
class Pose:
    """Degrees, metres, and how full the sails are. Guns are run out by that much."""

    roll: float = 0.0
    pitch: float = 0.0
    lift: float = 0.0
    sails: float = 1.0
    guns: float = IN


def sailing(part):
    """Little, since the sea moves ships too, and a battle goes over to other clips at any time, at once."""
    return Pose(wave(part), 0.5 * wave(part, 2), 0.03 * wave(part, 2), 1 + 0.06 * wave(part, 2))


def attack(part):
    """The guns run out, and all fire at half a second."""
    seconds = part * 1.6
    fired = seconds - 0.5
    out = smooth(seconds / 0.35) - 1.3 * smooth(fired / 0.07) + 0.3 * smooth(fired / 0.5 - 0.3)
    return Pose(6 * ringing(fired, 0.9, 3.2), 0, 0, 1 - 0.2 * ringing(fired, 1.4, 4), IN * (1 - out))


def click(part):
    fades = 1 - smooth(part * 1.2 - 0.2)
    return Pose(7 * ringing(part * 1.4, 1.3, 1.6) * fades, 2.5 * ringing(part * 1.4, 1.9, 2) * fades)


def sink(part):
    down = smooth(part * 0.85) ** 1.6
    return Pose(38 * smooth(part * 1.5), -24 * smooth(part * 1.25 - 0.15), -13 * down, 1 - 0.6 * smooth(part * 2))


CLIPS = {"Sailing": (5.0, sailing), "Attack": (1.6, attack), "Click": (1.4, click), "Sink": (4.0, sink)}


def animate(body, rig, guns):
    """Each clip is an action on a track of its name, of everything that moves."""
    bpy.context.scene.render.fps = RATE
    body.rotation_mode = "XYZ"
    actor = clips.Actor(rig)
    for bone in rig.pose.bones:
        bone.rotation_mode = "QUATERNION"
    for name, (seconds, pose_at) in CLIPS.items():
        moving = [body, rig] + guns
        for thing in moving:
            thing.animation_data_create()
            thing.animation_data.action = bpy.data.actions.new(f"{name} {thing.name}")
        frames = round(seconds * RATE)
        for frame in range(frames + 1):
            part = frame / frames
            pose = pose_at(part)
            body.location.z = pose.lift
            body.rotation_euler = (math.radians(-pose.pitch), math.radians(pose.roll), 0)
            body.keyframe_insert("location", frame=frame)
            body.keyframe_insert("rotation_euler", frame=frame)
            for gun, side in zip(guns, (1, -1)):
                gun.location.x = pose.guns * side
                gun.keyframe_insert("location", frame=frame)
            for bone in rig.pose.bones:
                if "pennant" in bone.name:
                    rounds = round(seconds * 1.2)
                    late = 0.35 if bone.name.endswith("end") else 0
                    actor.turn(bone.name, 0, 0, (26 if late else 13) * wave(part, rounds, late))
                    bone.keyframe_insert("rotation_quaternion", frame=frame)
                else:
                    bone.scale.y = pose.sails
                    bone.keyframe_insert("scale", frame=frame)
        for thing in moving:
            track = thing.animation_data.nla_tracks.new()
            track.name = name
            track.strips.new(thing.animation_data.action.name, 0, thing.animation_data.action)
            thing.animation_data.action = None


def empty(name, where, parent, turn=0):
    thing = bpy.data.objects.new(name, None)
    bpy.context.collection.objects.link(thing)
    thing.location, thing.rotation_euler.z, thing.parent = where, math.radians(turn), parent
    return thing


def make(look):
    """All of it, and its clips. Returns the object that has everything."""
    random.seed(3)
    materials = {None: shape.palette(), "glow": shape.glowing("Light", look.lamps)}
    body = empty("Body", (0, 0, 0), None)
    body.scale = [look.size] * 3
    ship, tops = make_ship(look)
    ship.build("Hull", materials, 35).parent = body
    guns = [make_guns(look, side).build(name, {None: materials[None]}) for side, name in ((1, "Guns"), (-1, "Guns.R"))]
    rig = hang(make_cloth(look, tops), look, materials[None].copy())
    for thing in guns + [rig]:
        thing.parent = body
    middle = look.ports[len(look.ports) // 2]
    side = place(middle, 1.5, 0.4)
    empty("Side", side, body, 90)
    empty("Side.R", (-side.x, side.y, side.z), body, -90)
    empty("Mast", max(tops, key=lambda top: top.z), body)
    animate(body, rig, guns)
    return body


BOWSPRIT = Vector((0, -7.1, 4.1))

if __name__ == "__main__":
    for name, look in LOOKS.items():
        shape.clear()
        make(look)
        shape.export(name)
