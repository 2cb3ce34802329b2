"""What is seen and heard for a moment: each effect of effects.json is a template of its name; steps, music, trails."""
import json, os, re

from body import tables, write


effects = json.loads(re.sub(r"^\s*//.*$", "", open(f"{os.path.dirname(tables)}/effects.json").read(), flags=re.M))


def heard(sound, kind="Effect", **settings):
    """The components of an object that can be heard from its appearance on."""
    return [
        {"Engine::AudioSource": {"clip": f"Sounds/{sound}"} | settings},
        {"SoundObject": {"audioMixerGroupType": kind}},
    ]


def make_effects():
    for name, effect in effects.items():
        if "space" in effect:
            continue  # weather: levels place it
        drawn = effects[effect["like"]] if "like" in effect else effect
        lasts = drawn.get("loop", False)
        sound = effect.get("sound", drawn.get("sound"))
        felt = (
            [{"CameraShakeEffect": {"positionShakePower": effect["shake"], "maxDistance": 30}}]
            if "shake" in effect
            else []
        )
        write(
            f"Effects/{name}",
            {
                "name": name,
                "components": [
                    {"FxRoot": {"isInfiniteLoop": lasts}},
                    {"Engine::ParticleSystem": {"effect": name, "duration": drawn["duration"], "loop": lasts}},
                ]
                + felt
                + (heard(sound) if sound else []),
            },
        )
    write(
        "Sounds/Step",
        {
            "name": "Step",
            "components": [
                {"RecycleObject": {"lifeTime": 0.3, "FirstAllocationCount": 4}},
                {"Engine::AudioSource": {"volume": 0.5}},
                "SoundObject",
                {"StepSound": {"ramdomAudioClips": [f"Sounds/step{i}" for i in (1, 2, 3)]}},
            ],
        },
    )
    write("Sounds/Shore", {"name": "Shore", "components": heard("sea", loop=True, volume=0.4, fadeIn=2)})
    # Each comes as softly as the one before it goes.
    for name, volume in {"lobby": 0.6, "coast": 0.6, "battle": 0.5, "arena": 0.5, "boss": 0.5}.items():
        write(
            f"Music/{name.title()}",
            {
                "name": name.title(),
                "components": [
                    {"Engine::AudioSource": {"clip": f"Sounds/{name}", "loop": True, "volume": volume, "fadeIn": 1.5}},
                    {"BgmSound": {"fadeOutTime": 1.5}},
                ],
            },
        )


IMPACT = {"hitEffectResourcePath": "Effects/HitSpark", "explosionEffectResourcePath": "Effects/Explosion"}
STAMP = {"explosionEffectResourcePath": "Effects/Burrow"}
WET = {"hitEffectResourcePath": "Effects/WaterHit"}
# What a weapon or a limb throws up with a blow that strikes everybody around; the others raise dust.
BURSTS = {"MeleeWeapon": "Wave", "SupporterWeapon": "Wave", "CompanionWeapon_002": "Explosion", "Jaw": "DarkWave"}


def striking(*names):
    return IMPACT | {
        "explosionEffectResourcePath": f"Effects/{next((BURSTS[name] for name in names if name in BURSTS), 'Shockwave')}"
    }


def trail(inner, outer, sound="swing", **settings):
    """The ribbon between two points that move. Beside what strikes, not below it, since that is switched off between attacks."""
    return {
        "name": "Trail",
        "components": [{"TrailEffect": {"startPoint": "Trail/Inner", "endPoint": "Trail/Outer"} | settings}]
        + heard(sound, volume=0.6, playOnAwake=False),
        "children": [
            {"name": name, "position": place, "components": ["TrailPoint"]}
            for name, place in (("Inner", inner), ("Outer", outer))
        ],
    }


DEBRIS = 23  # the layer of what lies around without being in the way
