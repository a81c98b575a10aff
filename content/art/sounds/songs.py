#!/usr/bin/env python3
"""Plays the songs that the harbour's players may choose into sdk/extras/songs, from where the game fetches them. Needs what
play.py beside it needs, and has its instruments.
"""
import numpy as np

from play import FOLDER, RATE, Piece, chord, concertina, drum, flute, pad, pitch, pluck, rush, sing, times, whistle

SONGS = FOLDER.parents[1] / "sdk/extras/songs"


def bars(piece, chords, seconds):
    """When each begins, and the notes of its chord."""
    for bar, name in enumerate(chords):
        yield bar, bar * seconds, chord(name)


def shanty():
    """One whistles, and all hands answer on concertinas, with their boots."""
    beat = 60 / 300  # an eighth
    verse = ["Em", "Em", "D", "D", "Em", "G", "D", "Em"]
    chords = verse + ["G", "D", "Em", "Bm", "G", "D", "Bm", "Em"] + verse
    call = [("E5", 2), ("G5", 1), ("F#5", 2), ("E5", 1), ("B4", 3), ("E5", 3)]
    answer = [("F#5", 2), ("F#5", 1), ("A5", 3), ("F#5", 2), ("E5", 1), ("D5", 3)]
    second = [("E5", 2), ("G5", 1), ("B5", 3), ("B5", 2), ("A5", 1), ("G5", 3)]
    end = [("F#5", 2), ("E5", 1), ("F#5", 2), ("D5", 1), ("E5", 5), (None, 1)]
    chorus = [("B5", 3), ("B5", 2), ("G5", 1), ("A5", 2), ("F#5", 1), ("D5", 3), ("G5", 3), ("G5", 2), ("E5", 1),
              ("F#5", 2), ("D5", 1), ("B4", 3), ("B4", 2), ("D5", 1), ("G5", 3), ("F#5", 2), ("G5", 1), ("A5", 3),
              ("F#5", 2), ("E5", 1), ("D5", 2), ("F#5", 1), ("E5", 5), (None, 1)]
    rest = [(None, 12)]
    alone = call + rest + second + rest
    together = rest + answer + rest + end
    piece = Piece(len(chords) * 6 * beat)
    for bar, at, notes in bars(piece, chords, 6 * beat):
        isLoud = 8 <= bar < 16 or bar % 4 >= 2
        for half in (0, 3):
            piece.add(pluck(pitch(notes[half // 3]), 1.6, 0.8), at + half * beat, 0.36, -0.15)
            piece.add(drum(), at + half * beat, (0.5 if half == 0 else 0.34) if isLoud else 0.18)
            if isLoud:
                piece.add(rush(0.12, 900, 4200, 45), at + half * beat, 0.07 if half else 0.04, 0.25)
        for step in (2, 5):
            for note, place in zip(notes[1:4], (-0.5, -0.2, 0.4)):
                piece.add(concertina(pitch(note), 0.8 * beat), at + step * beat, 0.07 if isLoud else 0.045, place)
    sing(piece, alone + [(None, 48)] + alone, beat, whistle, 0.33, 0.2)
    for voice, volume, place in ((1, 0.22, -0.2), (0.5, 0.17, 0.3)):
        sing(piece, together + chorus + together, beat, lambda tone, length: concertina(tone * voice, length), volume, place)
    piece.ring(0.2, 1.4)
    piece.write("shanty", 0.5, 0, SONGS)


def waltz():
    """Somebody dances on the planks: a harp that keeps time, and flutes, of which the second one joins in late."""
    beat = 60 / 152
    chords = ["G", "G", "D", "D", "Am", "D", "G", "G", "C", "G", "Am", "D", "C", "G", "D", "G",
              "G", "Em", "D", "D", "C", "D", "G", "G"]
    melody = [("D5", 1), ("G5", 1), ("B5", 1), ("A5", 2), ("G5", 1), ("F#5", 2), ("A5", 1), ("D5", 3),
              ("C5", 1), ("E5", 1), ("A5", 1), ("G5", 2), ("F#5", 1), ("B5", 2), ("A5", 1), ("G5", 3),
              ("E5", 2), ("G5", 1), ("D5", 3), ("C5", 1), ("E5", 1), ("A5", 1), ("F#5", 3),
              ("G5", 1), ("E5", 1), ("C6", 1), ("B5", 2), ("G5", 1), ("A5", 2), ("F#5", 1), ("G5", 3),
              ("D5", 1), ("G5", 1), ("B5", 1), ("B5", 2), ("G5", 1), ("A5", 2), ("F#5", 1), ("D5", 3),
              ("E5", 1), ("G5", 1), ("C6", 1), ("B5", 1), ("A5", 1), ("F#5", 1), ("G5", 3), (None, 3)]
    below = [(None, 48), ("B4", 1), ("D5", 1), ("G5", 1), ("G5", 2), ("E5", 1), ("F#5", 2), ("D5", 1), ("A4", 3),
             ("C5", 1), ("E5", 1), ("G5", 1), ("G5", 1), ("F#5", 1), ("D5", 1), ("B4", 3), (None, 3)]
    piece = Piece(len(chords) * 3 * beat)
    for bar, at, notes in bars(piece, chords, 3 * beat):
        piece.add(pluck(pitch(notes[0]) if bar % 2 == 0 else pitch(notes[3]) / 2, 2, 0.7), at, 0.42, -0.1)
        for step in (1, 2):
            for note, place in zip(notes[2:5], (-0.4, 0.1, 0.5)):
                piece.add(pluck(pitch(note), 0.9, 0.7), at + step * beat, 0.2 if step == 1 else 0.15, place)
        for note, place in zip(notes[1:4], (-0.6, 0.0, 0.6)):
            piece.add(pad(pitch(note), 3 * beat), at, 0.06, place)
    sing(piece, melody, beat, flute, 0.24, 0.15)
    sing(piece, below, beat, flute, 0.14, -0.35)
    piece.ring(0.28)
    piece.write("waltz", 0.4, 0, SONGS)


def tine(frequency, seconds=2.6):
    """Of a music box."""
    t = times(seconds)
    sound = np.sin(2 * np.pi * frequency * t) * np.exp(-2.4 * t)
    sound += 0.3 * np.sin(2 * np.pi * 2.01 * frequency * t) * np.exp(-5 * t)
    sound += 0.12 * np.sin(2 * np.pi * 5.4 * frequency * t) * np.exp(-22 * t)
    return sound * np.minimum(1, t / 0.002) * np.minimum(1, (seconds - t) / 0.2)


def lullaby():
    """A music box below deck, and the sea outside."""
    beat = 60 / 92
    chords = ["G", "C", "G", "D", "Em", "C", "Am", "D", "G", "C", "G", "Em", "C", "D", "G", "G"]
    melody = [("D6", 2), ("B5", 1), ("C6", 2), ("G5", 1), ("B5", 3), ("A5", 3),
              ("G5", 1), ("B5", 1), ("E6", 1), ("E6", 2), ("C6", 1), ("C6", 2), ("A5", 1), ("D6", 3),
              ("D6", 2), ("B5", 1), ("C6", 2), ("E6", 1), ("D6", 3), ("B5", 2), ("G5", 1),
              ("E5", 1), ("G5", 1), ("C6", 1), ("B5", 2), ("A5", 1), ("G5", 3), (None, 3)]
    piece = Piece(len(chords) * 3 * beat)
    for bar, at, notes in bars(piece, chords, 3 * beat):
        for step, note in enumerate((notes[1], notes[3], notes[4])):
            piece.add(tine(pitch(note)), at + step * beat, 0.26 if step == 0 else 0.17, -0.25 + 0.15 * step)
        for note, place in zip(notes[:3], (0.0, -0.5, 0.5)):
            piece.add(pad(pitch(note), 3 * beat), at, 0.13, place)
    sing(piece, melody, beat, lambda tone, _: tine(tone), 0.4, 0.15)
    length = piece.sides.shape[1]
    swell = np.sin(np.pi * np.arange(length) / length * 4) ** 2  # silent where it begins anew
    for place in (-0.7, 0.7):
        waves = rush(length / RATE, 120, 700, 0)
        piece.add(waves * swell[: len(waves)], 0, 0.06, place)
    piece.ring(0.35)
    piece.write("lullaby", 0.48, 0, SONGS)


if __name__ == "__main__":
    SONGS.mkdir(parents=True, exist_ok=True)
    shanty()
    waltz()
    lullaby()
