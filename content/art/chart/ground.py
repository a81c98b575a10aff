"""The ground of the chart's islands: hills, beaches, and light water around them."""

import math
import random
from dataclasses import dataclass

import bpy
import numpy

import shape
import view

STEP = 0.07  # units


@dataclass
class Island:
    """Hills are circles at x and y, with their radius and height; those below 0 make bays. `long` and `wide` are fields to
    the lower right and to the upper right. `build` puts on it what stands there."""

    long: int
    wide: int
    hills: tuple
    build: object
    seed: int


def height_at(island, x, y):
    """How high it is there. The sea is at 0, and its floor lies half a unit deeper."""
    height = numpy.full(numpy.shape(x), -0.5)
    bays = numpy.zeros(numpy.shape(x))
    wild = random.Random(island.seed)
    waves = [(wild.uniform(0.7, 2.6), wild.uniform(0, 7), wild.uniform(0, 7)) for _ in range(7)]
    noise = sum(numpy.sin(x * k * math.cos(a) + y * k * math.sin(a) + b) / (1 + k) for k, a, b in waves)
    for hill_x, hill_y, radius, top in island.hills:
        far = numpy.hypot(x - hill_x, y - hill_y) / radius * (1 + 0.1 * noise)
        part = numpy.clip(1 - far * far, 0, 1)
        if top < 0:
            bays += part * part * top
        else:
            shore = numpy.interp(part, (0, 0.24, 0.32, 0.5, 1), (-0.5, -0.08, 0.01, 0.16, 0.2))
            shore = numpy.where(shore > 0, shore * min(1, radius / 2.6), shore)
            creases = numpy.sin(numpy.arctan2(y - hill_y, x - hill_x) * 9 + 2.5 * noise) * part * (1 - part)
            height = numpy.maximum(
                height, shore + top * (numpy.clip(part * 1.4 - 0.4, 0, 1) ** 1.7 + 0.16 * creases * part)
            )
    land = height + bays
    return land + numpy.clip(land, 0, 1) * noise * 0.12


def top(island):
    """How high it reaches in the picture."""
    line = numpy.linspace(-9, 9, 200)
    x, y = numpy.meshgrid(line, line)
    height = height_at(island, x, y)
    return (height * view.UP.z + y * view.UP.y)[height > 0].max()


def fields(island):
    """Rows of them, 1 where land is."""
    rows = []
    for j in range(island.wide):
        row = []
        for i in range(island.long):
            a = numpy.linspace(-0.45, 0.45, 10)
            dx, dy = numpy.meshgrid(i - (island.long - 1) / 2 + a, j - (island.wide - 1) / 2 + a)
            row.append(int((height_at(island, (dx + dy) * 1.5, (dy - dx) * 1.5) > 0).mean() > 0.25))
        rows.append(row)
    return rows


def soil():
    """Sand, meadows and rocks by height and slope; below the sea, light water that fades away."""
    material = bpy.data.materials.new("Soil")
    material.use_nodes = True
    nodes, links = material.node_tree.nodes, material.node_tree.links
    nodes.clear()

    def node(kind, **inputs):
        made = nodes.new("ShaderNode" + kind)
        for name, value in inputs.items():
            socket = made.inputs[int(name[1:]) if name[0] == "_" else name]
            if isinstance(value, (int, float, tuple)):
                socket.default_value = value
            else:
                links.new(value, socket)
        return made.outputs

    def ramp(value, low, high, stops):
        """Colours by value, each with its own."""
        part = node("MapRange", Value=value, **{"From Min": low, "From Max": high})[0]
        made = nodes.new("ShaderNodeValToRGB")
        links.new(part, made.inputs[0])
        elements = made.color_ramp.elements
        while len(elements) < len(stops):
            elements.new(0.5)
        for element, (at, color) in zip(elements, stops):
            element.position = (at - low) / (high - low)
            element.color = [channel**2.2 for channel in shape.from_hex(color)] + [1]
        return made.outputs[0]

    place = node("NewGeometry")
    height = node("SeparateXYZ", Vector=place["Position"])[2]
    slope = node("SeparateXYZ", Vector=place["Normal"])[2]
    noise = node("TexNoise", Vector=place["Position"], Scale=1.6, Detail=2.0)[0]
    shifted = node("Math", _0=height, _1=node("MapRange", Value=noise, **{"To Min": -0.09, "To Max": 0.09})[0])[0]
    meadow = [
        (0, "#b8a58c"),
        (0.03, "#ecd0a0"),
        (0.11, "#fff0c4"),
        (0.13, "#a3bd62"),
        (0.5, "#6fa05c"),
        (1.2, "#7f9a72"),
        (1.8, "#a39a94"),
    ]
    land = ramp(shifted, 0, 2, meadow)
    rock = ramp(height, 0, 3, [(0, "#6c6480"), (1.2, "#8f8290"), (3, "#c0aaa4")])
    steep = node("MapRange", Value=slope, **{"From Min": 0.74, "From Max": 0.68})[0]
    color = node("MixRGB", Fac=steep, Color1=land, Color2=rock)[0]
    lit = node("BsdfDiffuse", Color=color)[0]
    water = node(
        "Emission",
        Color=ramp(height, -0.4, 0, [(-0.4, "#3f9fc0"), (-0.12, "#6fcbd0"), (-0.03, "#a5e2d8"), (0, "#f4fcf0")]),
    )[0]
    depth = nodes.new("ShaderNodeMapRange")
    depth.interpolation_type = "SMOOTHSTEP"
    links.new(height, depth.inputs["Value"])
    depth.inputs["From Min"].default_value, depth.inputs["From Max"].default_value = -0.46, 0
    depth.inputs["To Max"].default_value = 0.85
    clear = node("MixShader", Fac=depth.outputs[0], _1=node("BsdfTransparent")[0], _2=water)[0]
    dry = node("Math", _0=height, _1=0.0)
    nodes[-1].operation = "GREATER_THAN"
    out = node("MixShader", Fac=dry[0], _1=clear, _2=lit)[0]
    links.new(out, nodes.new("ShaderNodeOutputMaterial").inputs["Surface"])
    return material


def lay(island):
    half = (island.long + island.wide) * 0.75 + 0.6
    line = numpy.arange(-half, half, STEP)
    x, y = numpy.meshgrid(line, line)
    points = numpy.stack([x, y, height_at(island, x, y)], -1).reshape(-1, 3)
    count = len(line)
    corner = (numpy.arange(count - 1)[:, None] * count + numpy.arange(count - 1)).ravel()
    faces = numpy.stack([corner, corner + 1, corner + 1 + count, corner + count], -1)
    faces = faces[points[faces, 2].max(1) > -0.47]
    mesh = bpy.data.meshes.new("Ground")
    mesh.from_pydata(points.tolist(), [], faces.tolist())
    mesh.polygons.foreach_set("use_smooth", [True] * len(faces))
    mesh.materials.append(soil())
    bpy.context.collection.objects.link(bpy.data.objects.new("Ground", mesh))
