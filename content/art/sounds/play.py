#!/usr/bin/env python3
"""Plays the game's music and sounds into content/audio, and what other captains have left at the quay into
voice/messages. Needs Debian's python3-numpy and vorbis-tools.

A piece is a list of chords, one a bar, with a melody over them: notes and their lengths in beats.
"""
import pathlib
import subprocess
import wave

import numpy as np

RATE = 44100
FOLDER = pathlib.Path(__file__).resolve().parents[2] / "audio"
MESSAGES = FOLDER.parents[1] / "voice/messages"
random = np.random.default_rng(7)

NAMES = {"C": 0, "C#": 1, "D": 2, "D#": 3, "E": 4, "F": 5, "F#": 6, "G": 7, "G#": 8, "A": 9, "A#": 10, "B": 11}


def pitch(note):
    """Of "F#4", in Hertz."""
    return 440 * 2 ** ((NAMES[note[:-1]] + 12 * int(note[-1]) - 57) / 12)


def times(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def pluck(frequency, seconds=3.0, brightness=1.0):
    """A harp's string."""
    t = times(seconds)
    sound = np.zeros_like(t)
    for n in range(1, 7):
        stretched = frequency * n * np.sqrt(1 + 0.0004 * n * n)
        if stretched < RATE / 2.5:
            sound += brightness ** (n - 1) / n**1.4 * np.sin(2 * np.pi * stretched * t) * np.exp(-t * (1.3 + 0.9 * n))
    return sound * np.minimum(1, t / 0.003) * np.minimum(1, (seconds - t) / 0.2)


def pad(frequency, seconds):
    """Strings far away."""
    t = times(seconds + 1.2)
    sound = np.zeros_like(t)
    for detune in (0.997, 1.0, 1.0035):
        phase = random.uniform(0, 6)
        for n in range(1, 6):
            sound += np.sin(2 * np.pi * frequency * detune * n * t + phase * n) / n**2
    swell = np.clip(t / 0.9, 0, 1) * np.clip((seconds + 1.2 - t) / 1.2, 0, 1)
    return sound * swell**1.5 / 3


def flute(frequency, seconds):
    t = times(seconds + 0.12)
    vibrato = 0.0045 * np.sin(2 * np.pi * 5.1 * t) * np.clip((t - 0.25) / 0.4, 0, 1)
    phase = 2 * np.pi * np.cumsum(frequency * (1 + vibrato)) / RATE
    breath = np.convolve(random.normal(0, 1, len(t)), np.ones(24) / 24, "same")
    sound = np.sin(phase) + 0.22 * np.sin(2 * phase) + 0.07 * np.sin(3 * phase) + 0.05 * breath
    return sound * np.clip(t / 0.06, 0, 1) * np.clip((seconds + 0.12 - t) / 0.12, 0, 1)


def drum(seconds=0.5):
    t = times(seconds)
    return np.sin(2 * np.pi * (62 * t + 5 * (1 - np.exp(-t * 28)))) * np.exp(-t * 9)


def rush(seconds, low, high, fade):
    """Noise between two pitches, in Hertz, that fades away so fast."""
    t = times(seconds)
    spectrum = np.fft.rfft(random.normal(0, 1, len(t)))
    pitches = np.fft.rfftfreq(len(t), 1 / RATE)
    spectrum *= np.clip(pitches / low, 0, 1) ** 2 * np.clip(high / np.maximum(pitches, 1), 0, 1) ** 2
    sound = np.fft.irfft(spectrum, len(t))
    return sound / np.max(np.abs(sound)) * np.exp(-t * fade) * np.minimum(1, t / 0.004)


def slide(start, end, seconds, fade=0.0):
    """A tone that goes from one pitch to another, in Hertz."""
    t = times(seconds)
    sound = np.sin(2 * np.pi * np.cumsum(start * (end / start) ** (t / seconds)) / RATE)
    return sound * np.exp(-t * fade) * np.minimum(1, t / 0.005) * np.minimum(1, (seconds - t) / 0.01)


class Piece:
    """Stereo that goes round: what rings at its end is heard at its beginning."""

    def __init__(self, seconds):
        self.sides = np.zeros((2, int(seconds * RATE)))

    def add(self, sound, at, volume, place=0.0):
        """`place` is from -1, left, to 1."""
        index = (int(at * RATE) + np.arange(len(sound))) % self.sides.shape[1]
        angle = (place + 1) * np.pi / 4
        np.add.at(self.sides[0], index, sound * volume * np.cos(angle))
        np.add.at(self.sides[1], index, sound * volume * np.sin(angle))

    def ring(self, amount, seconds=2.2):
        """A room around it."""
        length = self.sides.shape[1]
        t = times(seconds)
        for side in range(2):
            room = random.normal(0, 1, len(t)) * np.exp(-t * 6.9 / seconds) * np.clip(t / 0.012, 0, 1)
            room = np.convolve(room, np.ones(9) / 9, "same")
            room /= np.sqrt(np.sum(room**2))
            echo = np.fft.irfft(np.fft.rfft(self.sides[side]) * np.fft.rfft(room, length), length)
            self.sides[side] += amount * echo

    def write(self, name, loudness=0.7, quality=2, folder=FOLDER):
        sound = self.sides / np.max(np.abs(self.sides)) * loudness
        file = folder / f"{name}.wav"
        with wave.open(str(file), "wb") as out:
            out.setnchannels(2)
            out.setsampwidth(2)
            out.setframerate(RATE)
            out.writeframes((sound.T * 32767).astype("<i2").tobytes())
        subprocess.run(["oggenc", "-Q", "-q", str(quality), "--serial", "1", str(file)], check=True)
        file.unlink()


def chord(name):
    """The notes of "F#m" from the lowest, over two octaves from the second one."""
    minor = name.endswith("m")
    root = NAMES[name.rstrip("m")]
    steps = [0, 3 if minor else 4, 7]
    names = {number: note for note, number in NAMES.items()}
    low = 12 * 2 + root
    numbers = [low] + [low + 12 + step for step in steps] + [low + 24 + step for step in steps]
    return [f"{names[number % 12]}{number // 12}" for number in numbers]


def sing(piece, melody, beat, instrument, volume, place):
    at = 0.0
    for note, length in melody:
        if note:
            piece.add(instrument(pitch(note), length * beat * 0.96), at, volume, place)
        at += length * beat


def harbour():
    """An evening at the quay: a slow waltz for harp and strings."""
    beat = 60 / 88
    chords = ["D", "A", "Bm", "F#m", "G", "D", "Em", "A", "D", "A", "Bm", "F#m", "G", "A", "D", "D"]
    melody = [("F#5", 2), ("E5", 1), ("C#5", 3), ("D5", 2), ("B4", 1), ("A4", 3),
              ("B4", 1), ("D5", 1), ("G5", 1), ("F#5", 3), ("E5", 2), ("D5", 1), ("E5", 3),
              ("F#5", 2), ("A5", 1), ("E5", 3), ("D5", 1), ("E5", 1), ("F#5", 1), ("C#5", 3),
              ("B4", 2), ("D5", 1), ("C#5", 2), ("E5", 1), ("D5", 3), (None, 3)]
    piece = Piece(len(chords) * 3 * beat)
    for bar, name in enumerate(chords):
        notes = chord(name)
        at = bar * 3 * beat
        piece.add(pluck(pitch(notes[0]), 4, 0.7), at, 0.5, -0.1)
        for step, note in enumerate([notes[1], notes[2], notes[3], notes[4], notes[3], notes[2]]):
            if step:
                piece.add(pluck(pitch(note), 2.5, 0.8), at + step * beat / 2 + random.uniform(0, 0.012), 0.2,
                          0.45 * np.sin(step))
        for note, place in zip(notes[1:4], (-0.6, 0.0, 0.6)):
            piece.add(pad(pitch(note), 3 * beat), at, 0.11, place)
    sing(piece, melody, beat, lambda frequency, length: pluck(frequency, max(length, 1.8), 1.0), 0.42, 0.15)
    piece.ring(0.32)
    piece.write("harbour", 0.62)


def sea():
    """Under way: harp and drum in six, and a flute over them."""
    beat = 60 / 168  # an eighth
    chords = ["Bm", "G", "D", "A", "Bm", "G", "A", "Bm", "G", "D", "A", "Bm", "G", "A", "Bm", "Bm"]
    melody = [("F#5", 3), ("D5", 2), ("E5", 1), ("D5", 2), ("B4", 1), ("D5", 3),
              ("F#5", 2), ("G5", 1), ("A5", 3), ("E5", 5), (None, 1),
              ("F#5", 3), ("B5", 2), ("A5", 1), ("G5", 2), ("F#5", 1), ("D5", 3),
              ("E5", 2), ("F#5", 1), ("E5", 2), ("C#5", 1), ("B4", 5), (None, 1),
              ("B5", 3), ("G5", 3), ("A5", 2), ("F#5", 1), ("D5", 3), ("E5", 3), ("A5", 2), ("G5", 1),
              ("F#5", 5), (None, 1), ("G5", 2), ("A5", 1), ("B5", 3), ("A5", 2), ("E5", 1), ("C#5", 3),
              ("B4", 6), (None, 6)]
    piece = Piece(len(chords) * 6 * beat)
    for bar, name in enumerate(chords):
        notes = chord(name)
        at = bar * 6 * beat
        for half in (0, 3):
            piece.add(drum(), at + half * beat, 0.5 if half == 0 else 0.3)
            piece.add(pluck(pitch(notes[0 if half == 0 else 3]), 2, 0.6), at + half * beat, 0.42)
        for step, note in enumerate([notes[1], notes[2], notes[3], notes[4], notes[3], notes[2]]):
            piece.add(pluck(pitch(note), 1.6, 0.9), at + step * beat + random.uniform(0, 0.008), 0.2,
                      0.5 * np.cos(step * 1.3))
        for note, place in zip(notes[1:4], (-0.6, 0.1, 0.6)):
            piece.add(pad(pitch(note), 6 * beat), at, 0.08, place)
    sing(piece, melody, beat, flute, 0.2, 0.1)
    piece.ring(0.25)
    piece.write("sea", 0.66)


def short(name, seconds, notes, instrument=pluck, ring=0.15, loudness=0.5):
    """`notes` are places in time, pitches and volumes."""
    piece = Piece(seconds)
    for at, note, volume in notes:
        piece.add(instrument(pitch(note), min(seconds - at, 1.0)), at, volume)
    piece.ring(ring, seconds / 2)
    piece.sides *= np.clip((seconds - times(seconds)[: piece.sides.shape[1]]) / 0.08, 0, 1)
    piece.write(name, loudness, 3)


def meow():
    """Harmonics, of which a cat's mouth lets through those near two pitches that change as it opens and closes."""
    seconds = 0.8
    t = times(seconds)
    over = lambda *values: np.interp(t / seconds, (0, 0.22, 0.55, 1), values)  # noqa: E731
    frequency, low, high = over(500, 730, 690, 420), over(320, 950, 900, 420), over(2400, 2000, 1350, 800)
    phase = 2 * np.pi * np.cumsum(frequency * (1 + 0.008 * np.sin(2 * np.pi * 7 * t))) / RATE
    sound = np.zeros_like(t)
    for n in range(1, 12):
        through = 1 / (1 + ((n * frequency - low) / 220) ** 2) + 0.7 / (1 + ((n * frequency - high) / 260) ** 2)
        sound += through / n**0.5 * np.sin(n * phase)
    piece = Piece(seconds + 0.3)
    piece.add(sound * np.clip(t / 0.09, 0, 1) * np.clip((seconds - t) / 0.3, 0, 1), 0, 1)
    piece.ring(0.15, 0.3)
    piece.write("meow", 0.4, 3)


def sounds():
    short("tap-1", 0.3, [(0, "A5", 1), (0, "E4", 0.8)], loudness=0.4)
    short("tap-2", 0.3, [(0, "B5", 1), (0, "F#4", 0.8)], loudness=0.4)
    short("open", 0.8, [(0, "D5", 0.7), (0.07, "A5", 0.8), (0.14, "F#6", 1)], loudness=0.35)
    short("close", 0.7, [(0, "F#6", 0.7), (0.07, "A5", 0.8), (0.14, "D5", 1)], loudness=0.3)
    short("coins", 0.9, [(0, "B6", 1), (0.06, "E7", 1), (0.15, "B6", 0.6), (0.2, "E7", 0.5)], loudness=0.35)
    bell = lambda frequency, length: sum(  # noqa: E731
        pluck(frequency * part, length * 2, 0.9) for part in (1, 2.76, 5.4)) / 2
    short("bell", 2.0, [(0, "A4", 1), (0.5, "A4", 0.8)], bell, 0.3, 0.5)
    meow()


def gull(high, seconds=0.4):
    """One call: up, and down again for longer."""
    t = times(seconds)
    frequency = np.interp(t / seconds, (0, 0.15, 0.5, 1), np.array((0.72, 1, 0.94, 0.62)) * high)
    phase = 2 * np.pi * np.cumsum(frequency * (1 + 0.012 * np.sin(2 * np.pi * 31 * t))) / RATE
    sound = sum(np.sin(part * phase) / part**1.1 for part in range(1, 6))
    return sound * np.sin(np.pi * np.clip(t / seconds, 0, 1)) ** 0.6


def gulls():
    """Calls that fall in pitch, now and then, some nearer and some farther away."""
    piece = Piece(24)
    for at, calls, high, volume in ((1, 4, 1500, 0.9), (6.5, 2, 1250, 0.4), (10, 6, 1650, 0.7), (16.5, 3, 1400, 0.5),
                                    (20, 1, 1300, 0.3)):
        for n in range(calls):
            seconds = random.uniform(0.24, 0.34) * (1.6 if n == 0 else 1)
            piece.add(gull(high, seconds), at, volume * random.uniform(0.8, 1))
            at += seconds + random.uniform(0.05, 0.11)
    piece.ring(0.35, 1.6)
    piece.write("gulls", 0.35, 1)


def noises(name, seconds, parts, ring=0.15, loudness=0.6):
    """`parts` are places in time, sounds and volumes."""
    piece = Piece(seconds)
    for at, sound, volume in parts:
        piece.add(sound[: int((seconds - at) * RATE)], at, volume, random.uniform(-0.3, 0.3))
    piece.ring(ring, seconds / 2)
    piece.sides *= np.clip((seconds - times(seconds)[: piece.sides.shape[1]]) / 0.1, 0, 1)
    piece.write(name, loudness, 3)


def pirates():
    noises("cannon", 1.6, [(0, slide(120, 34, 0.9, 4), 1), (0, rush(1.4, 40, 700, 5), 0.9), (0, rush(0.2, 300, 5000, 30), 0.5)],
           0.5, 0.75)
    cracks = [(at, rush(0.12, 500, 3500, 45), 0.7) for at in (0, 0.05, 0.09, 0.16, 0.24)]
    noises("hit", 1.3, [(0, slide(160, 60, 0.25, 12), 0.9), *cracks, (0.08, rush(1.1, 700, 6000, 4.5), 0.35)], 0.2, 0.6)
    creaks = [(at, slide(high, high * 0.7, 0.5, 3), 0.12) for at, high in ((0, 190), (0.5, 150), (1.1, 120))]
    gulps = [(at, slide(low, low * 2.2, 0.09), 0.25)
             for at, low in zip(np.sort(random.uniform(0.4, 3.6, 34)), random.uniform(180, 520, 34))]
    noises("sinking", 4.2, [*creaks, *gulps, (0, rush(4.2, 200, 1400, 0.7), 0.3)], 0.2, 0.5)
    harp = ["D4", "A4", "D5", "F#5", "A5", "D6", "F#6", "A6"]
    short("chest", 2.2, [(0.1 + 0.06 * n, note, 0.7) for n, note in enumerate(harp)], ring=0.35)
    short("coin", 0.5, [(0, "B6", 1), (0.045, "E7", 0.9)], loudness=0.3)
    calls = [(0, "D4"), (0, "A4"), (0.18, "D5"), (0.36, "F#5"), (0.54, "A5"), (0.54, "D5"), (0.54, "F#4")]
    noises("rank", 2.8, [(at, instrument(pitch(note), 1.0), volume)
                         for at, note in calls for instrument, volume in ((pluck, 1), (pad, 0.5))], 0.35, 0.5)


def steps():
    """Boots on planks: the heel, and the wood that answers."""
    for number, low in ((1, 150), (2, 132)):
        heel = [(0, slide(low * 1.3, low * 0.8, 0.11, 34), 1), (0, rush(0.05, 500, 2600, 70), 0.35)]
        noises(f"step-{number}", 0.25, [*heel, (0.045, rush(0.06, 300, 1500, 60), 0.2)], 0.05, 0.3)


def battle():
    """Drums and low strings that hurry, and a call over them that is answered."""
    beat = 60 / 276  # an eighth
    chords = ["Bm", "Bm", "G", "A", "Bm", "Bm", "Em", "F#", "G", "A", "Bm", "D", "Em", "G", "F#", "F#"]
    melody = [(None, 8), ("B4", 3), ("C#5", 1), ("D5", 2), ("F#5", 2), ("G5", 3), ("F#5", 1), ("D5", 4), ("E5", 8),
              (None, 8), ("F#5", 3), ("E5", 1), ("D5", 2), ("B4", 2), ("G4", 3), ("B4", 1), ("E5", 4), ("C#5", 8),
              ("D5", 3), ("E5", 1), ("G5", 4), ("A5", 3), ("G5", 1), ("E5", 4), ("F#5", 6), ("D5", 2), ("A5", 8),
              ("G5", 3), ("F#5", 1), ("E5", 4), ("D5", 3), ("E5", 1), ("G5", 4), ("F#5", 8), (None, 8)]
    piece = Piece(len(chords) * 8 * beat)
    for bar, name in enumerate(chords):
        notes = chord(name)
        at = bar * 8 * beat
        for step, volume in ((0, 0.9), (3, 0.5), (6, 0.7), *(((7, 0.5),) if bar % 4 == 3 else ())):
            piece.add(drum(), at + step * beat, volume)
        for step in (2, 5, 7):
            piece.add(rush(0.15, 900, 5000, 35), at + step * beat, 0.07, 0.3)
        for step in range(8):
            low = notes[0] if step % 4 else notes[1]
            piece.add(pluck(pitch(low), 0.8, 0.9), at + step * beat, 0.34 if step in (0, 3, 6) else 0.2, -0.2)
        for note, place in zip(notes[1:4], (-0.6, 0.0, 0.6)):
            piece.add(pad(pitch(note), 8 * beat), at, 0.13, place)
    sing(piece, melody, beat, lambda frequency, length: pad(frequency, length) + pad(frequency / 2, length), 0.17, 0.15)
    piece.ring(0.2)
    piece.write("battle", 0.66)


def whistle(frequency, seconds):
    """Lips that slide up to the note."""
    t = times(seconds + 0.05)
    bend = 1 - 0.05 * np.exp(-t * 30) + 0.007 * np.sin(2 * np.pi * 6 * t) * np.clip(t / 0.3, 0, 1)
    sound = np.sin(2 * np.pi * np.cumsum(frequency * bend) / RATE)
    breath = np.convolve(random.normal(0, 1, len(t)), np.ones(12) / 12, "same")
    return (sound + 0.06 * breath) * np.clip(t / 0.04, 0, 1) * np.clip((seconds + 0.05 - t) / 0.07, 0, 1)


def concertina(frequency, seconds):
    """Two reeds, of which one is a little high."""
    t = times(seconds + 0.06)
    sound = np.zeros_like(t)
    for detune in (1.0, 1.004):
        for n in range(1, 14):
            sound += np.sin(2 * np.pi * frequency * detune * n * t + n) / n ** (1.0 if n % 2 else 1.5)
    return sound / 2 * np.clip(t / 0.05, 0, 1) * np.clip((seconds + 0.06 - t) / 0.06, 0, 1)


def message(name, seconds, loudness, parts):
    """`parts` are places in time, sounds and volumes. The name is its address on the voice server.
    High instruments need less `loudness` to sound as loud."""
    piece = Piece(seconds)
    for at, sound, volume in parts:
        piece.add(sound[: int((seconds - at) * RATE)], at, volume)
    piece.ring(0.12, 0.8)
    piece.sides *= np.clip((seconds - times(seconds)[: piece.sides.shape[1]]) / 0.3, 0, 1)
    piece.write(name, loudness, 0, MESSAGES)
    (MESSAGES / f"{name}.ogg").rename(MESSAGES / name)


def tune(beat, notes, instrument, volume, at=0.0):
    parts = []
    for note, length in notes:
        if note:
            parts.append((at, instrument(pitch(note), length * beat * 0.94), volume))
        at += length * beat
    return parts


def messages():
    """Nobody speaks: captains are people of few words."""
    home = [("D6", 1), ("F#6", 1), ("A6", 2), ("F#6", 1), ("G6", 1), ("E6", 2), ("C#6", 1), ("E6", 1), ("D6", 3)]
    message("5ea5ca9e", 5.2, 0.16, tune(0.32, home, whistle, 0.5, 0.2) + [(4.2, gull(1150), 0.12), (4.6, gull(1080), 0.08)])

    dance = [("A4", 1), ("D5", 1), ("F#5", 1), ("E5", 1.5), ("F#5", 0.5), ("G5", 1), ("F#5", 1), ("D5", 1), ("E5", 1),
             ("D5", 3)]
    low = [(None, 1), ("F#4", 1), ("F#4", 1), (None, 1), ("G4", 1), ("G4", 1), (None, 1), ("A4", 1), ("G4", 1), ("F#4", 3)]
    bass = [("D3", 1), (None, 2), ("A3", 1), (None, 2), ("D3", 1), (None, 1), ("A3", 1), ("D3", 3)]
    beat = 0.42
    message("da2ce5", 12 * beat + 0.7, 0.28, tune(beat, dance, concertina, 0.4, 0.1) + tune(beat, low, concertina, 0.16, 0.1)
            + tune(beat, bass, concertina, 0.3, 0.1))

    strike = lambda at, volume: (at, sum(pluck(659 * part, 2.6, 0.9) for part in (1, 2.76, 5.4)), volume)  # noqa: E731
    cries = [(at, gull(high), volume) for at, high, volume in
             ((1.9, 1050, 0.3), (2.4, 1180, 0.42), (2.85, 1160, 0.4), (3.3, 1120, 0.34), (3.8, 980, 0.22))]
    message("be11a9d911", 5.6, 0.5,
            [strike(0.1, 0.5), strike(0.5, 0.45), (0, rush(5.6, 150, 900, 0.1), 0.05), *cries, strike(4.3, 0.3)])


if __name__ == "__main__":
    FOLDER.mkdir(exist_ok=True)
    MESSAGES.mkdir(parents=True, exist_ok=True)
    harbour()
    sea()
    sounds()
    pirates()
    battle()
    gulls()
    steps()
    messages()
