#!/usr/bin/env python3
"""make_templates.py RESOURCES TABLES writes the object templates that the game's tables name: characters, and later what they
hold and shoot. What differs from one to the next comes from its row and its model; what a kind has in common stands here once."""
import json, math, os, re, struct, sys

resources, tables = sys.argv[1:3]

def rows(file, table): return json.load(open(f"{tables}/{file}.json"))[table]

def write(path, tree):
    os.makedirs(os.path.dirname(f"{resources}/{path}"), exist_ok=True)
    json.dump(tree, open(f"{resources}/{path}.json", "w"))

# ---- Models: the bones that a template needs, and how large the body is

def read_model(path):
    """Of a template that builds on a model, that model."""
    name = f"{resources}/{path}.glb"
    data = open(name if os.path.exists(name) else f"{resources}/{path}_Model.glb", "rb").read()
    length = struct.unpack("<4sIII", data[:16])[3]
    return json.loads(data[20:20 + length])

class Body:
    """The skeleton and size of a character's parts. The files look along z with x to the left, the game has x to the right."""
    def __init__(self, paths):
        self.bones, self.low, self.high = {}, [1e9] * 3, [-1e9] * 3
        self.on_bones = {}  # components, by the bone's name
        for path in paths:
            model = read_model(path)
            for mesh in model["meshes"]:
                for primitive in mesh["primitives"]:
                    box = model["accessors"][primitive["attributes"]["POSITION"]]
                    self.low = [min(a, b) for a, b in zip(self.low, box["min"])]
                    self.high = [max(a, b) for a, b in zip(self.high, box["max"])]
            joints = set(model["skins"][0]["joints"])
            parents = {child: i for i, node in enumerate(model["nodes"]) for child in node.get("children", [])}
            for i in sorted(joints, key=lambda i: (i in parents, i)):
                node = model["nodes"][i]
                parent = parents.get(i)
                x, y, z = node.get("translation", (0, 0, 0))
                self.bones.setdefault(node["name"], (model["nodes"][parent]["name"] if parent in joints else None, (-x, y, z)))
        self.height = round(self.high[1] - max(0, self.low[1]), 3)
        self.bottom = max(0, self.low[1])

    def tree(self, parent=None, hung={}):
        """`hung` has what else lies on a bone, by its name."""
        trees = []
        for name, (above, place) in self.bones.items():
            if above != parent: continue
            tree = {"name": name, "position": [round(p, 4) + 0.0 for p in place]}
            if name in self.on_bones: tree["components"] = self.on_bones[name]
            if below := self.tree(name, hung) + hung.get(name, []): tree["children"] = below
            trees.append(tree)
        return trees

    def rest(self, name):
        """How high above the ground a bone is."""
        height = 0
        while name: name, (_, y, _) = self.bones[name]; height += y
        return height

    def first(self, *names): return next((name for name in names if name in self.bones), None)

    def path(self, *names):
        """Of the first of these bones that the model has, from the template's top."""
        if name := self.first(*names):
            path = name
            while name := self.bones[name][0]: path = f"{name}/{path}"
            return f"Model/{path}"
        return "Model"

# ---- Effects: each one of effects.json is a template of its name

effects = json.loads(re.sub(r"^\s*//.*$", "", open(f"{os.path.dirname(tables)}/effects.json").read(), flags=re.M))
def heard(sound, kind="Effect", **settings):
    """The components of an object that can be heard from its appearance on."""
    return [{"Engine::AudioSource": {"clip": f"Sounds/{sound}"} | settings}, {"SoundObject": {"audioMixerGroupType": kind}}]

for name, effect in effects.items():
    if "space" in effect: continue  # weather: levels place it
    drawn = effects[effect["like"]] if "like" in effect else effect
    lasts = drawn.get("loop", False)
    sound = effect.get("sound", drawn.get("sound"))
    felt = [{"CameraShakeEffect": {"positionShakePower": effect["shake"], "maxDistance": 30}}] if "shake" in effect else []
    write(f"Effects/{name}", {"name": name, "components": [{"FxRoot": {"isInfiniteLoop": lasts}}, {"Engine::ParticleSystem": {"effect": name, "duration": drawn["duration"], "loop": lasts}}] + felt + (heard(sound) if sound else [])})
