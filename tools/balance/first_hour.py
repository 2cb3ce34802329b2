#!/usr/bin/env python3
"""first_hour.py [CLASS] [TABLES] tells the course of a new player's first hour by the sample game's tables: when each stage is won,
at which level, and what is left of energy and gold. He plays the next stage as soon as he may, else the one that his quest asks for or
the best that he can play again, ends his quests, and spends his gold on what he wears. How hard the stages are is for `client --headless --play` to say."""
import json, os, sys

if len(sys.argv) > 1 and not sys.argv[1].isdigit():
    sys.exit(__doc__)
hero = int(sys.argv[1]) if len(sys.argv) > 1 else 2
tables = sys.argv[2] if len(sys.argv) > 2 else f"{os.path.dirname(__file__)}/../../content/tables"
BATTLE, BETWEEN, UPGRADE = 75, 30, 15  # seconds: a stage, the screens from one to the next, something made better


def rows(file, table=None):
    return json.load(open(f"{tables}/{file}.json"))[table or file]


levels = [row for row in rows("LevelTable", "Character") if row["character_id"] == hero]
stages = rows("HuntTable", "MonsterHunt")
waves, quests = rows("WaveTable"), {row["Quest_ID"]: row for row in rows("QuestTable")}
items = {row["Item_ID"]: row for row in rows("ItemTable", "Item")}
upgrades = {(row["Item_ID"], row.get("Enchant_lv", 0)): row for row in rows("ItemTable", "ItemEnchant")}
first_clears, drops = rows("HuntTable", "ClassRewards"), rows("DropgroupTable", "Dropgroup")
energy_step = rows("StaminaTable", "Stamina")[0]
GOLD, ENERGY = 100, 120


class Player:
    def __init__(self):
        self.exp = self.seconds = self.waited = 0
        self.bag, self.won, self.kills, self.quest = {GOLD: 0}, [], {}, 101
        for gift in rows("InitializeCreateGamesTable", "Items"):
            self.give(gift["item_id"], gift["count"])
        self.worn = {
            items[i]["ItemType"]: [i, 0]
            for i in next(row for row in rows("CharacterTable", "Character") if row["character_id"] == hero)[
                "Initialize_ItemID"
            ]
        }
        self.energy = self.level["MaxStamina"]

    level = property(lambda self: [row for row in levels if row.get("MinExp", 0) <= self.exp][-1])

    def give(self, item, count):
        if item == ENERGY:
            self.energy += count
        else:
            self.bag[item] = self.bag.get(item, 0) + count

    def spend(self, seconds):
        self.seconds += seconds
        if self.energy < self.level["MaxStamina"]:
            self.energy += seconds / energy_step["Restore_Time"] * energy_step["Restore_Quantity"]

    def next_stage(self):
        new = next(
            (s for s in stages if s["HuntGroup"] not in self.won and s.get("Clear_ID", 0) in [0] + self.won), None
        )
        if new and new["LimitLV"] <= self.level["Level"]:
            return new
        again = [
            s for s in stages if s["HuntGroup"] in self.won and s.get("Hunt_SubType") and not s.get("Entry_limitation")
        ]
        quest = quests.get(self.quest, {"Need_lv": 99})
        if (
            quest["Need_lv"] <= self.level["Level"]
            and quest["Quest_type"] == 100
            and (wanted := [s for s in again if s["HuntGroup"] == quest["QuestLocationValue"]])
        ):
            return wanted[0]
        return max(again, key=lambda s: s["Hunt_Reward_Exp"] / s["Need_Stamina"])

    def win(self, stage):
        self.energy -= stage["Need_Stamina"]
        self.spend(BATTLE + BETWEEN)
        for wave in waves:
            if wave["WaveGroup"] == stage["WaveGroupID"]:
                for monster in wave["SummonMonster_ID"]:
                    self.kills[monster] = self.kills.get(monster, 0) + wave["SummonCount"]
        self.exp += stage["Hunt_Reward_Exp"]
        self.give(GOLD, stage["Hunt_Reward_Gold"])
        for drop in drops:
            if drop["Dropgroup_number"] in stage["Hunt_Reward"] and drop.get("Class_type", 0) in (0, hero):
                self.give(drop["Item_ID"], drop["Item_quantity"] * drop["Expectation_value"] / 100)
        if stage["HuntGroup"] in self.won:
            return False
        self.won.append(stage["HuntGroup"])
        for reward in first_clears:
            item = items[reward["Item_ID"]]
            if (
                reward["ClassReward_Group"] == stage["Class_Reward"][0]
                and reward.get("Class_Type") == hero
                and item["Item_ID"] > self.worn[item["ItemType"]][0]
            ):
                self.worn[item["ItemType"]] = [item["Item_ID"], 0]
        return True

    def end_quest(self):
        quest = quests.get(self.quest)
        if not quest or quest["Need_lv"] > self.level["Level"]:
            return False
        have = {100: self.kills, 200: self.bag, 300: dict.fromkeys(self.won, 1)}.get(
            quest["Quest_type"]
        )  # the others are ended at once
        if have is not None and any(
            have.get(one, 0) < count for one, count in zip(quest["Objective_ID"], quest["Objective_quantity"])
        ):
            return False
        self.exp += quest["Reward_EXP"]
        for item, count in [
            (GOLD, quest["Reward_gold"]),
            (ENERGY, quest.get("Reward_Stamina", 0)),
            *zip(quest["Reward_item"], quest["Reward_quantity"]),
        ]:
            self.give(item, count)
        self.quest, self.kills = quest.get("NextQuest"), {}
        self.spend(BETWEEN)
        return True

    def upgrade(self):
        """The cheapest that he can pay."""
        payable = []
        for slot, (item, grade) in self.worn.items():
            step = upgrades.get((item, grade + 1))
            if (
                step
                and self.bag[GOLD] >= step["Require_gold"]
                and all(self.bag.get(i, 0) >= n for i, n in zip(step["Material_IDS"], step["Material_quantitys"]))
            ):
                payable.append((step["Require_gold"], slot, step))
        if not payable:
            return False
        cost, slot, step = min(payable, key=lambda one: one[:2])
        self.bag[GOLD] -= cost
        for item, count in zip(step["Material_IDS"], step["Material_quantitys"]):
            self.bag[item] -= count
        self.worn[slot][1] += 1
        self.spend(UPGRADE)
        return True


player, again = Player(), 0
while player.seconds < 3600:
    stage = player.next_stage()
    while player.energy < stage["Need_Stamina"]:
        player.spend(60)
        player.waited += 1
    is_new = player.win(stage)
    while player.end_quest() or player.upgrade():
        pass
    again += not is_new
    if not is_new:
        continue
    worn = " ".join(f"{item}+{grade}" for item, grade in player.worn.values())
    print(
        f"{player.seconds / 60:3.0f} min: won {stage['HuntGroup']}, {again} others again; level {player.level['Level']:2}, energy {player.energy:3.0f}, gold {player.bag[GOLD]:5}, next quest {player.quest}, wears {worn}"
    )
    again = 0
print(
    f"{player.seconds / 60:3.0f} min: {again} others again; level {player.level['Level']}, energy {player.energy:.0f}, gold {player.bag[GOLD]}; waited {player.waited} min for energy"
)
