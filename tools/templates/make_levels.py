#!/usr/bin/env python3
"""make_levels.py SCENES TABLES writes a scene for each battlefield that the game's tables name: its place (tools/models/make_places.py),
its light, and what bounds it. Some are fought at night too, in the same place."""
import json, math, os, re, sys

scenes, tables = sys.argv[1:3]

# content/layers.txt lies beside the tables.
LAYERS = {
    line.split()[0]: int(line.split()[1]) for line in open(f"{tables}/../layers.txt") if line.strip() and line[0] != "#"
}


def circle(radius, corners=24):
    return [
        (round(radius * math.sin(2 * math.pi * i / corners), 3), round(radius * math.cos(2 * math.pi * i / corners), 3))
        for i in range(corners)
    ]


def hall(wide, deep):
    return [(-wide, -deep), (-wide, deep), (wide, deep), (wide, -deep)]


# By the scene's name: light, at night too, ground, where fighters go, and how far the camera. Behind walls neither it nor a shot does.
OPEN, WALLS = "CameraBound", "Wall"
PLACES = {
    "FishMarket": ("day", "night", "Soil", circle(10.5), circle(16), OPEN),
    "Quay": ("day", "night", "Soil", hall(11, 11), circle(22), OPEN),
    "WreckBay": ("overcast", "storm", "Soil", circle(10.5), circle(17), OPEN),
    "Cliffs": ("day", "night", "Grass", circle(10.5), circle(20), OPEN),
    "DeepChurch": ("deep", None, "Swamp", hall(10.8, 13), hall(14, 26), WALLS),
    "Mine": ("cave", None, "Soil", circle(10.8), circle(15.4), WALLS),
    "Arena": ("noon", None, "Soil", circle(11.2), circle(15.4), WALLS),
    "Duel": ("evening", None, "Soil", circle(12), circle(16.2), OPEN),
    "League": ("noon", None, "Soil", hall(10.8, 11.5), hall(16.5, 16.2), OPEN),
    "Tutorial": ("dawn", None, "Soil", hall(11, 11), circle(22), OPEN),
}

LIGHTS = json.loads(re.sub(r"^\s*//.*$", "", open(f"{tables}/../lights.json").read(), flags=re.M))

# By the scene's name: the weather that comes by itself, the wind's force, and the water. No weather below the ground.
AIR = {
    "FishMarket": ("Rain", 0.9, "HarbourWater"),
    "Quay": ("Rain", 1.2, "HarbourWater"),
    "WreckBay": ("Rain", 1.6, "Water"),
    "Cliffs": ("Snow", 2.0, "CliffWater"),
    "DeepChurch": (None, 0.5, "DeepWater"),
    "Mine": (None, 0, None),
    "Arena": ("Rain", 0.5, None),
    "Duel": ("Firefly", 0.6, "HarbourWater"),
    "League": ("Rain", 1.8, "OpenWater"),
    "Tutorial": ("Firefly", 1.0, "HarbourWater"),
}

# What is fought for show has its own music. Steps sound as on stone, unless the ground is another.
SHOWS = {"Arena", "Duel", "League"}
STEPS = {"WreckBay": "sand", "Cliffs": "sand", "Arena": "sand", "League": "wood"}


def mixed(a, b, part):
    return [x + (y - x) * part for x, y in zip(a, b)]