write("Sounds/Step", {"name": "Step", "components": [{"RecycleObject": {"lifeTime": 0.3, "FirstAllocationCount": 4}}, {"Engine::AudioSource": {"volume": 0.5}}, "SoundObject", {"StepSound": {"ramdomAudioClips": [f"Sounds/step{i}" for i in (1, 2, 3)]}}]})
write("Sounds/Shore", {"name": "Shore", "components": heard("sea", loop=True, volume=0.4, fadeIn=2)})
# Each comes as softly as the one before it goes.
for name, volume in {"lobby": 0.6, "coast": 0.6, "battle": 0.5, "arena": 0.5, "boss": 0.5}.items():
    write(f"Music/{name.title()}", {"name": name.title(), "components": [{"Engine::AudioSource": {"clip": f"Sounds/{name}", "loop": True, "volume": volume, "fadeIn": 1.5}}, {"BgmSound": {"fadeOutTime": 1.5}}]})
IMPACT = {"hitEffectResourcePath": "Effects/HitSpark", "explosionEffectResourcePath": "Effects/Explosion"}
STAMP = {"explosionEffectResourcePath": "Effects/Burrow"}
WET = {"hitEffectResourcePath": "Effects/WaterHit"}
# What a weapon or a limb throws up with a blow that strikes everybody around; the others raise dust.
BURSTS = {"MeleeWeapon": "Wave", "SupporterWeapon": "Wave", "CompanionWeapon_002": "Explosion", "Jaw": "DarkWave"}

def striking(*names):
    return IMPACT | {"explosionEffectResourcePath": f"Effects/{next((BURSTS[name] for name in names if name in BURSTS), 'Shockwave')}"}

def trail(inner, outer, sound="swing", **settings):
    """The ribbon between two points that move. Beside what strikes, not below it, since that is switched off between attacks."""
    return {"name": "Trail", "components": [{"TrailEffect": {"startPoint": "Trail/Inner", "endPoint": "Trail/Outer"} | settings}] + heard(sound, volume=0.6, playOnAwake=False),
            "children": [{"name": name, "position": place, "components": ["TrailPoint"]} for name, place in (("Inner", inner), ("Outer", outer))]}

DEBRIS = 23  # the layer of what lies around without being in the way

# ---- Characters

KINDS = {1: "Tanker", 2: "Melee", 3: "Range", 4: "Supporter"}
ANCHORS = {"HEAD": ["Bip001 Head", "Eyes"], "CHEST": ["Bip001 Spine1", "Bip001 Pelvis"], "ROOT_BONE": ["Bip001 Pelvis"], "LEFT_HAND": ["Hand L", "Claw L", "Wing L"],
           "RIGHT_HAND": ["Hand R", "Claw R", "Wing R"], "LEFT_FOOT": ["Foot L", "Toe LF"], "RIGHT_FOOT": ["Foot R", "Toe RF"]}
# Where the attacks without a weapon strike, by the name that the tables give them.
STRIKERS = {"Claw": ["Pincer R", "Hand R", "Foot RF"], "Hand": ["Hand R"], "Fist": ["Hand R"], "Mouth": ["Bip001 Head"], "Jaw": ["Jaw", "Bip001 Head"], "Beak": ["Bip001 Head"], "Wing": ["Wing R"],
            "Sabre": ["Weapon R", "Hand R"], "Pistol": ["Weapon L", "Hand L"], "Tail": ["Tail", "Bip001 Pelvis"], "LeftFoot": ["Foot L"], "RightFoot": ["Foot R"], "Lamp": ["Hair", "Bip001 Head"]}
STRIKERS = {key: bones + ["Bip001 Pelvis"] for key, bones in STRIKERS.items()}

# Moves with its object alone.
STILL = {"Engine::Rigidbody": {"isKinematic": True, "useGravity": False}}

def weapon_anchors(kind, body):
    """The tables put bows into the right hand, but archers hold them in the left one."""
    right, left = ("Weapon L", "Weapon R") if "Range" in kind else ("Weapon R", "Weapon L")
    anchors = {"RightHandWeapon": [right], "LeftHandWeapon": [left], "LeftHandShield": [left], "RightWeaponSheath": ["Sheath"], "LeftWeaponSheath": ["Sheath"]}
    return [{"anchorName": name, "anchorTransform": body.path(*bones)} for name, bones in anchors.items() if body.first(*bones)]

