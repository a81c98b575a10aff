"""Makes the texture of the chart's sea: python3 water.py (needs Debian's python3-numpy and python3-pil).

It repeats in both directions. Red are the small waves, seen from the front as the harbour's are; green is when each of
them comes and goes; blue is a soft noise for all that is larger.
"""
import os

import numpy
from PIL import Image, ImageDraw

SIZE = 512
FINE = 4  # drawn so many times as large
random = numpy.random.default_rng(7)


def noise():
    """From 0 to 1, without an edge anywhere."""
    frequency = numpy.fft.fftfreq(SIZE) * SIZE
    x, y = numpy.meshgrid(frequency, frequency)
    distance = numpy.hypot(x, y)
    strength = numpy.where((distance > 0.5) & (distance < 14), 1 / numpy.maximum(distance, 1) ** 1.7, 0)
    waves = strength * numpy.exp(2j * numpy.pi * random.random((SIZE, SIZE)))
    height = numpy.fft.ifft2(waves).real
    order = height.ravel().argsort().argsort().reshape(SIZE, SIZE)  # every height is equally frequent
    return order / SIZE**2


def places(count):
    """Far from each other, though without an order."""
    chosen = []
    while len(chosen) < count:
        tries = random.random((40, 2))
        if chosen:
            away = numpy.abs(tries[:, None] - numpy.array(chosen)[None])
            away = numpy.minimum(away, 1 - away) * [1, 2]  # they are wide
            tries = tries[numpy.hypot(away[..., 0], away[..., 1]).min(axis=1).argmax()][None]
        chosen.append(tries[0])
    return numpy.array(chosen) * SIZE


def apart(one, other):
    """How far they are from each other at each point of both."""
    away = numpy.abs(numpy.asarray(one)[:, None] - numpy.asarray(other)[None]) % SIZE
    return numpy.linalg.norm(numpy.minimum(away, SIZE - away), axis=-1)


def small_waves():
    crests = Image.new("L", (SIZE * FINE, SIZE * FINE))
    draw = ImageDraw.Draw(crests)
    along = numpy.linspace(-1, 1, 40)
    bow = 1 - along**2
    waves = []
    for x, y in places(64):
        width, steepness, thickness = random.uniform(22, 52), random.uniform(0.10, 0.2), random.uniform(2.6, 4.4)
        while True:
            upper = y + width * steepness * bow
            lower = upper + thickness * bow**1.2
            points = numpy.stack([x + along * width, (upper + lower) / 2], axis=-1)[::3]
            if all(apart(points, wave).min() > 7 for wave in waves):
                break
            width *= 0.9  # it would touch another
        waves.append(points)
        for shift_x in (-SIZE, 0, SIZE):
            for shift_y in (-SIZE, 0, SIZE):
                outline = [*zip(x + along * width, upper), *zip(x + along[::-1] * width, lower[::-1])]
                draw.polygon([((a + shift_x) * FINE, (b + shift_y) * FINE) for a, b in outline], fill=255)
    return numpy.asarray(crests.resize((SIZE, SIZE), Image.BOX)) / 255, waves


def times(waves):
    """The same all around each small wave."""
    pixels = numpy.stack(numpy.meshgrid(numpy.arange(SIZE), numpy.arange(SIZE)), axis=-1).reshape(-1, 2)
    away = numpy.stack([apart(pixels, wave).min(axis=1) for wave in waves])
    return (away.argmin(axis=0) * 0.618 % 1).reshape(SIZE, SIZE)


crests, waves = small_waves()
picture = numpy.stack([crests, times(waves), noise()], axis=-1)
target = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../Assets/GameResources/Chart/water.png")
os.makedirs(os.path.dirname(target), exist_ok=True)
Image.fromarray((picture * 255).round().astype("uint8")).save(target, optimize=True)
