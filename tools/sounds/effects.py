"""The game's sounds and ambiences. Each lays samples of the sound font over noise and resonances.

Every layer has a peak of 1 before it is mixed, and every sound gets the loudness that it states, so nothing depends on how
loud the sound font's samples are.
"""
import numpy as np
from make_sounds import LEAD, RATE, filtered, hall, limited, loudness, play, save

SOUNDS = {}  # name: function, loudness in LUFS, whether it is a loop


def sound(level, name=None, loop=False):
    def keep(make):
        SOUNDS[name or make.__name__] = make, level, loop
        return make

    return keep


# ---- Layers

dice = np.random.default_rng(11)
times = lambda seconds: np.arange(int(seconds * RATE)) / RATE
fall = lambda speed: lambda t: np.exp(-t * speed)
hump = lambda length, top=0.5: lambda t: np.sin(np.pi * np.clip(t / length, 0, 1) ** (np.log(0.5) / np.log(top))) ** 2
at_peak = lambda samples: samples / max(1e-9, np.abs(samples).max())


def noise(seconds, low, high, shape, ring=False):
    """Noise between two pitches; these and the shape are numbers or functions of the time. A ring ends as it begins."""
    size, hop, n = 1024, 256, int(seconds * RATE)
    t, f = np.arange(0, n + size, hop)[:, None] / RATE, np.fft.rfftfreq(size, 1 / RATE)
    low, high = ((edge(np.minimum(t, seconds)) if callable(edge) else edge) for edge in (low, high))
    band = 1 / (1 + (f / high) ** 4) / (1 + (low / np.maximum(f, 1)) ** 4)
    frames = np.fft.irfft(np.fft.rfft(dice.standard_normal((len(t), size))) * band) * np.sin(
        np.pi * np.arange(size) / size
    )
    if ring:
        frames = frames[: n // hop]
    out = np.zeros(n + 3 * size)
    for i, frame in enumerate(frames):
        out[i * hop : i * hop + size] += frame
    if ring:
        out[:size] += out[n // hop * hop : n // hop * hop + size]
        n = n // hop * hop
    return at_peak(out[:n] * shape(np.arange(n) / RATE))


def tone(seconds, pitch, shape, overtones=(1,)):
    t = times(seconds)
    phase = 2 * np.pi * np.cumsum(pitch(t) if callable(pitch) else np.full(len(t), pitch)) / RATE
    return at_peak(sum(a * np.sin(phase * (k + 1)) for k, a in enumerate(overtones)) * shape(t))


def rings(seconds, speed, *pitches):
    """A struck thing: each resonance dies away faster the higher it is."""
    t = times(seconds)
    return at_peak(
        sum(
            np.sin(2 * np.pi * p * t + k) * np.exp(-t * speed * (p / pitches[0]) ** 0.6) / (k + 1) ** 0.5
            for k, p in enumerate(pitches)
        )
    )


def mix(*layers):
    """Layers of (samples, loudness, start in seconds)."""
    layers = [(*layer, 0)[:3] for layer in layers]
    out = np.zeros(max(len(s) + int(at * RATE) for s, _, at in layers))
    for samples, loud, at in layers:
        out[int(at * RATE) : int(at * RATE) + len(samples)] += samples * loud
    return out


def scatter(count, seconds, make):
    return [(make(), dice.uniform(0.2, 1), dice.uniform(0, seconds)) for _ in range(count)]


def echo(samples, share, seconds=1.2):
    """The sound with its room, which rings on after it."""
    samples = np.pad(samples, (0, int(seconds * RATE)))
    return samples + share * hall(np.stack([samples] * 2, 1), seconds).mean(1)


# Samples of the sound font: program (or kit and "drum"), then notes as pitch@start in seconds.
FONT = {
    row.split()[0]: row.split()[1:]
    for row in """
woodblock    0 drum 76@0
lowblock     0 drum 77@0
clap         0 drum 39@0
cymbal       0 drum 49@0
bigdrum     48 drum 36@0
triangle     0 drum 81@0
taiko      116 48@0
lowtaiko   116 40@0
pluck       45 50@0
gunshot    127 45@0
backwards  119 60@0
seashore   122 60@0 60@2
yes         12 79@0 86@.09
no          12 55@0 54@.11
treasure    46 67@0 71@.07 74@.14 79@.21 83@.28
treasure2    9 79@.21 83@.28 91@.36
level        9 74@0 78@.1 81@.2 86@.3 90@.45
level2      61 62@.0 62@.15 66@.3 69@.3 74@.3
heal         8 79@0 83@.08 86@.16 91@.24 95@.34
heal2       52 67@0 71@0 74@0
buff        46 62@0 69@.06 74@.12 81@.18
buff2       60 62@0 69@.12
curse       44 50@0 51@0 56@.1
cast        52 62@0 69@0
Bosk        60 43@0 50@.1 55@.2
Pelka       46 76@0 79@.08 83@.16 88@.24
Quillan     73 74@0 81@.1 86@.2
Sennet      68 79@0 76@.1 84@.2
Torrel      57 52@0 59@.1 64@.2
""".split(
        "\n"
    )
    if row
}
font = {}


def cut(name, seconds):
    """The first part of a sample, ending softly."""
    n = int(seconds * RATE)
    return font[name][:n] * np.minimum(1, np.arange(n, 0, -1) / n * 3)


def load_font():
    slots = []
    for program, *notes in FONT.values():
        drums = notes[0] == "drum"
        notes = [
            (float(at), 1 if drums else 0.9, int(pitch), 0.8)
            for pitch, at in (note.split("@") for note in notes[drums:])
        ]
        slots.append((int(program), drums, "hit", notes))
    for name, samples in zip(FONT, play(slots, 4)):
        font[name] = at_peak(samples[int(LEAD * RATE) :].mean(1))


# ---- Touches


@sound(-26)
def click():
    return mix(
        (rings(0.07, 70, 1250, 2630, 4100), 0.7),
        (cut("woodblock", 0.068), 0.5),
        (noise(0.01, 2000, 9000, fall(300)), 0.3),
    )


@sound(-22)
def confirm():
    return echo(mix((font["yes"], 1), (rings(0.4, 9, 1568, 3136), 0.25, 0.09)), 0.15, 0.6)


@sound(-23)
def refuse():
    return mix((font["no"], 1), (cut("lowblock", 0.14), 0.5), (cut("lowblock", 0.14), 0.4, 0.11))


@sound(-27)
def page():
    return mix(
        (noise(0.34, lambda t: 250 + 900 * t, lambda t: 900 + 7000 * t, hump(0.34, 0.6)), 0.6),
        (rings(0.15, 40, 310, 520, 890), 0.7, 0.02),
        (cut("lowblock", 0.11), 0.3, 0.27),
    )


@sound(-23)
def coins():
    return mix(
        *[
            (rings(0.35, 11, p, p * 1.51, p * 2.32, p * 2.9), loud, at)
            for p, loud, at in (
                (3300, 1, 0),
                (3720, 0.7, 0.06),
                (3080, 0.8, 0.13),
                (4100, 0.5, 0.17),
                (3500, 0.6, 0.26),
            )
        ],
        (cut("triangle", 0.2), 0.2),
    )


@sound(-20)
def item():
    return echo(
        mix((font["treasure"], 1), (font["treasure2"], 0.5), (noise(0.8, 5000, 12000, hump(0.8)), 0.06, 0.2)), 0.3
    )


@sound(-18)
def level_up():
    return echo(
        mix((font["level2"], 1), (font["level"], 0.7), (font["cymbal"], 0.25, 0.3), (font["bigdrum"], 0.5, 0.3)),
        0.35,
        1.5,
    )


# ---- Steps, three of each ground

for k in (1, 2, 3):

    @sound(-31, f"step{k}")
    def stone(k=k):
        return mix(
            (noise(0.05, 700, 3600 + 500 * k, fall(95)), 0.8),
            (rings(0.09, 60, 118 + 9 * k, 260, 1480 + 90 * k), 0.7),
            (noise(0.05, 1200, 5200, fall(80)), 0.35, 0.055 + 0.006 * k),
        )

    @sound(-30, f"wood{k}")
    def wood(k=k):
        return mix(
            (rings(0.2, 32, 148 + 11 * k, 305 + 14 * k, 492, 870 + 40 * k), 1),
            (noise(0.03, 400, 3000, fall(120)), 0.6),
            (rings(0.12, 45, 210 + 9 * k, 560), 0.3, 0.07),
        )

    @sound(-32, f"sand{k}")
    def sand(k=k):
        return mix(
            (noise(0.2, 700, 5200 + 400 * k, hump(0.2, 0.3)), 0.8),
            *scatter(14, 0.15, lambda: 0.25 * noise(0.012, 2500, 9000, fall(250))),
            (noise(0.08, 60, 260, fall(45)), 0.5),
        )


# ---- Battle

for name, long, top, ring in (("swing", 0.26, 2600, 0), ("swing2", 0.32, 2000, 0), ("swing3", 0.22, 3400, 0.1)):

    @sound(-24, name)
    def swing(long=long, top=top, ring=ring):
        bend = lambda t: 0.25 + np.sin(np.pi * np.minimum(1, t / long) ** 1.4) ** 2
        return mix(
            (noise(long, lambda t: 0.45 * top * bend(t), lambda t: 1.3 * top * bend(t), hump(long, 0.55)), 1),
            (noise(long, 120, 500, hump(long, 0.5)), 0.35),
            (rings(0.4, 9, 2480, 3910, 5230), ring, 0.1),
        )


thump = lambda seconds, start, end, speed: tone(
    seconds, lambda t: end + (start - end) * np.exp(-t * 35), fall(speed), (1, 0.25)
)


@sound(-20)
def hit():
    return mix((thump(0.18, 230, 85, 22), 1), (noise(0.12, 250, 3800, fall(42)), 0.8), (cut("clap", 0.11), 0.3))


@sound(-17)
def heavy():
    return mix(
        (thump(0.4, 190, 48, 10), 1),
        (cut("taiko", 0.45), 0.8),
        (noise(0.2, 120, 2600, fall(24)), 0.8),
        (noise(0.12, 1500, 7000, fall(40)), 0.25, 0.015),
    )


@sound(-19)
def clash():
    return echo(
        mix(
            (rings(0.8, 6, 842, 1371, 1390, 2214, 3172, 4630, 6110), 0.9),
            (noise(0.04, 2000, 11000, fall(90)), 0.8),
            (thump(0.15, 210, 90, 25), 0.7),
        ),
        0.12,
        0.5,
    )


@sound(-22)
def bow():
    return mix(
        (cut("pluck", 0.2), 0.6),
        (rings(0.2, 24, 174, 351, 530, 1210), 0.7),
        (noise(0.3, lambda t: 1500 - 2500 * t, lambda t: 6500 - 9000 * t, hump(0.3, 0.2)), 0.5, 0.02),
    )


@sound(-15)
def explosion():
    return mix(
        (thump(1.2, 130, 34, 4.5), 1),
        (noise(1.6, 35, lambda t: 250 + 6000 * np.exp(-t * 9), fall(3.6)), 1),
        (cut("gunshot", 1.4), 0.5),
        (font["bigdrum"], 0.6),
        (font["cymbal"], 0.15),
        *[(s, 0.18 * loud, 0.25 + at) for s, loud, at in scatter(22, 1, lambda: noise(0.05, 500, 4000, fall(70)))],
    )


# ---- Magic

bubble = lambda: tone(
    0.09, lambda t, p=dice.uniform(380, 1500): p * (1 + 5 * t), lambda t: np.minimum(1, t * 300) * np.exp(-t * 45)
)
crackle = lambda: noise(0.02, 1500, dice.uniform(4000, 11000), fall(220))


@sound(-20)
def splash():
    return mix(
        (
            noise(
                0.9,
                lambda t: 250 + 500 * t,
                lambda t: 900 + 6500 * np.exp(-t * 5),
                lambda t: np.minimum(1, t * 25) * np.exp(-t * 5),
            ),
            1,
        ),
        (thump(0.25, 140, 70, 16), 0.5),
        *[(s, 0.3 * loud, 0.05 + at) for s, loud, at in scatter(34, 0.8, bubble)],
    )


@sound(-19)
def fire():
    flutter = np.interp(times(1.3), np.arange(0, 1.4, 0.03), dice.uniform(0.45, 1, 47))
    return mix(
        (noise(1.3, 70, lambda t: 500 + 3200 * np.exp(-t * 4), hump(1.3, 0.2)) * flutter, 1),
        (noise(0.35, 300, 5000, hump(0.35, 0.3)), 0.4),
        *[(s, 0.35 * loud, 0.1 + at) for s, loud, at in scatter(40, 1.05, crackle)],
    )


@sound(-21)
def heal():
    return echo(mix((font["heal"], 1), (font["heal2"], 0.45), (noise(1, 6000, 13000, hump(1, 0.4)), 0.05)), 0.4, 1.4)


@sound(-21)
def bless():
    return echo(
        mix(
            (font["buff"], 1),
            (font["buff2"], 0.6),
            (noise(0.6, lambda t: 400 + 3500 * t, lambda t: 1200 + 9000 * t, hump(0.6, 0.7)), 0.2),
        ),
        0.3,
    )


@sound(-21)
def curse():
    return echo(
        mix(
            (font["curse"], 1),
            (tone(0.9, lambda t: 240 * np.exp(-t * 1.2), hump(0.9, 0.3), (1, 0.5, 0.6, 0.2)), 0.4),
            (noise(0.8, lambda t: 900 - 900 * t, lambda t: 3000 - 2900 * t, hump(0.8, 0.3)), 0.3),
        ),
        0.3,
    )


@sound(-21)
def cast():
    return mix(
        (font["cast"], 0.6),
        (noise(0.9, lambda t: 500 + 3000 * t * t, lambda t: 1800 + 9000 * t * t, hump(0.9, 0.75)), 0.5),
        (tone(0.9, lambda t: 294 * 2 ** (t * 1.1), hump(0.9, 0.7), (1, 0.3, 0.1)), 0.35),
    )


for name in (
    "Bosk",
    "Pelka",
    "Quillan",
    "Sennet",
    "Torrel",
):  # a companion's great skill: a rush of air, and a call of his own

    @sound(-17, f"{name}_CutIn")
    def call(name=name):
        return echo(
            mix(
                (font[name], 1),
                (noise(0.5, lambda t: 300 + 2500 * t, lambda t: 1500 + 9000 * t, hump(0.5, 0.6)), 0.4),
                (font["lowtaiko"], 0.7, 0.3),
                (font["cymbal"], 0.2, 0.3),
            ),
            0.3,
            1.3,
        )


# ---- Weather and places: loops of two sides, where every shape comes round to its beginning


def wide(make):
    return np.stack([make(0), make(1)], 1)


def ring(seconds, layers):
    """Lays layers into a ring: what goes past its end comes in at its start."""
    out, whole = np.zeros(int(seconds * RATE) // 256 * 256), mix(*layers)
    for i in range(0, len(whole), len(out)):
        out[: len(whole[i : i + len(out)])] += whole[i : i + len(out)]
    return out


turn = lambda seconds, count=1, start=0: lambda t: 0.5 + 0.5 * np.sin(2 * np.pi * (count * t / seconds + start))
steady = lambda t: np.ones(len(t))


@sound(-28, loop=True)
def rain():
    drop = lambda: rings(0.05, 90, dice.uniform(900, 3800), dice.uniform(4000, 7000))
    return wide(
        lambda side: ring(
            12,
            [(noise(12, 900, 9000, steady, True), 0.5), (noise(12, 150, 700, steady, True), 0.2)]
            + [(s, 0.16 * loud, at) for s, loud, at in scatter(420, 12, drop)],
        )
    )


@sound(-30, loop=True)
def snow():
    gust = turn(12), turn(12, 2, 0.3)
    pitch = lambda t: 330 + 260 * gust[0](t) * gust[1](t)
    return wide(
        lambda side: ring(
            12,
            [
                (
                    noise(
                        12, pitch, lambda t: 1.5 * pitch(t), lambda t: 0.35 + 0.65 * turn(12, 1, 0.06 * side)(t), True
                    ),
                    1,
                ),
                (noise(12, 2500, 7000, turn(12, 2, 0.1), True), 0.08),
            ],
        )
    )


@sound(-33, loop=True)
def night():
    chirp = lambda p: tone(0.045, p, hump(0.045), (1, 0.25))

    def side(side):
        return ring(
            12,
            [(noise(12, 150, 420, turn(12, 1, 0.2 * side), True), 0.35)]
            + [
                (chirp(p), loud * (0.9 if side == left else 0.35), at + k * 0.07)
                for p, loud, left, first, gap in (
                    (4300, 0.3, 0, 0.2, 1.5),
                    (3900, 0.22, 1, 0.9, 2),
                    (4650, 0.12, 1, 0.4, 1.2),
                )
                for at in np.arange(first, 11.6, gap)
                for k in range(4)
            ],
        )

    return wide(side)


def gull(pitch=1):
    """A long call, then shorter ones."""
    cries = []
    for at, long, p in ((0, 0.5, 1), (0.62, 0.3, 1.08), (0.98, 0.24, 1.1), (1.28, 0.22, 1.06), (1.56, 0.26, 0.98)):
        bend = lambda t, long=long, p=p: pitch * p * (820 + 520 * np.sin(np.pi * np.minimum(1, t / long) ** 0.7))
        cries.append(
            (
                tone(long, bend, hump(long, 0.4), (0.6, 1, 0.7, 0.35, 0.2))
                + 0.12 * noise(long, 1500, 5000, hump(long, 0.4)),
                0.8,
                at,
            )
        )
    return mix(*cries)


@sound(-27, loop=True)
def sea():
    def side(side):
        waves = [
            (
                noise(
                    21,
                    90,
                    lambda t, c=count, s=start: 350 + 3800 * turn(21, c, s + 0.03 * side)(t) ** 2,
                    lambda t, c=count, s=start: 0.12 + turn(21, c, s + 0.03 * side)(t) ** 3,
                    True,
                ),
                loud,
            )
            for count, start, loud in ((3, 0, 1), (2, 0.35, 0.7))
        ]
        far = [
            (
                filtered(echo(gull(p), 1.5, 2)[:, None], lambda f: 1 / (1 + (f / 2500) ** 2))[:, 0],
                loud * (1 if left == side else 0.5),
                at,
            )
            for p, loud, left, at in ((0.95, 0.05, 0, 4), (1.1, 0.035, 1, 13.5))
        ]
        return ring(
            21,
            waves
            + far
            + [
                (font["seashore"] * hump(4)(np.arange(len(font["seashore"])) / RATE), 0.4, at)
                for at in (1.5, 8.5, 15.5)
            ],
        )

    return wide(side)


@sound(-16)
def thunder():
    roll = np.interp(times(5), np.arange(0, 5.2, 0.13), dice.uniform(0.25, 1, 40))
    return mix(
        (
            noise(5, 28, lambda t: 130 + 2600 * np.exp(-t * 5), lambda t: np.minimum(1, t * 12) * np.exp(-t * 0.95))
            * roll,
            1,
        ),
        (noise(0.3, 300, 7000, fall(15)), 0.6),
        (noise(0.2, 500, 6000, fall(22)), 0.4, 0.12),
        (font["gunshot"], 0.3),
        (thump(1.5, 70, 32, 2.5), 0.5, 0.1),
    )


def make(names, folder):
    load_font()
    for name in names:
        recipe, level, loop = SOUNDS[name]
        samples = recipe()
        samples = samples.reshape(len(samples), -1)
        if not loop:  # ends when it can no longer be heard
            heard = np.nonzero(np.abs(samples) > 0.003 * np.abs(samples).max())[0]
            samples = samples[: heard[-1] + 1] * np.minimum(1, np.arange(heard[-1] + 1, 0, -1) / 400)[:, None]
        whole = np.pad(samples, ((0, max(0, RATE // 2 - len(samples))), (0, 0)))
        save(folder, name, limited(samples * 10 ** ((level - loudness(whole)) / 20)), 2 if not loop else 0)


def start(workers, folder, names):
    chosen = [name for name in SOUNDS if not names or name in names]
    return [workers.submit(make, chosen[k::3], folder) for k in range(3) if chosen[k::3]]
