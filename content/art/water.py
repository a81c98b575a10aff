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


def small_waves():
    crests = Image.new("L", (SIZE * FINE, SIZE * FINE))
    draw = ImageDraw.Draw(crests)
    waves = []
    for x, y in places(64):
        width = random.uniform(22, 52)
        depth, thickness = width * random.uniform(0.10, 0.2), random.uniform(2.6, 4.4)
        along = numpy.linspace(-1, 1, 40)
        bow = 1 - along**2
        waves.append((x, y + depth / 2, width))
        lean = random.uniform(-0.25, 0.25)
        upper = y + depth * bow
        lower = upper + thickness * bow ** 1.2 * (1 + lean * along)
        for shift_x in (-SIZE, 0, SIZE):
            for shift_y in (-SIZE, 0, SIZE):
                outline = [*zip(x + along * width, upper), *zip(x + along[::-1] * width, lower[::-1])]
                draw.polygon([((a + shift_x) * FINE, (b + shift_y) * FINE) for a, b in outline], fill=255)
    return numpy.asarray(crests.resize((SIZE, SIZE), Image.BOX)) / 255, waves


def times(waves):
    """The same all around each small wave."""
    y, x = numpy.mgrid[0:SIZE, 0:SIZE]
    nearest, found = numpy.full((SIZE, SIZE), numpy.inf), numpy.zeros((SIZE, SIZE))
    for number, (middle_x, middle_y, width) in enumerate(waves):
        away_x, away_y = numpy.abs(x - middle_x), numpy.abs(y - middle_y)
        away_x = numpy.maximum(numpy.minimum(away_x, SIZE - away_x) - width, 0)
        away = numpy.hypot(away_x, numpy.minimum(away_y, SIZE - away_y))
        found = numpy.where(away < nearest, number * 0.618 % 1, found)
        nearest = numpy.minimum(nearest, away)
    return found


crests, waves = small_waves()
picture = numpy.stack([crests, times(waves), noise()], axis=-1)
target = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../Assets/GameResources/Chart/water.png")
os.makedirs(os.path.dirname(target), exist_ok=True)
Image.fromarray((picture * 255).round().astype("uint8")).save(target, optimize=True)