def weather(kind, light):
    """The game's usual values for a weather, in the colours of the place at that time of the day."""
    haze = light["fogColor"]
    bright = 0.3 * haze[0] + 0.55 * haze[1] + 0.15 * haze[2]
    dim, colour, density, height, ramp, thunder, seconds = {
        "Rain": (-0.7, (0.56, 0.68, 0.84), 0.65, 15, 0.3, 6, 8),
        "Snow": (-0.5, (0.86, 0.90, 0.96), 0.8, 15, 0.2, 0, 8),
        "Firefly": (0, haze, 0, 15, 0.2, 0, 6),
    }[kind]
    fog = mixed([c * bright for c in colour], haze, 0.2) + [1]
    return {
        "key": kind,
        "duration": seconds,
        "value": {
            "m_highLightmapIntensity": dim,
            "m_lowLightmapIntensity": dim,
            "m_fogColor": fog,
            "m_lowSpecFogColor": fog,
            "m_deltaFogColor": [c * 0.5 for c in fog],
            "m_fogHeight": height,
            "m_fogDensity": density,
            "m_lowspecFogDensity": density * 0.7,
            "m_rampParams": ramp,
            "m_thunderTime": thunder,
        },
    }


def environment(place, preset):
    usual, wind, water = AIR[place]
    haze = LIGHTS[preset]["fogColor"] + [1]
    own = {
        "highSpecIntensity": 1,
        "vfColGradBase": haze,
        "vfColGradDelta": haze,
        "lowSpecFogColor": haze,
        "atmosphereHeight": 15,
        "windForce": wind,
        "windVelocity": 1.5,
    }
    if usual:
        own["weatherParamInfoEntrys"] = [
            weather(kind, LIGHTS[preset])
            for kind in sorted(("Rain", "Snow", "Firefly"), key=lambda kind: kind != usual)
        ]
    return {
        "name": "Environment",
        "components": [{"UpdateEnvironment": own}],
        "children": [{"name": name, "like": f"Scenes/{name}"} for name in (usual and "Weather", water) if name]
        + [{"name": "Sea", "like": "Sounds/Shore"}] * (usual is not None and water is not None),
    }


def point(name, x, z, *components):
    return {"name": name, "position": [x, 0, z], "components": list(components)}


# Shots show where they hit a wall.
def bounds(name, layer, corners):
    return {
        "name": name,
        "layer": LAYERS[layer],
        "components": [{"LevelBoundary": {"pointList": [[x, 0, z] for x, z in corners]}}]
        + [{"WallCollider": {"wallCollisionEffectResourcePath": "Effects/HitSpark"}}] * (layer == WALLS),
    }


# Where two sides begin, on both sides of the middle. Companions who fight alone stand in one row before it: the first side's to its left, the other's, who look at them, to their right.
SIDES = {"League": (7.5, 12)}

MONSTERS = [(-5, 7), (0, 8.5), (5, 7), (-8, 2), (8, 2)]

# Kegs of powder stand about where ships are unloaded: who strikes one throws his enemies around it into the air.
KEGS = {"FishMarket", "Quay", "WreckBay", "Mine", "League"}
KEGS_AT = [(7.2, -5.4), (-7.4, -4.6), (-8.2, 5.2)]


def keg(number, x, z):
    return {
        "name": f"Keg {number}",
        "position": [x, 0.4, z],
        "rotation": [0, 70 * number, 0],
        "scale": [2, 2, 2],
        "components": [
            {
                "FractureObject": {
                    "modelResourcePath": "Bullets/Barrel_Model",
                    "useFractureAttack": True,
                    "fractureAttack": 100705,
                    "fractureAttackCollider": "Powder",
                }
            },
            {"Engine::BoxCollider": {"size": [0.36, 0.42, 0.36]}},
        ],
        "children": [
            {"name": "Powder", "components": [{"AttackCollider": {"explosionEffectResourcePath": "Effects/Explosion"}}]}
        ],
    }


# Metres that a map from above shows (tools/portraits); on the minimap it is 133 units wide, which are scaled by the ground's radius.
MAPPED = 72

ANCHORS = [(0, 0), (0, 7), (-7, 0), (7, 0)]

# In the tutorial's level: the player is to walk into this light.
GOAL = {
    "name": "Tutorial_Move",
    "position": [3.5, 0, 1],
    "components": [
        "TutorialEvent",
        {"Engine::SphereCollider": {"isTrigger": True, "radius": 1.4, "center": [0, 1, 0]}},
    ],
    "children": [{"name": "Light", "like": "Effects/Beacon"}],
}


