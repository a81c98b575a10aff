#!/usr/bin/env python3
"""Makes the opening film, content/movie/opening.mp4, with the client that was built last.

Needs Debian's ffmpeg and python3-numpy. Each shot is a script beside this one, and lasts some bars of the music.
"""
import os
import pathlib
import shutil
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor

import numpy as np

HERE = pathlib.Path(__file__).resolve().parent
CONTENT = HERE.parents[1]
TOOLS = CONTENT.parent / "build/release"
sys.path.append(str(HERE.parent / "sounds"))
import play  # noqa: E402

SHOTS = {"Farewell": 2, "Departure": 2, "Voyage": 2, "Pirates": 1, "Broadside": 1, "Home": 2}
BEAT = 60 / 96
BAR = 3 * BEAT
SECONDS = sum(SHOTS.values()) * BAR
RATE = 30
LOUDNESS = 0.6      # of the game's music
LAP = 12            # frames in which the last shot appears over the one before
DRAWN = "1920x1080" # larger than it is shown: edges become smooth


def pack(folder):
    """The game, with the film in place of its first script."""
    shutil.copytree(CONTENT, folder / "content", ignore=lambda *_: ["art", "movie"])
    scripts = folder / "content/Lua"
    shutil.copytree(HERE, scripts / "Film", ignore=shutil.ignore_patterns("*.py", "__pycache__"))
    (scripts / "Film/LuaApp.lua").replace(scripts / "Game/LuaApp.lua")
    subprocess.run([TOOLS / "pack", folder / "content", folder / "package"], check=True)


def shoot(folder, shot, frames):
    camera = (f"ffmpeg -y -loglevel error -f rawvideo -pix_fmt rgba -s {DRAWN} -r {RATE} -i - "
              f"-vf vflip,scale=1280:720:flags=area -c:v ffv1 -pix_fmt gbrp {folder}/{shot}.mkv")
    subprocess.run([TOOLS / "vesper", "--package", folder / "package", "--data", folder / shot, "--headless", "--size", DRAWN,
                    "--frames", "5000"], env={**os.environ, "SHOT": shot, "FRAMES": str(frames), "CAMERA": camera}, check=True)


def shoot_all(folder):
    """The last shot is longer by what it shares with the one before."""
    ends = np.round(np.cumsum(list(SHOTS.values())) * BAR * RATE).astype(int)
    frames = np.diff(ends, prepend=0)
    frames[-1] += LAP
    with ThreadPoolExecutor(3) as pool:
        list(pool.map(lambda shot, count: shoot(folder, shot, count), SHOTS, frames))
    return ends


def sound(name):
    """One of the game's, on one side."""
    read = subprocess.run(["ffmpeg", "-loglevel", "error", "-i", CONTENT / f"audio/{name}.ogg", "-ac", "1", "-ar", str(play.RATE),
                           "-f", "f32le", "-"], check=True, capture_output=True)
    return np.frombuffer(read.stdout, np.float32)


