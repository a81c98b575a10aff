"""Makes the stars of the night, all on one sphere: /usr/bin/python3 stars.py

Each is a square around its place, which Sky/star.mat draws. Its colour says how bright it is; the second UVs are of which
kind it is, and when it twinkles. Large faint ones are the band."""

import json
import os
import struct

import numpy

FILE = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/Sky/stars.glb")
FAR = 1e6  # so that a camera is always among them
COLORS = numpy.array([[1, 0.86, 0.7], [1, 0.97, 0.9], [1, 1, 1], [0.8, 0.88, 1], [0.72, 0.8, 1]])

random = numpy.random.default_rng(5)
POLE = numpy.array([0.35, 0.45, 0.82]) / numpy.linalg.norm([0.35, 0.45, 0.82])  # of the band


def scatter(count, spread):
    """Places on the sphere, as near to the band as that."""
    around = (numpy.arange(count) + random.random(count)) * 2 * numpy.pi / count
    height = random.normal(0, spread, count) if spread else random.uniform(-1, 1, count)
    height = numpy.clip(height, -1, 1)
    x = numpy.cross(POLE, [0, 1, 0])
    x /= numpy.linalg.norm(x)
    ring = numpy.outer(numpy.cos(around), x) + numpy.outer(numpy.sin(around), numpy.cross(POLE, x))
    return ring * numpy.sqrt(1 - height[:, None] ** 2) + POLE * height[:, None]


def squares(kind, places, sizes, colors):
    """Corners, colours and second UVs; sizes in degrees."""
    right = numpy.cross(places, [0, 1, 0.001])
    right /= numpy.linalg.norm(right, axis=1)[:, None]
    top = numpy.cross(right, places)
    half = numpy.radians(sizes)[:, None] / 2
    corners = [places + half * (right * x + top * y) for x, y in ((-1, -1), (-1, 1), (1, 1), (1, -1))]
    more = numpy.stack([numpy.full(len(places), kind), random.random(len(places))], axis=1)
    return numpy.stack(corners, axis=1), numpy.repeat(colors[:, None], 4, axis=1), numpy.repeat(more[:, None], 4, axis=1)


def tinted(light):
    return COLORS[random.integers(len(COLORS), size=len(light))] * light[:, None]


BAND, FAINT, BRIGHT = 0, 0.5, 1
all_parts = [
    squares(BAND, scatter(110, 0.08), random.uniform(18, 40, 110), random.uniform(0.2, 1, (110, 1)) * [0.085, 0.07, 0.12]),
    squares(FAINT, scatter(340, 0), random.uniform(0.3, 0.5, 340), tinted(random.uniform(0.3, 1, 340))),
    squares(FAINT, scatter(420, 0.16), random.uniform(0.24, 0.4, 420), tinted(random.uniform(0.25, 0.8, 420))),
    squares(BRIGHT, scatter(36, 0), random.uniform(1.1, 2.2, 36), tinted(random.uniform(0.8, 1, 36))),
]
points, colors, more = (numpy.concatenate(kind).reshape(-1, kind[0].shape[2]) for kind in zip(*all_parts))
uvs = numpy.tile([[0, 0], [0, 1], [1, 1], [1, 0]], (len(points) // 4, 1))
indices = (numpy.arange(len(points) // 4)[:, None] * 4 + [0, 1, 2, 0, 2, 3]).ravel()

columns = {
    "POSITION": ("VEC3", 5126, (points * FAR).astype("<f4")),
    "TEXCOORD_0": ("VEC2", 5126, uvs.astype("<f4")),
    "TEXCOORD_1": ("VEC2", 5126, more.astype("<f4")),
    "COLOR_0": ("VEC3", 5126, (colors**2.2).astype("<f4")),  # in files like this, light is linear
    "indices": ("SCALAR", 5123, indices.astype("<u2")),
}
data, views, accessors = b"", [], []
for kind, component, values in columns.values():
    views.append({"buffer": 0, "byteOffset": len(data), "byteLength": values.nbytes})
    accessors.append({"bufferView": len(views) - 1, "componentType": component, "count": len(values), "type": kind})
    data += values.tobytes()
accessors[0] |= {"min": (points * FAR).min(axis=0).tolist(), "max": (points * FAR).max(axis=0).tolist()}
attributes = {name: place for place, name in enumerate(columns) if name != "indices"}
text = json.dumps({
    "asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"name": "Stars", "mesh": 0}],
    "meshes": [{"name": "Stars", "primitives": [{"attributes": attributes, "indices": len(columns) - 1}]}],
    "accessors": accessors, "bufferViews": views, "buffers": [{"byteLength": len(data)}],
}).encode()
text += b" " * (-len(text) % 4)
data += b"\0" * (-len(data) % 4)
with open(FILE, "wb") as file:
    file.write(struct.pack("<III", 0x46546C67, 2, 28 + len(text) + len(data)))
    file.write(struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(data), b"BIN\0") + data)
