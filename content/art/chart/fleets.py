"""Draws the fleets of the sea chart: blender -b --python fleets.py

Each sheet has a ship on 16 courses: the first to the right, then on counter-clockwise, all as far from each other on the
water."""

import math
import os
import sys

import bmesh
import bpy
from mathutils import Matrix, Vector

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import view

import shape
import ship

COURSES, ROW = 16, 4
CELL, BELOW, PIXELS = 2.56, 0.66, 100  # units, and pixels to each
SIZE, MIDDLE = 0.19, -0.8  # of a ship, whose bowsprit is long


def cut(thing):
    """Leaves out what is in the water."""
    mesh = bmesh.new()
    mesh.from_mesh(thing.data)
    everything = mesh.verts[:] + mesh.edges[:] + mesh.faces[:]
    bmesh.ops.bisect_plane(mesh, geom=everything, plane_co=(0, 0, 0), plane_no=(0, 0, 1), clear_inner=True)
    mesh.to_mesh(thing.data)


def make_foam():
    """White water along the hull, most of it at the bow, where a wave runs off to each side."""
    mesh = bmesh.new()
    colors = mesh.loops.layers.float_color.new("Color")
    for side in (-1, 1):
        rows = []
        for i in range(25):
            along = i / 20
            hull = ship.place(min(along, 1), 0, 0, side)
            hull.y += max(0, along - 1) * 9
            strength = 0.95 * (1 - along / 1.25) ** 1.2 + 0.1 * math.sin(min(along, 1) * math.pi)
            wide = 0.25 + 1.5 * along
            row = []
            for part, alpha in ((-0.3, 0), (0, 1), (0.35, 0.8), (0.65, 0.25), (1, 0)):
                if part < 0:
                    out = -0.5
                else:
                    out = wide * part
                point = mesh.verts.new(
                    (hull.x + out * side, hull.y + (-0.35 if part == 0 else 0) * (along < 0.03), 0.02)
                )
                row.append((point, alpha * max(strength, 0)))
            rows.append(row)
        for low, high in zip(rows, rows[1:]):
            for a, b, c, d in zip(low, low[1:], high[1:], high):
                corners = (a, b, c, d) if side > 0 else (d, c, b, a)
                face = mesh.faces.new([point for point, _ in corners])
                for loop, (_, alpha) in zip(face.loops, corners):
                    loop[colors] = (0.87, 0.72, 0.80, alpha)
    data = bpy.data.meshes.new("Foam")
    mesh.to_mesh(data)
    data.materials.append(view.flat("Foam"))
    foam = bpy.data.objects.new("Foam", data)
    bpy.context.collection.objects.link(foam)
    return foam


def draw(name, look):
    shape.clear()
    body = ship.make(look)
    for thing in bpy.data.objects:
        if thing.name.startswith("Hull"):
            cut(thing)
    make_foam().parent = body
    body.animation_data_clear()  # it lies still
    body.location, body.rotation_euler = (0, 0, 0), (0, 0, 0)
    parts = [thing for thing in bpy.data.objects if thing.type == "MESH"]
    bpy.context.view_layer.update()
    for thing in parts:  # so that each is a thing of its own
        thing.data.transform(Matrix.Translation((0, -MIDDLE, 0)) @ thing.matrix_world)
    for course in range(COURSES):
        row, column = divmod(course, ROW)
        place = Vector(((column + 0.5 - ROW / 2) * CELL, 0, 0)) + view.UP * (ROW - 1 - row) * CELL
        place += view.BACK * course * 10  # out of each other's shadows
        for thing in parts:
            copy = bpy.data.objects.new(thing.name, thing.data)
            bpy.context.collection.objects.link(copy)
            copy.scale = [SIZE] * 3
            copy.rotation_euler.z = math.radians(90 + course * 360 / COURSES)
            copy.location = place
    for thing in parts:
        bpy.data.objects.remove(thing)
    view.draw(name, ROW * CELL, COURSES // ROW * CELL, PIXELS, BELOW)


if __name__ == "__main__":
    draw("fleet", ship.LOOKS["flagship"])
    draw("raider", ship.LOOKS["pirate"])
