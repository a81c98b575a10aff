"""Makes the moon's thirty faces, one for each day since it was new: python3 moon.py (needs Debian's python3-numpy,
python3-pil and pngquant).

Each is lit as seen from the north: it grows from the right, and goes to the left.
"""
import os
import subprocess

import numpy
from PIL import Image

SIZE, FINE = 128, 4
MONTH = 29.53
RADIUS = 0.94  # in halves of the picture

y, x = (1 - 2 * (numpy.mgrid[0:SIZE * FINE, 0:SIZE * FINE] + 0.5) / (SIZE * FINE)) / RADIUS
x = -x
round_ = numpy.sqrt(numpy.clip(1 - x**2 - y**2, 0, 1))  # towards the one who looks


def soft(value, edge, width):
    step = numpy.clip((value - edge) / width + 0.5, 0, 1)
    return step * step * (3 - 2 * step)


def spots(places):
    """Flat round shapes that flow into each other."""
    near = sum(numpy.exp(-((x - a) ** 2 + (y - b) ** 2) / (0.55 * r) ** 2) for a, b, r in places)
    return soft(near, 0.36, 0.1)


def painted():
    """How the full moon looks: warm, with calm seas and some craters."""
    light, shade = numpy.array([255, 248, 226.0]), numpy.array([246, 214, 190.0])
    color = light + (shade - light) * soft(0.35 * x - 0.55 * y + 0.5 * (1 - round_), 0.35, 0.9)[..., None]
    seas = spots([(-0.32, 0.44, 0.42), (-0.66, 0.12, 0.30), (-0.56, -0.12, 0.26), (-0.20, -0.26, 0.24), (-0.50, -0.42, 0.16),
                  (0.22, 0.42, 0.26), (0.40, 0.16, 0.32), (0.62, -0.08, 0.22), (0.40, -0.20, 0.15), (0.74, 0.34, 0.17)])
    color += (numpy.array([222, 184, 186.0]) - color) * 0.62 * seas[..., None]
    for a, b, r in [(-0.08, -0.66, 0.13), (0.30, -0.42, 0.10), (0.08, -0.30, 0.06), (0.50, -0.52, 0.07),
                    (-0.30, -0.62, 0.05), (0.22, -0.72, 0.06), (-0.30, 0.16, 0.07), (0.05, 0.74, 0.05)]:
        away = numpy.hypot(x - a, y - b) / r
        hole = soft(-away, -1, 0.25)
        rim = soft(-numpy.hypot(x - a - 0.2 * r, y - b + 0.25 * r) / r, -1, 0.3)  # its lower right shines
        color += (numpy.array([226, 188, 186.0]) - color) * (0.75 * hole * (1 - 0.6 * rim))[..., None]
        color += (numpy.array([255, 252, 238.0]) - color) * (0.8 * rim * (1 - hole))[..., None]
    return color


def lit(day):
    """How much of the sun each place gets."""
    angle = 2 * numpy.pi * numpy.clip((day - 0.4) / MONTH, 0.055, 0.945)  # the thinnest crescents can still be seen
    towards = x * numpy.sin(angle) - round_ * numpy.cos(angle)
    return soft(towards, 0.03, 0.1)


def small(picture):
    return picture.reshape(SIZE, FINE, SIZE, FINE, -1).mean(axis=(1, 3))


folder = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../Assets/GameResources/rendering/moon")
os.makedirs(folder, exist_ok=True)
face = painted()
disk = soft(-numpy.hypot(x, y), -1, 0.02)
night = numpy.array([16, 18, 32.0])  # the earth's light on the rest
for day in range(1, 31):
    light = lit(day)
    alpha = disk * (0.6 + 0.4 * light)
    color = night + (face - night) * light[..., None]
    sums = small(numpy.concatenate([color * alpha[..., None], alpha[..., None]], axis=-1))
    sums[..., :3] /= numpy.maximum(sums[..., 3:], 1e-3)
    sums[..., 3] *= 255
    target = os.path.join(folder, f"moon_{day}.png")
    Image.fromarray(sums.round().clip(0, 255).astype("uint8")).save(target)
    subprocess.run(["pngquant", "--force", "--ext", ".png", "--speed", "1", "--strip", "48", target], check=True)
