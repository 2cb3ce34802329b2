#!/usr/bin/env python3
"""Makes the people of Port Ossel who stand on the screens between battles: make_townsfolk.py FOLDER. Each is one model."""
import os, sys
from shapes import *
from people import *
from make_characters import clothes, tails, tricorn


def fair(m, hair, long=0.0):
    """A parted fringe, and hair to the shoulders or in a knot."""
    scalp(m, hair, (62, 96, 134), 1.09)
    fringe(
        m,
        hair,
        [(-0.15, -0.01, 0.040), (-0.09, 0.03, 0.048), (-0.02, 0.05, 0.046), (0.06, 0.04, 0.050), (0.13, 0.0, 0.044)],
    )
    if long:
        m.mirror(
            lambda s, side: lock(
                m,
                [(s * 0.16, CY + 0.05, 0.02), (s * 0.21, CY - 0.12, 0.05), (s * 0.19, CY - 0.12 - long, 0.07)],
                0.052,
                hair,
                0.7,
            )
        )
    else:
        m.blob((0, CY + 0.17, -0.17), (0.075, 0.070, 0.070), hair, "Bip001 Head", around=12, down=8)


def grizzled(m, hair):
    scalp(m, hair, (34, 100, 142), 1.05)
    beard(m, hair)


def epaulettes(m, colour, fringe, size=1.0):
    """Small ones with a fringe, on both shoulders."""

    def one(s, side):
        x, y, q = s * 0.168, 1.078, turn(0, 0, s * -20)
        m.blob((x, y, 0), (0.056 * size, 0.022, 0.062 * size), colour, "Arm " + side, turned=q, around=10, down=5)
        rings = ((0.0, 1.0), (-0.020, 1.08), (-0.045, 1.02))
        at = lambda h: add((x, y, 0), rotate(q, (0, h, 0)))
        wide = lambda k: mul(rotate(q, (1, 0, 0)), 0.056 * size * k)
        m.loft(
            [(at(h), wide(k), (0, 0, 0.062 * size * k)) for h, k in rings],
            [colour, fringe, colour],
            "Arm " + side,
            sides=10,
        )

    m.mirror(one)


def harbour_master(m):
    """Marla Tidewell knows every ship by its bell."""
    navy, deep, gold, white, red, leather = (
        rgb(c) for c in ("2c4a86", "1d2f5e", "f2bd4a", "f6f2e8", "d8453a", "5a3a2c")
    )
    fair(m, rgb("a8552e"), 0.20)
    clothes(
        m,
        navy,
        deep,
        leather,
        rgb("ffd2b0"),
        leather,
        sleeve=navy,
        cuff=mix(leather, (1, 0.8, 0.6), 0.3),
        grip=open_hand,
    )
    tails(m, navy, gold, 0.79, 0.105, 4, 1.0)
    coat = lambda p: white if abs(p[0]) < 0.045 and p[2] > 0 else navy
    m.column(
        [(0.80, 0.122, 0.100), (0.92, 0.134, 0.112), (1.05, 0.142, 0.106)],
        coat,
        TRUNK,
        sides=20,
        square=2.4,
        closed=(False, False),
    )
    # lapels, two rows of buttons, and a sash under the belt
    before = lambda x, y: add(m.touch((x, y, 1), (0, 0, -1))[0], (0, 0, 0.005))
    lapel = ((1.045, (0.030, 0.085)), (0.985, (0.042, 0.112)), (0.930, (0.046, 0.070)))
    m.mirror(lambda s, side: m.sheet([[before(s * x, y) for x in xs] for y, xs in lapel], red, TRUNK, 0.005))
    buttons(m, [(s * x, y) for s in (-1, 1) for x, y in ((0.078, 0.985), (0.064, 0.915), (0.062, 0.865))], 0.0125, gold)
    strap(m, [(-64, 1.055), (-30, 0.985), (0, 0.925), (30, 0.865), (66, 0.805)], 0.024, white, TRUNK)
    strap(m, [(114, 0.805), (150, 0.865), (180, 0.925), (210, 0.985), (244, 1.055)], 0.024, white, TRUNK)
    m.box((0, 0.79, 0.112), (0.026, 0.021, 0.009), gold, "Bip001 Spine")
    epaulettes(m, gold, rgb("ffe9a8"))
    m.mirror(lambda s, side: band(m, 0.735, 0.046, 0.048, gold, "Forearm " + side, 0.020, 1.10, x=s * 0.155, sides=9))
    band(m, 1.085, 0.082, 0.078, white, ["Bip001 Neck", "Bip001 Spine1"], 0.026, 1.2)
    m.blob((0, 1.060, 0.108), (0.030, 0.026, 0.018), red, "Bip001 Spine1", around=8, down=5)
    # her bell
    bell = ((0.735, 0.010), (0.725, 0.022), (0.700, 0.028), (0.675, 0.034), (0.664, 0.046))
    m.column(
        [(y, r, r, 0.150, -0.085) for y, r in bell],
        [gold, rgb("ffe9a8"), gold, gold, mix(gold, leather, 0.4)],
        "Bip001 Pelvis",
        sides=9,
    )


