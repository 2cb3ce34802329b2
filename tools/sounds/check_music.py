#!/usr/bin/python3 -EsB
"""Checks the tunes without ears: clashes and chord tones in the score, then loudness, balance, width and seam of what was made.

check_music.py FOLDER [NAME...]    FOLDER as make_sounds.py filled it; also draws FOLDER/NAME.png, the notes as bars by part
"""
import os, struct, subprocess, sys, tempfile, zlib
import numpy as np
import make_sounds as music

COLOURS = np.array(
    [
        (230, 60, 60),
        (60, 130, 235),
        (60, 180, 90),
        (240, 160, 40),
        (150, 90, 210),
        (40, 190, 200),
        (230, 100, 180),
        (130, 130, 60),
        (110, 110, 110),
        (180, 120, 80),
        (90, 90, 160),
        (160, 200, 60),
        (200, 160, 200),
    ]
)


def png(path, pixels):
    rows = b"".join(b"\0" + row.tobytes() for row in pixels.astype(np.uint8))
    chunk = lambda kind, data: struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    with open(path, "wb") as out:
        out.write(
            b"\x89PNG\r\n\x1a\n"
            + chunk(b"IHDR", struct.pack(">IIBBBBB", pixels.shape[1], pixels.shape[0], 8, 2, 0, 0, 0))
            + chunk(b"IDAT", zlib.compress(rows))
            + chunk(b"IEND", b"")
        )


def check_score(score, picture):
    pitched = [
        (part, note)
        for part, notes in score.parts.items()
        if part not in music.DRUMS and music.INSTRUMENTS[part][7] != "beat"
        for note in notes
    ]
    bar = score.bar * score.eighth
    clashes = {}
    for i, (part, a) in enumerate(pitched):
        for other, b in pitched[i + 1 :]:
            both = min(a[0] + a[1], b[0] + b[1]) - max(a[0], b[0])
            if both > 0.25 and abs(a[2] - b[2]) in (1, 11, 13, 23, 25):
                key = int((max(a[0], b[0]) + 0.06) / bar) + 1, *sorted((f"{part} {a[2]}", f"{other} {b[2]}"))
                clashes[key] = clashes.get(key, 0) + both
    for (at, *who), long in sorted(clashes.items(), key=lambda c: -c[1])[:12]:
        print(f"  clash in bar {at} for {long:.1f} s: {' and '.join(who)}")
    for part in score.mix:
        if part in music.DRUMS or music.INSTRUMENTS[part][7] != "sing":
            continue
        notes = [n for n in score.parts[part] if n[1] > score.eighth * 0.9]
        fits = sum(n[1] for n in notes if n[2] % 12 in score.chord_at(max(0, (n[0] + 0.07) / score.eighth))[2])
        if notes:
            print(
                f"  {part}: {min(n[2] for n in notes)} to {max(n[2] for n in notes)}, {fits / sum(n[1] for n in notes):.0%} of the time on tones of the chord"
            )
    width, zoom = 1800, 1800 / (score.seconds + 0.1)
    pixels = np.full((6 * 80, width, 3), 255)
    for pitch in range(24, 104):
        pixels[(103 - pitch) * 6 : (104 - pitch) * 6] = 236 if pitch % 12 in (1, 3, 6, 8, 10) else 248
    for k in range(int(score.seconds / bar) + 1):
        pixels[:, min(width - 1, int(k * bar * zoom))] = 120 if k % 4 == 0 else 200
    names = [part for part in score.mix if part not in music.DRUMS]
    for part in reversed(names):
        for start, length, pitch, loud in score.parts[part]:
            y, x = (103 - pitch) * 6, max(0, int(start * zoom))
            pixels[max(0, y) : y + 5, x : max(x + 2, int((start + length) * zoom) - 1)] = 255 - (
                255 - COLOURS[names.index(part) % 13]
            ) * (0.35 + 0.65 * loud)
    png(picture, pixels)
    print("  picture:", ", ".join(f"{part} {tuple(int(c) for c in COLOURS[i % 13])}" for i, part in enumerate(names)))


def check_sound(path, loops):
    with tempfile.NamedTemporaryFile() as raw:
        subprocess.run(["oggdec", "-Q", "-R", "-o", raw.name, path], check=True, stderr=subprocess.DEVNULL)
        sound = np.fromfile(raw.name, "<i2").astype(float).reshape(-1, 2) / 32768
    power = np.abs(np.fft.rfft(sound.mean(1))) ** 2
    f = np.fft.rfftfreq(len(sound), 1 / music.RATE)
    bands = [
        power[(f >= a) & (f < b)].sum() / power.sum()
        for a, b in ((0, 120), (120, 400), (400, 2000), (2000, 6000), (6000, 22050))
    ]
    steps = np.abs(np.diff(sound, axis=0)).max(1)
    size = max(1, len(sound) // 12)
    print(
        f"  {len(sound) / music.RATE:.1f} s, {os.path.getsize(path) / 1000:.0f} kB, {music.loudness(sound):.1f} LUFS, peak {np.abs(sound).max():.2f}, clipped {(np.abs(sound) > .999).sum()},"
        f" left to right {np.corrcoef(sound.T)[0, 1]:.2f}"
    )
    print("  loudness over time:", " ".join(f"{music.loudness(sound[k * size:(k + 1) * size]):.0f}" for k in range(12)))
    print("  below 120, 400, 2000, 6000 Hz, above: ", " ".join(f"{band:.1%}" for band in bands))
    if loops:
        print(
            f"  step at the seam {np.abs(sound[0] - sound[-1]).max():.4f}; elsewhere {np.median(steps):.4f} in the middle, {steps.max():.4f} at most"
        )


if __name__ == "__main__":
    folder, names = sys.argv[1], sys.argv[2:]
    with open(music.TUNES) as text:
        tunes = music.read_tunes(text.read())
    for name, tune in tunes.items():
        if names and name not in names:
            continue
        print(name, "-", tune["title"])
        check_score(music.Score(tune), f"{folder}/{name}.png")
        if os.path.exists(f"{folder}/{name}.ogg"):
            check_sound(f"{folder}/{name}.ogg", tune["end"] == "loop")
