"""Heroes, companions, monsters and townsfolk."""
import os

from body import Body, rows, write
from effects import DEBRIS, STAMP, striking


KINDS = {1: "Tanker", 2: "Melee", 3: "Range", 4: "Supporter"}
ANCHORS = {
    "HEAD": ["Bip001 Head", "Eyes"],
    "CHEST": ["Bip001 Spine1", "Bip001 Pelvis"],
    "ROOT_BONE": ["Bip001 Pelvis"],
    "LEFT_HAND": ["Hand L", "Claw L", "Wing L"],
    "RIGHT_HAND": ["Hand R", "Claw R", "Wing R"],
    "LEFT_FOOT": ["Foot L", "Toe LF"],
    "RIGHT_FOOT": ["Foot R", "Toe RF"],
}
# Where the attacks without a weapon strike, by the name that the tables give them.
STRIKERS = {
    "Claw": ["Pincer R", "Hand R", "Foot RF"],
    "Hand": ["Hand R"],
    "Fist": ["Hand R"],
    "Mouth": ["Bip001 Head"],
    "Jaw": ["Jaw", "Bip001 Head"],
    "Beak": ["Bip001 Head"],
    "Wing": ["Wing R"],
    "Sabre": ["Weapon R", "Hand R"],
    "Pistol": ["Weapon L", "Hand L"],
    "Tail": ["Tail", "Bip001 Pelvis"],
    "LeftFoot": ["Foot L"],
    "RightFoot": ["Foot R"],
    "Lamp": ["Hair", "Bip001 Head"],
}
STRIKERS = {key: bones + ["Bip001 Pelvis"] for key, bones in STRIKERS.items()}

# Moves with its object alone.
STILL = {"Engine::Rigidbody": {"isKinematic": True, "useGravity": False}}


def weapon_anchors(kind, body):
    """The tables put bows into the right hand, but archers hold them in the left one."""
    right, left = ("Weapon L", "Weapon R") if "Range" in kind else ("Weapon R", "Weapon L")
    anchors = {
        "RightHandWeapon": [right],
        "LeftHandWeapon": [left],
        "LeftHandShield": [left],
        "RightWeaponSheath": ["Sheath"],
        "LeftWeaponSheath": ["Sheath"],
    }
    return [
        {"anchorName": name, "anchorTransform": body.path(*bones)}
        for name, bones in anchors.items()
        if body.first(*bones)
    ]


AHEAD, UP = [0, 0, 1], [0, 1, 0]


def looks_around(kind, body):
    """People turn spine, neck and head to whom they look at; monsters what they have of neck and head."""
    look = {"bipNode": body.path("Bip001"), "bipLookVector": AHEAD, "enabled": False}
    spine, neck, head = [body.first(f"Bip001 {bone}") for bone in ("Spine1", "Neck", "Head")]
    if "Monster" not in kind and spine and neck and head:
        return [
            {
                "HeadLook": look
                | {
                    "spineNode": body.path(spine),
                    "neckNode": body.path(neck),
                    "headNode": body.path(head),
                    "headLookVector": AHEAD,
                    "headUpVector": UP,
                }
            }
        ]
    joints = [
        {
            "joint": body.path(bone),
            "LookVector": AHEAD,
            "UpVector": UP,
            "bendingMultiplier": share,
            "maxBendingAngleH": 50,
            "minBendingAngleV": 25,
            "maxBendingAngleV": 25,
        }
        for bone, share in ((neck, 0.4), (head, 0.8))
        if bone
    ]
    return [{"HeadLookMonster": look | {"jointlist": joints}}] if joints else []


def human_bones(body):
    """By the names that animators have for those of people."""
    names = {"Hips": "Pelvis", "Spine": "Spine", "Chest": "Spine1", "Neck": "Neck", "Head": "Head"}
    return [
        {"bone": bone, "object": body.path(f"Bip001 {name}")}
        for bone, name in names.items()
        if body.first(f"Bip001 {name}")
    ]


