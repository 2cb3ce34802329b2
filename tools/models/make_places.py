#!/usr/bin/env python3
"""make_places.py FOLDER writes a model for each place where people stand and fight, and the pictures that they share: Clouds.png and
Grain.png. A place is a function here; what it is made of lies in scenery.py, what surrounds a fight there in make_levels.py."""
import math, multiprocessing, os, random, sys
from scenery import B, LIT, ROCK, WOOD, Place, Spot, near, noise, ring, spaced
from shapes import add, mix, mul, png, rgb, rotate, step, turn

SAND, WET, GRASS, MEADOW, PATH = map(rgb, ("f3dca6", "cfae7c", "8ccb5f", "5fae52", "e6cb94"))
STONE, RED, WHITE, BLUE, GOLD, GREEN = map(rgb, ("b4aca4", "d6493f", "f8f0e2", "3f86b8", "ffd257", "58a86a"))
FISH, FRUIT, SHELL = map(rgb, ("9fc4d8", "f08a3c", "f5b7a8"))


def away(x, z, a, b):
    return step(a, b, math.hypot(x, z))


def circle(r, n, first=0):
    return [
        (r * math.sin(a), r * math.cos(a), math.degrees(a)) for a in [2 * math.pi * (i + first) / n for i in range(n)]
    ]


def shore():
    """A beach with a meadow behind it: the lobby's, and the first that anybody sees."""

    def inland(x, z):
        return (
            x * 0.80
            - z * 0.36
            + 8.2
            + 1.1 * noise(x * 0.8, z * 0.8, 1)
            + 20 * math.exp(-(((x - 23) / 14) ** 2) - ((z - 56) / 14) ** 2)
        )

    def height(x, z):
        s = inland(x, z)
        h = -2.4 + 1.98 * step(-9, 0, s) + 0.42 * step(-0.5, 4.2, s)
        h += away(x, z - 1, 7.5, 13) * (
            0.22 * noise(x, z, 3) * step(2, 6, s)
            + 4.2 * step(13, 34, s)
            + 0.7 * noise(x * 0.5, z * 0.5, 5) * step(10, 22, s)
        )
        return h + 2.2 * math.exp(-(((x - 19) / 8) ** 2) - ((z - 58) / 8) ** 2)

    def worn(x, z):
        return abs(x - 1.2 - 1.5 * math.sin(z * 0.13))

    def colour(x, z):
        s = inland(x, z) + 0.8 * noise(x * 1.6, z * 1.6, 7)
        c = mix(WET, SAND, step(0.2, 1.6, s))
        c = mix(c, mix(GRASS, MEADOW, step(-0.5, 0.8, noise(x * 0.9, z * 0.9, 9))), step(5.0, 6.3, s))
        return mix(PATH, c, step(-0.1, 0.9, worn(x, z) - 1.1 + 0.5 * noise(x * 2, z * 2, 2))) if s > 5 else c

    p = Place("Shore", 11, height, colour)
    p.lighthouse(18.5, 57, 0.62)
    for x, z, s, t in (
        (-7.4, 7.6, 0.9, 0.8),
        (-8.6, 6.4, 0.5, 0.8),
        (-6.3, 9.0, 0.45, 0.7),
        (9.2, 8.2, 1.2, 0.9),
        (10.4, 6.9, 0.6, 0.7),
        (-9.5, 15, 1.5, 1.3),
        (-12.0, 18, 1.0, 0.9),
        (6.5, 21, 1.3, 0.8),
        (10.5, 27, 1.9, 1.1),
        (13, 33, 2.0, 1.0),
        (8.7, 30.5, 1.0, 0.8),
        (24, 36, 2.2, 1.1),
        (11.5, 38, 1.6, 1.2),
        (-26, 46, 3.2, 1.7),
        (-30, 50, 2.2, 1.0),
        (-19, 64, 2.6, 2.0),
        (-8.2, -2.6, 0.55, 0.7),
        (8.8, -1.2, 0.7, 0.8),
    ):
        p.rock(x, z, s, t)
    for x, z, s in (
        (14.5, 15, 2.0),
        (17.2, 18, 2.5),
        (13.2, 19.5, 1.7),
        (20, 14, 2.3),
        (22, 21, 2.8),
        (12.2, 11.5, 1.5),
        (27, 29, 2.6),
        (25, 25, 2.2),
        (18, 25, 2.0),
        (30, 18, 2.9),
        (16, 8.5, 2.1),
        (33, 26, 3),
        (14.8, 24, 1.6),
        (29, 37, 2.4),
    ):
        p.tree(x, z, s)
    for x, z, s in (
        (9.8, 11.5, 0.7),
        (11.4, 14.6, 0.9),
        (8.3, 14.2, 0.5),
        (10.5, 4.8, 0.6),
        (9.6, 19, 0.8),
        (15, 31, 0.9),
        (12.6, 3.0, 0.8),
        (15.8, 38.5, 0.8),
    ):
        p.bush(x, z, s)
    p.boat(-5.6, 11.6, 62, 1.25)
    p.jetty(-2.2, 18.5, 10)
    for _ in range(420):
        x, z = random.uniform(-3, 16), random.uniform(-5, 26)
        if inland(x, z) > 5.9 and worn(x, z) > 1.5 and random.random() < 0.75:
            p.tuft(x, z, random.uniform(0.55, 1.15) * (1 if math.hypot(x, z) > 4 else 0.6))
    for _ in range(70):
        x, z = random.uniform(2.6, 13), random.uniform(1, 20)
        if inland(x, z) > 6.6:
            p.flower(x, z, random.choice((rgb("fff6e0"), GOLD, rgb("f58fb0"))))
    p.land(keep=lambda x, y, z: y > -1.3)
    p.sea(-0.42, lambda x, z: step(-6, 0.4, inland(x, z)))
    return p


def fish_market():
    """A square with stalls: houses on three sides, the harbour on the fourth."""

    def height(x, z):
        return -0.06 - 2.6 * step(15.5, 15.9, -x) + 11 * away(x, z, 33, 74) * step(-14, 6, x)

    def colour(x, z):
        return mix(
            mix(rgb("8a7f74"), rgb("9c9184"), 0.5 + 0.5 * noise(x * 2, z * 2, 4)),
            mix(GRASS, MEADOW, 0.5 + 0.5 * noise(x * 0.2, z * 0.2)),
            away(x, z, 31, 34),
        )

    p = Place("FishMarket", 21, height, colour)
    warm, cool = rgb("d9c7a8"), rgb("b9b0a6")

    def inlay(x, z):
        return mix(
            mix(warm, cool, 0.5 + 0.5 * noise(x * 0.5, z * 0.5, 3)), rgb("8f8a90"), 0.55 * (random.random() < 0.12)
        )

    p.slabs(lambda x, z: x > -15.2 and math.hypot(x, z) < 26.5, 0.95, 0.7, inlay, reach=27)
    p.star(2.5, rgb("f0e6d0"), rgb("5f8fa8"))
    for r, wide in ((3.2, 0.34), (8.6, 0.3), (9.1, 0.12)):
        p.mark(r, wide, rgb("7fa6ba"))
    for i in range(46):
        p.things.box((-15.45, 0.08, -34.5 + i * 1.5), (0.42, 0.2, 0.72), near(rgb("c4bbae")), B)
    for z in (-12, -4, 4, 12):
        p.bollard(-14.6, z)
    stripes = ((RED, WHITE), (BLUE, WHITE), (GREEN, WHITE), (GOLD, WHITE), (RED, rgb("ffe9c0")))
    for i, (x, z, yaw) in enumerate(
        (
            (-9, 17.6, -20),
            (-3.4, 18.8, -8),
            (3.2, 18.8, 8),
            (9.2, 17.2, 24),
            (16.4, 11, 55),
            (18.4, 4.2, 78),
            (18.3, -4, 100),
            (15.6, -11.5, 125),
            (6, -18.4, 165),
            (-3, -18.8, 185),
        )
    ):
        p.stall(x, z, yaw, stripes[i % 5], ((FISH, SHELL, FISH), (FRUIT, GREEN, RED), (SHELL, GOLD, FISH))[i % 3], 1.15)
    walls, roofs = ("f0e7d4", "e8c9a0", "c8dbe0", "f2d7c8", "e2e0b8"), ("c4574a", "4f7a9a", "a8563c", "6a7a5a")
    for i, (x, z, yaw, f) in enumerate(
        (
            (-12, 28, -14, 2),
            (-5.4, 29, -4, 2),
            (1.4, 29.4, 0, 3),
            (8, 28.4, 8, 2),
            (14.8, 25.6, 28, 2),
            (21.4, 20.6, 48, 3),
            (26, 14, 66, 2),
            (28, 7, 84, 2),
            (28.4, 0, 90, 3),
            (28, -7, 96, 2),
            (25, -14, 118, 2),
            (19.4, -20.6, 140, 3),
            (12.4, -26, 160, 2),
            (5, -28.4, 174, 2),
            (-2.4, -29, 182, 3),
            (-9.6, -28, 194, 2),
        )
    ):
        p.house(
            x,
            z,
            yaw,
            random.uniform(2.7, 3.2),
            2.6,
            2.5,
            walls[i % 5],
            roofs[i % 4],
            f,
            "7a5638" if i % 2 else None,
            p.far,
        )
    for x, z in ((-15, 23), (10, 42.5), (42, 14), (44, -11.5), (15, -41)):
        p.tree(x, z, 3.4)
    for _ in range(44):
        a, r = random.uniform(-0.25, 3.4), random.uniform(38, 66)
        p.tree(r * math.sin(a), r * math.cos(a), random.uniform(2.6, 4.2))
    for x, z in ((-11.8, 8.2), (-11, 8.9), (11.9, 6.4), (12.2, -5.8), (-6.6, -12.2), (4.9, 12.6)):
        p.crate(x, z, 0.42)
    p.crate(-11.4, 8.5, 0.4, on=1)
    p.barrel(12.6, 7.5)
    p.barrel(11.7, -7)
    p.barrel(-7.6, -12.4)
    p.barrel(5.9, 12.7)
    p.sack(12.9, 5.4)
    p.sack(-12.3, 6.8)
    p.coil(-13, -2.4, 0.6)
    p.coil(-13.2, 10.6, 0.5)
    for x, z, c in (
        (-12.2, 3.2, FISH),
        (-12.6, 2.1, SHELL),
        (3.9, 12.9, FISH),
        (12.2, -8.2, FRUIT),
        (-5.5, -12.8, FISH),
    ):
        p.basket(x, z, 0.8, c)
    posts = [(-14.2, 14.5), (0, 16.6), (14.6, 13.6), (16.8, 0), (13.8, -13.8), (0, -16.8), (-14.2, -14.5)]
    for x, z in posts:
        p.lantern(x, z, 4.4, 1.2)
    for (a, b), (c, d) in zip(posts, posts[1:]):
        p.bunting((a, 4.2, b), (c, 4.2, d), (RED, GOLD, BLUE, WHITE, GREEN), 1.0)
    for x, z, yaw, c in ((-18, 9, 10, "3f86b8"), (-19, -6, -8, "d6493f"), (-23, 2, 24, "58a86a")):
        p.boat(x, z, yaw, 1.7, c, -1.05)
    p.ship(-32, 22, 160, 1.5, -1.6)
    p.ship(-36, -16, 20, 1.7, -1.6, "4f6f8a")
    p.ship(-78, 40, 120, 1.6, -1.6, "7a4a3a")
    p.lighthouse(-58, 62, 1.1, False)
    p.rock(-58, 62, 9, 0.5, sink=0.1)
    p.land()
    p.sea(-1.1, lambda x, z: 0.35 * step(24, 16, -x))
    return p