AHEAD, UP = [0, 0, 1], [0, 1, 0]

def looks_around(kind, body):
    """People turn spine, neck and head to whom they look at; monsters what they have of neck and head."""
    look = {"bipNode": body.path("Bip001"), "bipLookVector": AHEAD, "enabled": False}
    spine, neck, head = [body.first(f"Bip001 {bone}") for bone in ("Spine1", "Neck", "Head")]
    if "Monster" not in kind and spine and neck and head:
        return [{"HeadLook": look | {"spineNode": body.path(spine), "neckNode": body.path(neck), "headNode": body.path(head), "headLookVector": AHEAD, "headUpVector": UP}}]
    joints = [{"joint": body.path(bone), "LookVector": AHEAD, "UpVector": UP, "bendingMultiplier": share, "maxBendingAngleH": 50, "minBendingAngleV": 25, "maxBendingAngleV": 25} for bone, share in ((neck, 0.4), (head, 0.8)) if bone]
    return [{"HeadLookMonster": look | {"jointlist": joints}}] if joints else []

def human_bones(body):
    """By the names that animators have for those of people."""
    names = {"Hips": "Pelvis", "Spine": "Spine", "Chest": "Spine1", "Neck": "Neck", "Head": "Head"}
    return [{"bone": bone, "object": body.path(f"Bip001 {name}")} for bone, name in names.items() if body.first(f"Bip001 {name}")]

def locked_feet(body):
    """Legs that bend where a foot would sink into the ground; battles switch them on."""
    return [{"LockFoot": {"RootBone": body.path(f"Thigh {side}"), "ChildBone": body.path(f"Calf {side}"), "EndEffector": body.path(f"Foot {side}"), "hinge": [1, 0, 0], "FKIKRatio": 1,
                          "offsetY": round(body.rest(f"Foot {side}") - 0.01, 3), "toeAxis": AHEAD, "offsetToeRotation": [0, 0, 0], "enabled": False}} for side in "LR" if body.first(f"Foot {side}") and body.first(f"Thigh {side}")]

# What breaks off a monster: the part's name and the bone that bears it.
PIECES = {"Lamp": "Hair"}

def piece(path, name):
    """A part that glows while it is hurt, falls off, and grows back."""
    debris = f"{path}_Debris"
    write(path, {"name": path.split("/")[-1], "like": f"{path}_Model", "children": [{"name": name, "components": [{"DestructableBody": {"linkedPartBodyColliderKeyName": name, "destructedBodyResourcePath": debris}}]}]})
    write(debris, {"name": debris.split("/")[-1], "layer": DEBRIS, "components": [{"DestructedBody": {"fallingLength": 1}}, "Engine::MeshRenderer", "Engine::BoxCollider", "Engine::Rigidbody"], "children": [{"name": "Burst", "components": [{"Engine::ParticleSystem": {"effect": "HitSpark", "duration": 0.4, "startSize": 0.7}}]}]})

# Who strikes with a hammer, an anchor or fists as large as these.
HEAVY = {"Tanker", "Bosk", "Torrel", "BarnacleBrute", "CaptainMorrow", "LampEater"}