def locked_feet(body):
    """Legs that bend where a foot would sink into the ground; battles switch them on."""
    return [
        {
            "LockFoot": {
                "RootBone": body.path(f"Thigh {side}"),
                "ChildBone": body.path(f"Calf {side}"),
                "EndEffector": body.path(f"Foot {side}"),
                "hinge": [1, 0, 0],
                "FKIKRatio": 1,
                "offsetY": round(body.rest(f"Foot {side}") - 0.01, 3),
                "toeAxis": AHEAD,
                "offsetToeRotation": [0, 0, 0],
                "enabled": False,
            }
        }
        for side in "LR"
        if body.first(f"Foot {side}") and body.first(f"Thigh {side}")
    ]


# What breaks off a monster: the part's name and the bone that bears it.
PIECES = {"Lamp": "Hair"}


def piece(path, name):
    """A part that glows while it is hurt, falls off, and grows back."""
    debris = f"{path}_Debris"
    write(
        path,
        {
            "name": path.split("/")[-1],
            "like": f"{path}_Model",
            "children": [
                {
                    "name": name,
                    "components": [
                        {
                            "DestructableBody": {
                                "linkedPartBodyColliderKeyName": name,
                                "destructedBodyResourcePath": debris,
                            }
                        }
                    ],
                }
            ],
        },
    )
    write(
        debris,
        {
            "name": debris.split("/")[-1],
            "layer": DEBRIS,
            "components": [
                {"DestructedBody": {"fallingLength": 1}},
                "Engine::MeshRenderer",
                "Engine::BoxCollider",
                "Engine::Rigidbody",
            ],
            "children": [
                {
                    "name": "Burst",
                    "components": [
                        {"Engine::ParticleSystem": {"effect": "HitSpark", "duration": 0.4, "startSize": 0.7}}
                    ],
                }
            ],
        },
    )


# Who strikes with a hammer, an anchor or fists as large as these.
HEAVY = {"Tanker", "Bosk", "Torrel", "BarnacleBrute", "CaptainMorrow", "LampEater"}


# Who wears a cloak that flies: where it hangs on his back.
CLOAKS = {
    "CaptainMorrow": {
        "width": 0.36,
        "length": 0.82,
        "flare": 0.42,
        "curve": 0.13,
        "color": [0.14, 0.10, 0.24, 1],
        "hem": [0.37, 1, 0.82, 1],
        "bodyRadius": 0.2,
    }
}


def cloak(body, look):
    return {
        "name": "Cloak",
        "position": [0, round(1.10 - body.rest("Bip001 Spine1"), 3), -0.16],
        "components": [
            {"Engine::Cloth": look | {"bodyTop": body.path("Bip001 Spine1"), "bodyEnd": body.path("Bip001 Pelvis")}},
            "InteractiveClothController",
        ],
    }


