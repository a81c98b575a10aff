"""Makes the clouds of the sky: python3 clouds.py (needs Debian's python3-numpy and python3-pil).

The picture goes once around the horizon, and as high as there are clouds: 32 degrees. Red goes from a cloud's belly to its top,
green is where light catches its edges, and blue how soon it comes when the sky fills with clouds. Alpha has broad
edges, which the shader makes sharp.
"""
import os

import numpy
from PIL import Image

WIDTH, HEIGHT = 2048, 256
HIGHEST = 32  # degrees, as in clouds.shader
SOFT = 0.6  # degrees of an edge
random = numpy.random.default_rng(23)

row, column = numpy.mgrid[0:HEIGHT, 0:WIDTH] + 0.5
up = numpy.radians((1 - row / HEIGHT) * HIGHEST)
around = numpy.radians(column * 360 / WIDTH)
top, edge, thick = (numpy.zeros((HEIGHT, WIDTH)) for _ in range(3))
soon = numpy.ones((HEIGHT, WIDTH))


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


def paint(inside, y, height, shade, own_soon, rim, thickness=1, tone=1):
    """Over all that is there. The nearer a cloud is, the later it is painted."""
    own = thickness * clamp(inside / SOFT + 0.5)
    covers = numpy.where(thick < 0.3, own > thick, clamp(inside / 0.12 + 0.5))  # beyond its edge, its colours go on
    slope = numpy.gradient(inside, axis=0)
    looks_up = clamp(slope / numpy.maximum(numpy.hypot(slope, numpy.gradient(inside, axis=1)), 1e-6) * 1.4)
    light = looks_up * clamp(1 - numpy.abs(inside) / rim) ** 1.5
    top[:] = top + (clamp(shade + (tone - shade) * y / height) - top) * covers
    edge[:] = edge + (light - edge) * covers
    soon[:] = soon + (numpy.where(thick > 0.4, numpy.maximum(soon, own_soon), own_soon) - soon) * covers
    thick[:] = numpy.maximum(thick, own)


def bank(middle, base, width, height, shade, own_soon, tone=1):
    """Round heaps on a flat bottom that runs out at both sides."""
    x, y = seen(middle, base)
    inside = lens(x, y, width, 0.2 * height)
    at = random.uniform(-0.7, -0.5) * width
    while at < 0.62 * width:
        tall = height * (1 - abs(at / width) ** 1.5) * random.uniform(0.65, 1)
        wide = max(random.uniform(0.16, 0.26) * width, 0.8 * tall)
        inside = numpy.maximum(inside, ellipse(x - at, y, wide, tall))
        at += wide * random.uniform(0.95, 1.35)
    paint(numpy.minimum(inside, y + 0.05 * height), y, height, shade, own_soon, 0.05 * height + 0.15, tone=tone)


def wisp(middle, base, width, height, own_soon):
    x, y = seen(middle, base)
    y = y - 0.4 * height * numpy.sin(x / width * 2.2 + middle)
    paint(lens(x, y, width, height), y + height, 2 * height, 0.35, own_soon, 0.5, 0.5)


for start in numpy.arange(0, 360, 40):
    high = random.uniform(15, 24)
    for _ in range(3):
        wisp(start + random.uniform(-8, 16), high + random.uniform(-1.5, 1.5), random.uniform(6, 13), random.uniform(0.5, 1.0),
             random.uniform(0.5, 0.9))
for start in numpy.arange(0, 360, 40):  # far ones
    bank(start + random.uniform(0, 25), random.uniform(2.5, 5.5), random.uniform(10, 22), random.uniform(2, 3.6), 0.2,
         random.uniform(0.5, 0.95))
for start in numpy.arange(0, 360, 45):  # near ones, each before its own shadowy back
    middle, base, size = start + random.uniform(0, 24), random.uniform(6, 13), random.uniform(0.5, 1.4)
    width, height, early = 20 * size, random.uniform(6, 8) * size, random.uniform(0.5, 0.95)
    bank(middle + random.uniform(-7, 7) * size, base + 0.12 * height, width * 0.8, height * 1.15, 0.2, early, 0.87)
    bank(middle, base, width, height * 0.75, 0.0, early)

# Those that overlap come nearly together: there is no step within a cloud while it fades.
nearness = numpy.exp(-numpy.hypot((column - WIDTH / 2) / 60, (row - HEIGHT / 2) / 90) ** 2)
spread = numpy.fft.rfft2(numpy.fft.ifftshift(nearness))


def soften(picture):
    return numpy.fft.irfft2(numpy.fft.rfft2(picture) * spread, picture.shape)


soon = numpy.where(thick > 0, soften(soon * thick) / numpy.maximum(soften(thick), 1e-3), 0)

fade = clamp((HIGHEST - 1 - numpy.degrees(up)) / 2) * clamp(numpy.degrees(up) / 1.5)  # nothing at both edges
picture = numpy.stack([top, edge, soon, thick * fade], axis=-1)
folder = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/Sky")
Image.fromarray((picture * 255).round().astype("uint8")).save(os.path.join(folder, "clouds.png"), optimize=True)

# A thin layer for flat-clouds.shader, as seen from below, with the zenith in the middle: feathers all in one direction.
SIZE = 512
way = numpy.fft.fftfreq(SIZE) * SIZE
across, along = numpy.meshgrid(way, way)


def noise(width, length):
    """From 0 to 1, without an edge anywhere."""
    waves = numpy.exp(-(across / width) ** 2 - (along / length) ** 2) * numpy.exp(2j * numpy.pi * random.random((SIZE, SIZE)))
    height = numpy.fft.ifft2(waves).real
    return height.ravel().argsort().argsort().reshape(SIZE, SIZE) / SIZE**2


def at(picture, right, down):
    left, high = numpy.floor(right).astype(int), numpy.floor(down).astype(int)
    rows = [[picture[(high + j) % SIZE, (left + i) % SIZE] for i in (0, 1)] for j in (0, 1)]
    upper, lower = (one + (two - one) * (right - left) for one, two in rows)
    return upper + (lower - upper) * (down - high)


y, x = 2 * (numpy.mgrid[0:SIZE, 0:SIZE] + 0.5) / SIZE - 1
away = numpy.hypot(x, y)
far = numpy.tan(numpy.clip(away, 0, 0.93) * numpy.pi / 2) / away * 0.13  # on the layer itself
bend = noise(4, 4)
right, down = x * far * SIZE, y * far * SIZE
bend = at(noise(4, 4), right, down)
veil = at(0.75 * noise(4, 6) + 0.35 * noise(7, 50), right + 20 * bend, down + 34 * bend)
veil = clamp((veil - 0.45) * 0.9) * clamp((0.95 - away) / 0.3)
Image.fromarray((numpy.stack([numpy.ones_like(veil), veil], axis=-1) * 255).round().astype("uint8"), "LA").save(
    os.path.join(folder, "flat-clouds.png"), optimize=True)
