"""The sample game's tables, as month.py asks for them."""

import json, os
from collections import Counter, defaultdict

GOLD = 100
FOLDER = f"{os.path.dirname(os.path.abspath(__file__))}/../../content/tables"
files = {}


def rows(file, table=None):
    if file not in files:
        files[file] = json.load(open(f"{FOLDER}/{file}.json"))
    return files[file][table or file]


def by(keys, *table):
    """Rows by the column or columns that name them."""
    if isinstance(keys, str):
        return {row.get(keys, 0): row for row in rows(*table)}
    return {tuple(row.get(key, 0) for key in keys): row for row in rows(*table)}


def grouped(key, *table):
    groups = defaultdict(list)
    for row in rows(*table):
        groups[row[key]].append(row)
    return groups


people = by("character_id", "CharacterTable", "Character")
heroes = by("character_id", "InitializeCreateGamesTable", "PresentCharacterCompanion")
levels = grouped("character_id", "LevelTable", "Character")
hero_stats = grouped("character_id", "PlayerStatInfoTable", "Character")
companion_stats = by("character_id", "CompanionStatInfo", "Companion_Type_Base_Stat")
promotions = by(("Character_ID", "PromotionLV"), "CompanionGrowthTable", "CompanionGrowth")
evolutions = by("Index", "CompanionGrowthTable", "StoneQuantity")
items = by("Item_ID", "ItemTable", "Item")
grades = by(("Item_ID", "Enchant_lv"), "ItemTable", "ItemEnchant")
recipes = grouped("Subject_item_ID", "ItemTable", "ItemManufacture")
chests = grouped("RandomItemGroup_NO", "ItemTable", "RandomBoxGroup")
drops = grouped("Dropgroup_number", "DropgroupTable", "Dropgroup")
stages = rows("HuntTable", "MonsterHunt")
first_clears = grouped("ClassReward_Group", "HuntTable", "ClassRewards")
waves = grouped("WaveGroup", "WaveTable")
quests = by("Quest_ID", "QuestTable")
contents = by("Index", "ContentsManagerTable", "ContentsManager")
limits = {row["Tag"]: row["value"] for row in rows("GlobalWeightTable")}


def name_of(row):
    return row["Name"]["eng"]


def is_gear(item):
    return items[item]["ItemType"] // 1000 in heroes


def level_at(hero, exp):
    return [row for row in levels[hero] if row.get("MinExp", 0) <= exp][-1]["Level"]


def price_of(item, count=1):
    """What it takes to make it, down to what is only found."""
    if not recipes[item]:
        return Counter({item: count})
    price = Counter({GOLD: items[item].get("Manufacture_gold", 0) * count})
    for part in recipes[item]:
        if not is_gear(part["Material_item_ID"]):  # which is what he wears already
            price += price_of(part["Material_item_ID"], part["Material_quantity"] * count)
    return price


# ---- The power that the client shows, without skills


def hero_power(hero, level, worn):
    """`worn` are rows of items' grades."""
    stats = hero_stats[hero][level - 1]

    def of(*names):
        return sum(item.get(name + "_Absolute", 0) for item in worn for name in names)

    main = "Intelligence" if stats.get("Attack_Type") else "Strength"
    attack = (stats[main] + of(main)) * 5 + of("Attack") + sum(item.get("Base_Attack", 0) for item in worn)
    armour = (stats["Endurance"] + stats["Will"] + of("Endurance", "Will")) * 4
    armour += of("Physical_Defence", "Magical_Defence")
    health = (stats["Life"] + of("Life")) * 25 + of("MaxHP")
    mana = (stats["Spirit"] + of("Sprit")) * 10 + of("Mana_MaxValue")
    others = of("Critical", "CriticalResist", "KnockBackResist", "StunResist")
    return attack / 5 + armour / 2 + health / 15 + mana / 12 + others


def companion_power(kind, level, grade, promotion):
    stats, rate = companion_stats[kind], 1 + people[kind]["Evolution_StatsRate"][grade - 1]
    worn_health = worn_armour = 0
    for step in range(promotion):
        row = promotions[kind, step]
        for item in (grades[item, 0] for item in row["PromotionItem_ID"]):
            worn_health += item.get("MaxHP_Absolute", 0)
            worn_armour += item.get("Physical_Defence_Absolute", 0) + item.get("Magical_Defence_Absolute", 0)
        worn_health *= 1 + row["Promotion_PerStat"]
        worn_armour *= 1 + row["Promotion_PerStat"]
    growth = level * stats["Base_Slope"]
    attack = (stats["Main_ElementAttack_Base"] + level * stats["Main_ElementAttack_Slope"]) * rate
    health = (stats["Base_HP"] + growth + worn_health) * rate
    armour = (stats["Base_PhysicalDefense"] + stats["Base_MagicalDefense"] + 2 * growth + worn_armour) * rate
    for element in ("Fire", "Water", "Tree", "Metal", "Soil"):
        armour += stats[f"Base_{element}_Element_Defence"] + level * stats[f"{element}_ElementDefence_Slope"]
    others = stats["CriticalAttackPossibility"] * rate
    others += sum(stats[name] for name in ("CriticalResist", "StunResist", "KnockBackResist"))
    return attack / 5 + armour / 2 + health / 15 + others
