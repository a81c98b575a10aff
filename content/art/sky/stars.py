"""Makes the stars of the night, all on one sphere: /usr/bin/python3 stars.py

Each is a square around its place, which Sky/star.mat draws. Its colour says how bright it is, its normal is where its
middle lies, and the second UVs are of which kind it is, and when it twinkles. Behind them lies a soft band."""

import json
import os
import struct

import numpy

FILE = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/Sky/stars.glb")
FAR = 1e6  # so that a camera is always among them
BAND, FAINT, BRIGHT = 0, 0.5, 1
COLORS = numpy.array([[1, 0.86, 0.7], [1, 0.97, 0.9], [1, 1, 1], [0.8, 0.88, 1], [0.72, 0.8, 1]])
AXES = numpy.linalg.qr([[0.35, 0.45, 0.82], [0, 1, 0], [1, 0, 0]])[0]  # the first is the pole of the band

random = numpy.random.default_rng(5)


def place(around, height):
    """On the sphere, from the band's middle to its pole."""
    flat = numpy.sqrt(1 - height**2)
    return numpy.stack([height, flat * numpy.cos(around), flat * numpy.sin(around)], axis=-1) @ AXES.T


def band(steps=72, rows=9, width=0.34):
    """A ring that is brightest in its middle, and cloudy."""
    angle = numpy.linspace(0, 2 * numpy.pi, steps + 1)
    across = numpy.linspace(-1, 1, rows)
    clouds = sum(
        numpy.cos(angle[:, None] * wave + across * random.uniform(-3, 3) + random.uniform(0, 7)) / wave**0.5
        for wave in range(2, 12)
    )
    light = numpy.cos(across * numpy.pi / 2) ** 2 * numpy.clip(0.6 + 0.22 * clouds, 0.15, 1.3)
    points = place(angle[:, None] + 0 * across, across * width + 0 * angle[:, None]).reshape(-1, 3)
    first = (numpy.arange(steps)[:, None] * rows + numpy.arange(rows - 1)).reshape(-1, 1)
    return points, points, light.reshape(-1, 1) * [0.2, 0.18, 0.32], BAND, first + [0, 1, rows + 1, 0, rows + 1, rows]


def stars(kind, count, spread, sizes, lights):
    """As near to the band as that, or everywhere; sizes in degrees."""
    height = random.normal(0, spread, count) if spread else random.uniform(-1, 1, count)
    middles = place(random.uniform(0, 2 * numpy.pi, count), numpy.clip(height, -1, 1))
    right = numpy.cross(middles, [0, 1, 0.001])
    right /= numpy.linalg.norm(right, axis=1)[:, None]
    top = numpy.cross(right, middles)
    half = numpy.radians(random.uniform(*sizes, (count, 1))) / 2
    points = numpy.stack([middles + half * (right * x + top * y) for x, y in ((-1, -1), (-1, 1), (1, 1), (1, -1))], axis=1)
    colors = COLORS[random.integers(len(COLORS), size=count)] * random.uniform(*lights, (count, 1))
    indices = numpy.arange(count)[:, None] * 4 + [0, 1, 2, 0, 2, 3]
    return points.reshape(-1, 3), numpy.repeat(middles, 4, axis=0), numpy.repeat(colors, 4, axis=0), kind, indices


points, middles, colors, more, indices = [], [], [], [], []
for part in (
    band(),
    stars(FAINT, 340, 0, (0.36, 0.6), (0.3, 1)),
    stars(FAINT, 420, 0.16, (0.28, 0.48), (0.25, 0.8)),
    stars(BRIGHT, 36, 0, (1.1, 2.2), (0.8, 1)),
):
    indices.append(part[4].ravel() + sum(map(len, points)))
    points.append(part[0] * FAR)
    middles.append(part[1])
    colors.append(part[2] ** 2.2)  # in files like this, light is linear
    more.append([(part[3], time) for time in numpy.repeat(random.random(len(part[0]) // 4 + 1), 4)[: len(part[0])]])
points = numpy.concatenate(points)

columns = {
    "POSITION": ("VEC3", 5126, points),
    "NORMAL": ("VEC3", 5126, numpy.concatenate(middles)),
    "TEXCOORD_0": ("VEC2", 5126, numpy.resize([[0, 0], [0, 1], [1, 1], [1, 0]], (len(points), 2))),
    "TEXCOORD_1": ("VEC2", 5126, numpy.concatenate(more)),
    "COLOR_0": ("VEC3", 5126, numpy.concatenate(colors)),
    "indices": ("SCALAR", 5123, numpy.concatenate(indices)),
}
data, views, accessors = b"", [], []
for kind, component, values in columns.values():
    part = values.astype("<f4" if component == 5126 else "<u2").tobytes()
    views.append({"buffer": 0, "byteOffset": len(data), "byteLength": len(part)})
    accessors.append({"bufferView": len(views) - 1, "componentType": component, "count": len(values), "type": kind})
    data += part + b"\0" * (-len(part) % 4)
accessors[0] |= {"min": points.min(axis=0).tolist(), "max": points.max(axis=0).tolist()}
attributes = {name: index for index, name in enumerate(columns) if name != "indices"}
text = json.dumps({
    "asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "Stars", "mesh": 0}],
    "meshes": [{"name": "Stars", "primitives": [{"attributes": attributes, "indices": len(columns) - 1}]}],
    "accessors": accessors, "bufferViews": views, "buffers": [{"byteLength": len(data)}],
}).encode()
text += b" " * (-len(text) % 4)
with open(FILE, "wb") as file:
    file.write(struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(data)))
    file.write(struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(data), b"BIN\0") + data)
