#!/usr/bin/python3 -EsB
"""Plays the tunes of content/tunes.txt with sampled instruments, and writes them as seamless loops; effects.py makes the rest.

make_sounds.py FOLDER [NAME...]     all tunes and sounds, or those with these names, as FOLDER/NAME.ogg
It runs with the system's Python, since numpy is a package of that.
"""
import os, random, re, struct, subprocess, sys, tempfile, wave
from concurrent.futures import ProcessPoolExecutor
import numpy as np

TUNES = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/tunes.txt")
FONT = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3"
RATE = 44100
LEAD, TAIL = 0.2, 4  # seconds that a part may begin before its first bar, and ring after its last one

# Program of the sound font, lowest and highest note, middle of its chords, place (-1 left, 1 right), share of the hall,
# milliseconds that its tone needs to speak, and how it plays: sing (alone, with vibrato), pad (a group), ring, hit (short) or beat (x is one note, not a chord).
INSTRUMENTS = {
    row.split()[0]: row.split()[1:]
    for row in """
accordion     21  53  91  62 -.10 .30 20 sing
concertina    23  53  91  64  .10 .30 20 sing
fiddle       110  55 100  67 -.30 .28 25 sing
whistle       74  72 100  79  .30 .35 15 sing
flute         73  60  96  72  .25 .40 20 sing
oboe          68  58  91  70  .20 .40 20 sing
cello         42  36  76  55  .20 .35 30 sing
horn          60  41  77  58 -.35 .45 25 sing
trumpet       56  54  86  67  .20 .35 10 sing
guitar        25  40  83  57  .35 .18  0 ring
harp          46  31 100  62 -.35 .40  0 ring
glockenspiel   9  72 108  84  .40 .45  0 ring
bells         14  60  79  67  .25 .55  0 ring
strings       48  43  96  61 -.15 .40 35 pad
softstrings   49  43  96  58  .15 .45 60 pad
lowstrings    48  36  67  48  .20 .30 30 pad
tremolo       44  48  90  67 -.20 .40 20 pad
pizzicato     45  43  90  60  .20 .35  0 hit
choir         52  43  79  60   .0 .55 50 pad
organ         19  36  84  55   .0 .50 15 pad
brass         61  43  82  60  .15 .35 15 pad
trombones     57  36  67  50  .30 .35 15 pad
tuba          58  33  55  40  .10 .30 15 pad
bass          32  33  60  40   .0 .08  5 ring
contrabass    43  33  60  40  .10 .25 30 pad
timpani       47  36  57  45  .10 .40  0 ring
taiko        116  36  72  50   .0 .40  0 beat
toms         117  36  72  50 -.20 .35  0 beat
""".split(
        "\n"
    )
    if row
}
# The drums of the sound font: kit and note, place, share of the hall.
DRUMS = {
    row.split()[0]: row.split()[1:]
    for row in """
kick          0  36   .0 .10
bassdrum     48  36   .0 .35
snare         0  38  .05 .20
march        48  38 -.10 .30
stick         0  37 -.15 .20
hat           0  42  .30 .10
tambourine    0  54  .35 .25
shaker        0  82 -.35 .15
crash         0  49 -.25 .35
cymbal       48  57  .25 .40
triangle      0  81  .40 .40
""".split(
        "\n"
    )
    if row
}
LEVELS = {"pp": 0.22, "p": 0.36, "mp": 0.5, "mf": 0.62, "f": 0.78, "ff": 0.95}
CHORDS = {
    "": (0, 4, 7),
    "m": (0, 3, 7),
    "7": (0, 4, 7, 10),
    "m7": (0, 3, 7, 10),
    "maj7": (0, 4, 7, 11),
    "6": (0, 4, 7, 9),
    "m6": (0, 3, 7, 9),
    "sus4": (0, 5, 7),
    "sus2": (0, 2, 7),
    "add9": (0, 4, 7, 2),
    "madd9": (0, 3, 7, 2),
    "dim": (0, 3, 6),
    "m7b5": (0, 3, 6, 10),
    "5": (0, 7),
}
LETTERS = dict(zip("CDEFGAB", (0, 2, 4, 5, 7, 9, 11)))
MODES = {"": 0, "m": 3, "dor": 2, "mix": 1, "phr": 4}  # how many sharps fewer than in major