# Nobody whom the camera could follow fights there: it sees both parties from the side.
BESIDE = {"name": "CompanionBattleCam", "position": [22, 12, 0], "rotation": [29, -90, 0]}


def level(place, at_night):
    day, night, ground, fighters, camera, behind = PLACES[place]
    light = night if at_night else day
    radius = math.ceil(max(math.hypot(*corner) for corner in fighters))
    side, depth = SIDES.get(place, (0, 5))
    return (
        [
            {"name": "Place", "like": f"Scenes/{place}"},
            {"name": "Music", "like": "Music/Arena" if place in SHOWS else "Music/Battle"},
            # Who swallows the light switches the object with this tag off, and the darkness on.
            {"name": "Light", "tag": "Wall", "components": [{"Engine::SceneLight": {"preset": light}}]},
            environment(place, light),
            {
                "name": "Ground",
                "components": [
                    {
                        "LevelSetting": {
                            "BlankObj": "Darkness",
                            "levelType": ground,
                            "groundBoundRadius": radius,
                            "minimapSprite": f"Scenes/{place}_Map",
                            "minimapScale": MAPPED / 133 / radius,
                            "levelAnchors": [f"Anchor {i}" for i in range(len(ANCHORS))],
                        }
                        | ({"levelAudioMixer": "Scenes/Underwater"} if light == "deep" else {})
                        | ({"stepSounds": [f"Sounds/{STEPS[place]}{i}" for i in (1, 2, 3)]} if place in STEPS else {})
                    }
                ],
                "children": [point(f"Anchor {i}", x, z) for i, (x, z) in enumerate(ANCHORS)]
                + [
                    {
                        "name": "Darkness",
                        "active": False,
                        "components": [{"Engine::SceneLight": {"preset": "swallowed"}}],
                    }
                ],
            },
            bounds("Boundary", "CharacterBound", fighters),
            bounds("Surroundings", behind, camera),
            {
                "name": "Spawn points",
                "components": [
                    {
                        "CharacterSpawnPointManager": {
                            "blueTeam": "Blue",
                            "redTeam": "Red",
                            "wavePoint": [f"Monster {i}" for i in range(len(MONSTERS))],
                        }
                    }
                ],
                "children": [
                    point("Blue", side, -depth, "SpawnPoint"),
                    point("Red", side, depth, "SpawnPoint") | {"rotation": [0, 180, 0]},
                ]
                + [point(f"Monster {i}", x, z, "SpawnPoint") for i, (x, z) in enumerate(MONSTERS)],
            },
            {
                "name": "Main Camera",
                "tag": "MainCamera",
                "position": [0, 3, -13],
                "rotation": [8, 0, 0],
                "components": [
                    {"PlayerCamera": {"EventTargetViewFov": 55, "minViewAngle": -35, "maxViewAngle": -9}},
                    "Engine::AudioListener",
                    {"Engine::Camera": {"fieldOfView": 33}},
                    {"HDROutput": {"glowIntensity": 0.8, "iterations": 3}},
                    {"MotionBlur": {"enabled": False}},
                    {"GrayScale": {"enabled": False}},
                ],
            },
            {"name": "Level", "components": ["Level"]},
        ]
        + [keg(i, x, z) for i, (x, z) in enumerate(KEGS_AT) if place in KEGS]
        + [GOAL] * (place == "Tutorial")
        + [BESIDE] * (place == "League")
    )


os.makedirs(scenes, exist_ok=True)
for field in json.load(open(f"{tables}/HuntTable.json"))["FieldInfo"]:
    path = field["Level_Path"]
    json.dump(
        level(path.removeprefix("Battle_").removesuffix("_Night"), path.endswith("_Night")),
        open(f"{scenes}/{path}.json", "w"),
    )
