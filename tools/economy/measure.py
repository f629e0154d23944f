#!/usr/bin/env python3
"""Measures the economy: robots play the real game against the practice server, ten minutes a day.

Three kinds of player, all without paying:
  careful  four cards, misses nothing, puts up to a fifth of the purse into a round
  sloppy   two cards, misses 15% of the numbers, puts up to an eighth into a round
  bold     four cards, misses 3%, plays by the brightest light that the purse allows

All save their pink tickets for the largest purse of tokens that the shop gives for them.

Beside each target of targets.tsv stands what was measured, with a mark where it is more than 15% off. The targets count
what the streak's daubs add: up to 30% of the bingos, 20% of the ink, and with it a ninth story, or for the sloppy player
a fifth. Tables of levels, stories, lights and sources follow. A player of 30 days takes about half a minute of one core.
Edit the tables in server/tables and measure again; nothing needs to be built for that.
"""
import argparse
import concurrent.futures
import json
import os
import pathlib
import statistics
import subprocess
import sys

HOME = pathlib.Path(__file__).resolve().parents[2]
PRESET = "bench"
TARGET_DAYS = 30
LAST_LEVEL = 9  # opens the last light, and with it everything
ALL_ROOMS = 15
AIMS = [  # when each shall be reached by a careful player
    ("everything is open", "levels", LAST_LEVEL, "minutes", 60),
    ("two stories", "stories", 2, "minutes", 60),
    ("three stories", "stories", 3, "day", 7),
    ("a club", "clubs", 1, "day", 7),
    ("a puzzle", "puzzles", 1, "day", 7),
    ("three rooms", "rooms", 3, "day", 7),
    ("eight stories", "stories", 8, "day", 30),
    ("the whole Story Pass", "pass steps", 20, "day", 30),
    ("all rooms", "rooms", ALL_ROOMS, "day", 30),
]


def play(program, kind, days, seed, boosters):
    """One player's diary, and what went wrong with him."""
    environment = os.environ | {"PLAYER": kind, "DAYS": str(days), "SEED": str(seed), "BOOSTERS": str(int(boosters))}
    environment.setdefault("SDL_VIDEODRIVER", "offscreen")
    run = subprocess.run([program], cwd=HOME, env=environment, stdout=subprocess.PIPE, stderr=subprocess.DEVNULL)
    lines = run.stdout.decode(errors="replace").splitlines()
    diary = next((json.loads(line[6:]) for line in lines if line.startswith("diary ")), None)
    faults = [] if run.returncode == 0 else [line for line in lines if line and not line.startswith(("[", "diary "))]
    print(f"  {kind} {seed}: " + ("played" if diary else "broke off") + (", with faults" if faults else ""), file=sys.stderr)
    return diary, faults


def total(diary, column, light=None):
    return sum(each[column] for each in diary["rounds"] if light in (None, each["light"]))


def income(diary):
    return sum(amount for source, amount in diary["tokens"].items() if amount > 0 and source != "refill")


def figures(diary, days):
    """What targets.tsv has targets for, in its order."""
    rounds = diary["rounds"]
    stakes = total(diary, "stake")
    reached = diary["reached"]
    return [
        len(rounds),
        total(diary, "bingos") / len(rounds),
        sum(each["ink"] / each["light"] for each in rounds) / len(rounds),
        (diary["tokens"].get("chapters", 0) + total(diary, "chests")) / stakes,
        income(diary) / stakes,
        reached["levels"].get(str(LAST_LEVEL), {}).get("minutes"),
        max(map(int, reached["levels"])),
        len(reached.get("stories", {})),
        reached.get("rooms", {}).get(str(ALL_ROOMS), {}).get("day"),
        diary["longestWait"],
    ]


def typical(values):
    """The median, where most have got that far."""
    known = [value for value in values if value is not None]
    return statistics.median(known) if 2 * len(known) > len(values) else None


def short(value):
    return "-" if value is None else f"{value:.2f}" if value < 10 and value != int(value) else f"{value:.0f}"


def is_near(value, target):
    return value is not None and abs(value - target) <= max(0.15 * target, 0.5 if target == int(target) and target < 10 else 0)


def table(head, rows):
    rows = [[str(cell) for cell in row] for row in [head, *rows]]
    widths = [max(map(len, column)) for column in zip(*rows)]
    for row in rows:
        print("  ".join(cell.ljust(width) if i == 0 else cell.rjust(width) for i, (cell, width) in enumerate(zip(row, widths))))
    print()


def moments(diaries, what, number):
    """"round, day" of a typical player."""
    reached = [diary["reached"].get(what, {}).get(str(number), {}) for diary in diaries]
    when = [typical([each.get(unit) for each in reached]) for unit in ("round", "day")]
    return "-" if None in when else f"{when[0]:.0f}, {when[1]:.0f}"


