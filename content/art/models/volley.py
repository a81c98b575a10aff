"""Makes the cannonballs that one broadside fires: blender -b --python volley.py

They lie side by side, and fly along -y."""

import math
import os
import sys

sys.dont_write_bytecode = True
sys.path.append(os.path.dirname(os.path.abspath(__file__)))
import shape

BALLS = ((-1.7, 0.2, 0.1), (-0.6, -0.35, -0.1), (0.55, 0.1, 0.15), (1.7, -0.15, 0))
SIZE = 0.27


def make_ball(volley, x, y, z):
    stations = []
    for i in range(7):
        angle = math.pi * (0.04 + 0.92 * i / 6)
        wide = SIZE * math.sin(angle)
        stations.append(((x, y, z - SIZE * math.cos(angle)), (wide, wide), i / 6, None))
    volley.tube(stations, "iron", 10, ends=(True, True))


if __name__ == "__main__":
    shape.clear()
    volley = shape.Shape()
    for ball in BALLS:
        make_ball(volley, *ball)
    volley.build("Volley", {None: shape.palette()}, 80)
    shape.export("volley")