def score():
    """A waltz for harp, strings and a flute, which ends where the music of the harbour begins."""
    chords = ["D", "A", "G", "D", "Em", "A", "Bm", "F#", "D", "D"]
    call = [("A4", 1), ("D5", 1), ("F#5", 1), ("E5", 2), ("C#5", 1)]
    sail = [(None, 6), ("B5", 2), ("A5", 1), ("F#5", 2), ("A5", 1), ("G5", 2), ("F#5", 1), ("E5", 3)]
    home = [(None, 24), ("F#5", 2), ("E5", 1), ("D5", 3)]
    piece = play.Piece(SECONDS + 4)
    for bar, name in enumerate(chords):
        at, notes = bar * BAR, play.chord(name)
        isNight = 6 <= bar < 8
        piece.add(play.pluck(play.pitch(notes[0]), 4, 0.7), at, 0.5, -0.1)
        for note, place in zip(notes[1:4], (-0.6, 0.0, 0.6)):
            piece.add(play.pad(play.pitch(note), BAR), at, 0.2 if isNight else 0.12, place)
        if isNight:
            for step in range(6):
                piece.add(play.drum(), at + step * BEAT / 2, 0.8 if step in (0, 3) else 0.35)
                piece.add(play.pluck(play.pitch(notes[step % 2]), 0.8, 0.9), at + step * BEAT / 2, 0.35, -0.2)
            continue
        for step, note in enumerate([notes[1], notes[2], notes[3], notes[4], notes[3], notes[2]]):
            if step and bar < 9:
                piece.add(play.pluck(play.pitch(note), 2.5, 0.8), at + step * BEAT / 2, 0.22, 0.45 * np.sin(step))
        if 2 <= bar < 6:
            piece.add(play.drum(), at, 0.5)
    for step, note in enumerate(play.chord("D")[1:]):
        piece.add(play.pluck(play.pitch(note), 4, 0.9), 9 * BAR + step * 0.07, 0.25, 0.3 * np.cos(step))
    play.sing(piece, call, BEAT, lambda pitch, length: play.pluck(pitch, max(length, 1.8)), 0.42, 0.15)
    play.sing(piece, sail, BEAT, play.flute, 0.2, 0.1)
    play.sing(piece, home, BEAT, lambda pitch, length: play.pluck(pitch, max(length, 1.8)), 0.45, 0.15)
    piece.ring(0.3)
    piece.sides /= np.max(np.abs(piece.sides)) / 0.6
    return piece


def mix(file):
    piece = score()
    waves = play.rush(SECONDS, 150, 900, 0)
    swell = 0.6 + 0.4 * np.sin(play.times(SECONDS) * 2 * np.pi / 5)
    piece.add(waves[: len(swell)] * swell, 0, 0.1)
    for bars, name, volume, place in (
        (0, "bell", 0.25, -0.4),
        (1.1, "meow", 0.12, 0.4),
        (2.2, "gulls", 0.3, -0.5),
        (7.22, "cannon", 0.3, 0.2),
        (7.34, "cannon", 0.9, -0.3),
        (7.92, "hit", 0.3, 0.8),
    ):
        piece.add(sound(name), bars * BAR, volume, place)
    mixed = piece.sides[:, : int(SECONDS * play.RATE)]
    mixed *= np.minimum(1, (SECONDS - np.arange(mixed.shape[1]) / play.RATE) / 0.8)
    (LOUDNESS * np.tanh(mixed).T.astype("<f4")).tofile(file)


def join(folder, ends):
    """One after the other; the last one appears over the end of the one before."""
    shots = [f"{folder}/{shot}.mkv" for shot in SHOTS]
    last = len(shots) - 1
    colors = f"scale=out_color_matrix=bt709:out_range=tv,format=yuv420p,settb=1/{RATE}"
    picture = ("".join(f"[{i}]" for i in range(last)) + f"concat=n={last},{colors}[a];[{last}]{colors}[b];"
               f"[a][b]xfade=duration={LAP / RATE}:offset={(ends[-2] - LAP) / RATE},fade=in:d=0.6:color=0x17193f")
    subprocess.run(["ffmpeg", "-y", "-loglevel", "error", *(word for shot in shots for word in ("-i", shot)),
                    "-filter_complex", picture, "-c:v", "ffv1", folder / "film.mkv"], check=True)


def encode(folder):
    """In two passes: the sea needs far more than the sky."""
    film = CONTENT / "movie/opening.mp4"
    film.parent.mkdir(exist_ok=True)
    make = ["ffmpeg", "-y", "-loglevel", "error", "-i", folder / "film.mkv", "-f", "f32le", "-ar", str(play.RATE), "-ac", "2",
            "-i", folder / "mix", "-c:v", "libx264", "-preset", "veryslow", "-tune", "animation", "-b:v", "1130k", "-g", "90",
            "-colorspace", "bt709", "-color_primaries", "bt709", "-color_trc", "bt709", "-passlogfile", folder / "pass"]
    subprocess.run([*make, "-pass", "1", "-an", "-f", "null", "-"], check=True)
    subprocess.run([*make, "-pass", "2", "-c:a", "aac", "-b:a", "96k", "-movflags", "+faststart", film], check=True)


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    pack(folder)
    mix(folder / "mix")
    join(folder, shoot_all(folder))
    encode(folder)