def smith(m):
    """Osk Penhale hits hard and asks little."""
    leather, grey, iron = (rgb(c) for c in ("7a4a2c", "4c556c", "aab4c4"))
    grizzled(m, rgb("7b7f8c"))
    clothes(
        m,
        rgb("e6dcc8"),
        grey,
        leather,
        leather,
        iron,
        sleeve=rgb("e0a27a"),
        wide=1.2,
        thick=1.35,
        hand=1.35,
        grip=open_hand,
    )
    m.sheet(
        [
            [(x * w, y, z - abs(x) * 0.03) for x in (-1, -0.5, 0, 0.5, 1)]
            for y, w, z in (
                (1.04, 0.095, 0.125),
                (0.92, 0.13, 0.150),
                (0.80, 0.16, 0.142),
                (0.66, 0.17, 0.158),
                (0.48, 0.175, 0.178),
            )
        ],
        lambda u, v: iron if u == 1 else leather,
        ["Bip001 Spine1", "Bip001 Pelvis"],
        0.010,
    )


def shopkeeper(m):
    """Jenna Brack sells what the tide brings."""
    green, cream, red = (rgb(c) for c in ("3f9a72", "fbf0d8", "e2553f"))
    fair(m, rgb("3c2a2e"), 0.16)
    clothes(m, cream, green, rgb("6b3c2a"), rgb("f0bd94"), red, cuff=cream, grip=open_hand)
    skirt(
        m,
        [(0.81, 0.116, 0.096), (0.70, 0.160, 0.140), (0.50, 0.216, 0.200), (0.26, 0.262, 0.250)],
        [green, green, green, mix(green, cream, 0.3)],
        sides=20,
    )
    m.sheet(
        [
            [(x * w, y, z) for x in (-1, -0.4, 0.4, 1)]
            for y, w, z in ((0.80, 0.085, 0.112), (0.66, 0.11, 0.172), (0.44, 0.12, 0.236))
        ],
        lambda u, v: red if u == 1 else cream,
        ["Bip001 Pelvis"],
        0.008,
    )
    band(m, CY + 0.10, 0.205, 0.208, red, "Bip001 Head", 0.030, 1.05, sides=18)


def lamp_keeper(m):
    """Eldo Finch hasn't slept a whole night in forty years."""
    coat, wool, glow = (rgb(c) for c in ("c98a2c", "f2ead6", "ffe27a"))
    grizzled(m, wool)
    m.column(
        [(CY + 0.09, 0.205, 0.210), (CY + 0.17, 0.210, 0.214), (CY + 0.25, 0.140, 0.142), (CY + 0.28, 0.05, 0.05)],
        [rgb("8a3a30")] * 4,
        "Bip001 Head",
        sides=16,
    )
    clothes(m, coat, rgb("4a4a5c"), rgb("3c2c2a"), rgb("eba982"), rgb("3c2c2a"), sleeve=coat, wide=1.1, thick=1.1)
    skirt(
        m,
        [(1.06, 0.125, 0.100), (0.92, 0.160, 0.136), (0.72, 0.190, 0.168), (0.54, 0.232, 0.212)],
        [coat] * 4,
        sides=18,
        bones=("Bip001 Spine1", "Bip001 Spine", "Bip001 Pelvis", "Thigh L", "Thigh R"),
    )
    m.blob((0.155, 0.60, 0.03), (0.052, 0.068, 0.052), glow, "Hand L", around=10, down=8, glow=1)