def quay(name="Quay", seed=31, whole=False):
    """Stones and planks far out in the water. Of the old quay half has gone."""

    def stands(x, z):
        return max(abs(x), abs(z)) < 13.7

    def height(x, z):
        return -0.07 if stands(x, z) else -3

    def colour(x, z):
        return rgb("7d7a80")

    p = Place(name, seed, height, colour)
    mossy, plank = rgb("8fa58c"), rgb("b3895f")

    def stone(x, z):
        return mix(
            rgb("c2b8aa") if whole else rgb("aeb0b2"),
            mossy,
            (0 if whole else 0.75) * step(-0.1, 0.8, noise(x * 0.7, z * 0.7, 2)),
        )

    inner = lambda x, z: abs(x) < 13.3 and abs(z) < 13.3
    p.slabs(lambda x, z: inner(x, z) and x > -4.2, 1.25, 0.9, stone, reach=19)
    p.slabs(
        lambda x, z: inner(x, z) and x <= -4.3,
        2.6,
        0.44,
        lambda x, z: plank if whole or random.random() < 0.8 else mul(plank, 0.72),
        yaw=0,
        reach=19,
        gap=0.035,
        rough=0.02,
    )
    for i in range(19):
        p.ground.box((-4.6, -0.03, -12.6 + 1.4 * i), (0.32, 0.06, 0.7), near(mul(plank, 0.7), 0.04), B)
    side = rgb("8f8a88")

    def wall(x, z, a, b, h=0):
        p.things.box((x, -1.6 + h, z), (a, 1.55, b), side if whole else mix(side, mossy, 0.25), B)

    for i in range(11):
        wall(13.7, -12.6 + i * 2.5, 0.32, 1.2, random.uniform(-0.02, 0.05))
        wall(-1.5 + i * 1.45, 13.7, 0.68, 0.32)
        wall(-1.5 + i * 1.45, -13.7, 0.68, 0.32)
    for i in range(11):
        for x in (-13.5, -9, -4.6):
            p.things.loft(
                [ring((x, h, -13 + i * 2.6), 0.17) for h in (-3, -0.1 if x > -13 else random.uniform(0.2, 1.2))],
                [mul(WOOD, 0.4), mul(WOOD, 0.85)],
                B,
                sides=7,
            )
    if whole:
        p.ship(-21.5, 5, 2, 1.55, -1.3, "8a4a3c", sails=None)
        p.ship(-22.5, -17, -4, 1.4, -1.3, "3f6f8a")
        p.ship(24, 21, 205, 1.5, -1.3, "7a5638")
        for x, z in ((-12.6, 10.6), (-12.6, 0), (-12.6, -10.6), (13, 11), (13, 3.6), (13, -4), (13, -11)):
            p.bollard(x, z, 0.6)
        for x, z in ((12.9, 12.9), (12.9, -12.9), (-12.9, 12.9), (-12.9, -12.9)):
            p.lantern(x, z, 3.0, 1.1)  # in the corners, out of the camera's way
        for x, z, s in (
            (11.6, 8.3, 0.5),
            (12.4, 7.4, 0.42),
            (-11.4, 6.4, 0.46),
            (-11.9, 7.6, 0.4),
            (4, 12.4, 0.45),
            (5.1, 12.2, 0.4),
        ):
            p.crate(x, z, s)
        p.crate(11.9, 7.9, 0.4, on=1)
        p.barrel(2.7, 12.3)
        p.barrel(-11.4, -7.2)
        p.barrel(-12.2, -6.2)
        p.sack(12.2, 5.9)
        p.coil(12, -7, 0.65)
        p.coil(-11.5, 3, 0.6)
        p.basket(-11.5, -3, 0.9, FISH)
    else:
        for x, z, yaw, r in (
            (-16.4, -5, 70, -14),
            (-17.3, 3.3, 110, 20),
            (17.2, 8, 20, 17),
            (4, 17.4, 95, -9),
            (-9, 18, 60, 24),
        ):  # what fell into the water
            for k in range(3):
                p.things.box(
                    (x + k * 0.5, -0.75 + 0.2 * k, z + k * 0.7),
                    (0.2, 0.06, 2.1),
                    near(mul(WOOD, 0.75), 0.15),
                    B,
                    turned=turn(r, yaw + 9 * k, 0),
                )
        for x, z, s, t in (
            (16.6, -7, 1.6, 0.8),
            (17.8, -4.6, 1.1, 0.7),
            (-17, 12, 1.8, 0.9),
            (9, -17.4, 1.9, 0.7),
            (12, -18.4, 1.3, 0.9),
            (-6, 18.6, 1.4, 0.7),
        ):
            p.rock(x, z, s, t, mix(ROCK, mossy, 0.3), sink=-0.9)
        for x, z in ((12.9, 11), (12.9, -11.4), (3, 12.8)):
            p.bollard(x, z, 0.55)
        p.lantern(12.9, 12.9, 2.9)
        p.lantern(12.9, -12.9, 2.6)
        p.lantern(-3.6, 13.2, 2.8)
        for x, z in ((11.8, -8.6), (12.5, -7.6), (6.2, 12.5)):
            p.crate(x, z, 0.42, colour=mul(WOOD, 0.85))
        p.barrel(12.4, 6.6, 0.45, mul(WOOD, 0.8))
        p.coil(11.9, 8.9, 0.6)
        p.barrel(0, 12.4, 0.45, mul(WOOD, 0.8))
        s = p.spot(12, 16.5, 205, 1.3)
        w = mul(WOOD, 0.8)  # a crane that nobody uses any more
        s.rod(p.things, (0, -3, 0), (0, 5.4, 0), 0.2, w)
        s.rod(p.things, (0, 5.2, -0.4), (0, 7.6, 4.6), 0.14, w)
        s.rod(p.things, (0, 2.4, 0), (0, 6.5, 2.5), 0.1, w)
        s.rod(p.things, (0, 7.5, 4.5), (0, 3.6, 4.5), 0.03, rgb("d9b983"))
        s.box(p.things, (0, 3.3, 4.5), (0.25, 0.3, 0.25), rgb("4b5068"))
        p.boat(-18.4, -1.5, 20, 1.5, "58a86a", -1.25)
        p.ribs(-27, 16, 60, 1.5, sink=-1.2, whole=0.5)
        for x, z in ((-14, 25), (-9, 27), (-4.5, 29), (0, 31)):  # posts of the half that is gone
            for d in (-1.6, 1.6):
                p.things.loft(
                    [ring((x + d, h, z), 0.19) for h in (-3, random.uniform(-0.6, 1.1))],
                    [mul(WOOD, 0.4), mul(WOOD, 0.8)],
                    B,
                    sides=7,
                )
    town = lambda x, z: -3 + 0.72 * (4 * step(29, 33, x + 0.12 * z) + 12 * step(44, 80, x + 0.1 * z))
    p.height = town
    for i, (x, z, yaw) in enumerate(
        (
            (33, 30, 228),
            (37, 22, 240),
            (40, 13, 255),
            (41, 4, 268),
            (41, -6, 275),
            (39, -16, 290),
            (39.5, -26, 300),
            (33, 39, 215),
        )
    ):
        p.house(
            x,
            z,
            yaw - 180,
            3,
            2.8,
            2.6,
            ("f0e7d4", "e8c9a0", "c8dbe0", "f2d7c8")[i % 4],
            ("c4574a", "4f7a9a", "a8563c")[i % 3],
            2 + i % 2,
            "7a5638" if i % 2 else None,
            p.far,
        )
    p.surface(
        p.ground,
        [26 + 2.5 * i for i in range(5)] + [41 + 5 * i for i in range(13)],
        [-70 + 9 * i for i in range(17)],
        town,
        lambda x, z: mix(rgb("a39a90"), mix(GRASS, MEADOW, 0.5 + 0.5 * noise(x * 0.2, z * 0.2)), step(42, 48, x)),
    )
    for _ in range(26):
        x, z = random.uniform(50, 84), random.uniform(-52, 58)
        p.tree(x, z, random.uniform(2.6, 4.2))
    p.height = height
    for x, z, s, t in ((-60, 60, 7, 1.6), (-74, 48, 5, 1.2), (-66, -52, 6, 1.4), (10, 84, 8, 1.5)):
        p.rock(x, z, s, t, sink=0.05, mesh=p.far)
    p.land(-14.5, 14.5, -14.5, 14.5, lambda x, y, z: y > -1)
    p.sea(-1.2, lambda x, z: 0.5 * step(17, 13, max(abs(x), abs(z))) + 0.4 * step(24, 29, x))
    return p


