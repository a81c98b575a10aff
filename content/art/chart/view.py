"""How the sea chart is seen and lit: from 30 degrees above the horizon, so that what is round on the water is half as high
as it is wide. x goes to the right there, y away and z up; 1 m is 1 unit of the chart."""

import math
import os
import subprocess
import sys

import bmesh
import bpy
from mathutils import Vector

sys.dont_write_bytecode = True
HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.append(os.path.join(HERE, "../models"))

FOLDER = os.path.normpath(os.path.join(HERE, "../../Assets/GameResources/Chart"))
UP = Vector((0, 0.5, math.sqrt(0.75)))
BACK = Vector((0, -math.sqrt(0.75), 0.5))  # towards the one who looks


def light(color, power, way):
    """A sun that shines from there."""
    sun = bpy.data.objects.new("Sun", bpy.data.lights.new("Sun", "SUN"))
    bpy.context.collection.objects.link(sun)
    sun.data.color, sun.data.energy, sun.data.angle = color, power, math.radians(3)
    sun.rotation_euler = (-Vector(way)).to_track_quat("-Z", "Y").to_euler()


def flat(name):
    """A material that shows the colours of a mesh's points as they are, and is as clear as those say."""
    material = bpy.data.materials.new(name)
    material.use_nodes = True
    nodes, links = material.node_tree.nodes, material.node_tree.links
    nodes.clear()
    color, out = nodes.new("ShaderNodeVertexColor"), nodes.new("ShaderNodeOutputMaterial")
    color.layer_name = "Color"
    clear, shine, mixed = (nodes.new("ShaderNode" + kind) for kind in ("BsdfTransparent", "Emission", "MixShader"))
    links.new(color.outputs["Color"], shine.inputs["Color"])
    links.new(color.outputs["Alpha"], mixed.inputs["Fac"])
    links.new(clear.outputs[0], mixed.inputs[1])
    links.new(shine.outputs[0], mixed.inputs[2])
    links.new(mixed.outputs[0], out.inputs["Surface"])
    return material


def cut(thing):
    """Leaves out what is in the water."""
    mesh = bmesh.new()
    mesh.from_mesh(thing.data)
    everything = mesh.verts[:] + mesh.edges[:] + mesh.faces[:]
    bmesh.ops.bisect_plane(mesh, geom=everything, plane_co=(0, 0, 0), plane_no=(0, 0, 1), clear_inner=True)
    mesh.to_mesh(thing.data)


def draw(name, width, height, pixels, below, samples=64):
    """Takes a picture of so many units, with 0 at its middle and so far above its lower edge."""
    scene = bpy.context.scene
    camera = bpy.data.objects.new("Camera", bpy.data.cameras.new("Camera"))
    scene.collection.objects.link(camera)
    scene.camera = camera
    camera.data.type, camera.data.ortho_scale = "ORTHO", max(width, height)
    camera.data.clip_end = 400
    camera.location = UP * (height / 2 - below) + BACK * 200
    camera.rotation_euler = (-BACK).to_track_quat("-Z", "Y").to_euler()
    light((1, 0.60, 0.38), 4.2, (0.8, -0.5, 0.5))
    world = scene.world = bpy.data.worlds.new("Dusk")
    world.use_nodes = True
    world.node_tree.nodes["Background"].inputs["Color"].default_value = (0.42, 0.33, 0.72, 1)
    world.cycles.sampling_method = "NONE"  # less grain, with the sun as the only light to choose
    scene.render.engine = "CYCLES"
    scene.cycles.samples, scene.cycles.use_denoising, scene.cycles.max_bounces = samples, False, 4
    scene.cycles.transparent_max_bounces = 16
    scene.view_settings.view_transform = "Standard"
    scene.render.film_transparent = True
    scene.render.threads_mode, scene.render.threads = "FIXED", 4
    scene.render.resolution_x, scene.render.resolution_y = round(width * pixels), round(height * pixels)
    file = os.path.join(FOLDER, name + ".png")
    scene.render.filepath = file
    bpy.ops.render.render(write_still=True)

    subprocess.run(["pngquant", "--force", "--ext", ".png", "--speed", "1", "256", file], check=True)
    print(f"{name}: {os.path.getsize(file)} bytes")


def describe(name, settings):
    """How the game cuts and places the picture."""
    with open(os.path.join(FOLDER, name + ".png.settings"), "w") as file:
        file.write("{ " + settings + " }\n")
