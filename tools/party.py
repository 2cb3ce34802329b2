#!/usr/bin/env python3
"""Lets several clients that ./run has built fight a battle together on auto battle, and says how it ended for each.

    tools/party.py --players 4 --mode raid
    tools/party.py --players 2 --mode raid --cut 20    # breaks the host's connection for so long
    tools/party.py --players 2 --mode duel --delay 100
    tools/party.py --players 2 --mode duel --pictures /tmp/duel    # what each saw, second by second, side by side

Fails where they don't agree on the winner, on who fights and on who is dead. It also tells how many bytes a second each
client sent, and how far apart its owner and the others saw a walking character.
"""
import argparse
import math
import os
import re
import shutil
import signal
import subprocess
import sys
import tempfile
import time

ROOT = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
BUILD = os.path.join(ROOT, "build", "release")
NAMES = ["Ada", "Ben", "Cleo", "Dara"]


class Process:
    """A program whose output goes to a file."""

    def __init__(self, folder, name, arguments):
        self.log = os.path.join(folder, name + ".log")
        self.process = subprocess.Popen(
            arguments,
            stdin=subprocess.PIPE,
            stdout=open(self.log, "w"),
            stderr=subprocess.STDOUT,
            env=None if "--window" in sys.argv else {**os.environ, "SDL_VIDEODRIVER": "offscreen"},
            text=True,
        )

    def find(self, pattern):
        with open(self.log, errors="replace") as log:
            return re.findall(pattern, log.read(), re.M)

    def wait_for(self, pattern, seconds):
        end = time.time() + seconds
        while time.time() < end:
            if found := self.find(pattern):
                return found[0]
            if self.process.poll() is not None:
                break
            time.sleep(0.2)
        sys.exit(f"{self.log} never says {pattern!r}:\n" + "".join(open(self.log, errors="replace").readlines()[-5:]))


def sent_bytes(pid):
    """What a process has sent over each of its connections, as the system counts it."""
    lines = subprocess.run(["ss", "-tinpH"], capture_output=True, text=True, check=False).stdout.splitlines()
    return sum(
        int(count)
        for owner, info in zip(lines[::2], lines[1::2])
        if f"pid={pid}," in owner
        for count in re.findall(r"bytes_sent:(\d+)", info)
    )


def distances(clients):
    """Between where its own client has a character that walks and where the others have it, at the same moments."""
    seen, own = {}, {}
    for client in clients:
        for moment, standing in client.find(r"party: at (\d+); (.*)$"):
            for name, x, z, is_own in re.findall(r"(\w+) (-?[\d.]+) (-?[\d.]+)( own)?", standing):
                place = (float(x), float(z))
                (own if is_own else seen).setdefault((int(moment), name), []).append(place)
    found = []
    for (moment, name), places in own.items():
        before = own.get((moment - 1, name))
        if before and math.dist(before[0], places[0]) > 1:
            found += [math.dist(places[0], other) for other in seen.get((moment, name), [])]
    return sorted(found)


