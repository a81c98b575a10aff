"""Draws the fleets of the sea chart: blender -b --python fleets.py

The captain's sheet has a ship on 16 courses: the first to the right, then on counter-clockwise, all as far from each
other on the water. Raiders lie before their lairs, all on one of these."""

import math
import os
import sys
from dataclasses import replace

import bmesh
import bpy
from mathutils import Matrix, Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import view

import settlement
import shape
import ship

COLORS = shape.COLORS = {  # by day
    **ship.COLORS,
    "hull": ("#4c2f34", "#bd7a56"),
    "deck": ("#6c4a40", "#e0b083"),
    "trim": ("#c07a3c", "#ffdf94"),
    "sail": ("#cfc4cc", "#fffdf2"),
    "mark": ("#b4323f", "#f25e5a"),
    "spar": ("#4a3238", "#9c6c58"),
    "iron": ("#262840", "#7c84a8"),
    "pirate hull": ("#1c1a30", "#5c4a5c"),
    "pirate deck": ("#342c40", "#84685c"),
    "pirate sail": ("#262438", "#6c5c78"),
}
COURSES, RAIDS = 16, 14
CELL, BELOW, PIXELS = 2.56, 0.66, 100  # units, and pixels to each
SIZE, MIDDLE = 0.19, -0.8  # of a ship, whose bowsprit is long


def make_foam():
    """White water along the hull, most of it at the bow, and a wake."""
    mesh = bmesh.new()
    colors = mesh.loops.layers.float_color.new("Color")
    for side in (-1, 1):
        rows = []
        for i in range(25):
            along = i / 20  # on to behind the stern
            hull = ship.place(min(along, 1), 0) + Vector((0, 9 * max(0, along - 1), 0.02))
            much = 0.95 * (1 - along / 1.25) ** 1.2 + 0.1 * math.sin(min(along, 1) * math.pi)
            wide = 0.25 + 1.5 * along
            edges = ((-0.5, 0), (0, 1), (0.35 * wide, 0.8), (0.65 * wide, 0.25), (wide, 0))
            rows.append([(mesh.verts.new(((hull.x + out) * side, hull.y, hull.z)), part * much) for out, part in edges])
        for low, high in zip(rows, rows[1:]):
            for corners in zip(low, low[1:], high[1:], high):
                face = mesh.faces.new([point for point, _ in corners])
                for loop, (_, alpha) in zip(face.loops, corners):
                    loop[colors] = (0.82, 0.92, 0.92, alpha)
    data = bpy.data.meshes.new("Foam")
    mesh.to_mesh(data)
    data.materials.append(view.flat("Foam"))
    foam = bpy.data.objects.new("Foam", data)
    bpy.context.collection.objects.link(foam)
    return foam


def parts(look):
    """Of the ship, as one thing each, which lie still."""
    before = set(bpy.data.objects)
    body = ship.make(look)
    make_foam().parent = body
    body.animation_data_clear()
    body.location, body.rotation_euler = (0, 0, 0), (0, 0, 0)
    bpy.context.view_layer.update()
    made = set(bpy.data.objects) - before
    meshes = [thing for thing in made if thing.type == "MESH"]
    for thing in meshes:
        thing.data.transform(Matrix.Translation((0, -MIDDLE, 0)) @ thing.matrix_world)
        if thing.name.startswith("Hull"):
            view.cut(thing)
    data = [thing.data for thing in meshes]
    for thing in made:
        bpy.data.objects.remove(thing)
    return data


def draw(name, look, courses):
    side = math.isqrt(len(courses))
    shape.clear()
    ships = [parts(replace(look, wind=wind)) for wind in (look.wind, -look.wind)]
    for number, course in enumerate(courses):
        row, column = divmod(number, side)
        place = Vector(((column + 0.5 - side / 2) * CELL, 0, 0)) + view.UP * (side - 1 - row) * CELL
        place += view.BACK * number * 10  # out of each other's shadows
        angle = course * math.tau / COURSES
        for part in ships[math.sin(2 * angle) < -0.01]:  # whose sails one sees the most of
            copy = bpy.data.objects.new(part.name, part)
            bpy.context.collection.objects.link(copy)
            copy.scale = [SIZE] * 3
            copy.rotation_euler.z = angle + math.pi / 2
            copy.location = place
        stern = place + Matrix.Rotation(angle + math.pi / 2, 3, "Z") @ Vector((0, 4.6, 4.6)) * SIZE
        settlement.shine("Halo", stern, 0.55, look.lamps, 0.9, view.UP, view.BACK)
        settlement.lamp(stern, 0.7, look.lamps, 1)
    view.draw(name, side * CELL, side * CELL, PIXELS, BELOW)
    places = [(i % side * CELL, (side - 1 - i // side) * CELL) for i in range(len(courses))]
    sprites = [(name if side == 1 else f"{name}_{i}", place, (CELL, CELL), BELOW) for i, place in enumerate(places)]
    view.describe(name, PIXELS, sprites)


if __name__ == "__main__":
    draw("fleet", ship.LOOKS["flagship"], range(COURSES))
    draw("raider", ship.LOOKS["pirate"], [RAIDS])