def character(path, kind, body, row, strikes, pieces=()):
    radius = round(max(0.25, min(body.high[0] - body.low[0], body.high[2] - body.low[2]) / 2), 2)
    capsule = {"radius": radius, "height": max(2 * radius, body.height)}
    stands = capsule | ({"radius": 0.5} if kind.startswith("Companion") else {})
    hung = {}
    for key in strikes:
        striker, there = striking(key) | (STAMP if key.endswith("Foot") else {}), hung.setdefault(
            body.first(*STRIKERS[key]), []
        )
        if key in shooters:
            striker["rangeAttackMainFirePoints"] = [f"{body.path(*STRIKERS[key])}/Fire {key}"]
            there.append({"name": f"Fire {key}", "components": ["FirePoint"]})
        there.append(
            {
                "name": f"Strike {key}",
                "components": [
                    {"AttackCollider": striker},
                    {"Engine::SphereCollider": {"radius": round(max(0.2, radius / 2), 2)}},
                    STILL,
                ],
            }
        )
    if look := CLOAKS.get(path.split("/")[-1]):
        hung.setdefault("Bip001 Spine1", []).append(cloak(body, look))
    center = round(body.bottom + body.height / 2, 3)
    colliders = [
        {
            "name": "Body",
            "position": [0, center, 0],
            "components": [
                {
                    "BodyCollider": {
                        "bodyTypeName": "Body",
                        "isEnableMeleeTargeting": True,
                        "isEnableRangeTargeting": True,
                    }
                },
                {"Engine::CapsuleCollider": capsule},
            ],
        }
    ]
    # A piece that hangs out of a sword's reach can be struck in the middle, too.
    for name in pieces:
        body.on_bones[PIECES[name]] = [
            {"BodyCollider": {"bodyTypeName": name, "keyName": name, "isEnableRangeTargeting": True}},
            {"Engine::SphereCollider": {"radius": 0.3}},
        ]
        colliders.append(
            {
                "name": name,
                "position": [0, center, 0],
                "components": [
                    {"BodyCollider": {"bodyTypeName": name, "partBodyColliderParent": body.path(PIECES[name])}},
                    {"Engine::SphereCollider": {"radius": radius}},
                ],
            }
        )
    battle = {
        "attackHitThresholdTime": 0.2,
        "transformForAim": "Center",
        "transformForViewTarget": "Center",
        "partBodyColliders": [body.path(PIECES[name]) for name in pieces],
        "bareHandAttackColliderInfos": [
            {"keyName": key, "attackCollider": f"{body.path(*STRIKERS[key])}/Strike {key}"} for key in strikes
        ],
        "effectAnchorInfos": [{"anchorType": anchor, "anchor": body.path(*bones)} for anchor, bones in ANCHORS.items()],
    }
    # On its way a boss shoves aside who stands there.
    is_boss = kind.startswith("Boss")
    if is_boss:
        colliders.append(
            {
                "name": "Shove",
                "position": [0, radius, 0],
                "components": [
                    {"RepulsiveBodyCollider": {"repulsePower": 4}},
                    {"Engine::SphereCollider": {"radius": round(radius * 1.1, 2)}},
                ],
            }
        )
    thinks = {"enabled": False} | ({"RepulsiveBodyColliderForTracing": "Shove"} if is_boss else {})
    step = {"soundResourcePath": "Sounds/Step", "effectResourcePath": "Effects/Dust"}
    # What a blow leaves on whom it meets, who stands right ahead: the first, second and third of a combo.
    weight = "Heavy" if HEAVY & set(path.split("/")) else ""
    left = (
        f"{weight}Wound"
        if "Monster" in kind
        else "FireHit"
        if "Pelka" in path
        else "WaterHit"
        if "Supporter" in kind
        else "HeavyHit"
        if weight
        else "HitSpark"
    )
    blow = {
        "isHitEvent": True,
        "eventResourcePath": f"Effects/{left}",
        "isAssetEventObject": False,
        "resetWhenActivation": False,
        "localPosition": [0, 0.85 if "Monster" in kind else 0.7, 0.85],
    }
    lands = [blow | {"eventID": 1}] + (
        [
            blow | {"eventID": 4},
            blow
            | {
                "eventID": 5,
                "localScale": [1.4] * 3,
                "eventResourcePath": f"Effects/{left.replace('HitSpark', 'HeavyHit')}",
            },
        ]
        if "Player" in kind
        else []
    )
    earth = {"eventID": 2, "eventResourcePath": "Effects/Burrow", "maxCount": 4}
    dusk = {"eventID": 3, "eventResourcePath": "Effects/Dusk", "maxCount": 1}
    write(
        path,
        {
            "name": path.split("/")[-1],
            "components": [
                {
                    kind: {
                        "Movement": {"leftFootStepEffect": step, "rightFootStepEffect": step},
                        "Battle": battle,
                        "Part": {
                            "weaponAnchorInfos": weapon_anchors(kind, body),
                            "WeaponSets": [
                                {
                                    "weaponSetName": "DefaultWeaponSet",
                                    "weaponNames": ["RightHandWeapon", "LeftHandWeapon", "LeftHandShield"],
                                }
                            ],
                        },
                    }
                },
                {
                    "CharacterRoot": {
                        "InGameControllerPath": row.get("InGameAnimator_Path", ""),
                        "OutGameControllerPath": row.get("OutGameAnimator_Path", ""),
                        "aniEvents": lands + ([earth] if "Monster" in kind else [dusk] if "Player" in kind else []),
                    }
                },
                "Engine::BehaviourTreeOwner",
                {"AI::AIController": thinks},
                {"Engine::CharacterController": stands},
            ]
            + looks_around(kind, body),
            "children": [
                {
                    "name": "Model",
                    "components": [{"Engine::Animator": {"humanBones": human_bones(body)}}, "CharacterRootEventLinker"]
                    + (locked_feet(body) if "Monster" not in kind else []),
                    "children": body.tree(hung=hung),
                },
                {"name": "Center", "position": [0, center, 0]},
            ]
            + colliders,
        },
    )