def healer(m):
    """Sister Amaly has mended most of the harbour."""
    white, sea, gold = (rgb(c) for c in ("f7f5fb", "62b8c8", "f2c45a"))
    fair(m, rgb("e8c27a"), 0.10)
    clothes(m, white, white, gold, rgb("ffdcc4"), gold, cuff=sea, thick=0.95, grip=open_hand)
    skirt(
        m,
        [(0.82, 0.106, 0.090), (0.66, 0.160, 0.150), (0.40, 0.222, 0.232), (0.14, 0.270, 0.292)],
        [white, white, sea, sea],
        sides=20,
        bones=("Bip001 Pelvis", "Thigh L", "Thigh R", "Calf L", "Calf R"),
    )
    skirt(
        m,
        [(1.10, 0.075, 0.072), (1.05, 0.168, 0.124), (0.96, 0.222, 0.164)],
        [gold, white, sea],
        sides=18,
        bones=("Bip001 Spine1", "Arm L", "Arm R"),
    )


def captain(m):
    """Captain Dray holds the quay."""
    steel, dark, red, gold, navy, leather, hair = (
        rgb(c) for c in ("9fb2cc", "56657f", "c0343c", "f0b440", "2f4a8c", "5a3a28", "54392c")
    )
    skin = rgb("d8966a")
    shine = mix(steel, (1, 1, 1), 0.45)
    beard(m, hair)
    scalp(m, hair, (50, 98, 140), 1.05)
    tricorn(m, red, gold)
    m.blob(
        (0, CY - 0.035, 0.190), (0.026, 0.028, 0.028), mix(skin, (0.8, 0.3, 0.2), 0.18), "Bip001 Head", around=9, down=6
    )
    m.mirror(
        lambda s, side: m.tube(
            curve(
                [
                    (s * 0.01, CY - 0.085, 0.200),
                    (s * 0.07, CY - 0.100, 0.205),
                    (s * 0.125, CY - 0.085, 0.175),
                    (s * 0.140, CY - 0.045, 0.172),
                ],
                4,
            ),
            [0.022, 0.026, 0.022, 0.014, 0.002],
            hair,
            "Bip001 Head",
            0.8,
            sides=6,
        )
    )
    m.blob((0, CY + 0.175, 0.272), (0.046, 0.046, 0.012), gold, "Bip001 Head", around=9, down=4)
    m.blob((0, CY + 0.175, 0.284), (0.022, 0.022, 0.008), navy, "Bip001 Head", around=7, down=4)
    clothes(m, red, rgb("3a3f58"), leather, leather, leather, wide=1.15, thick=1.2, hand=1.2, cuff=gold, grip=open_hand)
    tails(m, red, gold, 0.79, 0.11, 3, 1.05)
    # the breast-plate: a ridge, the lines of the ribs, and rivets along its golden edges
    plate = [
        (0.835, 0.152, 0.120, 0.004),
        (0.875, 0.160, 0.140, 0.012),
        (0.950, 0.180, 0.148, 0.012),
        (1.020, 0.172, 0.128, 0.004),
        (1.070, 0.125, 0.095, 0),
    ]
    lit = lambda p: mix(
        mix(dark, steel, step(0.82, 0.96, p[1])), shine, step(0.05, 0.0, abs(p[0] - 0.055)) * (p[2] > 0)
    )
    m.column(plate, lit, TRUNK, sides=24, square=2.5, closed=(False, False))
    strap(m, [(0, y) for y in (1.045, 0.98, 0.91, 0.85)], 0.007, shine, TRUNK, 1, 5)
    for s in (-1, 1):
        strap(m, [(s * 6, 0.945), (s * 25, 0.920), (s * 50, 0.945)], 0.006, dark, TRUNK, 0.8, 5)
    band(m, 0.838, 0.153, 0.122, gold, TRUNK, 0.013, 1.05, z=0.004, sides=18, square=2.5)
    band(m, 1.070, 0.122, 0.094, gold, TRUNK, 0.012, 1.06, sides=16)
    strap(m, [(-62, 1.055), (-30, 0.990), (0, 0.930), (30, 0.880), (64, 0.845)], 0.027, navy, TRUNK, 0.35)
    strap(m, [(116, 0.845), (150, 0.880), (180, 0.930), (210, 0.990), (242, 1.055)], 0.027, navy, TRUNK, 0.35)
    m.blob(
        add(m.touch((-0.045, 0.955, 1), (0, 0, -1))[0], (0, 0, 0.004)),
        (0.030, 0.030, 0.012),
        gold,
        TRUNK,
        around=10,
        down=4,
    )
    buttons(m, [(s * x, 0.868) for s in (-1, 1) for x in (0.050, 0.105)], 0.0095, gold)
    m.box((0, 0.79, 0.128), (0.034, 0.027, 0.010), gold, "Bip001 Spine")
    m.box((0, 0.79, 0.136), (0.020, 0.014, 0.006), leather, "Bip001 Spine")
    m.box(
        (-0.105, 0.745, 0.115),
        (0.036, 0.038, 0.020),
        mix(leather, (1, 0.8, 0.6), 0.15),
        "Bip001 Pelvis",
        turned=turn(0, -35, 0),
        taper=1.1,
    )
    m.mirror(
        lambda s, side: (
            shoulder_plate(m, s, side, steel, gold, 1.2, 1.07),
            band(m, 0.735, 0.056, 0.058, gold, "Forearm " + side, 0.024, 1.10, x=s * 0.155, sides=9),
        )
    )
    # a sabre at his side
    m.tube(
        [(0.150, 0.800, -0.04), (0.185, 0.640, -0.14), (0.205, 0.480, -0.26)],
        [0.020, 0.019, 0.013],
        [leather, leather, gold],
        "Bip001 Pelvis",
        0.5,
        sides=6,
    )
    m.tube([(0.150, 0.800, -0.04), (0.140, 0.860, 0.000)], [0.013, 0.012], leather, "Bip001 Pelvis", sides=6)
    m.blob((0.137, 0.875, 0.010), 0.020, gold, "Bip001 Pelvis", around=7, down=5)


