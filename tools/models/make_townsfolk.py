#!/usr/bin/env python3
"""Makes the people of Port Ossel who stand on the screens between battles: make_townsfolk.py FOLDER. Each is one model."""
import os, sys
from shapes import *
from people import *
from make_characters import clothes, tails, tricorn

def fair(m, hair, long=.0):
    """A parted fringe, and hair to the shoulders or in a knot."""
    scalp(m, hair, (62, 96, 134), 1.09)
    fringe(m, hair, [(-.15, -.01, .040), (-.09, .03, .048), (-.02, .05, .046), (.06, .04, .050), (.13, .0, .044)])
    if long: m.mirror(lambda s, side: lock(m, [(s * .16, CY + .05, .02), (s * .21, CY - .12, .05), (s * .19, CY - .12 - long, .07)], .052, hair, .7))
    else: m.blob((0, CY + .17, -.17), (.075, .070, .070), hair, "Bip001 Head", around=12, down=8)

def grizzled(m, hair):
    scalp(m, hair, (34, 100, 142), 1.05); beard(m, hair)

def epaulettes(m, colour, fringe, size=1.0):
    """Small ones with a fringe, on both shoulders."""
    def one(s, side):
        x, y, q = s * .168, 1.078, turn(0, 0, s * -20)
        m.blob((x, y, 0), (.056 * size, .022, .062 * size), colour, "Arm " + side, turned=q, around=10, down=5)
        rings = ((.0, 1.0), (-.020, 1.08), (-.045, 1.02))
        at = lambda h: add((x, y, 0), rotate(q, (0, h, 0)))
        wide = lambda k: mul(rotate(q, (1, 0, 0)), .056 * size * k)
        m.loft([(at(h), wide(k), (0, 0, .062 * size * k)) for h, k in rings], [colour, fringe, colour], "Arm " + side,
               sides=10)
    m.mirror(one)

def harbour_master(m):
    """Marla Tidewell knows every ship by its bell."""
    navy, deep, gold, white, red, leather = (rgb(c) for c in ("2c4a86", "1d2f5e", "f2bd4a", "f6f2e8", "d8453a",
                                                              "5a3a2c"))
    fair(m, rgb("a8552e"), .20)
    clothes(m, navy, deep, leather, rgb("ffd2b0"), leather, sleeve=navy, cuff=mix(leather, (1, .8, .6), .3),
            grip=open_hand)
    tails(m, navy, gold, .79, .105, 4, 1.0)
    coat = lambda p: white if abs(p[0]) < .045 and p[2] > 0 else navy
    m.column([(.80, .122, .100), (.92, .134, .112), (1.05, .142, .106)], coat, TRUNK, sides=20, square=2.4,
             closed=(False, False))
    # lapels, two rows of buttons, and a sash under the belt
    before = lambda x, y: add(m.touch((x, y, 1), (0, 0, -1))[0], (0, 0, .005))
    lapel = ((1.045, (.030, .085)), (.985, (.042, .112)), (.930, (.046, .070)))
    m.mirror(lambda s, side: m.sheet([[before(s * x, y) for x in xs] for y, xs in lapel], red, TRUNK, .005))
    buttons(m, [(s * x, y) for s in (-1, 1) for x, y in ((.078, .985), (.064, .915), (.062, .865))], .0125, gold)
    strap(m, [(-64, 1.055), (-30, .985), (0, .925), (30, .865), (66, .805)], .024, white, TRUNK)
    strap(m, [(114, .805), (150, .865), (180, .925), (210, .985), (244, 1.055)], .024, white, TRUNK)
    m.box((0, .79, .112), (.026, .021, .009), gold, "Bip001 Spine")
    epaulettes(m, gold, rgb("ffe9a8"))
    m.mirror(lambda s, side: band(m, .735, .046, .048, gold, "Forearm " + side, .020, 1.10, x=s * .155, sides=9))
    band(m, 1.085, .082, .078, white, ["Bip001 Neck", "Bip001 Spine1"], .026, 1.2)
    m.blob((0, 1.060, .108), (.030, .026, .018), red, "Bip001 Spine1", around=8, down=5)
    # her bell
    bell = ((.735, .010), (.725, .022), (.700, .028), (.675, .034), (.664, .046))
    m.column([(y, r, r, .150, -.085) for y, r in bell], [gold, rgb("ffe9a8"), gold, gold, mix(gold, leather, .4)],
             "Bip001 Pelvis", sides=9)

