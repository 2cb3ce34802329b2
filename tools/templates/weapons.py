"""What characters hold and shoot."""
import math

from body import Body, rows, write
from characters import STILL
from effects import DEBRIS, IMPACT, WET, heard, striking, trail


def volume(body):
    """The box around a model."""
    size = [round(high - low, 3) for low, high in zip(body.low, body.high)]
    middle = [round((high + low) / 2, 3) for low, high in zip(body.low, body.high)]
    return {"center": [-middle[0] + 0.0, middle[1], middle[2]], "size": size}


def worn(path, body):
    """How it lies on the back: models of weapons are flat and lie along z. Heads of hammers and staffs look over a shoulder, blades hang."""
    turn, tilt, behind = (
        (-90, -90, 0.12)
        if "TankerSub" in path
        else (90, 60, 0.04)
        if "Sub" in path
        else (-90, 60 if "MeleeWeapon" in path else -60, 0.04)
    )
    along = [math.copysign(1, turn) * math.cos(math.radians(tilt)), -math.sin(math.radians(tilt))]
    middle = (body.low[2] + body.high[2]) / 2
    return {
        "WeaponSheathOffset": {
            "offsetPosition": [round(-middle * part, 3) + 0.0 for part in along] + [-behind],
            "offsetRotation": [tilt, turn, 0],
        }
    }


# What a blow leaves in the air, in the colour of whoever strikes.
TRAILS = {
    "MeleeWeapon": [0.05, 0.78, 0.80, 1],
    "TankerWeapon": [1, 0.62, 0.10, 1],
    "SupporterWeapon": [0.20, 0.55, 1, 1],
    "CompanionWeapon_001": [0.25, 0.45, 1, 1],
    "CompanionWeapon_002": [1, 0.36, 0.05, 1],
    "CompanionWeapon_005": [0.95, 0.20, 0.35, 1],
}

SWINGS = {
    "TankerWeapon": "swing2",
    "MeleeWeapon": "swing3",
    "CompanionWeapon_001": "swing2",
    "CompanionWeapon_005": "swing2",
}
BOWS = {"RangeWeapon_001", "RangeWeapon_002", "CompanionWeapon_003"}


def weapon(path):
    """Its model; beside it what strikes, since that is switched off between attacks; at its tip what shoots."""
    body = Body([f"{path}_Model"])
    tip = next(name for name in body.bones if name != "Weapon")
    striker = striking(*path.split("/")) | {"effectAnchor": f"Weapon/{tip}", "weaponRootTransform": "."}
    children = [
        {"name": "Strike", "components": [{"AttackCollider": striker}, {"Engine::BoxCollider": volume(body)}, STILL]}
    ]
    if tip == "FirePoint":
        striker["rangeAttackMainFirePoints"] = [f"Weapon/{tip}"]
        point = {"name": tip, "components": ["FirePoint"]}
        if path.split("/")[-1] in BOWS:
            point = {
                "name": tip,
                "components": [{"FirePoint": {"fireEffect": f"Weapon/{tip}/Bow"}}],
                "children": [{"name": "Bow", "active": False, "components": heard("bow")}],
            }
        children.append({"name": "Weapon", "children": [point]})
    elif "Shield" not in path:
        reach = [-body.bones[tip][1][0], *body.bones[tip][1][1:]]
        striker["trailEffect"] = "Trail"
        color = next((color for name, color in TRAILS.items() if name in path), [0.45, 0.85, 1, 1])
        children.append(
            trail(
                [0.35 * part for part in reach],
                [1.35 * part for part in reach],
                next((SWINGS[name] for name in path.split("/") if name in SWINGS), "swing"),
                color=color,
                pointPairLifeTime=0.28,
            )
        )
    write(
        path,
        {"name": path.split("/")[-1], "like": f"{path}_Model", "components": [worn(path, body)], "children": children},
    )


SPINNING = ("TideOrb", "Slime", "Barrel", "Ember")
SHINING = {"TideOrb": "WaterGlow", "Ember": "EmberGlow"}


def bullet(path):
    spins = path.endswith(SPINNING)
    body = Body([f"{path}_Model"])
    radius = round(max(0.1, min(volume(body)["size"]) / 2), 3)
    name = path.split("/")[-1]
    shine = (
        [
            {
                "name": "Glow",
                "components": [{"Engine::ParticleSystem": {"effect": SHINING[name], "duration": 0.6, "loop": True}}],
            }
        ]
        if name in SHINING
        else []
    )
    write(
        path,
        {
            "name": path.split("/")[-1],
            "like": f"{path}_Model",
            "components": [
                {
                    "AttackCollider": IMPACT
                    | {"noticeEffectResourcePath": "Effects/Warning"}
                    | (WET if name in ("TideOrb", "Slime") else {})
                    | {"isRangeAttackAutoDestroyOnCollision": True, "trailEffect": "Trail", "ableRotation": spins}
                },
                {"Engine::SphereCollider": {"radius": radius}},
                {"Engine::Rigidbody": {"useGravity": False}},
            ],
            "children": shine
            + [trail([-radius * 0.6, -radius * 0.6, 0], [radius * 0.6, radius * 0.6, 0], pointPairDivisionLength=0.5)]
            + ([{"name": "Weapon", "components": [{"Rotator": {"rotOffset": [0, 0, 420]}}]}] if spins else []),
        },
    )


def mine(path):
    """It falls to the ground, opens by its animator, and strikes who comes near."""
    write(
        path,
        {
            "name": path.split("/")[-1],
            "like": f"{path}_Model",
            "components": [
                {"AttackCollider": IMPACT | {"isRangeAttackSynchDirectionWithVelocity": False, "weaponAnimator": "."}},
                {"Engine::SphereCollider": {"radius": 1, "isTrigger": True}},
                "Engine::Rigidbody",
                "Engine::Animator",
                {"AnimationEventLinker": {"root": ".", "controllerPath": f"{path}_Opening"}},
            ],
            "children": [
                {"name": "Shell", "layer": DEBRIS, "components": [{"Engine::SphereCollider": {"radius": 0.15}}]}
            ],
        },
    )


def make_weapons():
    shots = [shot for shot in rows("AttackInfoTable", "RangeAttack") if shot.get("bulletResourcePath")]
    mines = {shot["bulletResourcePath"] for shot in shots if shot.get("isRangeAttackLandMine")}
    for path in sorted(
        {
            f"Weapons/{item['WeaponName']}/{item['WeaponName']}_{item['WeaponIndex']:03}"
            for item in rows("ItemTable", "Item")
            if item.get("WeaponName") and item.get("WeaponIndex", 0) > 0
        }
    ):
        weapon(path)
    for path in sorted({shot["bulletResourcePath"] for shot in shots}):
        (mine if path in mines else bullet)(path)
