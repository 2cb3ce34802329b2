#!/usr/bin/env python3
"""month.py plays the first 28 days of all classes by the sample game's tables, each for somebody with 20 minutes a day and for
somebody with 2 hours. It fails if more than 2 of these 56 days bring nothing new, or two on end, or if something is needed that
can't be had.
month.py CLASS MINUTES tells one player's days, the first with its minutes, and where everything comes from and goes to.

He buys whatever makes him better for the least gold, plays new stages as soon as he may, and old ones for what he has least of.
Whoever has the power that a stage recommends wins it (see stages.py), and fights last as long as on auto battle. Potions, prizes
for ranks and the offers of events aren't played."""
import sys
from collections import Counter, defaultdict, namedtuple

from tables import *

DAYS, MOST_EMPTY_DAYS = 28, 2
PEARL, ENERGY, MEDAL, EXPERIENCE = 110, 120, 131, "Experience"
SCROLL, CLEAR_TICKET, ULTRA_STONE, WHETSTONE, GEM, BETTER_GEM = 70601, 75001, 70301, 70303, 301001, 301002
MATERIALS, FOOD = (70201, 70202, 70203, 70204), (71003, 71002, 71001)
WELCOME = {GOLD: 3000, PEARL: 50, 71001: 5, 73001: 1}  # the first mails
CHEST = 202  # a type of items
BETWEEN, UPGRADE, TUTORIAL = 25, 6, 240  # seconds: the screens from one fight to the next, something made better

# What missions and achievements count
OF_LEVEL, KILLS, ENCHANTMENTS, STAGES, HARD_STAGES, ARENA_FIGHTS, DUELS_WON = 0, 100, 206, 300, 301, 302, 305
EXPLORATIONS, SUMMONED, PROMOTIONS, EVOLUTIONS = 310, 400, 401, 402

# What opens later, by its row of the contents table. Modes are entered some times a day.
MISSIONS, SMITHY, COMPANIONS = 1004, 1012, 1014
SCREENS = {1002: "hard stages", 1003: "exploration", MISSIONS: "missions", SMITHY: "smithy", COMPANIONS: "companions"}
Mode = namedtuple("Mode", "content limit duty seconds rooms level")
MODES = {
    "dungeons": Mode(1006, "DailyDungeon_EntryCount", 309, 100, ("MonsterAssaultTable", "DailyDungeon"), "Limit_LV"),
    "mine": Mode(1007, "MineRaid_EntryCount", 308, 100, ("MonsterAssaultTable", "InfiniteDungeon"), ""),
    "challenge": Mode(
        1009, "Arena_Challenge_EntryCount", ARENA_FIGHTS, 300, ("ArenaChallengeTable", "ArenaChallenge"), "Player_LV"
    ),
    "duel": Mode(1010, "DuelMatch_EntryCount", ARENA_FIGHTS, 100, ("PvPTable", "LeagueInfo"), ""),
    "league": Mode(1031, "CompanionBattle_MaxPossessCount", ARENA_FIGHTS, 100, ("CompanionBattle", "DailyReward"), ""),
    "raid": Mode(1008, "MonsterDen_EntryCount", 307, 150, ("MonsterAssaultTable", "MonsterDen"), "StageOpen_Level"),
}
SCREENS |= {mode.content: name for name, mode in MODES.items()}

Upgrade = namedtuple("Upgrade", "use worth do price")


class Companion:
    def __init__(self, kind, hero):
        self.kind, self.hero, self.name, self.stone = kind, hero, name_of(people[kind]), people[kind]["StoneID"]
        self.exp, self.promotion, self.skill, self.grade = 0, 0, 1, people[kind].get("StartEvolutionGrade", 1)

    level = property(lambda self: level_at(self.hero, self.exp))

    def power(self):
        return int(companion_power(self.kind, self.level, self.grade, self.promotion) + 3 * self.skill)