def character(path, kind, body, row, strikes, pieces=()):
    radius = round(max(0.25, min(body.high[0] - body.low[0], body.high[2] - body.low[2]) / 2), 2)
    capsule = {"radius": radius, "height": max(2 * radius, body.height)}
    stands = capsule | ({"radius": 0.5} if kind.startswith("Companion") else {})
    hung = {}
    for key in strikes:
        striker, there = striking(key) | (STAMP if key.endswith("Foot") else {}), hung.setdefault(body.first(*STRIKERS[key]), [])
        if key in shooters:
            striker["rangeAttackMainFirePoints"] = [f"{body.path(*STRIKERS[key])}/Fire {key}"]
            there.append({"name": f"Fire {key}", "components": ["FirePoint"]})
        there.append({"name": f"Strike {key}", "components": [{"AttackCollider": striker}, {"Engine::SphereCollider": {"radius": round(max(0.2, radius / 2), 2)}}, STILL]})
    center = round(body.bottom + body.height / 2, 3)
    colliders = [{"name": "Body", "position": [0, center, 0], "components": [{"BodyCollider": {"bodyTypeName": "Body", "isEnableMeleeTargeting": True, "isEnableRangeTargeting": True}}, {"Engine::CapsuleCollider": capsule}]}]
    # A piece that hangs out of a sword's reach can be struck in the middle, too.
    for name in pieces:
        body.on_bones[PIECES[name]] = [{"BodyCollider": {"bodyTypeName": name, "keyName": name, "isEnableRangeTargeting": True}}, {"Engine::SphereCollider": {"radius": 0.3}}]
        colliders.append({"name": name, "position": [0, center, 0], "components": [{"BodyCollider": {"bodyTypeName": name, "partBodyColliderParent": body.path(PIECES[name])}}, {"Engine::SphereCollider": {"radius": radius}}]})
    battle = {
        "attackHitThresholdTime": 0.2, "transformForAim": "Center", "transformForViewTarget": "Center",
        "partBodyColliders": [body.path(PIECES[name]) for name in pieces],
        "bareHandAttackColliderInfos": [{"keyName": key, "attackCollider": f"{body.path(*STRIKERS[key])}/Strike {key}"} for key in strikes],
        "effectAnchorInfos": [{"anchorType": anchor, "anchor": body.path(*bones)} for anchor, bones in ANCHORS.items()]}
    # On its way a boss shoves aside who stands there.
    is_boss = kind.startswith("Boss")
    if is_boss: colliders.append({"name": "Shove", "position": [0, radius, 0], "components": [{"RepulsiveBodyCollider": {"repulsePower": 4}}, {"Engine::SphereCollider": {"radius": round(radius * 1.1, 2)}}]})
    thinks = {"enabled": False} | ({"RepulsiveBodyColliderForTracing": "Shove"} if is_boss else {})
    step = {"soundResourcePath": "Sounds/Step", "effectResourcePath": "Effects/Dust"}
    # What a blow leaves on whom it meets, who stands right ahead: the first, second and third of a combo.
    weight = "Heavy" if HEAVY & set(path.split("/")) else ""
    left = f"{weight}Wound" if "Monster" in kind else "FireHit" if "Pelka" in path else "WaterHit" if "Supporter" in kind else "HeavyHit" if weight else "HitSpark"
    blow = {"isHitEvent": True, "eventResourcePath": f"Effects/{left}", "isAssetEventObject": False, "resetWhenActivation": False, "localPosition": [0, 0.85 if "Monster" in kind else 0.7, 0.85]}
    lands = [blow | {"eventID": 1}] + ([blow | {"eventID": 4}, blow | {"eventID": 5, "localScale": [1.4] * 3, "eventResourcePath": f"Effects/{left.replace('HitSpark', 'HeavyHit')}"}] if "Player" in kind else [])
    earth = {"eventID": 2, "eventResourcePath": "Effects/Burrow", "maxCount": 4}
    dusk = {"eventID": 3, "eventResourcePath": "Effects/Dusk", "maxCount": 1}
    write(path, {
        "name": path.split("/")[-1],
        "components": [{kind: {"Movement": {"leftFootStepEffect": step, "rightFootStepEffect": step}, "Battle": battle, "Part": {"weaponAnchorInfos": weapon_anchors(kind, body), "WeaponSets": [{"weaponSetName": "DefaultWeaponSet", "weaponNames": ["RightHandWeapon", "LeftHandWeapon", "LeftHandShield"]}]}}}, {"CharacterRoot": {"InGameControllerPath": row.get("InGameAnimator_Path", ""), "OutGameControllerPath": row.get("OutGameAnimator_Path", ""), "aniEvents": lands + ([earth] if "Monster" in kind else [dusk] if "Player" in kind else [])}},
                       "Engine::BehaviourTreeOwner", {"AI::AIController": thinks}, {"Engine::CharacterController": stands}] + looks_around(kind, body),
        "children": [{"name": "Model", "components": [{"Engine::Animator": {"humanBones": human_bones(body)}}, "CharacterRootEventLinker"] + (locked_feet(body) if "Monster" not in kind else []), "children": body.tree(hung=hung)}, {"name": "Center", "position": [0, center, 0]}] + colliders})

paths = {row["Path_ID"]: row["Path"] for row in rows("PathInfoTable", "PathInfo")}
attacks = {row["Attack_ID"]: row for row in rows("AttackInfoTable", "AttackInfo")}
shooters = {row.get("bareHandAttackColliderKeyName") for row in attacks.values() if row.get("RangeAttack_ID")}