def make_sheets(folder, names):
    """A line for each second, a column for each client."""
    seconds = sorted(set.intersection(*({file for file in os.listdir(f"{folder}/{name}")} for name in names)))
    for first in range(0, len(seconds), 6):
        pictures = [f"{folder}/{name}/{second}" for second in seconds[first : first + 6] for name in names]
        layout = ["-label", "%t", "-tile", f"{len(names)}x", "-geometry", "+3+3"]
        subprocess.run(["montage", *layout, *pictures, f"{folder}/{first:03}.jpg"], check=True)


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--players", type=int, default=2, choices=range(1, 5))
    parser.add_argument("--mode", default="raid", choices=["raid", "duel"])
    parser.add_argument("--cut", type=int, default=0, metavar="SECONDS")
    parser.add_argument("--who", type=int, default=1, help="whom that concerns: 1 is the host")
    parser.add_argument("--kill", action="store_true", help="ends that client for good instead")
    parser.add_argument("--seed", type=int)
    parser.add_argument("--delay", type=int, default=0, metavar="MS", help="holds back what rooms send")
    parser.add_argument("--window", action="store_true", help="shows the clients")
    parser.add_argument("--won", action="store_true", help="fails also where the raid is lost")
    parser.add_argument("--pictures", metavar="DIR", help="keeps what each client sees, and sheets of it")
    given = parser.parse_args()
    if given.pictures and not shutil.which("montage"):
        parser.error("sheets of pictures are made by montage: install the package imagemagick")

    folder = tempfile.mkdtemp(prefix="party-")
    names = NAMES[: given.players]
    server = Process(
        folder,
        "server",
        [
            os.path.join(BUILD, "server"),
            "--development",
            "--advanced",
            "--delay",
            str(given.delay),
            "--content",
            os.path.join(BUILD, "data", "server"),
        ]
        + (["--no-rivals"] if given.players > 1 else []),
    )
    clients = []
    try:
        url = server.wait_for(r"version document is at (\S+)", 30)
        for number, name in enumerate(names):
            arguments = [
                os.path.join(BUILD, "client"),
                "--party",
                given.mode,
                "--players",
                str(max(given.players, 2)),
                "--name",
                name,
                "--server",
                url,
                "--set",
                f"data={folder}/{name}",
                "--set",
                "NetworkManagerSetting.DevelopmentLogin=true",
                "--set",
                f"IngameTestManagerSetting.ChrClass={number % 3 + 1}",
            ]
            if given.pictures:
                arguments += ["--pictures", f"{given.pictures}/{name}", "--set", "screen=640x360"]
            elif not given.window:
                arguments += ["--headless"]
            arguments += ["--seed", str(given.seed + number)] if given.seed is not None else []
            clients.append(Process(folder, name, arguments))
            if number == 0 and given.mode == "raid":
                clients[0].wait_for("party: in room", 120)
        clients[0].wait_for("party: at", 240)
        began, sent = time.time(), [sent_bytes(client.process.pid) for client in clients]
        target = clients[given.who - 1]
        if given.cut or given.kill:
            time.sleep(5)
        if given.kill:
            target.process.kill()
            clients.remove(target)
            names.remove(names[given.who - 1])
            sent.pop(given.who - 1)
        elif given.cut:
            registrations = len(server.find("RegistNotify"))
            server.process.stdin.write(f"cut {names[given.who - 1]} {given.cut}\n")
            server.process.stdin.flush()
        last = list(sent)
        while any(
            client.process.poll() is None and not client.find("party: (won|lost|drawn|left)") for client in clients
        ):
            last = [max(before, sent_bytes(client.process.pid)) for before, client in zip(last, clients)]
            took = time.time() - began
            time.sleep(1)

        if given.cut and not given.kill and len(server.find("RegistNotify")) == registrations:
            sys.exit("Nobody was cut off.")
        results = [client.wait_for(r"party: ((?:won|lost|drawn|left).*)$", 5) for client in clients]
        for name, result, before, after in zip(names, results, sent, last):
            print(f"{name}: {result}   ({(after - before) / took:.0f} bytes a second)")
        if apart := distances(clients):
            print(
                f"walking characters, {len(apart)} times: half of them within {apart[len(apart) // 2]:.2f}, "
                f"nine of ten within {apart[len(apart) * 9 // 10]:.2f}"
            )
        dead = {tuple(sorted(re.findall(r"(\w+) dead", result))) for result in results}
        winners = {result.split()[0] for result in results}
        seen = {tuple(sorted(re.findall(r"; (\w+)", result))) for result in results}
        agree = len(seen) == len(dead) == 1 and len(winners) == (
            1 if given.mode == "raid" or winners == {"drawn"} else len(results)
        )
        print("They agree." if agree else f"They don't agree; their logs are in {folder}.")
        if given.pictures:
            make_sheets(given.pictures, names)
        if agree:
            shutil.rmtree(folder)
        return 0 if agree and (not given.won or winners == {"won"}) else 1
    finally:
        for process in [*clients, server]:
            if process.process.poll() is None:
                process.process.send_signal(signal.SIGTERM)
        for process in [*clients, server]:
            process.process.wait()


if __name__ == "__main__":
    sys.exit(main())
