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

def harbour_master(m):
    """Marla Tidewell knows every ship by its bell."""
    navy, gold, white = (rgb(c) for c in ("2c4a86", "f2bd4a", "f6f2e8"))
    fair(m, rgb("a8552e"), .20); clothes(m, white, navy, rgb("5a3a2c"), rgb("ffd2b0"), gold, sleeve=navy, cuff=gold)
    tails(m, navy, gold, .79, .105, 4, 1.0); m.column([(.80, .122, .100), (.92, .134, .112), (1.05, .142, .106)], lambda p: white if abs(p[0]) < .045 and p[2] > 0 else navy, TRUNK, sides=20, square=2.4, closed=(False, False))
    m.mirror(lambda s, side: [m.blob((s * .062, .88 + .065 * k, .114), .011, gold, TRUNK, around=6, down=4) for k in range(3)])
    band(m, 1.085, .082, .078, rgb("d8453a"), ["Bip001 Neck", "Bip001 Spine1"], .026, 1.2)

def smith(m):
    """Osk Penhale hits hard and asks little."""
    leather, grey, iron = (rgb(c) for c in ("7a4a2c", "4c556c", "aab4c4"))
    grizzled(m, rgb("7b7f8c")); clothes(m, rgb("e6dcc8"), grey, leather, leather, iron, sleeve=rgb("e0a27a"), wide=1.2, thick=1.35, hand=1.35)
    m.sheet([[(x * w, y, z - abs(x) * .03) for x in (-1, -.5, 0, .5, 1)] for y, w, z in ((1.04, .095, .125), (.92, .13, .150), (.80, .16, .142), (.66, .17, .158), (.48, .175, .178))], lambda u, v: iron if u == 1 else leather, ["Bip001 Spine1", "Bip001 Pelvis"], .010)

def shopkeeper(m):
    """Jenna Brack sells what the tide brings."""
    green, cream, red = (rgb(c) for c in ("3f9a72", "fbf0d8", "e2553f"))
    fair(m, rgb("3c2a2e"), .16); clothes(m, cream, green, rgb("6b3c2a"), rgb("f0bd94"), red, cuff=cream)
    skirt(m, [(.81, .116, .096), (.70, .160, .140), (.50, .216, .200), (.26, .262, .250)], [green, green, green, mix(green, cream, .3)], sides=20)
    m.sheet([[(x * w, y, z) for x in (-1, -.4, .4, 1)] for y, w, z in ((.80, .085, .112), (.66, .11, .172), (.44, .12, .236))], lambda u, v: red if u == 1 else cream, ["Bip001 Pelvis"], .008)
    band(m, CY + .10, .205, .208, red, "Bip001 Head", .030, 1.05, sides=18)

def lamp_keeper(m):
    """Eldo Finch hasn't slept a whole night in forty years."""
    coat, wool, glow = (rgb(c) for c in ("c98a2c", "f2ead6", "ffe27a"))
    grizzled(m, wool); m.column([(CY + .09, .205, .210), (CY + .17, .210, .214), (CY + .25, .140, .142), (CY + .28, .05, .05)], [rgb("8a3a30")] * 4, "Bip001 Head", sides=16)
    clothes(m, wool, rgb("4a4a5c"), rgb("3c2c2a"), rgb("eba982"), rgb("3c2c2a"), sleeve=coat, wide=1.1, thick=1.1)
    skirt(m, [(1.06, .125, .100), (.92, .160, .136), (.72, .190, .168), (.54, .232, .212)], [coat] * 4, sides=18, bones=("Bip001 Spine1", "Bip001 Spine", "Bip001 Pelvis", "Thigh L", "Thigh R"))
    m.blob((.155, .60, .03), (.052, .068, .052), glow, "Hand L", around=10, down=8, glow=1)

def healer(m):
    """Sister Amaly has mended most of the harbour."""
    white, sea, gold = (rgb(c) for c in ("f7f5fb", "62b8c8", "f2c45a"))
    fair(m, rgb("e8c27a"), .10); clothes(m, white, white, gold, rgb("ffdcc4"), gold, cuff=sea, thick=.95)
    skirt(m, [(.82, .106, .090), (.66, .160, .150), (.40, .222, .232), (.14, .270, .292)], [white, white, sea, sea], sides=20, bones=("Bip001 Pelvis", "Thigh L", "Thigh R", "Calf L", "Calf R"))
    skirt(m, [(1.10, .075, .072), (1.05, .168, .124), (.96, .222, .164)], [gold, white, sea], sides=18, bones=("Bip001 Spine1", "Arm L", "Arm R"))

def captain(m):
    """Captain Dray holds the quay."""
    steel, red, gold = (rgb(c) for c in ("8fa0b8", "b8343a", "f0b440"))
    beard(m, rgb("4a3428")); scalp(m, rgb("4a3428"), (50, 98, 140), 1.05); tricorn(m, red, gold)
    clothes(m, red, rgb("3a3f58"), rgb("3c2c2a"), rgb("3c2c2a"), gold, wide=1.15, thick=1.2, hand=1.2, cuff=gold); tails(m, red, gold, .79, .11, 3, 1.05)
    m.column([(.84, .150, .124), (.95, .176, .140), (1.05, .165, .120)], [steel, mix(steel, (1, 1, 1), .25), steel], TRUNK, sides=16, square=2.7, closed=(False, False))
    m.mirror(lambda s, side: shoulder_plate(m, s, side, steel, gold, 1.2, 1.07))

# By the number that the tables have: skin, the build of the jaw, and the face.
people = [(harbour_master, "ffd2b0", .36, ("3f7fb8", "8a4526", .4, 1.0, "smile")), (smith, "e0a27a", .20, ("7a5a3a", "5a5c66", -.3, .8, "firm", "years")), (shopkeeper, "f0bd94", .35, ("4a8a4a", "3c2a2e", .7, 1.0, "open")),
          (lamp_keeper, "eba982", .22, ("6a88a8", "d8d0c0", .3, .8, "smile", "years")), (healer, "ffdcc4", .38, ("5ab0c0", "c89a50", .6, 1.0, "smile")), (captain, "d8966a", .22, ("5a4030", "3a2820", -.4, .9, "firm"))]

for number, (dress, skin, jaw, face) in enumerate(people, 1):
    m, name = Mesh("Body", HERO), f"npc_{number:02}"
    head(m, rgb(skin), jaw=jaw); dress(m)
    enlarge([m], ["Bip001 Head", "Hair"], (0, 1.13, -.02), 1.15); soften([m], [])
    folder = f"{sys.argv[1]}/Character/NPC/{name}"; os.makedirs(folder, exist_ok=True)
    write(f"{folder}/{name}_Model.glb", HERO, [m], picture=face_picture(*face), coarse=True)
