#!/usr/bin/env python3
"""item_places.py TABLES tells in the item table of that folder where each item can be got, by what stages, explorations, dungeons and the
smithy give. What can be had again and again comes first; a first clear is named only for what no stage drops."""
import json, sys

PLACES, STAGES = 10, 3  # as many as an item has room for, and as many as help of one kind
STAGE, HARD_STAGE, EXPLORATION, DAILY, MINE, DEN, ARENA, EVENT, SMITHY, EXTRACTION = 4, 7, 9, 10, 11, 12, 13, 14, 15, 16
folder = sys.argv[1]


def rows(file, table=None):
    return json.load(open(f"{folder}/{file}.json"))[table or file]


drops, places = {}, {}
for row in rows("DropgroupTable", "Dropgroup"):
    drops.setdefault(row["Dropgroup_number"], []).append(row["Item_ID"])


def gives(kind, items, place=0):
    """That kind of place gives these items; `place` is the one to go to, for kinds that have several."""
    for item in items:
        known = places.setdefault(item, [])
        (kind, place) in known or sum(kind == k for k, _ in known) >= STAGES or known.append((kind, place))


stages = [(HARD_STAGE if row.get("Hunt_Type") else STAGE, row) for row in rows("HuntTable", "MonsterHunt")]
for kind, stage in stages:
    if stage.get("Hunt_SubType"):  # others are played once
        gives(kind, [item for group in stage["Hunt_Reward"] for item in drops[group]], stage["HuntGroup"])
for mission in rows("CompanionMissionTable", "LocalMissionTime"):
    found = [item for group in mission["Reward_DropGroupID"] for item in drops[group]]
    gives(EXPLORATION, found + mission["PowerReward_ItemID"], mission["LocalMissionID"])
for kind, file, table, columns in (
    (DAILY, "MonsterAssaultTable", "DailyDungeon", ["DailyReward"]),
    (MINE, "MonsterAssaultTable", "InfiniteDungeon", ["Cleare_Reward_ID"]),
    (MINE, "MonsterAssaultTable", "Invation_Monster", ["Reward_ID"]),
    (DEN, "MonsterAssaultTable", "MonsterDen", ["MonsterDen_reward_Item", "Contribution_reward_Item"]),
    (SMITHY, "ItemTable", "ItemManufactureView", ["ItemID"]),
    (EXTRACTION, "ItemTable", "Item", ["Extract_Obtain_ItemID"]),
    (ARENA, "ArenaChallengeTable", "ArenaChallenge", ["RewardItem_ID"]),
    (EVENT, "EventSystemTable", "LoginReward", ["Reward_ItemID"]),
    (EVENT, "EventSystemTable", "LevelReward", ["Reward_ItemID"]),
):
    for row in rows(file, table):
        for column in columns:
            gives(kind, row[column] if isinstance(row.get(column), list) else [row.get(column, 0)])
first_clears = rows("HuntTable", "ClassRewards")
for kind, stage in stages:
    gifts = {row["Item_ID"] for row in first_clears if row["ClassReward_Group"] == stage["Class_Reward"][0]}
    gives(
        kind,
        [item for item in sorted(gifts) if not {STAGE, HARD_STAGE} & {k for k, _ in places.get(item, [])}],
        stage["HuntGroup"],
    )

text = open(f"{folder}/ItemTable.json").read()
table = json.loads(text)
for item in table["Item"]:
    known = places.get(item["Item_ID"], [])[:PLACES]
    item["DropLocationType"], item["DropLocationValue"] = [kind for kind, _ in known], [place for _, place in known]
now = json.dumps(table, ensure_ascii=False)
if now != text:
    open(f"{folder}/ItemTable.json", "w").write(now)