def wreck_bay():
    """Sand between black rocks, and the ships that found them."""

    def inland(x, z):
        return (
            17.5
            + 2.2 * noise(x * 0.35, z * 0.35, 2)
            - math.hypot(x * 0.9 + 3, z * 0.85 - 1)
            + 26 * step(10, 34, x)
            + 12 * step(12, 30, -z)
        )

    def height(x, z):
        s = inland(x, z)
        return (-2.4 + 2.1 * step(-9, 0, s) + 0.3 * step(-0.5, 3.4, s)) + away(x, z, 12, 17) * (
            0.25 * noise(x, z, 3) + 5.5 * step(20, 40, s) + 0.9 * noise(x * 0.4, z * 0.4, 8) * step(10, 20, s)
        )

    def colour(x, z):
        s = inland(x, z) + 0.8 * noise(x * 1.5, z * 1.5, 7)
        c = mix(rgb("9c8a74"), rgb("d9c8a4"), step(0.3, 3.2, s))
        c = mix(c, rgb("b9a88c"), 0.7 * step(0.1, 0.7, noise(x * 0.8, z * 0.8, 5)))
        c = mix(c, rgb("a89478"), 0.6 * step(0.25, 0.6, noise(x * 0.45 + 2, z * 0.5, 11)))  # still damp
        c = mix(
            c, rgb("7f7264"), 0.5 * step(0.25, 0.05, abs(s - 2.2 - 0.8 * noise(x * 0.6, z * 0.6, 3)))
        )  # what the last flood has left
        return mix(c, rgb("7d9468"), step(19, 26, s))

    p = Place("WreckBay", 41, height, colour)
    black = rgb("666a80")
    p.ribs(-16.5, 14.5, 38, 1.5, whole=0.42)
    p.ribs(16.8, 12.5, -52, 1.25, "7a6450", whole=0.55, tilt=(4, -20))
    p.ribs(-18.5, -8.5, 118, 1.15, "5f5248", whole=0.3)
    p.ribs(3, 24, 84, 1.5, whole=0.25, tilt=(-3, 9))
    s = p.ship(-2, 33, 68, 2.1, -1.0, "5f4a44", "b8a88c", None, 2, (7, 17), p.things)  # the one that doesn't lie still
    for side in (-1, 1):
        s.box(p.things, (side * 0.62, 1.8, -5.74), (0.24, 0.26, 0.03), rgb("8dffd8"), glow=1)
    for at, low, w in ((1.8, 2.0, 1.9), (-2.2, 3.4, 1.5)):
        p.far.sheet(
            [
                [
                    s(
                        (-1 + 2 * u) * w,
                        6.4 - (4.2 - low * 0.3 + 0.9 * math.sin(u * 11 + at)) * v,
                        at + 0.3 + 0.3 * math.sin(u * 4 + v * 3),
                    )
                    for u in (0, 0.17, 0.33, 0.5, 0.67, 0.83, 1)
                ]
                for v in (0, 0.5, 1)
            ],
            mul(rgb("cfc8b4"), 0.85),
            B,
            thick=0.03,
        )
    p.ship(-46, 40, 200, 1.7, -1.9, "5f5248", "a89878", None, 2, (16, -24))
    p.ship(-58, 4, 130, 1.6, -2.6, "5a4a44", "a89878", None, 1, (-14, 30))
    for i in range(34):
        a = random.uniform(-0.2, 3.4)
        r = random.uniform(20, 34)
        p.rock(r * math.sin(a), r * math.cos(a), random.uniform(0.9, 3.1), random.uniform(0.8, 1.8), black)
    for x, z, s, t in (
        (-30, 30, 3.4, 2.6),
        (-37, 22, 2.6, 1.9),
        (22, 34, 4.2, 2.3),
        (30, 25, 4.8, 2.0),
        (33, 8, 5, 1.8),
        (34, -10, 5, 2.1),
        (24, -26, 4.6, 1.7),
        (6, -33, 4.8, 1.6),
        (-14, -31, 4, 1.5),
        (-27, -21, 3.4, 2.2),
        (-52, 62, 7, 2.6),
        (4, 72, 8, 2.0),
        (-80, 30, 8, 2.4),
    ):
        p.rock(x, z, s, t, black)
    for x, z, s in (
        (-12.2, 4, 0.6),
        (-12.8, 2.9, 0.4),
        (12.6, -3, 0.7),
        (13.2, -4.6, 0.45),
        (7.2, 12.6, 0.6),
        (-6.4, -12.6, 0.6),
    ):
        p.rock(x, z, s, 0.8, black)
    for x, z in ((11.9, 5.4), (12.7, 6.3), (-4.4, 12.9), (-12.4, -3.4)):
        p.crate(x, z, 0.42, colour=mul(WOOD, 0.82))
    for x, z in ((-3.2, 13.1), (12.2, 3.8), (-11.9, -4.8)):
        p.barrel(x, z, 0.46, mul(WOOD, 0.78))
    s = p.spot(9.2, 13.2, 30, 1.1, 0.3)
    iron = rgb("4b5068")  # an anchor
    s.rod(p.things, (0, 0, 0), (0.9, 2.6, 0), 0.13, iron)
    s.rod(p.things, (0.5, 2.4, -0.6), (0.9, 2.2, 0.6), 0.09, iron)
    p.things.tube(
        [s(-1.15, 0.95, 0), s(-0.75, 0.15, 0), s(0, 0, 0), s(0.7, -0.3, 0), s(1.1, 0.1, 0)],
        [0.06, 0.14, 0.16, 0.14, 0.06],
        iron,
        B,
        sides=6,
    )
    for _ in range(150):
        a, r = random.uniform(0, 7), random.uniform(12, 30)
        x, z = r * math.sin(a), r * math.cos(a)
        if inland(x, z) > 3:
            p.tuft(x, z, random.uniform(0.7, 1.4), "d8d49a", "7d8a58")
    p.pebbles(150, 2, 14, (SHELL, WHITE, black, black, rgb("8f8478")))
    for x, z, yaw, l in (
        (-11.9, 9.4, 30, 3.2),
        (12.9, 9.2, 110, 2.4),
        (-9.4, -11.6, 70, 2.8),
        (8.4, -12.4, 15, 2.2),
        (13.8, -7.8, 60, 3),
    ):
        p.driftwood(x, z, yaw, l)
    for _ in range(70):  # weed
        a, r = random.uniform(0, 7), random.uniform(11.2, 16)
        p.tuft(r * math.sin(a), r * math.cos(a), random.uniform(0.5, 0.9), "8a7a3c", "4a5a34")
    ghost = rgb("8dffd8")
    for x, z, high in (
        (17.5, 2.5, 2.4),
        (14.6, 10.8, 2.1),
        (-17, 5.2, 2.3),
        (-13, -12.2, 2),
        (5, -17.3, 2.2),
        (-4, 17.4, 2.4),
    ):  # somebody still lights them
        s = p.spot(x, z, x * 40, 1, 0, 0.4)
        s.rod(p.things, (0, -0.2, 0), (0.25, high, 0), 0.08, rgb("5f5248"))
        s.rod(p.things, (0.24, high - 0.05, 0), (0.85, high + 0.05, 0), 0.05, rgb("5f5248"))
        p.lamp(s(0.8, high - 0.35, 0), 0.95, rgb("4b5068"), ghost)
        p.pool(x, z, 6, ghost, 0.6)
    p.land(keep=lambda x, y, z: y > -1.4)
    p.sea(-0.32, lambda x, z: step(-6, 0.4, inland(x, z)), "4a7f98", "8fc4c0")
    return p


