"""Makes the clouds of the sky: python3 clouds.py (needs Debian's python3-numpy and python3-pil).

The picture goes once around the horizon, and up to the zenith as the square root of the height, so that most of it is for
what is low. Red goes from a cloud's belly to its top, green is where light catches its edges, and blue how soon one
sees it when the sky fills with clouds.
"""
import os

import numpy
from PIL import Image

WIDTH, HEIGHT = 2048, 512
SOFT = 0.8  # degrees of an edge
random = numpy.random.default_rng(23)

row, column = numpy.mgrid[0:HEIGHT, 0:WIDTH] + 0.5
up = numpy.arcsin((1 - row / HEIGHT) ** 2)
around = numpy.radians(column * 360 / WIDTH)
top, edge, much = (numpy.zeros((HEIGHT, WIDTH)) for _ in range(3))


def clamp(value):
    return numpy.clip(value, 0, 1)


def seen(middle, high):
    """Where one looks, in degrees from there, to the right and up: as on a flat picture, so that straight lines are so in the
    game. What is behind is far away."""
    turn, tilt = around - numpy.radians(middle), numpy.radians(high)
    ahead = numpy.cos(up) * numpy.cos(turn) * numpy.cos(tilt) + numpy.sin(up) * numpy.sin(tilt)
    right = numpy.cos(up) * numpy.sin(turn)
    above = numpy.sin(up) * numpy.cos(tilt) - numpy.cos(up) * numpy.cos(turn) * numpy.sin(tilt)
    return (numpy.degrees(numpy.where(ahead > 0.2, way / numpy.maximum(ahead, 0.2), 9)) for way in (right, above))


def ellipse(x, y, width, height):
    """How far inside."""
    away = numpy.maximum(numpy.hypot(x / width, y / height), 1e-4)
    return away * (1 - away) / numpy.maximum(numpy.hypot(x / width**2, y / height**2), 1e-4)


def lens(x, y, width, height):
    return height * (1 - (x / width) ** 2) - abs(y)


def paint(inside, y, height, shade, limit, rim):
    """Over all that is there. The nearer a cloud is, the later it is painted."""
    own = limit * clamp(inside / SOFT + 0.5)
    covers = clamp(inside / 0.12 + 0.5)
    covers = numpy.where(much < 0.3, own > much, covers)  # it has its colours up to where its edge ends
    slope = numpy.gradient(inside, axis=0)
    looks_up = clamp(slope / numpy.maximum(numpy.hypot(slope, numpy.gradient(inside, axis=1)), 1e-6) * 1.4)
    light = looks_up * clamp(1 - numpy.abs(inside) / rim) ** 1.5
    top[:] = top + (clamp(shade + (1 - shade) * y / height) - top) * covers
    edge[:] = edge + (light - edge) * covers
    much[:] = numpy.maximum(much, own)


def bank(middle, base, width, height, shade, limit):
    """Round heaps on a flat bottom that runs out at both sides."""
    x, y = seen(middle, base)
    inside = lens(x, y, width, 0.2 * height)
    at = random.uniform(-0.7, -0.5) * width
    while at < 0.62 * width:
        tall = height * (1 - abs(at / width) ** 1.5) * random.uniform(0.65, 1)
        wide = max(random.uniform(0.16, 0.26) * width, 0.8 * tall)
        inside = numpy.maximum(inside, ellipse(x - at, y, wide, tall))
        at += wide * random.uniform(0.95, 1.35)
    paint(numpy.minimum(inside, y + 0.05 * height), y, height, shade, limit, 0.05 * height + 0.15)


def wisp(middle, base, width, height, limit):
    x, y = seen(middle, base)
    y = y - 0.4 * height * numpy.sin(x / width * 2.2 + middle)
    paint(lens(x, y, width, height), y + height, 2 * height, 0.35, limit, 0.5)


for start in numpy.arange(0, 360, 40):
    high = random.uniform(17, 27)
    for _ in range(3):
        wisp(start + random.uniform(-8, 16), high + random.uniform(-2, 2), random.uniform(7, 15), random.uniform(0.35, 0.7),
             random.uniform(0.5, 0.9))
for start in numpy.arange(0, 360, 40):  # far ones
    bank(start + random.uniform(0, 25), random.uniform(2.5, 5.5), random.uniform(10, 22), random.uniform(2, 3.6), 0.2,
         random.uniform(0.5, 0.95))
for start in numpy.arange(0, 360, 45):  # near ones, each before its own shadowy back
    middle, base, size = start + random.uniform(0, 24), random.uniform(6, 13), random.uniform(0.5, 1.2)
    width, height, limit = 20 * size, random.uniform(6, 8) * size, random.uniform(0.5, 0.95)
    bank(middle + random.uniform(-7, 7) * size, base + 0.12 * height, width * 0.8, height * 1.15, 0.35, limit)
    bank(middle, base, width, height * 0.75, 0.0, limit)

fade = clamp((62 - numpy.degrees(up)) / 12) * clamp(numpy.degrees(up) / 1.5)  # neither at the zenith nor in the sea
picture = numpy.stack([top, edge, much * fade], axis=-1)
folder = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/Sky")
Image.fromarray((picture * 255).round().astype("uint8")).save(os.path.join(folder, "clouds.png"), optimize=True)