# By the number that the tables have: skin, the build of the jaw, and the face.
people = [
    (harbour_master, "ffd2b0", 0.36, ("3f8fb8", "8a4526", 0.2, 1.1, "grin", "freckles")),
    (smith, "e0a27a", 0.20, ("7a5a3a", "5a5c66", -0.3, 0.8, "firm", "years")),
    (shopkeeper, "f0bd94", 0.35, ("4a8a4a", "3c2a2e", 0.7, 1.0, "open")),
    (lamp_keeper, "eba982", 0.22, ("6a88a8", "d8d0c0", 0.3, 0.8, "smile", "years")),
    (healer, "ffdcc4", 0.38, ("5ab0c0", "c89a50", 0.6, 1.0, "smile")),
    (captain, "d8966a", 0.22, ("6a4a2c", "3a2820", -0.6, 1.25, "none", "scar")),
]

for number, (dress, skin, jaw, face) in enumerate(people, 1):
    m, name = Mesh("Body", HERO), f"npc_{number:02}"
    head(m, rgb(skin), jaw=jaw)
    dress(m)
    enlarge([m], ["Bip001 Head", "Hair"], (0, 1.13, -0.02), 1.15)
    soften([m], [])
    folder = f"{sys.argv[1]}/Character/NPC/{name}"
    os.makedirs(folder, exist_ok=True)
    write(f"{folder}/{name}_Model.glb", HERO, [m], picture=face_picture(*face), coarse=True)