def strikes_of(row):
    keys = []
    for attack in row.get("Attack_Info", []):
        key = attacks.get(attack, {}).get("bareHandAttackColliderKeyName")
        if key and key not in keys: keys.append(key)
    return keys

def part(path, name, number):
    folder = os.path.dirname(path)
    return f"{folder}/{os.path.basename(folder)}_{name}_{number:03}"

for row in rows("CharacterTable", "Character"):
    kind = KINDS[row["class_type"]] + "Character"
    if row["Character_division"] == 2:
        for path in sorted({paths[i] for i in row["Evolution_Resource_Path_ID"]}):
            grade = next(i for i, p in enumerate(row["Evolution_Resource_Path_ID"]) if paths[p] == path)
            body = Body([part(path, row["Evolution_PartName"][grade], row["Evolution_PartIndex"][grade])])
            character(path, "Companion" + kind, body, row, strikes_of(row))
    else:
        path = paths[row["Resource_Path_ID"]]
        parts = [part(path, name, number) for name, number in zip(row.get("PartName", ["Body"]), row.get("PartIndex", [1])) if name]
        character(path, "Player" + kind, Body(parts), row, strikes_of(row))

for path in {row["Resource_Path_ID"] for row in rows("MonsterTable", "Monster")}:
    of_path = [row for row in rows("MonsterTable", "Monster") if row["Resource_Path_ID"] == path]
    row = of_path[0]
    parts = [part(paths[path], name, number) for name, number in zip(row["PartName"], row["PartIndex"]) if name]
    strikes = list(dict.fromkeys(key for one in of_path for key in strikes_of(one)))
    character(paths[path], "MonsterCharacter" if row["MonsterType"] < 3 else "BossMonsterCharacter", Body(parts), row, strikes, [name for name in row["PartName"] if name in PIECES])
    for name, number in zip(row["PartName"], row["PartIndex"]):
        if name in PIECES: piece(part(paths[path], name, number), name)

# ---- Those who live in the harbour: models that stand there, one for each number

for number in range(1, 7):
    path = f"Character/NPC/npc_0{number}/npc_0{number}"
    write(path, {"name": f"npc_0{number}", "like": f"{path}_Model", "components": ["Engine::Animator", {"AnimationEventLinker": {"controllerPath": "Animators/Dweller"}}]})

# ---- What they hold and shoot

def volume(body):
    """The box around a model."""
    size = [round(high - low, 3) for low, high in zip(body.low, body.high)]
    middle = [round((high + low) / 2, 3) for low, high in zip(body.low, body.high)]
    return {"center": [-middle[0] + 0.0, middle[1], middle[2]], "size": size}

def worn(path, body):
    """How it lies on the back: models of weapons are flat and lie along z. Heads of hammers and staffs look over a shoulder, blades hang."""
    turn, tilt, behind = (-90, -90, 0.12) if "TankerSub" in path else (90, 60, 0.04) if "Sub" in path else (-90, 60 if "MeleeWeapon" in path else -60, 0.04)
    along = [math.copysign(1, turn) * math.cos(math.radians(tilt)), -math.sin(math.radians(tilt))]
    middle = (body.low[2] + body.high[2]) / 2
    return {"WeaponSheathOffset": {"offsetPosition": [round(-middle * part, 3) + 0.0 for part in along] + [-behind], "offsetRotation": [tilt, turn, 0]}}

# What a blow leaves in the air, in the colour of whoever strikes.
TRAILS = {"MeleeWeapon": [0.05, 0.78, 0.80, 1], "TankerWeapon": [1, 0.62, 0.10, 1], "SupporterWeapon": [0.20, 0.55, 1, 1], "CompanionWeapon_001": [0.25, 0.45, 1, 1], "CompanionWeapon_002": [1, 0.36, 0.05, 1], "CompanionWeapon_005": [0.95, 0.20, 0.35, 1]}

SWINGS = {"TankerWeapon": "swing2", "MeleeWeapon": "swing3", "CompanionWeapon_001": "swing2", "CompanionWeapon_005": "swing2"}
BOWS = {"RangeWeapon_001", "RangeWeapon_002", "CompanionWeapon_003"}