def report(diaries, days):
    kinds = list(diaries)
    head, *targets = [line.split("\t") for line in (pathlib.Path(__file__).parent / "targets.tsv").read_text().splitlines()]
    measured = {kind: [typical(each) for each in zip(*(figures(diary, days) for diary in diaries[kind]))] for kind in kinds}
    rows = []
    for i, (what, *planned) in enumerate(targets):
        row = [what]
        for kind in kinds:
            target, value = float(planned[head.index(kind) - 1]), measured[kind][i]
            off = days == TARGET_DAYS and not is_near(value, target)
            row += [short(target), short(value) + ("!" if off else " ")]
        rows.append(row)
    table([f"targets of {TARGET_DAYS} days"] + [cell for kind in kinds for cell in (kind, f"{days} days ")], rows)

    def when(kind, what, number, unit):
        return typical([diary["reached"].get(what, {}).get(str(number), {}).get(unit) for diary in diaries[kind]])

    table(["reached after", "aim"] + kinds,
          [[name, f"{unit} {latest}"] + [short(when(kind, what, number, unit)) for kind in kinds]
           for name, what, number, unit, latest in AIMS])
    table(["level: round, day"] + kinds, [[n] + [moments(diaries[kind], "levels", n) for kind in kinds] for n in range(2, 10)])
    table(["story: round, day"] + kinds, [[n] + [moments(diaries[kind], "stories", n) for kind in kinds] for n in range(1, 13)])

    def by_light(kind, light):
        stakes = sum(total(diary, "stake", light) for diary in diaries[kind])
        # Chapters and their bookmarks pay eight tokens for each drop of ink.
        won = sum(8 * total(diary, "ink", light) + total(diary, "chests", light) for diary in diaries[kind])
        rounds = sum(each["light"] == light for diary in diaries[kind] for each in diary["rounds"])
        return f"{won / stakes:.2f} ({rounds / len(diaries[kind]):.0f})" if stakes else "-"

    lights = ["Candlelight", "Lamplight", "Lanternlight", "Moonlight", "Sunrise"]
    table(["ink and chests ÷ stake (rounds)"] + kinds,
          [[name] + [by_light(kind, light + 1) for kind in kinds] for light, name in enumerate(lights)])

    def by_source(goods, time):
        def amount(kind, source):
            return sum(diary[goods].get(source, 0) for diary in diaries[kind]) / len(diaries[kind]) / time

        sources = {source for kind in kinds for diary in diaries[kind] for source in diary[goods]}
        order = sorted(sources, key=lambda source: -amount(kinds[0], source))
        return [[source] + [short(amount(kind, source)) for kind in kinds] for source in order]

    table(["tokens a day"] + kinds, by_source("tokens", days))
    table([f"pink tickets in {days} days"] + kinds, by_source("pink tickets", 1))
    table(["at the end"] + kinds,
          [[name] + [short(typical([diary[column] for diary in diaries[kind]])) for kind in kinds]
           for name, column in (("tokens", "purse"), ("pink tickets", "pinkTickets"))])


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--players", type=int, default=3, help="of each kind (3)")
    parser.add_argument("--days", type=int, default=TARGET_DAYS, help="that each plays (30)")
    parser.add_argument("--seed", type=int, default=1, help="of the first player; the others follow (1)")
    parser.add_argument("--kinds", default="careful,sloppy,bold", help="only these")
    parser.add_argument("--boosters", action="store_true", help="they buy an event booster each day; compare the events")
    parser.add_argument("--jobs", type=int, default=os.cpu_count(), help="players at a time (one for each core)")
    options = parser.parse_args()

    for command in (["--preset", PRESET], ["--build", "--preset", PRESET, "--target", "bench_lobby_economy", "content"]):
        subprocess.run(["cmake", *command], cwd=HOME, check=True, stdout=subprocess.DEVNULL)
    program = HOME / "build" / PRESET / "bench_lobby_economy"
    kinds = options.kinds.split(",")
    diaries, faults = {kind: [] for kind in kinds}, []
    with concurrent.futures.ThreadPoolExecutor(options.jobs) as pool:
        players = [(kind, options.seed + n) for n in range(options.players) for kind in kinds]
        runs = [pool.submit(play, program, kind, options.days, seed, options.boosters) for kind, seed in players]
        for (kind, seed), run in zip(players, runs):
            diary, wrong = run.result()
            diaries[kind] += [diary] if diary else []
            faults += [f"{kind} {seed}: {line}" for line in wrong]
    if all(diaries.values()):
        report(diaries, options.days)
    print("\n".join(faults))
    sys.exit(bool(faults))


if __name__ == "__main__":
    main()
