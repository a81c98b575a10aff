"""Makes the sea's small waves: /usr/bin/python3 ripples.py

A picture that goes on beyond its edges. Red and green are how steep the water is each way, 0.5 being flat; blue is
where foam stays longest."""

import os

import numpy
from PIL import Image

SIZE = 256
FOLDER = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/Sea")


def noise(random, weight):
    """Waves of all lengths that fit into the picture, each as high as the weight says."""
    x, y = numpy.meshgrid(numpy.fft.fftfreq(SIZE, 1 / SIZE), numpy.fft.fftfreq(SIZE, 1 / SIZE))
    return numpy.fft.fft2(random.standard_normal((SIZE, SIZE))) * weight(x, y), x, y


def level(values):
    """From 0 to 1, with what is rare cut off."""
    return numpy.clip((values - values.mean()) / (5 * values.std()) + 0.5, 0, 1)


random = numpy.random.default_rng(7)
# Most run along the wind, and none is shorter than a few pixels.
waves, x, y = noise(random, lambda x, y: numpy.exp(-((numpy.hypot(x, y) - 7) / 6) ** 2) * (0.35 + x**2 / (x**2 + y**2 + 1)))
slope_x = level(numpy.fft.ifft2(waves * 1j * x).real)
slope_y = level(numpy.fft.ifft2(waves * 1j * y).real)

# Foam is a net: thin where two smooth fields meet.
net = 1
for seed in (1, 2):
    cells, *_ = noise(numpy.random.default_rng(seed), lambda x, y: numpy.exp(-((numpy.hypot(x, y) - 9) / 4) ** 2))
    field = numpy.fft.ifft2(cells).real
    net = numpy.minimum(net, numpy.abs(field) / field.std())
foam = numpy.clip(1 - net * 1.6, 0, 1)

pixels = numpy.stack([slope_x, slope_y, foam], axis=-1)
Image.fromarray((pixels * 255 + 0.5).astype(numpy.uint8)).save(os.path.join(FOLDER, "ripples.png"), optimize=True)