def weapon(path):
    """Its model; beside it what strikes, since that is switched off between attacks; at its tip what shoots."""
    body = Body([f"{path}_Model"])
    tip = next(name for name in body.bones if name != "Weapon")
    striker = striking(*path.split("/")) | {"effectAnchor": f"Weapon/{tip}", "weaponRootTransform": "."}
    children = [{"name": "Strike", "components": [{"AttackCollider": striker}, {"Engine::BoxCollider": volume(body)}, STILL]}]
    if tip == "FirePoint":
        striker["rangeAttackMainFirePoints"] = [f"Weapon/{tip}"]
        point = {"name": tip, "components": ["FirePoint"]}
        if path.split("/")[-1] in BOWS:
            point = {"name": tip, "components": [{"FirePoint": {"fireEffect": f"Weapon/{tip}/Bow"}}], "children": [{"name": "Bow", "active": False, "components": heard("bow")}]}
        children.append({"name": "Weapon", "children": [point]})
    elif "Shield" not in path:
        reach = [-body.bones[tip][1][0], *body.bones[tip][1][1:]]
        striker["trailEffect"] = "Trail"
        color = next((color for name, color in TRAILS.items() if name in path), [0.45, 0.85, 1, 1])
        children.append(trail([0.35 * part for part in reach], [1.35 * part for part in reach], next((SWINGS[name] for name in path.split("/") if name in SWINGS), "swing"), color=color, pointPairLifeTime=0.28))
    write(path, {"name": path.split("/")[-1], "like": f"{path}_Model", "components": [worn(path, body)], "children": children})

SPINNING = ("TideOrb", "Slime", "Barrel", "Ember")
SHINING = {"TideOrb": "WaterGlow", "Ember": "EmberGlow"}

def bullet(path):
    spins = path.endswith(SPINNING)
    body = Body([f"{path}_Model"])
    radius = round(max(0.1, min(volume(body)["size"]) / 2), 3)
    name = path.split("/")[-1]
    shine = [{"name": "Glow", "components": [{"Engine::ParticleSystem": {"effect": SHINING[name], "duration": 0.6, "loop": True}}]}] if name in SHINING else []
    write(path, {"name": path.split("/")[-1], "like": f"{path}_Model", "components": [
        {"AttackCollider": IMPACT | {"noticeEffectResourcePath": "Effects/Warning"} | (WET if name in ("TideOrb", "Slime") else {}) | {"isRangeAttackAutoDestroyOnCollision": True, "trailEffect": "Trail", "ableRotation": spins}}, {"Engine::SphereCollider": {"radius": radius}}, {"Engine::Rigidbody": {"useGravity": False}}], "children": shine + [trail([-radius * 0.6, -radius * 0.6, 0], [radius * 0.6, radius * 0.6, 0], pointPairDivisionLength=0.5)] + ([{"name": "Weapon", "components": [{"Rotator": {"rotOffset": [0, 0, 420]}}]}] if spins else [])})

def mine(path):
    """It falls to the ground, opens by its animator, and strikes who comes near."""
    write(path, {"name": path.split("/")[-1], "like": f"{path}_Model", "components": [
        {"AttackCollider": IMPACT | {"isRangeAttackSynchDirectionWithVelocity": False, "weaponAnimator": "."}}, {"Engine::SphereCollider": {"radius": 1, "isTrigger": True}}, "Engine::Rigidbody",
        "Engine::Animator", {"AnimationEventLinker": {"root": ".", "controllerPath": f"{path}_Opening"}}],
        "children": [{"name": "Shell", "layer": DEBRIS, "components": [{"Engine::SphereCollider": {"radius": 0.15}}]}]})

shots = [shot for shot in rows("AttackInfoTable", "RangeAttack") if shot.get("bulletResourcePath")]
mines = {shot["bulletResourcePath"] for shot in shots if shot.get("isRangeAttackLandMine")}
for path in sorted({f"Weapons/{item['WeaponName']}/{item['WeaponName']}_{item['WeaponIndex']:03}" for item in rows("ItemTable", "Item") if item.get("WeaponName") and item.get("WeaponIndex", 0) > 0}): weapon(path)
for path in sorted({shot["bulletResourcePath"] for shot in shots}): (mine if path in mines else bullet)(path)
