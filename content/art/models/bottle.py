"""Makes a bottle with a letter in it: blender -b --python bottle.py

It hangs down from where its string is tied, 0.5 m long. "Glass" is a material of its own, so that each bottle can have
its colour."""

import os
import sys

import bpy

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import shape


def glass():
    material = bpy.data.materials.new("Glass")
    material.use_nodes = True
    material.use_backface_culling = True
    material.blend_method = "BLEND"
    shader = material.node_tree.nodes["Principled BSDF"]
    shader.inputs["Base Color"].default_value = (1, 1, 1, 1)
    shader.inputs["Alpha"].default_value = 0.6
    return material


def turn_on_lathe(thing, rows, color, count=12):
    """`rows` from below: height, half the width, and light."""
    thing.skin([thing.ring((0, 0, z), (wide, wide), light, count=count) for z, wide, light in rows], color)


if __name__ == "__main__":
    shape.clear()
    inside = shape.Shape()
    turn_on_lathe(inside, ((-0.42, 0.05, 0.4), (-0.2, 0.05, 1)), "cream", 8)
    turn_on_lathe(inside, ((-0.33, 0.056, 0.5), (-0.29, 0.056, 0.9)), "red", 8)
    turn_on_lathe(inside, ((-0.09, 0.036, 0.2), (-0.04, 0.042, 0.8), (-0.035, 0.03, 1)), "rope", 8)
    turn_on_lathe(inside, ((-0.135, 0.048, 0.3), (-0.115, 0.048, 0.9)), "rope", 8)
    for side in (-1, 1):
        string = ((0.046 * side, 0, -0.125), (0.04 * side, 0, -0.03), (0, 0, 0.02))
        inside.tube([(place, (0.009, 0.009), 0.7, None) for place in string], "rope", 4)
    inside.build("Letter", {None: shape.palette()}, 35)

    body = ((-0.47, 0.07, 0), (-0.46, 0.1, 0), (-0.24, 0.105, 0), (-0.18, 0.08, 0), (-0.14, 0.042, 0), (-0.07, 0.04, 0),
            (-0.065, 0.05, 0), (-0.05, 0.05, 0))
    bottle = shape.Shape()
    turn_on_lathe(bottle, body, "glass")
    bottle.build("Bottle", {None: glass()})
    shape.export("bottle")