paths = {row["Path_ID"]: row["Path"] for row in rows("PathInfoTable", "PathInfo")}
attacks = {row["Attack_ID"]: row for row in rows("AttackInfoTable", "AttackInfo")}
shooters = {row.get("bareHandAttackColliderKeyName") for row in attacks.values() if row.get("RangeAttack_ID")}


def strikes_of(row):
    keys = []
    for attack in row.get("Attack_Info", []):
        key = attacks.get(attack, {}).get("bareHandAttackColliderKeyName")
        if key and key not in keys:
            keys.append(key)
    return keys


def part(path, name, number):
    folder = os.path.dirname(path)
    return f"{folder}/{os.path.basename(folder)}_{name}_{number:03}"


def make_characters():
    for row in rows("CharacterTable", "Character"):
        kind = KINDS[row["class_type"]] + "Character"
        if row["Character_division"] == 2:
            for path in sorted({paths[i] for i in row["Evolution_Resource_Path_ID"]}):
                grade = next(i for i, p in enumerate(row["Evolution_Resource_Path_ID"]) if paths[p] == path)
                body = Body([part(path, row["Evolution_PartName"][grade], row["Evolution_PartIndex"][grade])])
                character(path, "Companion" + kind, body, row, strikes_of(row))
        else:
            path = paths[row["Resource_Path_ID"]]
            parts = [
                part(path, name, number)
                for name, number in zip(row.get("PartName", ["Body"]), row.get("PartIndex", [1]))
                if name
            ]
            character(path, "Player" + kind, Body(parts), row, strikes_of(row))

    for path in {row["Resource_Path_ID"] for row in rows("MonsterTable", "Monster")}:
        of_path = [row for row in rows("MonsterTable", "Monster") if row["Resource_Path_ID"] == path]
        row = of_path[0]
        parts = [part(paths[path], name, number) for name, number in zip(row["PartName"], row["PartIndex"]) if name]
        strikes = list(dict.fromkeys(key for one in of_path for key in strikes_of(one)))
        character(
            paths[path],
            "MonsterCharacter" if row["MonsterType"] < 3 else "BossMonsterCharacter",
            Body(parts),
            row,
            strikes,
            [name for name in row["PartName"] if name in PIECES],
        )
        for name, number in zip(row["PartName"], row["PartIndex"]):
            if name in PIECES:
                piece(part(paths[path], name, number), name)


def make_townsfolk():
    """Models that stand in the harbour, one for each number."""
    for number in range(1, 7):
        path = f"Character/NPC/npc_0{number}/npc_0{number}"
        write(
            path,
            {
                "name": f"npc_0{number}",
                "like": f"{path}_Model",
                "components": ["Engine::Animator", {"AnimationEventLinker": {"controllerPath": "Animators/Dweller"}}],
            },
        )
