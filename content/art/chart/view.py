"""How the sea chart is seen and lit: from 30 degrees above the horizon, so that what is round on the water is half as high
as it is wide. x goes to the right there, y away and z up; 1 m is 1 unit of the chart."""

import math
import os
import subprocess
import sys

import bmesh
import bpy
from mathutils import Vector
from PIL import Image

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


def shine(is_day):
    """Lights the scene by the sun, or only by the lamps that are in it."""
    for thing in bpy.data.objects:
        if thing.name.startswith("Sun"):
            thing.hide_render = not is_day
        if thing.name.startswith("Halo"):
            thing.hide_render = is_day
    for material in bpy.data.materials:
        for node in material.node_tree.nodes if material.use_nodes else ():
            if node.type == "EMISSION" and not material.name.startswith("Halo"):
                node.inputs["Strength"].default_value = is_day
            if node.type == "BSDF_PRINCIPLED" and material.name.startswith("Light"):
                node.inputs["Base Color"].default_value = (0.10, 0.14, 0.24, 1)
                node.inputs["Emission Strength"].default_value = 0 if is_day else 1.5
            elif node.type == "BSDF_PRINCIPLED" and material.name != "Lava":
                node.inputs["Emission Strength"].default_value = is_day
    bpy.context.scene.world.node_tree.nodes["Background"].inputs["Strength"].default_value = is_day


def draw(name, width, height, pixels, below, samples=64):
    """Takes a picture of so many units, with 0 at its middle and so far above its lower edge. Below it is the same at
    night, half as large, when only its lamps shine: Chart/land.shader lets them do so."""
    scene = bpy.context.scene
    camera = bpy.data.objects.new("Camera", bpy.data.cameras.new("Camera"))
    scene.collection.objects.link(camera)
    scene.camera = camera
    camera.data.type, camera.data.ortho_scale = "ORTHO", max(width, height)
    camera.data.clip_end = 400
    camera.location = UP * (height / 2 - below) + BACK * 200
    camera.rotation_euler = (-BACK).to_track_quat("-Z", "Y").to_euler()
    light((1, 0.93, 0.80), 3.6, (0.8, -0.5, 0.7))
    world = scene.world = bpy.data.worlds.new("Day")
    world.use_nodes = True
    world.node_tree.nodes["Background"].inputs["Color"].default_value = (0.40, 0.47, 0.72, 1)
    world.cycles.sampling_method = "NONE"  # less grain, with the sun as the only light to choose
    scene.render.engine = "CYCLES"
    scene.cycles.use_denoising, scene.cycles.max_bounces = False, 4
    scene.cycles.transparent_max_bounces = 16
    scene.view_settings.view_transform = "Standard"
    scene.render.film_transparent = True
    scene.render.threads_mode, scene.render.threads = "FIXED", 4
    size = [2 * round(side * pixels / 2) for side in (width, height)]
    file = os.path.join(FOLDER, name + ".png")
    scene.render.filepath = file
    whole = Image.new("RGBA", (size[0], size[1] * 3 // 2), (0, 0, 0, 255))
    for is_day, part, place in ((True, 1, (0, 0)), (False, 2, (0, size[1]))):
        shine(is_day)
        scene.cycles.samples, scene.cycles.diffuse_bounces = samples * part, 4 if is_day else 0
        scene.render.resolution_x, scene.render.resolution_y = (side // part for side in size)
        bpy.ops.render.render(write_still=True)
        with Image.open(file) as picture:
            if is_day:
                whole.paste(picture, place)
            else:
                whole.alpha_composite(picture, place)
    whole.paste((0, 0, 0, 0), (0, size[1], size[0], size[1] + 4))  # or else, the day would have a dark line below
    whole.save(file)

    subprocess.run(["pngquant", "--force", "--ext", ".png", "--speed", "1", "256", file], check=True)
    print(f"{name}: {os.path.getsize(file)} bytes")


def describe(name, pixels, sprites):
    """How the game cuts and places the picture. Sprites have a name, their place and size in units, and where 0 is above
    their lower edge."""
    with Image.open(os.path.join(FOLDER, name + ".png")) as picture:
        night = picture.height // 3
    parts = []
    for own, (x, y), (wide, high), below in sprites:
        size = [2 * round(side * pixels / 2) for side in (wide, high)]
        rect = [[round(x * pixels), round(y * pixels) + night], size]
        parts.append(f'{{ "Name": "{own}", "Rect": {rect}, "Pivot": [0.5, {below / high:.4f}] }}')
    with open(os.path.join(FOLDER, name + ".png.settings"), "w") as file:
        file.write(f'{{ "PixelsPerUnit": {pixels}, "Sprites": [\n  ' + ",\n  ".join(parts) + "\n] }\n")