def smith(m):
    """Osk Penhale hits hard and asks little."""
    leather, grey, iron = (rgb(c) for c in ("7a4a2c", "4c556c", "aab4c4"))
    grizzled(m, rgb("7b7f8c"))
    clothes(m, rgb("e6dcc8"), grey, leather, leather, iron, sleeve=rgb("e0a27a"), wide=1.2, thick=1.35, hand=1.35,
            grip=open_hand)
    m.sheet([[(x * w, y, z - abs(x) * .03) for x in (-1, -.5, 0, .5, 1)] for y, w, z in ((1.04, .095, .125), (.92, .13, .150), (.80, .16, .142), (.66, .17, .158), (.48, .175, .178))], lambda u, v: iron if u == 1 else leather, ["Bip001 Spine1", "Bip001 Pelvis"], .010)

def shopkeeper(m):
    """Jenna Brack sells what the tide brings."""
    green, cream, red = (rgb(c) for c in ("3f9a72", "fbf0d8", "e2553f"))
    fair(m, rgb("3c2a2e"), .16)
    clothes(m, cream, green, rgb("6b3c2a"), rgb("f0bd94"), red, cuff=cream, grip=open_hand)
    skirt(m, [(.81, .116, .096), (.70, .160, .140), (.50, .216, .200), (.26, .262, .250)], [green, green, green, mix(green, cream, .3)], sides=20)
    m.sheet([[(x * w, y, z) for x in (-1, -.4, .4, 1)] for y, w, z in ((.80, .085, .112), (.66, .11, .172), (.44, .12, .236))], lambda u, v: red if u == 1 else cream, ["Bip001 Pelvis"], .008)
    band(m, CY + .10, .205, .208, red, "Bip001 Head", .030, 1.05, sides=18)

def lamp_keeper(m):
    """Eldo Finch hasn't slept a whole night in forty years."""
    coat, wool, glow = (rgb(c) for c in ("c98a2c", "f2ead6", "ffe27a"))
    grizzled(m, wool); m.column([(CY + .09, .205, .210), (CY + .17, .210, .214), (CY + .25, .140, .142), (CY + .28, .05, .05)], [rgb("8a3a30")] * 4, "Bip001 Head", sides=16)
    clothes(m, coat, rgb("4a4a5c"), rgb("3c2c2a"), rgb("eba982"), rgb("3c2c2a"), sleeve=coat, wide=1.1, thick=1.1)
    skirt(m, [(1.06, .125, .100), (.92, .160, .136), (.72, .190, .168), (.54, .232, .212)], [coat] * 4, sides=18, bones=("Bip001 Spine1", "Bip001 Spine", "Bip001 Pelvis", "Thigh L", "Thigh R"))
    m.blob((.155, .60, .03), (.052, .068, .052), glow, "Hand L", around=10, down=8, glow=1)

def healer(m):
    """Sister Amaly has mended most of the harbour."""
    white, sea, gold = (rgb(c) for c in ("f7f5fb", "62b8c8", "f2c45a"))
    fair(m, rgb("e8c27a"), .10)
    clothes(m, white, white, gold, rgb("ffdcc4"), gold, cuff=sea, thick=.95, grip=open_hand)
    skirt(m, [(.82, .106, .090), (.66, .160, .150), (.40, .222, .232), (.14, .270, .292)], [white, white, sea, sea], sides=20, bones=("Bip001 Pelvis", "Thigh L", "Thigh R", "Calf L", "Calf R"))
    skirt(m, [(1.10, .075, .072), (1.05, .168, .124), (.96, .222, .164)], [gold, white, sea], sides=18, bones=("Bip001 Spine1", "Arm L", "Arm R"))