def cliffs():
    """A meadow high above the sea, with the great lighthouse."""

    def edge(x, z):
        return 17.2 + 1.6 * noise(x * 0.4, z * 0.4, 6) - math.hypot(max(0, -x) * 1.0, 0) + 3 * math.sin(z * 0.07)

    def height(x, z):
        s = edge(x, z)
        return (-17 + 17 * step(-2.4, 0.1, s)) + away(x, z, 12, 18) * (
            0.3 * noise(x, z, 4) + 4.5 * step(14, 60, x) + 1.2 * noise(x * 0.3, z * 0.3, 2) * step(14, 26, x)
        ) * step(0, 2, s)

    def worn(x, z):
        return abs(x - 3 - 3 * math.sin(z * 0.1 + 0.6))

    def colour(x, z):
        if edge(x, z) < -0.05:
            return mix(rgb("e9e2d2"), rgb("b9b4b0"), step(-0.4, 0.7, noise(x * 2, z * 1.2 + height(x, z) * 0.8, 3)))
        c = mix(rgb("9ad45f"), rgb("63b558"), step(-0.6, 0.8, noise(x * 0.8, z * 0.8, 9)))
        return mix(PATH, c, step(-0.1, 0.8, worn(x, z) - 1.0 + 0.5 * noise(x * 2, z * 2, 2)))

    p = Place("Cliffs", 51, height, colour)
    p.lighthouse(9, 31, 1.25, False)
    p.house(16.5, 27, 10, 3, 2.4, 2.5, floors=1)

    def rim(z):
        x = -12
        while edge(x, z) > 0.9:
            x -= 0.1
        return x

    p.fence([(rim(z), z) for z in (-24, -20, -16, -12, -8, -4, 0, 4, 8, 12, 16, 20, 24)], 1.0, rgb("f2ead8"))
    for x, z, s, t in (
        (-11.8, 7.8, 0.8, 0.9),
        (-12.7, 6.6, 0.5, 0.7),
        (12.4, 5.8, 1.0, 0.8),
        (12.9, 4.2, 0.5, 0.9),
        (-9.6, -10.6, 0.8, 0.7),
        (8.6, 12.4, 0.7, 0.8),
        (19, 15, 2.2, 1.1),
        (22, -12, 2.4, 1.1),
        (-4, 25, 1.8, 1.2),
        (17, -20, 1.9, 1),
    ):
        p.rock(x, z, s, t, rgb("d6d2cc"))
    for x, z, s in (
        (22, 20, 2.6),
        (26, 24, 3.1),
        (29, 16, 3),
        (24, 5, 2.5),
        (31, 4, 3.3),
        (27, -5, 2.8),
        (33, -14, 3.2),
        (25, -20, 2.6),
        (18, -27, 2.8),
        (9, -31, 3),
        (30, 32, 3.4),
        (1, -28, 2.4),
        (37, 12, 3.6),
    ):
        p.tree(x, z, s)
    for x, z, s in (
        (13.2, 8.8, 0.8),
        (14, -6.5, 0.9),
        (13, -8.4, 0.6),
        (-3.6, 13.6, 0.7),
        (4.4, -13.4, 0.8),
        (17.4, 2, 1.0),
        (13.6, 23.8, 0.8),
        (19.6, 23.6, 0.9),
    ):
        p.bush(x, z, s)
    for x, z, s, t in (
        (-34, 30, 5, 3.4),
        (-42, 44, 7, 3.0),
        (-36, -26, 5, 3.2),
        (-70, 10, 8, 2.4),
        (-90, 70, 12, 2.2),
        (-26, 66, 7, 3.4),
    ):
        s_ = p.height
        p.height = lambda x, z: -17
        p.rock(x, z, s, t, rgb("e2dccf"), 0)
        p.height = s_
    p.ship(-70, 38, 120, 2.0, -16.6)
    p.ship(-110, -20, 60, 2.2, -16.6, "4f6f8a")
    for _ in range(700):
        x, z = random.uniform(-16, 24), random.uniform(-22, 26)
        if edge(x, z) > 1 and worn(x, z) > 1.4:
            p.tuft(x, z, random.uniform(0.6, 1.3) * (1 if math.hypot(x, z) > 5 else 0.6))
    for _ in range(190):
        x, z = random.uniform(-14, 18), random.uniform(-18, 22)
        if edge(x, z) > 1 and worn(x, z) > 1.4:
            p.flower(x, z, random.choice((WHITE, GOLD, rgb("b58ff0"), rgb("f58fb0"))))
    p.surface(
        p.ground,
        [-23 + 0.5 * i for i in range(26)],
        [-60 + 1.5 * i for i in range(84)],
        height,
        colour,
        lambda x, y, z: y > -16.9 and x < -10,
    )
    p.land(-11, 90, -95, 110)
    p.sea(-16.4, lambda x, z: step(30, 17, -x), "2a86c0", "7fe4dc")
    return p