# ---- From text to notes


def pitch_class(name):
    return (LETTERS[name[0]] + name.count("#") - name.count("b")) % 12


def signature(key):
    """What the key does to each letter."""
    root, mode = re.fullmatch("([A-G][#b]?)(.*)", key).groups()
    sharps = (pitch_class(root) * 7 + 5) % 12 - 5 - MODES[mode]
    return {letter: (sharps + 6 - i) // 7 for i, letter in enumerate("FCGDAEB")}


def read_tunes(text):
    tunes = {}
    for line in text.splitlines():
        word, _, rest = line.split("%")[0].strip().partition(" ")
        rest = rest.strip()
        if word == "tune":
            tune = tunes[rest] = {"name": rest, "sections": {}, "swing": "50", "end": "loop"}
        elif word == "section":
            name, _, like = rest.partition(" like ")
            section = tune["sections"][name] = dict(tune["sections"][like]) if like else {}
        elif word and tune["sections"]:
            section[word] = rest
        elif word:
            tune[word] = rest
    return tunes


def bars_of(line):
    bars = []
    for bar in filter(None, map(str.strip, line.split("|"))):
        bar, _, times = bar.partition("*")
        bars += [bar.strip()] * int(times or 1)
    return bars


class Score:
    """The notes of a tune by part: (start and length in seconds, pitch, loudness from 0 to 1)."""

    def __init__(self, tune):
        self.tune, self.key = tune, signature(tune["key"])
        self.scale = [(LETTERS[letter] + sharp) % 12 for letter, sharp in self.key.items()]
        beats, unit = map(int, tune["time"].split()[0].split("/"))
        self.bar = beats * 8 // unit  # all lengths count in eighths
        self.beat = 3 if unit == 8 else 2
        self.eighth = 60 / float(tune["time"].split()[1]) / self.beat
        sections = [tune["sections"][name] for name in tune["form"].split()]
        self.chords = []  # start, bass, tones
        at = 0
        for section in sections:
            for bar in bars_of(section["chords"]):
                names = bar.split()
                for i, name in enumerate(names):
                    if name != ".":
                        self.chords.append((at + i * self.bar / len(names), *self.read_chord(name)))
                at += self.bar
        self.length, self.seconds = (
            at,
            round(at * self.eighth * RATE / 4096) * 4096 / RATE,
        )  # such lengths are quick to transform
        self.eighth = self.seconds / at
        self.mix = dict(zip(tune["mix"].split()[::2], map(float, tune["mix"].split()[1::2])))
        if strange := {word for section in sections for word in section} - {"chords", *self.mix}:
            sys.exit(f"{tune['name']}: not in its mix: {strange}")
        self.parts = {}
        for part in self.mix:
            self.notes, self.voices, self.low, start = [], None, None, 0
            for section in sections:
                count = len(bars_of(section["chords"]))
                line, _, self.shift = section.get(part, "").partition(
                    " +"
                )  # "= fiddle +12": what the fiddle plays, an octave higher
                if line:
                    self.read_line(part, section[line[1:].strip()] if line[0] == "=" else line, start, count)
                start += count * self.bar
            self.parts[part] = self.perform(part)

    def read_chord(self, name):
        root, quality, bass = re.fullmatch("([A-G][#b]?)([^/]*)/?(.*)", name).groups()
        return pitch_class(bass or root), [(pitch_class(root) + step) % 12 for step in CHORDS[quality]]

    def chord_at(self, time):
        return [chord for chord in self.chords if chord[0] <= time % self.length + 1e-6][-1]

    def read_line(self, part, line, start, count):
        bars, marks = bars_of(line), {0: (LEVELS["mf"],) * 2}
        for i, bar in enumerate(bars):
            if mark := re.match("!(\\w+)<?(\\w*)!", bar):
                marks[i] = LEVELS[mark[1]], LEVELS[mark[2] or mark[1]]
                bars[i] = bar[mark.end() :].strip()

        def level(time):
            place = (time - start) / self.bar
            first = max(i for i in marks if i <= place + 1e-6)
            last = min([i for i in marks if i > first] + [count])
            return np.interp(place, (first, last), marks[first])

        for i in range(count):
            at = start + i * self.bar
            (self.read_figure if bars[i % len(bars)][0] == "{" else self.read_notes)(
                part, bars[i % len(bars)], at, level
            )

    def read_notes(self, part, bar, at, level):
        end, key = at + self.bar, dict(self.key)
        for marks, pitches, times, parts, tie in re.findall(
            "([~.>]*)(\\[[^]]+\\]|[_^=]?[A-Gza-g][,']*)(\\d*)(/?\\d*)(-?)", bar
        ):
            length = int(times or 1) / int((parts or "/1")[1:] or 2)
            for sign, letter, octave in re.findall("([_^=]?)([A-Ga-g])([,']*)", pitches):
                pitch = 60 + LETTERS[letter.upper()] + 12 * (letter.islower() + octave.count("'") - octave.count(","))
                if sign:
                    key[letter.upper()] = "_=^".index(sign) - 1  # for the rest of the bar
                pitch += key[letter.upper()]
                self.add(part, at, length, pitch, level(at) + 0.15 * (">" in marks), marks + tie)
            at += length
        if abs(at - end) > 0.01:
            sys.exit(
                f"{self.tune['name']}, {part}: the bar '{bar}' has {at - end + self.bar:g} eighths, not {self.bar}"
            )

    def read_figure(self, part, bar, at, level):
        steps = re.sub("[{}\\s]", "", bar)
        size = self.bar / len(steps)
        for i, step in enumerate(steps):
            if step in ".-":
                continue
            if step not in "xXoh123456789RTFSOL>":
                sys.exit(f"{self.tune['name']}, {part}: no figure has a '{step}', as {bar} does")
            time, length = at + i * size, size * (1 + len(re.match("-*", steps[i + 1 :])[0]))
            loud = level(time) + {"X": 0.14, "o": -0.2}.get(step, 0)
            if part in DRUMS:
                self.add(part, time, length, int(DRUMS[part][1]), loud)
            elif step in "xXo" and INSTRUMENTS[part][7] == "beat":
                self.add(part, time, length, int(INSTRUMENTS[part][3]), loud)
            elif step == "h":  # held, it follows the chords
                turns = (
                    [time]
                    + [chord[0] for chord in self.chords if time + 0.01 < chord[0] < time + length - 0.01]
                    + [time + length]
                )
                for start, end in zip(turns, turns[1:]):
                    for pitch in self.voicing(part, start):
                        self.add(part, start, end - start, pitch, loud, "h")
            elif step in "xXo123456789":
                voices = self.voicing(part, time)
                chosen = (
                    voices
                    if step in "xXo"
                    else [voices[(int(step) - 1) % len(voices)] + 12 * ((int(step) - 1) // len(voices))]
                )
                for pitch in chosen:
                    self.add(part, time, length, pitch, loud)
            else:
                self.add(part, time, length, self.bass_note(part, step, time), loud)

    def add(self, part, start, length, pitch, loud, marks=""):
        low, high = (0, 127) if part in DRUMS else map(int, INSTRUMENTS[part][1:3])
        pitch += int(self.shift or 0)
        if not low <= pitch <= high:
            sys.exit(
                f"{self.tune['name']}, {part}: note {pitch} at bar {start // self.bar + 1:g} lies outside {low} to {high}"
            )
        for note in reversed(self.notes[-8:]):  # a tie, or a tone that the next chord keeps
            if (
                note[2] == pitch
                and abs(note[0] + note[1] - start) < 0.01
                and ("-" in note[4] or "h" in marks and note[1] < 3 * self.bar)
            ):
                note[1], note[4] = note[1] + length, marks
                return
        self.notes.append([start, length, pitch, loud, marks])

    def voicing(self, part, time):
        """The chord's tones nearest to those that the part has just played."""
        _, _, tones = self.chord_at(time)
        low, high, home = map(int, INSTRUMENTS[part][1:4])
        count = 4 if INSTRUMENTS[part][7] != "sing" else 3
        best = None
        for bottom in range(max(low, home - 12), home + 6):
            if bottom % 12 not in tones:
                continue
            voices = [bottom]
            while len(voices) < count:
                voices.append(next(p for p in range(voices[-1] + 2, 127) if p % 12 in tones))
            cost = abs(sum(voices) / count - home) + (
                sum(abs(a - b) for a, b in zip(voices, self.voices)) if self.voices else 0
            )
            if voices[-1] <= high and (best is None or cost < best[0]):
                best = cost, voices
        self.voices = best[1]
        return self.voices

    def bass_note(self, part, step, time):
        """R root, T third, F fifth, S the chord's fourth tone, O octave, L fifth below, > a step that leads into the next chord."""
        low, high = map(int, INSTRUMENTS[part][1:3])

        def near(tone, to):
            return min(
                (p for p in range(low, min(high, low + 19)) if p % 12 == tone % 12), key=lambda p: (abs(p - to), p)
            )

        _, bass, tones = self.chord_at(time)
        root = near(bass, low + 7 if self.low is None else self.low)
        self.low = root
        if step == ">":
            goal = near(self.chord_at(next((c[0] for c in self.chords if c[0] > time + 1e-6), 0))[1], root)
            if goal != root:
                harsh = lambda p: any((p - tone) % 12 in (1, 11) for tone in tones)
                steps = [p for p in range(max(low, goal - 2), goal + 3) if p != goal and p % 12 in self.scale]
                return min(steps, key=lambda p: (harsh(p), (p < goal) != (root < goal), abs(p - goal)))
            step = "L"
        if step in "RO":
            return root + 12 * (step == "O")
        tone = tones[min("RTFS".index(step.replace("L", "F")), len(tones) - 1)]
        above = root + (tone - root) % 12
        return above - 12 if (step == "L" or above > high) and above - 12 >= low else above

    def perform(self, part):
        """From the page to a player: swing, accents, a hand that isn't a machine's."""
        if not self.notes:
            return []
        dice = random.Random(self.tune["name"] + part)
        drum = part in DRUMS
        lead, how = (0, "hit") if drum else (int(INSTRUMENTS[part][6]) / 1000, INSTRUMENTS[part][7])
        middle = np.mean([note[2] for note in self.notes])
        swing, drift, before, played = float(self.tune["swing"]) / 50 - 1, 0, None, []
        heard = lambda time: time + swing * (1 - abs(time % 2 - 1))  # every second eighth comes late
        for start, length, pitch, loud, marks in sorted(self.notes):
            if start != before:
                drift, order = 0.85 * drift + dice.gauss(0, 0.003), 0
            before, order = start, order + 1
            place = start % self.beat
            strong = 0.06 if start % self.bar < 0.01 else 0.03 if place < 0.01 else -0.03 if place % 1 < 0.01 else -0.06
            begin = heard(start) * self.eighth + drift + dice.gauss(0, 0.002 if drum else 0.004) - lead
            if how == "ring":
                begin += 0.011 * (order - 1)  # the hand goes over the strings
            lasts = (
                (heard(start + length) - heard(start))
                * self.eighth
                * (0.6 if "." in marks else {"sing": 0.97, "hit": 0.9}.get(how, 1))
            )
            if drum or how == "beat":
                lasts = max(lasts, 1.5)
            elif how == "ring" and "." not in marks:  # strings ring on until the hand takes the next chord
                change = next((c[0] for c in self.chords if c[0] > start + 0.01), self.length)
                lasts = max(lasts, min(0.5 if part == "bass" else 1.6, (change - start) * self.eighth))
            loud += strong + (0 if drum else 0.005 * (pitch - middle)) + dice.gauss(0, 0.025)
            if "~" in marks:  # a cut: the scale's next note above, just touched
                above = next(p for p in (pitch + 1, pitch + 2) if p % 12 in self.scale)
                played.append((begin, 0.05, above, loud - 0.1))
                begin, lasts = begin + 0.045, lasts - 0.045
            played.append((begin, lasts, pitch, min(1, max(0.08, loud))))
        return played


# ---- From notes to sound


def midi(slots, slot):
    """A MIDI file of one track in which each slot of so many seconds has a part alone: (kit or program, whether drums, notes)."""
    events = []
    for k, (program, drums, how, notes) in enumerate(slots):
        at, channel = k * slot + LEAD, 9 if drums else k % 9
        add = lambda time, *data: events.append((round((at + time) * 1000), len(events), bytes(data)))
        add(-LEAD, 0xB0 + channel, 121, 0)
        add(-LEAD, 0xC0 + channel, program)
        again = {}  # when the same pitch comes next
        for start, length, pitch, loud in sorted(notes, reverse=True):
            length = min(length, again.get(pitch, 1e9) - start - 0.004)
            again[pitch] = start
            if length < 0.01:
                continue
            if how == "sing" and length > 0.35:  # vibrato comes after the tone has begun, and it swells a little
                for i in range(int(length / 0.08)):
                    add(start + i * 0.08, 0xB0 + channel, 1, min(38, max(0, 9 * i - 20)))
                    add(start + i * 0.08, 0xB0 + channel, 11, round(104 + 23 * np.sin(np.pi * i * 0.08 / length)))
            elif how == "sing":
                add(start, 0xB0 + channel, 1, 0)
            add(start, 0x90 + channel, pitch, round(24 + 103 * loud))
            add(start + length, 0x80 + channel, pitch, 0)
        add(slot - LEAD - 0.01, 0xB0 + channel, 120, 0)
    track, now = b"\0\xff\x51\3\x0f\x42\x40", 0  # a beat a second and 1000 ticks a beat: time counts in milliseconds
    for time, _, data in sorted(events):
        wait, now = time - now, time
        track += bytes([0x80 | wait >> shift & 127 for shift in (21, 14, 7) if wait >> shift] + [wait & 127]) + data
    track += b"\0\xff\x2f\0"
    return b"MThd" + struct.pack(">IHHH", 6, 0, 1, 1000) + b"MTrk" + struct.pack(">I", len(track)) + track


def play(slots, slot):
    """Yields each slot's sound, played by the sound font."""
    with tempfile.TemporaryDirectory() as folder:
        with open(folder + "/score.mid", "wb") as out:
            out.write(midi(slots, slot))
        subprocess.run(
            [
                "fluidsynth",
                "-niq",
                "-R",
                "0",
                "-C",
                "0",
                "-r",
                str(RATE),
                "-o",
                "synth.dynamic-sample-loading=1",
                "-F",
                folder + "/score.wav",
                FONT,
                folder + "/score.mid",
            ],
            check=True,
            stdout=subprocess.DEVNULL,
        )
        with wave.open(folder + "/score.wav") as sound:
            for k in range(len(slots)):
                sound.setpos(min(round(k * slot * RATE), sound.getnframes()))
                data = np.frombuffer(sound.readframes(round(slot * RATE)), "<i2").reshape(-1, 2) / 32768
                yield np.pad(data, ((0, round(slot * RATE) - len(data)), (0, 0)))


def filtered(sound, gain):
    """gain tells for frequencies how loud they become; the sound is a ring, so that loops stay loops."""
    return np.fft.irfft(
        np.fft.rfft(sound, axis=0) * gain(np.fft.rfftfreq(len(sound), 1 / RATE))[:, None], len(sound), axis=0
    )


def loudness(sound):
    """In LUFS, as ITU-R BS.1770 measures it."""
    hop = RATE // 10
    f = np.fft.rfftfreq(hop, 1 / RATE)
    heard = (1 + 1.58 * (f / 1680) ** 4) / (1 + (f / 1680) ** 4) * f**2 / (f**2 + 38**2)
    pieces = sound[: len(sound) // hop * hop].reshape(-1, hop, sound.shape[1])
    power = 2 / hop**2 * np.array([(np.abs(np.fft.rfft(piece, axis=0)) ** 2).sum(1) @ heard**2 for piece in pieces])
    blocks = np.convolve(power, np.ones(4) / 4, "valid")
    level = lambda chosen: -0.691 + 10 * np.log10(max(chosen.mean() if len(chosen) else 0, 1e-12))
    return level(blocks[blocks > 10 ** ((max(-70, level(blocks[blocks > 1e-7]) - 10) + 0.691) / 10)])


def hall(sound, seconds=1.9):
    """What the room answers, as a ring."""
    dice, n = np.random.default_rng(7), round(seconds * 1.2 * RATE)
    time = np.arange(n)[:, None] / RATE
    noise = dice.standard_normal((n, 2))
    dark = filtered(noise, lambda f: 1 / (1 + (f / 1800) ** 2))
    answer = (noise * np.exp(-time * 14) + 3 * dark) * np.exp(-time * 6.9 / seconds) * np.minimum(1, time / 0.03)
    answer = filtered(answer, lambda f: f**2 / (f**2 + 220**2))
    answer /= np.sqrt((answer**2).sum(0))
    size = len(sound)
    ring = np.zeros((-(-n // size) * size, 2))
    ring[:n] = answer
    return np.fft.irfft(
        np.fft.rfft(sound, axis=0) * np.fft.rfft(ring.reshape(-1, size, 2).sum(0), axis=0), size, axis=0
    )


def limited(sound, ceiling=0.84):
    """Peaks are turned down softly, some milliseconds ahead."""
    size = 64
    blocks = np.abs(np.pad(sound, ((0, -len(sound) % size), (0, 0)))).max(1).reshape(-1, size).max(1)
    need = np.minimum(1, ceiling / np.maximum(blocks, 1e-9))
    least = np.min([np.roll(need, k) for k in range(-12, 13)], 0)
    gain = np.mean([np.roll(least, k) for k in range(-10, 11)], 0)
    return sound * np.interp(np.arange(len(sound)) / size, np.arange(len(gain)) + 0.5, gain)[:, None]


def save(folder, name, sound, quality):
    with tempfile.TemporaryDirectory() as temporary:
        with wave.open(temporary + "/sound.wav", "wb") as out:
            out.setnchannels(sound.shape[1])
            out.setsampwidth(2)
            out.setframerate(RATE)
            out.writeframes(np.round(np.clip(sound, -1, 1) * 32767).astype("<i2").tobytes())
        subprocess.run(
            [
                "oggenc",
                "-Q",
                "-s",
                "1",
                "-q",
                str(quality),
                "-o",
                os.path.join(folder, name + ".ogg"),
                temporary + "/sound.wav",
            ],
            check=True,
        )


def make_tune(tune, folder):
    score = Score(tune)
    loops, rings = tune["end"] == "loop", 0 if tune["end"] == "loop" else float(tune["end"])
    size = round((score.seconds + rings) * RATE)
    parts = [part for part in score.mix if score.parts[part]]
    settings = [
        (*map(int, DRUMS[part][:1]), True, "hit")
        if part in DRUMS
        else (int(INSTRUMENTS[part][0]), False, INSTRUMENTS[part][7])
        for part in parts
    ]
    dry, wet = np.zeros((size, 2)), np.zeros((size, 2))
    for part, stem in zip(
        parts,
        play([(*setting, score.parts[part]) for part, setting in zip(parts, settings)], score.seconds + LEAD + TAIL),
    ):
        ring = np.zeros((-(-len(stem) // size) * size, 2))
        ring[: len(stem)] = stem
        stem = np.roll(
            ring.reshape(-1, size, 2).sum(0), -round(LEAD * RATE), 0
        )  # what rings past the end goes on at the start
        pan, room = map(float, DRUMS[part][2:4] if part in DRUMS else INSTRUMENTS[part][4:6])
        stem *= 10 ** ((score.mix[part] - loudness(stem)) / 20) * np.sqrt([1 - pan, 1 + pan])
        dry += stem * (1 - room / 2)
        wet += stem * room
    sound = dry + 0.9 * hall(wet)
    if not loops:
        sound *= np.minimum(1, np.arange(size, 0, -1) / RATE / min(1, rings))[:, None]
    for _ in range(2):
        sound = limited(sound * 10 ** ((-16 - loudness(sound)) / 20))
    save(folder, tune["name"], sound, 0)


def main():
    folder, names = sys.argv[1], sys.argv[2:]
    os.makedirs(folder, exist_ok=True)
    import effects

    with open(TUNES) as text:
        tunes = read_tunes(text.read())
    with ProcessPoolExecutor() as workers:
        jobs = [workers.submit(make_tune, tune, folder) for name, tune in tunes.items() if not names or name in names]
        jobs += effects.start(workers, folder, names)
        for job in jobs:
            job.result()


if __name__ == "__main__":
    main()
