#!/usr/bin/env python3
"""make_water.py FOLDER writes the films of water: Bump_00.png and so on, its slopes in red and green and its height in blue, and
Caustic_00.png, the nets of light below it. They repeat from side to side and from the last picture to the first. Beside the folder
it writes the templates of what shows them, such as Water.json."""
import json, math, multiprocessing, os, random, sys
from shapes import png

SIZE, FRAMES, DOTS = 96, 24, 13
SINE = [math.sin(2 * math.pi * i / SIZE) for i in range(SIZE)]
random.seed(12)
# Whole waves across the picture and the film: (right, up, turns of the film, start, height)
WAVES = [
    (a, b, random.choice((-2, -1, 1, 2)), random.randrange(SIZE), 1 / math.hypot(a, b))
    for a, b in ((1, 2), (2, -1), (3, 1), (-2, 3), (1, 4), (4, -3), (5, 2), (-3, 5), (6, 1), (-1, 6))
]
# Points that walk in circles; light gathers where two are equally near.
POINTS = [
    (random.random(), random.random(), random.uniform(0.03, 0.09), random.random(), random.choice((-1, 1)))
    for _ in range(DOTS)
]


def bump(frame):
    pixels = bytearray()
    shift = [turns * frame * SIZE // FRAMES + start for _, _, turns, start, _ in WAVES]
    quarter = SIZE // 4
    for y in range(SIZE):
        for x in range(SIZE):
            height = right = up = 0
            for (a, b, _, _, h), s in zip(WAVES, shift):
                k = a * x + b * y + s
                slope = SINE[(k + quarter) % SIZE] * h
                height += SINE[k % SIZE] * h
                right += slope * a
                up += slope * b
            pixels += bytes((max(0, min(255, round(128 + v))) for v in (22 * right, 22 * up, 60 * height))) + b"\xff"
    return png(SIZE, SIZE, bytes(pixels), smooth=True)


def caustic(frame):
    t = 2 * math.pi * frame / FRAMES
    pixels = bytearray()
    points = [(u + r * math.cos(w * t + 6.3 * p), v + r * math.sin(w * t + 6.3 * p)) for u, v, r, p, w in POINTS]
    for y in range(SIZE):
        for x in range(SIZE):
            near = far = 9
            i, j = (
                x / SIZE + 0.035 * SINE[(2 * y + x) % SIZE],
                y / SIZE + 0.035 * SINE[(2 * x - y) % SIZE],
            )  # bent lines
            for u, v in points:
                a, b = abs(i - u) % 1, abs(j - v) % 1
                a, b = min(a, 1 - a), min(b, 1 - b)
                d = a * a + b * b
                if d < near:
                    near, far = d, near
                elif d < far:
                    far = d
            gap = math.sqrt(far) - math.sqrt(near)
            light = round(255 * (0.75 * math.exp(-gap * 34) + 0.25 * math.exp(-gap * 9)))
            pixels += bytes((light, light, light, 255))
    return png(SIZE, SIZE, bytes(pixels), smooth=True)


def make(job):
    film, frame = job
    open(f"{sys.argv[1]}/{film.__name__.title()}_{frame:02}.png", "wb").write(film(frame))


# Up to what height light falls through the water, or is thrown back by it: a little above its surface.
HEIGHTS = {"Water": -0.2, "HarbourWater": -1, "OpenWater": -4.8, "CliffWater": -16.1, "DeepWater": 40}


def template(name, highest):
    film = lambda name: [f"Scenes/Water/{name}_{i:02}" for i in range(FRAMES)]
    water = {
        "WaterBump": film("Bump"),
        "WaterSpeed": 0.4,
        "causticTextures": film("Caustic"),
        "causticSpeed": 0.35,
        "causticLight": "Light",
        "causticIntensity": 0.4 if highest > 0 else 0.6,
        "causticPower": 1.3,
        "causticMinHight": -20,
        "causticMaxHight": highest,
    }
    json.dump(
        {
            "name": name,
            "components": [{"WaterUpdate": water}],
            "children": [{"name": "Light", "rotation": [65, 30, 0]}],
        },
        open(f"{sys.argv[1]}/../{name}.json", "w"),
    )


if __name__ == "__main__":
    os.makedirs(sys.argv[1], exist_ok=True)
    for name, highest in HEIGHTS.items():
        template(name, highest)
    with multiprocessing.Pool(min(4, os.cpu_count() or 1)) as pool:
        pool.map(make, [(film, i) for film in (bump, caustic) for i in range(FRAMES)])