def church():
    """What the sea has left of a church. Its floor is wet, its roof is gone, and something glows in the windows."""
    stone, deep, moss = rgb("9fb4b4"), rgb("5f8088"), rgb("6f9f7c")
    p = Place("DeepChurch", 61, lambda x, z: -0.07, lambda x, z: rgb("4f6a70"))

    def tile(x, z):
        return (
            mix(stone, mix(deep, moss, 0.5), 0.2 + 0.5 * step(-0.3, 0.8, noise(x * 0.5, z * 0.5, 5)))
            if abs(x) > 2.1
            else mix(rgb("a8565c"), deep, 0.3 * (1 + noise(x, z, 2)))
        )

    p.slabs(lambda x, z: abs(x) < 15.5 and -27 < z < 27, 1.3, 1.3, tile, reach=27, gap=0.045)
    p.mark(4.6, 0.34, rgb("c9a85a"))
    p.mark(4.15, 0.14, rgb("e0c880"))
    far = p.far
    glass = (rgb("6fe8ff"), rgb("8f9cff"), rgb("7dffc8"), rgb("ffd98a"))
    for i, z in enumerate(range(-24, 25, 8)):
        for side in (-1, 1):
            x = side * 15.4
            broken = (i * 2 + (side > 0)) in (3, 8, 11)
            p.column(x, z, 3.2 + 1.7 * (i % 3) if broken else 9, 1.25, stone, broken)
            s = Spot(side * 17, 0, z + 4, 90 * side)
            w = mul(stone, 0.8)  # the wall behind, with a tall window
            if i < 6:
                s.box(far, (-2.7, 6, 0), (1.35, 6.2, 0.5), near(w, 0.05))
                s.box(far, (2.7, 6, 0), (1.35, 6.2, 0.5), near(w, 0.05))
                s.box(far, (0, 1.1, 0), (1.4, 1.3, 0.5), near(w, 0.05))
                s.box(far, (0, 11.2, 0), (1.4, 1.2, 0.5), near(w, 0.05))
                for k in range(5):
                    c = glass[(i + k) % 4]
                    wide = 1.22 if k < 4 else 0.7
                    s.box(far, (0, 3.2 + 1.5 * k, 0.12), (wide, 0.7, 0.05), mul(c, 0.8), glow=0.75)
                for h in range(6):
                    s.box(far, (0, 2.42 + 1.5 * h, 0.0), (1.35, 0.06, 0.2), mul(w, 0.6))
                s.box(far, (0, 6, 0.0), (0.06, 4, 0.2), mul(w, 0.6))
                if not broken and (i * 2 + (side > 0)) not in (1, 6, 9):
                    p.arch((x, 8.6, z), (x, 8.6, z + 8), 2.6, 0.42, stone, far)
        if i in (1, 2, 4, 6):
            p.arch((-15.4, 9.2, z), (15.4, 9.2, z), 6.5, 0.5, stone, far, (0.42, 1, 0.3, 1)[(1, 2, 4, 6).index(i)], 16)
    for z, side in ((27, 1), (-27, -1)):
        s = Spot(0, 0, z, 180 if side > 0 else 0)
        w = mul(stone, 0.78)
        yaw = 0
        for a in (-1, 1):
            s.box(far, (a * 11.5, 7, 0), (6, 7.4, 0.6), near(w, 0.04))
            s.box(far, (a * 4.6, 2.2 if side > 0 else 7, 0), (1.1, 2.4 if side > 0 else 7, 0.6), near(w, 0.04))
        if side > 0:  # the rose
            for k in range(16):
                a = k * math.pi / 8
                s.box(
                    far,
                    (4.6 * math.cos(a), 9.2 + 4.6 * math.sin(a), 0),
                    (0.98, 0.5, 0.6),
                    near(w, 0.06),
                    turned=(0, 0, math.degrees(a) + 90),
                )
                for r, g in ((3.2, 0.62), (1.7, 0.42)):
                    s.box(
                        far,
                        (r * math.cos(a), 9.2 + r * math.sin(a), 0.05),
                        (g, 0.55, 0.06),
                        glass[k % 4],
                        turned=(0, 0, math.degrees(a) + 90),
                        glow=0.9,
                    )
            s.box(far, (0, 9.2, -0.5), (6, 6, 0.2), w)
            s.box(far, (0, 9.2, 0.1), (0.7, 0.7, 0.08), GOLD, glow=1)
            s.box(far, (0, 2.2, 0), (4.4, 2.3, 0.6), near(w, 0.04))
            s.box(far, (0, 15, 0), (6, 1.0, 0.6), near(w, 0.04))
        else:
            s.box(far, (0, 10.4, 0), (3.6, 4, 0.6), near(w, 0.04))
    m = p.things
    s = p.spot(0, 21.5, 0, 1.2)
    s.box(m, (0, 0.2, 0), (5, 0.25, 2.6), stone)
    s.box(m, (0, 0.55, 0.3), (4.2, 0.25, 1.9), mul(stone, 1.05))
    s.box(m, (0, 1.3, 0.6), (1.5, 0.6, 0.6), rgb("d8d2b8"))
    s.box(m, (0, 1.95, 0.6), (1.75, 0.08, 0.75), GOLD)  # altar, bell
    b = Spot(0, 8.6, 19, 12, 1.5)
    bronze = rgb("c99a4a")
    m.loft(
        [
            ring(b(0, h, 0), r * 1.5)
            for h, r in ((0, 1.15), (0.15, 1.02), (0.8, 0.72), (1.5, 0.6), (1.8, 0.35), (1.85, 0.05))
        ],
        [mul(bronze, 0.7), bronze, bronze, mix(bronze, WHITE, 0.15), bronze, bronze],
        B,
        sides=14,
    )
    m.blob(b(0, -0.1, 0), 0.28 * 1.5, mul(bronze, 0.6), B)
    b.rod(m, (0, 1.8, 0), (0, 4.6, 0), 0.06, rgb("d9b983"))
    for i in range(4):
        for side in (-1, 1):  # pews, some on their side
            s = p.spot(
                side * (12.6 + 0.3 * random.random()), -10.5 + i * 6.7, 90 * side + random.uniform(-14, 14), 1, 0, 1.2
            )
            w = near(rgb("7a5a48"), 0.1)
            fallen = 0 if (i + (side > 0)) % 3 else 78
            s.box(m, (0, 0.48, 0), (1.2, 0.05, 0.3), w, turned=(fallen, 0, 0))
            s.box(m, (0, 0.8 - 0.5 * (fallen > 0), 0.3), (1.2, 0.38, 0.05), w, turned=(fallen / 6, 0, 0))
            [s.box(m, (a, 0.3, 0), (0.06, 0.3, 0.3), mul(w, 0.8)) for a in (-1.1, 1.1)]
    for _ in range(26):
        a, r = random.uniform(0, 7), random.uniform(12, 15.5)
        x, z = r * math.sin(a), r * math.cos(a) * 1.4
        p.rock(x, z, random.uniform(0.25, 0.7), 0.8, stone)
    coral = (rgb("f58f8a"), rgb("ffb46a"), rgb("b58ff0"), rgb("6fd8c0"))
    for _ in range(30):
        a, r = random.uniform(0, 7), random.uniform(12.2, 16)
        x, z = r * math.sin(a), r * math.cos(a) * 1.5
        c = random.choice(coral)
        for k in range(5):
            t = random.uniform(0, 7)
            h = random.uniform(0.4, 1.3)
            m.tube(
                [
                    (x, -0.1, z),
                    (x + 0.15 * math.cos(t), h * 0.5, z + 0.15 * math.sin(t)),
                    (x + 0.42 * math.cos(t), h, z + 0.42 * math.sin(t)),
                ],
                [0.1, 0.08, 0.05],
                [mul(c, 0.6), c, mix(c, WHITE, 0.4)],
                B,
                sides=5,
            )
    for x, z, yaw in (
        (-9.5, 26.2, 180),
        (9.5, 26.2, 180),
        (-5.6, -26.2, 0),
        (5.6, -26.2, 0),
        (-11, -26.2, 0),
        (11, -26.2, 0),
    ):
        p.banner(x, z, yaw, mul(rgb("8a4a5c"), random.uniform(0.8, 1.1)), 4.6, rgb("c9a85a"), 1.9)
    for _ in range(46):
        side, z = random.choice((-1, 1)), random.uniform(-25, 25)
        p.kelp(side * random.uniform(16, 16.5), z, random.uniform(1.6, 4.8))
    for _ in range(110):  # the walls' stones
        side, k = random.choice((-1, 1)), random.randrange(6)
        s = Spot(side * 17, 0, -20 + 8 * k, 90 * side)
        s.box(
            far,
            (random.choice((-1, 1)) * random.uniform(2, 3.5), random.randrange(1, 22) * 0.52 + 0.26, -0.5),
            (random.uniform(0.35, 0.6), 0.24, 0.04),
            near(mul(stone, 0.8), 0.16),
        )
    for x, z in ((-12, 5.6), (12, -5.4), (-11.6, -9), (11.8, 9.6)):
        p.lamp((x, 1.5, z), 1.3, rgb("4b5068"), rgb("a8ffe8"))
        p.pool(x, z, 5.5, rgb("a8ffe8"), 0.5)
        p.things.tube([(x, -0.1, z), (x, 1.2, z)], [0.09, 0.05], rgb("4b5068"), B, sides=6)
    p.land(-17, 17, -28, 28)
    p.surface(
        p.water,
        spaced(-60, 60, 18, 12),
        spaced(-70, 70, 18, 12),
        lambda x, z: -0.25,
        lambda x, z: rgb("3f7f8c"),
        lambda x, y, z: abs(x) > 15 or abs(z) > 26,
    )
    return p


