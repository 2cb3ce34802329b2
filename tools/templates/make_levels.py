#!/usr/bin/env python3
"""make_levels.py SCENES TABLES writes a scene for each battlefield that the game's tables name. All have the same ground for now:
the even part of the shore, some 20 metres wide."""
import json, math, os, sys

scenes, tables = sys.argv[1:3]

# content/layers.txt lies beside the tables.
LAYERS = {line.split()[0]: int(line.split()[1]) for line in open(f"{tables}/../layers.txt") if line.strip() and line[0] != "#"}

def point(name, x, z, *components): return {"name": name, "position": [x, 0, z], "components": list(components)}

def circle(radius, corners): return [[round(radius * math.sin(2 * math.pi * i / corners), 3), 0, round(radius * math.cos(2 * math.pi * i / corners), 3)] for i in range(corners)]

RADIUS = 11
MONSTERS = [(-5, 7), (0, 8.5), (5, 7), (-8, 2), (8, 2)]
ANCHORS = [(0, 0), (0, 7), (-7, 0), (7, 0)]

def level(is_night):
    return [
        {"name": "Place", "like": "Scenes/Shore"},
        {"name": "Light", "components": [{"Engine::SceneLight": {"preset": "evening" if is_night else "day"}}]},
        {"name": "Ground", "components": [{"LevelSetting": {"levelType": "Soil", "groundBoundRadius": RADIUS, "levelAnchors": [f"Anchor {i}" for i in range(len(ANCHORS))]}}],
         "children": [point(f"Anchor {i}", x, z) for i, (x, z) in enumerate(ANCHORS)]},
        {"name": "Boundary", "layer": LAYERS["CharacterBound"], "components": [{"LevelBoundary": {"pointList": circle(RADIUS - 0.5, 16)}}]},
        {"name": "Spawn points", "components": [{"CharacterSpawnPointManager": {"blueTeam": "Blue", "redTeam": "Red", "wavePoint": [f"Monster {i}" for i in range(len(MONSTERS))]}}],
         "children": [point("Blue", 0, -5, "SpawnPoint"), point("Red", 0, 5, "SpawnPoint")] + [point(f"Monster {i}", x, z, "SpawnPoint") for i, (x, z) in enumerate(MONSTERS)]},
        {"name": "Main Camera", "tag": "MainCamera", "position": [0, 3, -13], "rotation": [8, 0, 0], "components": ["PlayerCamera", {"Engine::Camera": {"fieldOfView": 33}}]},
        {"name": "Level", "components": ["Level"]}]

os.makedirs(scenes, exist_ok=True)
for field in json.load(open(f"{tables}/HuntTable.json"))["FieldInfo"]:
    json.dump(level(field["Level_Path"].endswith("_Night")), open(f"{scenes}/{field['Level_Path']}.json", "w"))