class Player:
    def __init__(self, hero, minutes):
        self.hero, self.minutes = hero, minutes
        self.day, self.clock = 1, 0  # seconds of the present session
        self.exp, self.energy, self.bag = 0, levels[hero][0]["MaxStamina"], Counter()
        self.worn = {items[item]["ItemType"] % 1000: [item, 0] for item in people[hero]["Initialize_ItemID"]}
        self.skill, self.ultra, self.item_skills, self.gems = 1, 1, 1, 0  # levels, and how good the gems are together
        self.party = {kind: Companion(kind, hero) for kind in heroes[hero]["companion_character_id"]}
        self.won, self.mine, self.quest, self.kills = [], 0, min(quests), Counter()
        self.today, self.week, self.ever = Counter(), Counter(), Counter()  # what was done
        self.taken, self.known = set(), set()  # rewards that come once, and what isn't new any more
        self.flow, self.news, self.missed = defaultdict(Counter), defaultdict(list), set()
        for gift in rows("InitializeCreateGamesTable", "Items"):
            self.gain("start", gift["item_id"], gift["count"])
        for item, count in WELCOME.items():
            self.gain("start", item, count)
        for lesson in rows("TutorialInfoTable", "Tutorial"):
            self.reward("tutorial", lesson, "TutorialReward_{}", ("Gold", "Cash", "ID", "Count"))

    level = property(lambda self: level_at(self.hero, self.exp))

    def team(self):
        return sorted(self.party.values(), key=lambda one: -one.power())

    def hero_power(self):
        worn = [grades[item, grade] for item, grade in self.worn.values()]
        return int(hero_power(self.hero, self.level, worn) + 3 * self.skill + 1 + 2 * self.ultra + 3 * self.gems)

    def power(self):
        return self.hero_power() + sum(one.power() for one in self.team()[:3])

    # ---- What he gets, spends and sees

    def tell(self, text):
        if text not in self.known:
            self.news[self.day].append(f"{self.clock / 60:.0f}' {text}" if self.day == 1 else text)
        self.known.add(text)

    def count(self, duty, number=1):
        for book in (self.today, self.week, self.ever):
            book[duty] += number

    def take_once(self, reward):
        return reward not in self.taken and not self.taken.add(reward)

    def gain(self, source, item, number):
        if not item or not number:
            return
        if item in items and items[item]["ItemType"] == CHEST:  # what it holds on average
            for group in items[item]["RandomBoxGroup_NO"]:
                all = sum(row["RatioAmount"] for row in chests[group])
                for row in chests[group]:
                    self.gain("chests", row["Item_ID"], number * row["Item_Quantity"] * row["RatioAmount"] / all)
            return
        self.flow[item][source] += number
        if item == EXPERIENCE:
            self.exp += number
        elif item == ENERGY:
            self.energy += number
        else:
            self.bag[item] += number

    def reward(self, source, row, columns="Reward_{}", names=("gold", "cash", "item", "quantity", "EXP", "Stamina")):
        """What a row brings. Its columns are called so, in this order."""
        values = [row.get(columns.format(name), 0) for name in names] + [0, 0]
        gold, pearls, things, counts, exp, energy = values[:6]
        for item, number in ((GOLD, gold), (PEARL, pearls), (EXPERIENCE, exp), (ENERGY, energy)):
            self.gain(source, item, number)
        for item, number in zip(things, counts) if isinstance(things, list) else [(things, counts)]:
            self.gain(source, item, number)

    def drop(self, source, groups, ratio=1):
        for row in (row for group in groups for row in drops[group]):
            if row.get("Class_type", 0) in (0, self.hero):
                self.gain(source, row["Item_ID"], row["Item_quantity"] * row["Expectation_value"] / 100 * ratio)

    def pay(self, use, price):
        for item, number in price.items():
            self.gain(use, item, -number)

    def lacks(self, price):
        return [item for item, number in price.items() if self.bag[item] < number - 1e-6]

    # ---- What makes him better

    def improve(self):
        while upgrades := list(self.upgrades()):
            affordable = [one for one in upgrades if not self.lacks(one.price)]
            if not affordable:
                break
            best = max(affordable, key=lambda one: one.worth / (one.price[GOLD] + 100))
            self.pay(best.use, best.price)
            best.do()
            self.clock += UPGRADE
        self.missed.update(item for one in upgrades for item in self.lacks(one.price))
        for one in self.party.values():  # those who are behind are fed
            for food in FOOD:
                while self.bag[food] >= 1 and level_at(self.hero, one.exp + items[food]["EXP"]) < self.level:
                    self.pay("food", {food: 1})
                    one.exp += items[food]["EXP"]

    def upgrades(self):
        yield from self.gear_upgrades()
        yield from self.hero_upgrades()
        for one in self.team()[:4]:
            yield from self.companion_upgrades(one)
        for kind, row in people.items():
            if kind in self.party or not row.get("StoneID") or not self.is_open(COMPANIONS):
                continue
            steps = [step for grade, step in evolutions.items() if grade <= row["StartEvolutionGrade"]]
            price = {row["StoneID"]: sum(step["Need_StoneQuantity"] for step in steps)}
            price[GOLD] = evolutions[1]["Evolution_Gold"]
            yield Upgrade("summoning", 300, lambda kind=kind: self.summon(kind), Counter(price))

    def gear_upgrades(self):
        for slot, worn in self.worn.items():
            item, grade = worn
            step, better = grades.get((item, grade + 1)), items[item].get("Next_itemID", 0)
            if step:
                price = Counter(dict(zip(step["Material_IDS"], step["Material_quantitys"])))
                price[PEARL if step.get("Require_cash") else GOLD] = step.get("Require_cash") or step["Require_gold"]
                worth = 6 if slot in (1, 2, 5) else 3
                yield Upgrade("enchanting", worth, lambda worn=worn: self.enchant(worn), price)
            elif better and items[better]["Require_lv"] <= self.level and self.is_open(SMITHY):
                price = price_of(better) | (Counter({SCROLL: 1}) if slot == 1 else Counter())
                yield Upgrade("smithy", 60, lambda worn=worn, better=better: self.make(worn, better), price)
        sockets = sum(items[item].get("Socket_quantity", 0) for item, _ in self.worn.values())
        if self.gems < 2 * sockets and self.level >= 5:  # first simple ones, then each is made better
            price = price_of(GEM) if self.gems < sockets else price_of(BETTER_GEM) - price_of(GEM)
            yield Upgrade("gems", 6, lambda: self.raise_own("gems"), price)
        step = rows("SkillLevelTable", "ItemSkill_Level")[0]
        steps = sum("BindingSkill_ID" in items[item] for item, _ in self.worn.values()) * (step["MaxSkillLevel"] - 1)
        if self.item_skills <= steps:
            price = Counter({GOLD: step["Cost_Gold"], WHETSTONE: step["Material_quantity"]})
            yield Upgrade("item skills", 10, lambda: self.raise_own("item_skills"), price)

    def hero_upgrades(self):
        def next_to(level):
            step = by("SkillLevel", "SkillLevelTable", "Skill_Level").get(level + 1)
            return step if step and step["SkillLevel"] <= self.level else None

        if step := next_to(self.skill):
            price = Counter({step["Character_NormalSkill_ItemID"]: 3 * step["Character_NormalSkill_Cost"]})
            yield Upgrade("hero's skills", 12, lambda: self.raise_own("skill"), price)
        if step := next_to(self.ultra):
            price = Counter({step["Character_UltraSkill_Item"]: step["Character_UltraSkill_Cost"]})
            yield Upgrade("hero's skills", 12, lambda: self.raise_own("ultra"), price)

    def companion_upgrades(self, one):
        row, promoted = (promotions.get((one.kind, one.promotion + step)) for step in (0, 1))
        if promoted and max(row["Equip_Require_LV"]) <= one.level:
            price = sum(map(price_of, row["PromotionItem_ID"]), Counter({GOLD: promoted["Promotion_Gold"]}))
            yield Upgrade("promotion", 40, lambda: self.promote(one), price)
        if step := evolutions.get(one.grade + 1):
            price = Counter({one.stone: step["Need_StoneQuantity"], GOLD: step["Evolution_Gold"]})
            yield Upgrade("evolution", 70, lambda: self.evolve(one), price)
        if one.skill < min(one.level, self.level):
            step = by("SkillLevel", "SkillLevelTable", "CompanionSkill_Level")[one.skill + 1]
            price = Counter({GOLD: 3 * step["Skill_Cost"][0]})
            yield Upgrade("companions' skills", 9, lambda: setattr(one, "skill", one.skill + 1), price)

    def raise_own(self, name):
        setattr(self, name, getattr(self, name) + 1)
        if name == "ultra":
            self.tell(f"ultra skill at {self.ultra}")

    def enchant(self, worn):
        worn[1] += 1
        self.count(ENCHANTMENTS)
        if worn[1] % 5 == 0:
            self.tell(f"an item of grade {items[worn[0]]['Item_grade']} at +{worn[1]}")

    def make(self, worn, item):
        worn[:] = [item, 0]
        self.tell("smithy: " + name_of(items[item]))

    def summon(self, kind):
        self.party[kind] = Companion(kind, self.hero)
        self.count(SUMMONED)
        self.tell(self.party[kind].name + " joins")

    def promote(self, one):
        one.promotion += 1
        self.count(PROMOTIONS)
        self.tell(f"promotion {one.promotion}")

    def evolve(self, one):
        one.grade += 1
        self.count(EVOLUTIONS)
        self.tell(f"{one.name} {'looks new' if one.grade % 2 else 'rises'}, grade {one.grade}")

    # ---- The campaign, and what is done by the way

    def is_open(self, content):
        kind, value = (contents[content]["OpenCondtion" + one] for one in ("Type", "Value"))
        of_stage, of_level = 1, 2  # else of a chapter, which ends with its fifth stage
        return value <= self.level if kind == of_level else (value if kind == of_stage else value * 100 + 5) in self.won

    def fight(self, stage):
        group = stage["HuntGroup"]
        by_ticket = group in self.won and self.bag[CLEAR_TICKET] >= 1
        if by_ticket:
            self.pay("stages", {CLEAR_TICKET: 1})
        self.clock += 4 if by_ticket else 45 + 3.5 * stages.index(stage) + BETWEEN
        is_hot = by("ID", "EventSystemTable", "EventScheduler")[5100]["EventWeek"][self.day % 7]
        ratios = by("EventType_Value", "EventSystemTable", "HotTimeReward")[stage["ChapterID"]] if is_hot else {}
        exp = stage["Hunt_Reward_Exp"] * ratios.get("Event_RatioExp", 1)
        for one in self.team()[:3]:
            one.exp += exp
        self.gain("stages", EXPERIENCE, exp)
        self.gain("stages", GOLD, stage["Hunt_Reward_Gold"] * ratios.get("Event_RatioGold", 1))
        self.gain("stages", ENERGY, -stage["Need_Stamina"])
        self.drop("stages", stage["Hunt_Reward"], ratios.get("Event_RatioItemDrop", 1))
        for wave in waves[stage["WaveGroupID"]]:
            for monster in wave["SummonMonster_ID"]:
                self.kills[monster] += wave["SummonCount"]
                self.count(KILLS, wave["SummonCount"])
        self.count(STAGES)
        self.count(HARD_STAGES, stage.get("Hunt_Type", 0))
        self.today[group] += 1
        for row in rows("HuntMissionTable", "HuntMission"):
            if row["LinkHuntGroup_ID"] == group and self.today[group] == 1 and self.is_open(MISSIONS):
                self.reward("requests", row)
        if group not in self.won:
            self.win_first(stage)

    def win_first(self, stage):
        self.won.append(stage["HuntGroup"])
        self.tell(f"stage {stage['HuntGroup']}")
        for row in first_clears[stage["Class_Reward"][0]]:
            if row.get("Class_Type", 0) not in (0, self.hero):
                continue
            slot = items[row["Item_ID"]]["ItemType"] % 1000
            if not is_gear(row["Item_ID"]):
                self.gain("first clears", row["Item_ID"], row["Item_Quantity"])
            elif row["Item_ID"] > self.worn[slot][0]:
                self.worn[slot] = [row["Item_ID"], 0]
        won = [one for one in stages if one["ChapterID"] == stage["ChapterID"] and one["HuntGroup"] in self.won]
        stars = sum(3 for one in won if one.get("Hunt_SubType"))
        for row in rows("HuntTable", "ChapterInfo"):
            is_due = row["ChapterID"] == stage["ChapterID"] and row["StarReward_NeedStar"] <= stars
            if is_due and self.take_once(("stars", row["StarReward_ID"])):
                self.reward("stars", row, "StarReward_{}", ("Gold", "Cash", "ItemID", "quantity"))

    def settle(self):
        """Takes what quests, missions and achievements bring."""
        while (quest := quests.get(self.quest)) and quest["Need_lv"] <= self.level and self.has_done(quest):
            self.reward("quests", quest)
            self.quest, self.kills, self.clock = quest.get("NextQuest"), Counter(), self.clock + BETWEEN
        for row in rows("MissionTable", "Mission"):
            book, source = ((self.today, "daily missions"), (self.week, "weekly missions"))[row["Mission_Type"] - 1]
            mission, is_done = ("mission", row["Mission_ID"]), book[row["Mission_Check_Type"]] >= row[
                "Objective_quantity"
            ]
            if not is_done or row["Need_lv"] > self.level or book[mission]:
                continue
            book[mission], book["missions"] = 1, book["missions"] + 1
            self.reward(source, row, "Reward{}", ("Gold", "Cash", "Item", "Quntity", "_EXP", "Stamina"))
            for step in rows("MissionTable", "MissionReward"):
                if (step["MissionCategory"], step["NeedCount"]) == (row["Mission_Type"], book["missions"]):
                    self.gain(source, step["Item_ID"], step["Item_Quantity"])
        for row in rows("AchievementTable", "Achievement"):
            duty = row.get("Achievement_type", OF_LEVEL)
            done = self.level if duty == OF_LEVEL else self.ever[duty]
            if done >= row["Achievement_quantity"] and self.take_once(("achievement", row["Achievement_ID"])):
                self.reward("achievements", row)
                self.tell(f"achievement {row['Achievement_ID']}")
        for content, name in SCREENS.items():
            if self.is_open(content):
                self.tell("opens " + name)

    def has_done(self, quest):
        done = {100: self.kills, 200: self.bag, 300: Counter(self.won), 301: Counter(self.party.keys())}
        if quest["Quest_type"] not in done:  # such as something to put on
            return True
        goals = zip(quest["Objective_ID"], quest["Objective_quantity"])
        return all(done[quest["Quest_type"]][one] >= count for one, count in goals)

    # ---- Everything else

    def explore(self):
        free = self.team()
        for area in reversed(rows("CompanionMissionTable", "LocalMissionTime")):
            team = free[: area["Companion_max"]]
            if not team or area["Clear_ChaterID"] * 100 + 5 not in self.won:
                continue
            free, self.clock = free[len(team) :], self.clock + 10
            self.count(EXPLORATIONS)
            self.drop("exploration", area["Reward_DropGroupID"])
            self.gain("exploration", GOLD, (area["Reward_Gold_min"] + area["Reward_Gold_max"]) / 2)
            power = sum(one.power() for one in team)
            columns = ("ItemID", "quantity_min", "quantity_max", "ConditionPower")
            for item, least, most, need in zip(*(area["PowerReward_" + column] for column in columns)):
                if power >= need:
                    self.gain("exploration", item, (least + most) / 2)

    def shop(self):
        """Materials that are short and stones for the party, as long as he is rich and saves for nothing; ultra stones
        for pearls."""
        offers = grouped("RandomGroup_NO", "ShopRandomTable", "ShopRandomGroup").values()
        material, stone, secret = (group[0] for group in offers)
        for turn in range(9):
            if self.bag[GOLD] < 60_000 or any(self.lacks(one.price) in ([], [GOLD]) for one in self.upgrades()):
                break
            short = [item for item in MATERIALS if self.bag[item] < 60][:3]
            refresh = limits["RandomShopRefresh_Cost"] if turn else 0
            self.pay("shop", {GOLD: stone["Price"] + material["Price"] * len(short) + refresh})
            for item in short:
                self.gain("shop", item, material["Item_Quantity_Min"])
            wanted = [one.stone for one in self.team()[:4] if one.grade < max(evolutions)]
            self.gain("shop", max(wanted, key=lambda item: self.bag[item], default=0), stone["Item_Quantity_Min"])
        if self.bag[PEARL] > 400:
            self.pay("secret trader", {PEARL: secret["Bargain_Price"]})
            self.gain("secret trader", ULTRA_STONE, (secret["Item_Quantity_Min"] + secret["Item_Quantity_Max"]) / 2)

    def rooms(self, mode):
        """What he may enter of a mode today."""
        power = self.power()
        for room in rows(*mode.rooms):
            is_next = room.get("InfiniteDungeon_ID", self.mine + 1) == self.mine + 1  # floor by floor
            is_ready = room.get(mode.level, 0) <= self.level and room.get("RecommandPower", 0) <= power
            if is_next and is_ready and room.get("Day_type", [1] * 7)[self.day % 7]:
                yield room

    def enter(self, name):
        """Plays an entry of a mode, or tells that he can't."""
        mode = MODES[name]
        turn = self.today[mode.limit]
        rooms = list(self.rooms(mode)) if self.is_open(mode.content) and turn < limits[mode.limit] else []
        if not rooms:
            return False
        self.clock, self.today[mode.limit] = self.clock + mode.seconds, turn + 1
        self.count(mode.duty)
        room = rooms[-1]
        if name == "dungeons":
            self.reward(name, rooms[turn % len(rooms)], "DailyReward{}", ("_Gold", "_Cash", "", "_quantity"))
        elif name == "mine":
            self.mine += 1
            self.reward(name, room, "Cleare_Reward_{}", ("Gold", "Cash", "ID", "quantity"))
            self.tell(f"mine {self.mine}")
        elif name == "challenge":
            rounds = 4 + self.day % 2  # that he wins
            self.count(ARENA_FIGHTS, rounds - 1)
            for i in range(rounds):
                self.gain(name, room["RewardItem_ID"][i], room["RewardItem_Quantity"][i])
                for item, column in ((GOLD, "RewardGold"), (PEARL, "RewardCash"), (MEDAL, "RewardArenaPoint")):
                    self.gain(name, item, room[column][i])
            self.tell(f"challenge {room['Difficuty_Level']}")
        elif name == "raid":
            self.reward(name, room, "MonsterDen_reward_{}", ("gold", "cash", "Item", "Quantity"))
            self.gain(name, room["Contribution_reward_Item"], room["Contribution_reward_Quantity"])
            self.tell(f"raid {room['MonsterDenRaid_ID']}")
        elif name == "duel":  # each second one is won
            self.count(DUELS_WON, 0.5)
            self.gain(name, MEDAL, 7)
            self.gain(name, GOLD, 7 * limits["DuelMatch_GoldPerArenaPoint"])
        else:  # four stars a battle
            for row in rooms:
                if 4 * turn < row["StarPoint"] <= 4 * turn + 4:
                    self.gain(name, row["Reward_ID"], row["Reward_Value"])
        return True

    # ---- A day

    def new_stage(self):
        stage = next((row for row in stages if row["HuntGroup"] not in self.won), None)
        if not stage or stage["LimitLV"] > self.level or stage["Need_Stamina"] > self.energy:
            return None
        return stage if stage["RecommandPower"] <= self.power() else None

    def old_stage(self):
        """Of the last five that he may play again the one that brings what he has least of."""

        def is_open(row):
            has_entries = self.today[row["HuntGroup"]] < row.get("Entry_limitation", 99)
            return (
                row["HuntGroup"] in self.won
                and row.get("Hunt_SubType")
                and row["Need_Stamina"] <= self.energy
                and has_entries
            )

        def least(row):
            return min(
                self.bag[drop["Item_ID"]] for drop in drops[row["Hunt_Reward"][0]] if drop["Item_ID"] in MATERIALS
            )

        return min(list(filter(is_open, stages))[:-6:-1], key=least, default=None)

    def eat(self):
        if self.bag[PEARL] <= 100 or self.today["meals"] == 2:
            return False
        meal = next(row for row in rows("ShopCashTable", "CashShop") if row["Item_ID"] == ENERGY)
        self.today["meals"] += 1
        self.pay("stamina", {PEARL: meal["Price"]})
        self.gain("pearls", ENERGY, meal["Item_Quantity"])
        return True

    def session(self, minutes):
        self.clock = 0 if self.won else TUTORIAL
        wishes = ["dungeons", ("challenge", "league", "duel", "raid")[self.day % 4]]  # before he plays stages again
        self.explore()
        self.shop()
        while self.clock < minutes * 60:
            self.settle()
            self.improve()
            if stage := self.new_stage():
                self.fight(stage)
            elif self.enter("mine") or (wishes and self.enter(wishes.pop(0))):
                continue
            elif stage := self.old_stage():
                self.fight(stage)
            elif not any(map(self.enter, MODES)) and not self.eat():
                break

    def play_day(self, day):
        self.day, self.today = day, Counter()
        if day % 7 == 1:
            self.week = Counter()
        gift = ("Gold", "Cash", "ItemID", "Item_Quantity")
        for row in rows("EventSystemTable", "LoginReward"):
            if not row.get("User_Type") and row["EventType_Value"] == (day - 1) % 7 + 1:
                self.reward("login", row, names=gift)
        for floor in rows("MonsterAssaultTable", "InfiniteDungeon")[: self.mine]:
            self.gain("mine", GOLD, floor["Profit_reward"])
        if day > 1:  # five friends' gifts
            self.gain("friends", GOLD, 500)
            self.gain("friends", ENERGY, 10)
            if day % 7 in (1, 4):
                self.tell(f"{'items' if day % 7 == 1 else 'companions'} on offer {day // 7 + 1}")
        sessions = max(1, self.minutes // 60)
        for session in range(sessions):
            if day > 1 or session:  # one each five minutes since the last time
                most = levels[self.hero][self.level - 1]["MaxStamina"]
                self.energy = max(self.energy, min(most, self.energy + 288 // sessions))
            self.session(self.minutes / sessions)
        for row in rows("EventSystemTable", "LevelReward"):
            if row["Level"] <= self.level and self.take_once(("level", row["ID"])):
                self.reward("levels", row, names=gift)
        self.tell(f"level {self.level}")

    def state(self):
        purse = f"{self.bag[GOLD]:7.0f} {self.bag[PEARL]:6.0f}"
        return f"{self.day:3} {self.level:5} {len(self.won):6} {self.mine:4} {self.hero_power():5} {self.power():5} {purse}"


HEAD = "day level stages mine  hero party    gold pearls"


def tell_days(hero, minutes):
    player = Player(hero, minutes)
    print(f"{HEAD}  new")
    for day in range(1, DAYS + 1):
        player.play_day(day)
        print(f"{player.state()}  {'; '.join(player.news[day]) or 'NOTHING'}")
    for item, flow in player.flow.items():
        for title, sign in (("from", 1), ("for", -1)):
            parts = sorted(((number * sign, who) for who, number in flow.items() if number * sign > 0), reverse=True)
            all = sum(number for number, _ in parts)
            if all:
                name = name_of(items[item]) if item in items else item
                print(
                    f"{name}, {all / DAYS:.1f} a day {title}",
                    ", ".join(f"{who} {part / all:.0%}" for part, who in parts),
                )


def faults(hero, minutes):
    """Plays the month, and returns the days without anything new and what can't be had."""
    player = Player(hero, minutes)
    for day in range(1, DAYS + 1):
        player.play_day(day)
        if day in (1, 7, DAYS):
            print(f"{hero:5} {minutes:7} {player.state()}")
    never = [item for item in player.missed if not any(number > 0 for number in player.flow[item].values())]
    return [day for day in range(1, DAYS + 1) if not player.news[day]], [name_of(items[item]) for item in never]


def check(hero):
    (empty, never), (more_empty, never_again) = faults(hero, 20), faults(hero, 120)
    count = len(empty) + len(more_empty)
    on_end = any(day + 1 in days for days in (empty, more_empty) for day in days)
    print(f"{'':13} {count} days without anything new{', some on end' if on_end else ''}: {empty} and {more_empty}")
    if never or never_again:
        print("              needed, and never to be had:", ", ".join({*never, *never_again}))
    return count <= MOST_EMPTY_DAYS and not on_end and not never and not never_again


if len(sys.argv) == 1:
    print(f"class minutes {HEAD}")
    sys.exit(not all([check(hero) for hero in heroes]))
if len(sys.argv) != 3 or not all(word.isdigit() for word in sys.argv[1:]) or int(sys.argv[1]) not in heroes:
    sys.exit(__doc__)
tell_days(int(sys.argv[1]), int(sys.argv[2]))