def mine():
    """A cave with rails, props and glowing crystals."""
    rock = rgb("7a6a74")
    p = Place(
        "Mine",
        71,
        lambda x, z: away(x, z, 12.5, 20) * (1.2 + 0.5 * noise(x, z)) - 0.02,
        lambda x, z: mix(
            mix(rgb("a58d7c"), rgb("8a7470"), 0.5 + 0.5 * noise(x * 1.1, z * 1.1, 3)),
            rgb("6f5f68"),
            0.7 * step(0.2, 0.7, noise(x * 0.6, z * 0.6, 8)),
        ),
    )
    rows = []
    for i in range(8):
        h = i / 7
        rows.append([])
        for k in range(37):
            a = k * math.pi / 18
            k_ = k % 36
            bump = 1 + 0.10 * math.sin(k_ * 1.7 + i * 2.3) + 0.07 * math.sin(k_ * 0.7 - i * 3.1)
            r = (18.6 - 13.5 * h**3.2) * bump
            rows[-1].append((r * math.sin(a), -0.6 + 12.5 * h**0.8 + 0.4 * math.sin(k_ * 2.1 + i), r * math.cos(a)))
    points = [q for row in rows for q in row]
    w = 37
    faces = [(i * w + k, i * w + k + 1, (i + 1) * w + k + 1, (i + 1) * w + k) for i in range(7) for k in range(36)]
    top = len(points)
    points.append((0, 13, 0))
    faces += [(7 * w + k, 7 * w + k + 1, top) for k in range(36)]

    def paint(q):
        return mix(
            mix(rock, rgb("5a4f68"), step(2, 10, q[1])),
            rgb("b08f6a"),
            0.75 * step(0.25, 0.6, noise(q[0] * 0.5 + q[1], q[2] * 0.5, 4)) * step(8, 2, q[1]),
        )

    p.far.put(points, faces, paint, B, False, inside=True)
    glow = (rgb("6fe8ff"), rgb("b58fff"), rgb("7dffc8"))

    def crystals(x, z, size, c, y=None, down=False):
        if not down:
            p.pool(x, z, 2.2 + 2.4 * size, mix(c, WHITE, 0.25), 0.8)
        y = p.height(x, z) if y is None else y
        for k in range(6):
            a = k * 1.05 + x
            lean = 0.15 + 0.5 * (k > 0)
            h = size * (1.7 if k == 0 else random.uniform(0.7, 1.2))
            d = -1 if down else 1
            q = (x + lean * h * math.cos(a), y + d * h, z + lean * h * math.sin(a))
            r = size * 0.2
            mid = mix((x + 0.2 * math.cos(a) * size, y - d * 0.1, z + 0.2 * math.sin(a) * size), q, 0.72)
            p.far.loft(
                [
                    ring((x + 0.2 * math.cos(a) * size, y - d * 0.1, z + 0.2 * math.sin(a) * size), r * 0.7),
                    ring(mid, r),
                    ring(q, 0.01),
                ],
                [mul(c, 0.55), c, mix(c, WHITE, 0.6)],
                B,
                sides=5,
                smooth=False,
                glow=0.72,
            )

    for i, (x, z, yaw) in enumerate(circle(16.2, 13, 0.3)):
        crystals(x, z, random.uniform(0.7, 1.5), glow[i % 3])
    for i, (x, z, yaw) in enumerate(circle(9.5, 7, 0.5)):
        crystals(x, z, random.uniform(0.8, 1.3), glow[(i + 1) % 3], 10.2, True)
    for x, z, yaw in circle(17, 6):  # props and the tunnels between them
        s = p.spot(x * 0.98, z * 0.98, yaw, 1.1)
        c = near(WOOD)
        m = p.things
        for a in (-1.7, 1.7):
            s.box(m, (a, 1.9, 0), (0.2, 2.2, 0.2), c)
        s.box(m, (0, 4.1, 0), (2.3, 0.22, 0.24), near(WOOD))
        s.box(m, (-1.2, 3.5, 0), (0.12, 0.7, 0.12), c, turned=(0, 0, 45))
        s.box(m, (1.2, 3.5, 0), (0.12, 0.7, 0.12), c, turned=(0, 0, -45))
        s.box(m, (0, 1.9, 0.35), (1.65, 2.1, 0.05), rgb("1c1626"))
        p.lamp(s(0, 3.45, -0.2), 1.2, rgb("4b5068"))
        p.pool(x * 0.86, z * 0.86, 7, strong=0.75)
    for i in range(48):  # rails across the cave, and a cart
        x = -18 + i * 0.77
        p.ground.box(
            (x, p.height(x, 0) * 0.6 + 0.005, 11.9 + 0.04 * x * x * 0.1),
            (0.13, 0.035, 0.85),
            near(mul(WOOD, 0.8), 0.12),
            B,
        )
    for d in (-0.5, 0.5):
        p.things.tube(
            [(x, p.height(x, 12) * 0.6 + 0.09, 11.9 + d + 0.004 * x * x) for x in range(-18, 19, 3)],
            [0.05] * 13,
            rgb("8f93a8"),
            B,
            sides=5,
        )
    s = Spot(5.4, 0.1, 12.0, 90, 1.0)
    iron = rgb("5a5f78")
    s.shape(
        p.things,
        [
            (-0.75, 0.4, -0.9),
            (0.75, 0.4, -0.9),
            (0.75, 0.4, 0.9),
            (-0.75, 0.4, 0.9),
            (-1, 1.45, -1.2),
            (1, 1.45, -1.2),
            (1, 1.45, 1.2),
            (-1, 1.45, 1.2),
        ],
        [(0, 1, 2, 3), (0, 4, 5, 1), (1, 5, 6, 2), (2, 6, 7, 3), (3, 7, 4, 0), (7, 6, 5, 4)],
        iron,
    )
    for a in (-1, 1):
        for b in (-0.6, 0.6):
            p.things.loft(
                [
                    (s(a * 0.55, 0.3, b), rotate(s.turned, (0, 0.26, 0)), rotate(s.turned, (0, 0, 0.26))),
                    (s(a * 0.68, 0.3, b), rotate(s.turned, (0, 0.26, 0)), rotate(s.turned, (0, 0, 0.26))),
                ],
                rgb("39405e"),
                B,
                sides=9,
            )
    for k in range(12):
        a = k * 2.4
        p.things.blob(
            s(
                0.5 * math.cos(a) * (k / 12) ** 0.5 * 1.3,
                1.5 + 0.2 * (1 - k / 12),
                0.7 * math.sin(a) * (k / 12) ** 0.5 * 1.3,
            ),
            0.3,
            GOLD if k % 3 else rgb("e8b04a"),
            B,
            around=6,
            down=4,
            smooth=False,
        )
    for x, z in ((-12, 7), (-12.8, 6), (11.6, -8), (12.6, -7.2), (-6, -12.5)):
        p.crate(x, z, 0.42)
    for x, z in ((-12.8, 4.7), (12.9, -5.6), (-4.8, -12.8)):
        p.barrel(x, z)
    for x, z, yaw in circle(13.6, 17, 0.2):
        p.rock(
            x + random.uniform(-0.6, 0.6),
            z + random.uniform(-0.6, 0.6),
            random.uniform(0.35, 0.95),
            random.uniform(0.7, 1.2),
            mix(rock, rgb("a89090"), 0.3),
        )
    p.pebbles(170, 1.5, 13.5, (rock, rgb("8f7f88"), rgb("b08f6a"), rgb("5f5468")), 0.1)
    for x, z in ((-11.4, 8.2), (10.4, -9.6)):  # pickaxes
        s = p.spot(x, z, 40, 1, 0)
        s.rod(p.things, (0, 0.05, 0), (0.5, 1.3, 0), 0.05, WOOD)
        p.things.tube(
            [s(0.05, 1.05, 0), s(0.5, 1.32, 0), s(1.0, 1.3, 0)], [0.02, 0.07, 0.02], rgb("b9bcd0"), B, sides=5
        )
    p.land(-21, 21, -21, 21)
    return p


def arena():
    """Sand within ropes, and a crowd that wants to see something."""
    p = Place(
        "Arena",
        81,
        lambda x, z: -0.01,
        lambda x, z: mix(rgb("dcc39c"), rgb("c4a478"), 0.5 + 0.5 * noise(x * 0.9, z * 0.9, 6))
        if math.hypot(x, z) < 11.9
        else rgb("a08868"),
    )
    m, far = p.things, p.far
    posts = [(x, z) for x, z, _ in circle(11.9, 24)]
    for r in (4.6, 9.8):
        p.mark(r, 0.16, rgb("f4ead6"))
    p.pebbles(60, 2, 11, (rgb("b89a70"), rgb("e8d8b8")), 0.06)
    for (x, z), (u, w) in zip(posts, posts[1:] + posts[:1]):
        c = near(rgb("b5623f"), 0.05)
        yaw = math.degrees(math.atan2(u - x, w - z)) + 90
        m.box(((x + u) / 2, 0.45, (z + w) / 2), (1.56, 0.45, 0.09), c, B, turned=turn(0, yaw))
        m.box(((x + u) / 2, 0.93, (z + w) / 2), (1.6, 0.05, 0.1), rgb("f0d9a0"), B, turned=turn(0, yaw))
        m.loft([ring((x, 0, z), 0.15), ring((x, 1.25, z), 0.13), ring((x, 1.4, z), 0.03)], rgb("f0d9a0"), B, sides=7)
    skins, clothes = (rgb("f2c9a4"), rgb("d9a57c"), rgb("8a5a3c"), rgb("e8b48a")), (
        RED,
        BLUE,
        GREEN,
        GOLD,
        WHITE,
        rgb("b58ff0"),
        rgb("f08a3c"),
        rgb("4fa8a8"),
    )
    steps = 6
    for k in range(steps):
        r = 16.6 + k * 1.35
        high = 0.55 + k * 0.78
        for x, z, yaw in circle(r, 40):
            if abs((yaw + 4.5) % 90 - 4.5) < 5:
                continue  # the stairs
            c = near(rgb("c9a878") if k % 2 else rgb("b8946a"), 0.04)
            wide = r * math.tan(math.pi / 40) + 0.02
            far.box((x, high / 2, z), (wide, high / 2, 0.68), c, B, turned=turn(0, yaw))
            for a in (-0.5, 0.5):
                if random.random() < 0.2:
                    continue
                s = Spot(x, high, z, yaw + 180 + random.uniform(-16, 16), random.uniform(0.92, 1.12))
                q = a * wide
                c = near(random.choice(clothes), 0.1)
                up = random.random() < 0.3
                far.loft(
                    [
                        ring(s(q, 0, 0.1), 0.27, 0.22),
                        ring(s(q, 0.45, 0.05), 0.25, 0.2),
                        ring(s(q, 0.62, 0.05), 0.12, 0.1),
                    ],
                    [mul(c, 0.7), c, c],
                    B,
                    sides=5,
                    closed=(False, False),
                )
                far.blob(s(q, 0.84, 0.05), 0.22 * s.size, random.choice(skins), B, around=5, down=3)
                far.blob(
                    s(q, 0.9, -0.0),
                    (0.235, 0.2, 0.235),
                    near(random.choice((rgb("5a3c28"), rgb("2c2430"), rgb("d9a040"), rgb("a84a2c"))), 0.1),
                    B,
                    around=5,
                    down=3,
                )
                if up:
                    for d in (-0.24, 0.24):
                        far.tube([s(q + d, 0.5, 0.05), s(q + d * 1.5, 0.95, 0.12)], [0.07, 0.06], c, B, sides=4)
    for x, z, yaw in circle(26.2, 40):
        far.box((x, 3.4, z), (2.1, 3.4, 0.3), near(rgb("d8c4a0"), 0.04), B, turned=turn(0, yaw))
    for i, (x, z, yaw) in enumerate(circle(25.6, 20, 0.5)):
        p.banner(x, z, yaw + 180, (RED, BLUE, GREEN, rgb("8a5ab8"))[i % 4], 9.6, size=1.1)
    for i, (x, z, yaw) in enumerate(circle(15.9, 12, 0.5)):
        p.lantern(x, z, 2.3, 0.9)
    tops = [(x, 9.4, z) for x, z, _ in circle(25.4, 20, 0.5)]
    for a, b in zip(tops, tops[1:] + tops[:1]):
        p.bunting(a, b, (GOLD, WHITE, RED, BLUE), 1.1, 0.6)
    for yaw in (0, 90, 180, 270):  # gates
        s = Spot(20 * math.sin(math.radians(yaw)), 0, 20 * math.cos(math.radians(yaw)), yaw + 180)
        for a in (-1.75, 1.75):
            s.box(far, (a, 2.6, -5.2), (0.35, 2.6, 0.5), STONE)
        s.box(far, (0, 5.4, -5.2), (2.4, 0.4, 0.6), rgb("d8c4a0"))
        s.box(far, (0, 2.6, -5.6), (1.5, 2.6, 0.05), rgb("5a3c34"))
    for x, z in ((12.9, 4), (13.3, 5.2), (-13, -4.2)):
        p.barrel(x, z)
    for x, z in ((-13.2, 4.6), (4.4, -13.2)):
        p.crate(x, z, 0.42)
    p.land(-40, 40, -40, 40)
    return p