def captain(m):
    """Captain Dray holds the quay."""
    steel, dark, red, gold, navy, leather, hair = (rgb(c) for c in ("9fb2cc", "56657f", "c0343c", "f0b440", "2f4a8c",
                                                                    "5a3a28", "54392c"))
    skin = rgb("d8966a"); shine = mix(steel, (1, 1, 1), .45)
    beard(m, hair); scalp(m, hair, (50, 98, 140), 1.05); tricorn(m, red, gold)
    m.blob((0, CY - .035, .190), (.026, .028, .028), mix(skin, (.8, .3, .2), .18), "Bip001 Head", around=9, down=6)
    m.mirror(lambda s, side: m.tube(curve([(s * .01, CY - .085, .200), (s * .07, CY - .100, .205),
                                           (s * .125, CY - .085, .175), (s * .140, CY - .045, .172)], 4),
                                    [.022, .026, .022, .014, .002], hair, "Bip001 Head", .8, sides=6))
    m.blob((0, CY + .175, .272), (.046, .046, .012), gold, "Bip001 Head", around=9, down=4)
    m.blob((0, CY + .175, .284), (.022, .022, .008), navy, "Bip001 Head", around=7, down=4)
    clothes(m, red, rgb("3a3f58"), leather, leather, leather, wide=1.15, thick=1.2, hand=1.2, cuff=gold,
            grip=open_hand)
    tails(m, red, gold, .79, .11, 3, 1.05)
    # the breast-plate: a ridge, the lines of the ribs, and rivets along its golden edges
    plate = [(.835, .152, .120, .004), (.875, .160, .140, .012), (.950, .180, .148, .012), (1.020, .172, .128, .004),
             (1.070, .125, .095, 0)]
    lit = lambda p: mix(mix(dark, steel, step(.82, .96, p[1])), shine, step(.05, .0, abs(p[0] - .055)) * (p[2] > 0))
    m.column(plate, lit, TRUNK, sides=24, square=2.5, closed=(False, False))
    strap(m, [(0, y) for y in (1.045, .98, .91, .85)], .007, shine, TRUNK, 1, 5)
    for s in (-1, 1): strap(m, [(s * 6, .945), (s * 25, .920), (s * 50, .945)], .006, dark, TRUNK, .8, 5)
    band(m, .838, .153, .122, gold, TRUNK, .013, 1.05, z=.004, sides=18, square=2.5)
    band(m, 1.070, .122, .094, gold, TRUNK, .012, 1.06, sides=16)
    strap(m, [(-62, 1.055), (-30, .990), (0, .930), (30, .880), (64, .845)], .027, navy, TRUNK, .35)
    strap(m, [(116, .845), (150, .880), (180, .930), (210, .990), (242, 1.055)], .027, navy, TRUNK, .35)
    m.blob(add(m.touch((-.045, .955, 1), (0, 0, -1))[0], (0, 0, .004)), (.030, .030, .012), gold, TRUNK, around=10,
           down=4)
    buttons(m, [(s * x, .868) for s in (-1, 1) for x in (.050, .105)], .0095, gold)
    m.box((0, .79, .128), (.034, .027, .010), gold, "Bip001 Spine")
    m.box((0, .79, .136), (.020, .014, .006), leather, "Bip001 Spine")
    m.box((-.105, .745, .115), (.036, .038, .020), mix(leather, (1, .8, .6), .15), "Bip001 Pelvis",
          turned=turn(0, -35, 0), taper=1.1)
    m.mirror(lambda s, side: (shoulder_plate(m, s, side, steel, gold, 1.2, 1.07),
                              band(m, .735, .056, .058, gold, "Forearm " + side, .024, 1.10, x=s * .155, sides=9)))
    # a sabre at his side
    m.tube([(.150, .800, -.04), (.185, .640, -.14), (.205, .480, -.26)], [.020, .019, .013], [leather, leather, gold],
           "Bip001 Pelvis", .5, sides=6)
    m.tube([(.150, .800, -.04), (.140, .860, .000)], [.013, .012], leather, "Bip001 Pelvis", sides=6)
    m.blob((.137, .875, .010), .020, gold, "Bip001 Pelvis", around=7, down=5)

# By the number that the tables have: skin, the build of the jaw, and the face.
people = [
    (harbour_master, "ffd2b0", .36, ("3f8fb8", "8a4526", .2, 1.1, "grin", "freckles")),
    (smith, "e0a27a", .20, ("7a5a3a", "5a5c66", -.3, .8, "firm", "years")),
    (shopkeeper, "f0bd94", .35, ("4a8a4a", "3c2a2e", .7, 1.0, "open")),
    (lamp_keeper, "eba982", .22, ("6a88a8", "d8d0c0", .3, .8, "smile", "years")),
    (healer, "ffdcc4", .38, ("5ab0c0", "c89a50", .6, 1.0, "smile")),
    (captain, "d8966a", .22, ("6a4a2c", "3a2820", -.6, 1.25, "none", "scar")),
]

for number, (dress, skin, jaw, face) in enumerate(people, 1):
    m, name = Mesh("Body", HERO), f"npc_{number:02}"
    head(m, rgb(skin), jaw=jaw); dress(m)
    enlarge([m], ["Bip001 Head", "Hair"], (0, 1.13, -.02), 1.15); soften([m], [])
    folder = f"{sys.argv[1]}/Character/NPC/{name}"; os.makedirs(folder, exist_ok=True)
    write(f"{folder}/{name}_Model.glb", HERO, [m], picture=face_picture(*face), coarse=True)
