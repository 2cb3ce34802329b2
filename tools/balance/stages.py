#!/usr/bin/env python3
"""stages.py [SEEDS] [STAGE...] fights the stages of the campaign on auto battle, each with every class and as many seeds, and tells
for each class how often it won, how long it took, and how much of the hero's life and of the party's it cost. Needs the release build.
It fails where a stage is too hard, a boss too tame or somebody idle for long: see BAND. Few seeds tell little.
Further settings go to the client: --set IngameTestManagerSetting.ChrLevel=19 sends one and the same party into all stages."""
import json, os, re, subprocess, sys, tempfile
from concurrent.futures import ThreadPoolExecutor
from statistics import mean

# Auto battle doesn't dodge. Whoever fights so wins with a party of the recommended power, and a boss costs him half his life.
BAND = {"won": 0.75, "boss": (0.35, 0.75), "nobody falls": 2, "idle": 8}

root = os.path.dirname(os.path.abspath(__file__)) + "/../.."
at = sys.argv.index("--set") if "--set" in sys.argv else len(sys.argv)
if not all(word.isdigit() for word in sys.argv[1:at]):
    sys.exit(__doc__)
numbers, settings = [int(text) for text in sys.argv[1:at]], sys.argv[at:]
seeds = numbers[0] if numbers else 2
campaign = [row["HuntGroup"] for row in json.load(open(f"{root}/content/tables/HuntTable.json"))["MonsterHunt"]]
stages = numbers[1:] or campaign


def fight(job):
    stage, hero, seed = job
    with tempfile.TemporaryDirectory() as data:
        run = subprocess.run(
            [
                f"{root}/build/release/client",
                "--headless",
                "--play",
                str(stage),
                "--seed",
                str(seed),
                "--set",
                f"data={data}",
                "--set",
                f"IngameTestManagerSetting.ChrClass={hero}",
                *settings,
            ],
            capture_output=True,
            cwd=root,
        )
    text = (run.stdout + run.stderr).decode(errors="replace")
    course = re.search(r"^Stage \d+.*: (\w+) after ([\d.]+) s", text, re.M)
    if not course:
        sys.exit(f"Stage {stage} with class {hero} and seed {seed} has no end:\n{text[-2000:]}")
    party = [
        (int(taken), int(most)) for taken, most in re.findall(r"given, (\d+) taken, -?\d+ of (\d+) health left", text)
    ]
    return (
        course[1] == "won",
        float(course[2]),
        party[0][0] / party[0][1],
        sum(taken for taken, _ in party) / sum(most for _, most in party),
        int(re.search(r"lost (\d+) of", text)[1]),
        re.search(r"(\S.*) stood still for ([\d.]+) s", text).groups(),
    )


def complaints(stage, fights):
    won, life = mean(one[0] for one in fights), mean(one[2] for one in fights)
    low, high = BAND["boss"]
    if won < BAND["won"]:
        yield f"only {won:.0%} of the fights are won"
    if stage % 100 == 5 and not low <= life <= high:
        yield f"the boss takes {life:.0%} of the hero's life, which should be {low:.0%} to {high:.0%}"
    if stage in campaign[: BAND["nobody falls"]] and any(one[4] for one in fights):
        yield "somebody falls"
    who, seconds = max((one[5] for one in fights), key=lambda idler: float(idler[1]))
    if float(seconds) > BAND["idle"]:
        yield f"{who} stands still for {seconds} s"


print("stage   won, by class     seconds           hero's life       party's life")
wrong = []
with ThreadPoolExecutor(2) as pool:
    for stage in stages:
        fights = list(pool.map(fight, [(stage, hero, seed) for hero in range(1, 5) for seed in range(1, seeds + 1)]))
        wrong += [f"{stage}: {complaint}" for complaint in complaints(stage, fights)]
        won, seconds, life, party = (
            [kind(one[i] for one in fights[n * seeds : (n + 1) * seeds]) for n in range(4)]
            for i, kind in enumerate((sum, mean, mean, mean))
        )
        print(
            f"{stage}  ",
            *(f"{n}/{seeds}" for n in won),
            "  ",
            *(f"{s:3.0f}" for s in seconds),
            "  ",
            *(f"{part:4.0%}" for part in life),
            "  ",
            *(f"{part:4.0%}" for part in party),
            flush=True,
        )
sys.exit("\n".join(wrong) or 0)