def duel():
    """A round floor on a rock in the sea, between old stones."""

    def height(x, z):
        r = math.hypot(x, z)
        return -0.05 - 3.4 * step(18.4 + 1.4 * noise(x * 0.4, z * 0.4, 3), 22 + noise(x * 0.4, z * 0.4, 3), r)

    p = Place(
        "Duel",
        91,
        height,
        lambda x, z: mix(
            mix(GRASS, MEADOW, 0.5 + 0.5 * noise(x, z, 3)),
            rgb("8f93a8"),
            step(17.6, 19.4, math.hypot(x, z) + noise(x, z, 5)),
        ),
    )
    marble, dark = rgb("d8d2cc"), rgb("7f86a8")
    for k in range(9):
        r, n = 0.75 + k * 1.42, max(5, round((0.75 + k * 1.42) * 4.2))
        for i in range(n):
            a, b = 2 * math.pi * (i + 0.5 * (k % 2)) / n, 2 * math.pi * (i + 1 + 0.5 * (k % 2)) / n
            g = 0.035 / r
            c = near(
                GOLD
                if k == 3 and i % 4 == 0
                else dark
                if k in (3, 7)
                else mix(marble, rgb("b8bcc8"), 0.5 + 0.5 * noise(r * math.sin(a), r * math.cos(a), 4)),
                0.05,
            )
            corner = lambda t, s: (s * math.sin(t), random.uniform(-0.006, 0.006), s * math.cos(t))
            p.flat(
                p.ground,
                [corner(a + g, r - 0.68), corner(a + g, r + 0.68), corner(b - g, r + 0.68), corner(b - g, r - 0.68)],
                c,
            )
    p.flat(p.ground, [(0.05 * math.sin(a), 0.01, 0.05 * math.cos(a)) for a in (0, 2, 4)], GOLD)
    for i, (x, z, yaw) in enumerate(circle(12.9, 32)):
        p.things.box((x, 0.02, z), (1.22, 0.16, 0.28), near(dark, 0.05), B, turned=turn(0, yaw))
    old = rgb("9aa0b4")
    for i, (x, z, yaw) in enumerate(circle(16.9, 12, 0.5)):
        s = p.spot(x, z, yaw, 1.25, 0.2, 0.9)
        bears = i % 4 < 2
        h = 2.4 if bears else random.uniform(1.7, 2.2)
        tilt = 0 if bears else random.uniform(-7, 7)
        c = near(old, 0.07)
        m = p.things
        s.box(m, (0, h, 0), (0.72, h, 0.42), c, turned=(0, 0, tilt), taper=0.86)
        if i % 4 == 0:
            u, w, _ = circle(16.9, 12, 0.5)[i + 1]
            m.box(((x + u) / 2, 6.2, (z + w) / 2), (5.5, 0.42, 0.6), near(old, 0.05), B, turned=turn(0, yaw + 15))
        for k in range(3):
            s.box(
                p.far,
                (0, 0.9 + k * 0.95, -0.44),
                (0.1 + 0.14 * (k % 2), 0.26, 0.03),
                rgb("8ff0ff"),
                turned=(0, 0, 45 * (k != 1)),
                glow=0.85,
            )
    for x, z, yaw in circle(13.9, 4, 0.5):  # fires
        s = p.spot(x, z, yaw, 1, 0, 0.7)
        p.pool(x, z, 6, rgb("ffb060"))
        m = p.things
        iron = rgb("4b5068")
        m.loft(
            [
                ring(s(0, h, 0), r)
                for h, r in ((0, 0.5), (0.2, 0.34), (0.9, 0.2), (1.1, 0.55), (1.35, 0.66), (1.35, 0.5), (1.2, 0.4))
            ],
            iron,
            B,
            sides=9,
        )
        for k in range(6):
            a = k * 1.05
            h = random.uniform(0.5, 1.1)
            m.loft(
                [
                    ring(s(0.25 * math.cos(a), 1.2, 0.25 * math.sin(a)), 0.2),
                    ring(s(0.2 * math.cos(a), 1.2 + h * 0.4, 0.2 * math.sin(a)), 0.16),
                    ring(s(0.05 * math.cos(a), 1.2 + h, 0.05 * math.sin(a)), 0.01),
                ],
                [rgb("ff8a2c"), rgb("ffb83c"), rgb("fff0a0")],
                B,
                sides=5,
                glow=1,
            )
    for _ in range(260):
        a, r = random.uniform(0, 7), random.uniform(13.4, 18.6)
        p.tuft(r * math.sin(a), r * math.cos(a), random.uniform(0.7, 1.3))
    for x, z, yaw in circle(19.6, 15, 0.2):
        p.rock(x, z, random.uniform(0.8, 1.9), random.uniform(0.8, 1.4))
    for x, z, s, t in (
        (-50, 50, 6, 2.4),
        (-38, 64, 8, 1.6),
        (58, 40, 9, 1.9),
        (48, -44, 7, 2.2),
        (-62, -34, 8, 1.8),
        (10, 92, 12, 1.6),
        (-92, 12, 10, 1.3),
    ):
        p.rock(x, z, s, t, mesh=p.far, sink=0.4)
    p.land(-24, 24, -24, 24)
    p.sea(-1.6, lambda x, z: step(27, 19, math.hypot(x, z)))
    return p


