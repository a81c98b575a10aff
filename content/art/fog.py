"""Makes the clouds of the chart's fog: python3 fog.py (needs Debian's python3-numpy and python3-pil).

The picture repeats in both directions. Red is how high the clouds are, green how much of the low sun they get, and blue a
soft noise for thin mist.
"""
import os

import numpy
from PIL import Image

SIZE = 256
SOFT = 5
random = numpy.random.default_rng(11)
y, x = numpy.mgrid[0:SIZE, 0:SIZE]


def spread(picture, width):
    """Blurred, across the edges too."""
    frequency = numpy.fft.fftfreq(SIZE)
    away = numpy.hypot(*numpy.meshgrid(frequency, frequency))
    return numpy.fft.ifft2(numpy.fft.fft2(picture) * numpy.exp(-2 * (numpy.pi * away * width) ** 2)).real


def even(picture):
    """From 0 to 1, every value equally frequent."""
    return picture.ravel().argsort().argsort().reshape(SIZE, SIZE) / SIZE**2


def noise(width):
    return even(spread(random.standard_normal((SIZE, SIZE)), width))


def puffs():
    """Round heaps of all sizes, on broad banks, which flow into each other."""
    banks = noise(26)
    heaps = numpy.exp(banks * 26 / SOFT)
    for radius, count in ((34, 50), (24, 120), (15, 260)):
        for middle_x, middle_y in random.random((count, 2)) * SIZE:
            away_x = (x - middle_x + SIZE / 2) % SIZE - SIZE / 2
            away_y = (y - middle_y + SIZE / 2) % SIZE - SIZE / 2
            dome = numpy.sqrt(numpy.maximum(radius**2 - away_x**2 - (1.5 * away_y) ** 2, 0))
            foot = banks[int(middle_y), int(middle_x)] * 26
            heaps += numpy.where(dome > 0, numpy.exp((foot + dome) / SOFT) , 0)
    return SOFT * numpy.log(heaps)


height = spread(puffs(), 1)
slope_y, slope_x = (slope[1:-1, 1:-1] * 0.7 for slope in numpy.gradient(numpy.pad(height, 1, mode="wrap")))
light = (0.6 * -slope_x + 0.7 * slope_y + 0.4) / numpy.sqrt(1 + slope_x**2 + slope_y**2)  # from the upper right
light = spread(0.5 + 0.5 * light, 1)
height = (height - height.min()) / (height.max() - height.min())
picture = numpy.stack([height, (light - light.min()) / (light.max() - light.min()), noise(11)], axis=-1)
target = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../Assets/GameResources/Chart/fog.png")
Image.fromarray((picture * 255).round().astype("uint8")).save(target, optimize=True)