def league():
    """The deck of a great ship on the open sea."""

    def inside(x, z):
        return abs(x) < 13.4 and -19 < z < 21 and abs(x) < 13.4 - max(0, z - 11) * 0.62

    p = Place("League", 101, lambda x, z: -0.05 if inside(x, z) else -6, lambda x, z: rgb("7a5a40"))
    wood, red, gold = rgb("cf9f6c"), rgb("a8443c"), rgb("f0c860")
    m, far = p.things, p.far
    p.slabs(
        inside,
        3.4,
        0.42,
        lambda x, z: mix(wood, rgb("b5814f"), 0.5 + 0.5 * noise(x * 3, z * 0.4, 4)),
        yaw=90,
        reach=24,
        gap=0.025,
        rough=0.006,
    )
    p.mark(5, 0.3, rgb("f3e6c8"))
    p.mark(5.35, 0.16, RED)
    p.mark(1.2, 0.2, rgb("f3e6c8"))
    hull = [(13.6, -19), (13.6, -11), (13.6, -3), (13.6, 5), (13.6, 11), (10.6, 16), (7.5, 21), (0, 23.5)]
    hull += [(-x, z) for x, z in hull[-2::-1]]
    for (x, z), (u, w) in zip(hull, hull[1:]):
        n = max(1, round(math.dist((x, z), (u, w)) / 2))
        yaw = math.degrees(math.atan2(u - x, w - z))
        l = math.dist((x, z), (u, w))
        m.box(((x + u) / 2, 1.05, (z + w) / 2), (0.16, 0.08, l / 2 + 0.1), gold, B, turned=turn(0, yaw))
        far.box(((x + u) / 2, -2.2, (z + w) / 2), (0.25, 2.35, l / 2 + 0.1), near(red, 0.04), B, turned=turn(0, yaw))
        far.box(((x + u) / 2, 0.14, (z + w) / 2), (0.3, 0.1, l / 2 + 0.12), gold, B, turned=turn(0, yaw))
        for i in range(n):
            q = mix((x, z), (u, w), (i + 0.5) / n)
            m.loft(
                [
                    ring((q[0], h, q[1]), r)
                    for h, r in ((0.1, 0.13), (0.35, 0.08), (0.6, 0.14), (0.85, 0.08), (1.0, 0.12))
                ],
                rgb("f6ecd4"),
                B,
                sides=7,
            )
    s = Spot(0, 0, -21.5, 0)
    s.box(far, (0, 1.6, 0), (13.4, 1.6, 2.6), mul(wood, 0.9))
    s.box(far, (0, 3.28, 0), (13.7, 0.1, 2.8), gold)  # the cabin behind
    for a in range(-5, 6):
        s.box(far, (a * 2.3, 1.8, 2.62), (0.55, 0.72, 0.05), LIT, glow=0.75)
        s.box(far, (a * 2.3, 1.8, 2.68), (0.05, 0.75, 0.04), red)
    s.box(far, (0, 1.3, 2.66), (0.75, 1.3, 0.08), rgb("6b4a34"))
    for x in (-11, 11):
        for k in range(6):
            far.box((x, 0.28 + k * 0.52, -18.2 - k * 0.38 + 1.9), (1.5, 0.26, 0.3), near(wood, 0.05), B)
    for at, high, turned in ((17.2, 22, 0), (-18.4, 24, 0)):  # masts stand outside the ring
        m.loft(
            [ring((0, h, at), r) for h, r in ((0, 0.62), (1.2, 0.46), (high, 0.24))],
            [mul(wood, 0.7), mul(wood, 0.85), wood],
            B,
            sides=10,
        )
        for h, w in ((9.5, 9), (17, 6.2)):
            far.tube([(-w, h, at), (0, h + 0.1, at), (w, h, at)], [0.12, 0.24, 0.12], mul(wood, 0.75), B, sides=6)
        for top, low, w, c in ((16.8, 10.2, 6, WHITE), (9.3, 4.6 if at > 0 else 5.2, 8.4, WHITE)):
            far.sheet(
                [
                    [
                        (
                            (-1 + 2 * u) * w * (0.9 + 0.1 * v),
                            top + (low - top) * v,
                            at + 0.3 + 1.9 * math.sin(math.pi * v) * (1 - (2 * u - 1) ** 2 * 0.7),
                        )
                        for u in (0, 0.12, 0.25, 0.36, 0.37, 0.5, 0.63, 0.64, 0.75, 0.88, 1)
                    ]
                    for v in (0, 0.2, 0.39, 0.4, 0.5, 0.6, 0.61, 0.8, 1)
                ],
                lambda v, u: RED if abs(u - 0.5) < 0.135 or 0.395 < v < 0.605 else c,
                B,
                thick=0.03,
            )
        p.flag((0, high, at), 90, RED, 2)
        for side in (-1, 1):  # shrouds
            for k in range(4):
                far.tube(
                    [(side * (12.9 if at < 10 else 8.4), 0.9, at - 1.2 + k * 0.8), (side * 0.3, 15.5, at)],
                    [0.035] * 2,
                    rgb("d9b983"),
                    B,
                    sides=4,
                )
    for x, z in ((12.2, 8.6), (12.4, 7.3), (-12.3, -8), (-12.3, -9.3)):
        p.barrel(x, z)
    for x, z in ((-12.2, 8.2), (12.2, -8.4)):
        p.crate(x, z, 0.46)
    p.crate(-12.1, 8.3, 0.4, on=1)
    p.coil(12, -11, 0.7)
    p.coil(-12, 11, 0.7)
    for z in (-5.4, 0, 5.4):  # guns
        for side in (-1, 1):
            s = p.spot(side * 12.4, z, 90 * side, 1, 0, 1)
            iron = rgb("4b5068")
            s.box(m, (0, 0.36, -0.1), (0.36, 0.2, 0.62), near(rgb("8a4a34")))
            m.tube(
                [s(0, 0.72, -0.75), s(0, 0.72, -0.6), s(0, 0.72, 0.2), s(0, 0.72, 0.95), s(0, 0.72, 1.02)],
                [0.12, 0.27, 0.24, 0.19, 0.24],
                iron,
                B,
                sides=9,
            )
    for a, b in (
        ((0, 15, 17.2), (-13.2, 1.2, 4)),
        ((0, 15, 17.2), (13.2, 1.2, 4)),
        ((0, 16, -18.4), (-13.2, 1.2, -6)),
        ((0, 16, -18.4), (13.2, 1.2, -6)),
    ):
        pass
    p.bunting((-8.8, 9.4, 17.2), (-9, 9.4, -18.4), (RED, GOLD, WHITE, BLUE), 2.0, 0.6)
    p.bunting((8.8, 9.4, 17.2), (9, 9.4, -18.4), (BLUE, WHITE, GOLD, RED), 2.0, 0.6)
    p.ship(-44, 30, 30, 2.4, -5.6, "4f6f8a")
    p.ship(58, 12, -20, 2.4, -5.6, "7a5638")
    p.ship(-70, -22, 10, 2.2, -5.6, "8a4a3c")
    p.ship(40, 82, 5, 2.4, -5.6)
    for x, z, s, t in ((-110, 70, 14, 1.1), (-92, 84, 9, 1.5), (120, 60, 16, 1.0)):
        p.rock(x, z, s, t, mesh=p.far, sink=0.1)
    p.land(-14, 14, -21, 24, lambda x, y, z: y > -1)
    p.sea(-5.2, lambda x, z: 0.55 * step(19, 13.5, max(abs(x), abs(z) * 0.62)), "2879b8")
    return p


def tutorial():
    return quay("Tutorial", 111, True)


def clouds(width=1024, height=256):
    """Heaps of balls with flat feet, lit from the upper left; it repeats from side to side."""
    random.seed(5)
    light, cover = [0.0] * (width * height), [0.0] * (width * height)
    depth = [-1e9] * (width * height)
    for _ in range(17):
        cx, foot, size = random.uniform(0, width), random.uniform(0.50, 0.97) * height, random.uniform(0.35, 1.0)
        size *= 0.55 + 0.6 * (1 - foot / height) + 0.25
        wide = random.uniform(60, 120) * size
        for _ in range(26):
            u = random.uniform(-1, 1)
            r = (1 - u * u * 0.85) * random.uniform(15, 34) * size
            bx, by = cx + u * wide, foot - r * random.uniform(0.15, 0.95)
            for y in range(max(0, int(by - r)), min(height, int(by + r) + 1)):
                if y > foot + 2:
                    continue
                for x in range(int(bx - r), int(bx + r) + 1):
                    dx, dy = (x - bx) / r, (y - by) / r
                    d = dx * dx + dy * dy
                    if d >= 1:
                        continue
                    z = math.sqrt(1 - d)
                    k = y * width + x % width
                    a = min(1, (1 - math.sqrt(d)) * r / 2.2) * min(1, max(0, (foot + 2 - y) / 5))
                    lit = step(-0.35, 0.75, -dx * 0.35 - dy * 0.75 + z * 0.25) * 0.75 + 0.25 * step(
                        foot + 4, foot - 40 * size, y
                    )
                    if z * r > depth[k]:
                        light[k] = light[k] * (1 - a) + lit * a if cover[k] > 0 else lit
                        depth[k] = z * r
                    cover[k] = max(cover[k], a)
    for _ in range(2):  # soft inside, sharp at the edge
        for across in (1, width):
            new = light[:]
            for y in range(height):
                for x in range(width):
                    close = [
                        k
                        for d in range(-4, 5)
                        for k in [
                            (y * width + (x + d) % width)
                            if across == 1
                            else (min(height - 1, max(0, y + d)) * width + x)
                        ]
                        if cover[k] > 0
                    ]
                    if close:
                        new[y * width + x] = sum(light[k] for k in close) / len(close)
            light = new
    return png(width, height, b"".join(bytes((round(255 * l), 0, 0, round(255 * c))) for l, c in zip(light, cover)))


def grain(size=256):
    """Soft strokes that fit together at the edges: the ground's grain, and the sea's ripples."""
    random.seed(6)
    field = [0.5] * (size * size)
    for _ in range(900):
        x, y, a = random.uniform(0, size), random.uniform(0, size), random.uniform(-0.5, 0.5)
        l, w, v = random.uniform(8, 26), random.uniform(2.5, 7), random.choice((-0.16, 0.16))
        c, s = math.cos(a), math.sin(a)
        r = int(l) + 1
        for j in range(-r, r + 1):
            for i in range(-r, r + 1):
                d = ((i * c + j * s) / l) ** 2 + ((j * c - i * s) / w) ** 2
                if d < 1:
                    k = int(y + j) % size * size + int(x + i) % size
                    field[k] += v * (1 - d) * (1 - d)
    return png(size, size, b"".join(bytes((round(255 * min(1, max(0, f))),) * 3 + (255,)) for f in field))


def make(job):
    what, folder = job
    if what in (clouds, grain):
        open(f"{folder}/{what.__name__.title()}.png", "wb").write(what())
        return what.__name__
    place = what()
    return place.name, place.write(folder)


if __name__ == "__main__":
    folder = sys.argv[1]
    os.makedirs(folder, exist_ok=True)
    every = (clouds, grain, arena, shore, fish_market, quay, wreck_bay, cliffs, church, mine, duel, league, tutorial)
    wanted = [f for f in every if not sys.argv[2:] or f.__name__ in sys.argv[2:]]
    with multiprocessing.Pool(min(4, os.cpu_count() or 1)) as pool:
        for made in pool.imap_unordered(make, [(f, folder) for f in wanted], 1):
            print(made)
