#!/usr/bin/env python3
"""Lets chance play the whole game on all cores, and prints each kind of fault once.

    tools/monkey/play.py 1 100                    seeds 1 to 100, each with six players for two hours of game time
    tools/monkey/play.py 1 20 --mishaps 5         with five times as much trouble
    tools/monkey/play.py 1 16 --sanitizers        finds memory faults that have not crashed yet, in ten times the time

100 seeds take some 15 minutes of eight cores. The end names each kind of fault with the number of runs that have met it,
and the first of them: its log and picture lie in build/monkey, in a folder of that name. tests/journeys/README.md tells how
to play it again.
"""
import argparse
import collections
import concurrent.futures
import os
import pathlib
import re
import shutil
import subprocess
import sys

HOME = pathlib.Path(__file__).resolve().parents[2]
LOGS = HOME / "build/monkey"
PLAYERS = ["newcomer", "new", "settled", "rich", "broke", "dev"]
FAULT = re.compile(r"^seed \d+, after \d+ seconds of play: (.*)", re.M)
LONGEST = 3600  # seconds: who has not ended by then hangs


def play(program, player, seed, options):
    """The faults of one run. One that crashes or hangs has that as its last."""
    folder = LOGS / f"{player}-{seed}"
    folder.mkdir()
    environment = os.environ | {"MONKEY_SEED": str(seed), "MONKEY_HOURS": str(options.hours),
                                "MONKEY_MISHAPS": str(options.mishaps), "TEST_TMPDIR": f"{folder}/",
                                "SDL_VIDEODRIVER": "offscreen", "ALSOFT_DRIVERS": "null"}
    with open(folder / "log", "wb") as log:
        try:
            command = [program, f"--gtest_filter=Monkey/*/{player}"]
            code = subprocess.run(command, cwd=folder, env=environment, stdout=log, stderr=log, timeout=LONGEST).returncode
        except subprocess.TimeoutExpired:
            code = None
    text = (folder / "log").read_text(errors="replace")
    faults = FAULT.findall(text)
    if "[==========] 1 test from 1 test suite ran." not in text:
        faults.append("hangs" if code is None else "crashes")
    elif code and not faults:
        faults.append("fails")
    return faults


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("first", type=int, help="seed")
    parser.add_argument("last", type=int, help="seed")
    parser.add_argument("--hours", type=float, default=2, help="that each plays (2)")
    parser.add_argument("--mishaps", type=float, default=1, help="times as many as usual (1)")
    parser.add_argument("--players", default=",".join(PLAYERS), help="only these")
    parser.add_argument("--sanitizers", action="store_true", help="with the build of ./check")
    parser.add_argument("--jobs", type=int, default=os.cpu_count(), help="runs at a time (one for each core)")
    options = parser.parse_args()

    preset = "sanitizers" if options.sanitizers else "bench"
    for command in (["--preset", preset], ["--build", "--preset", preset, "--target", "journey_tests", "content"]):
        subprocess.run(["cmake", *command], cwd=HOME, check=True, stdout=subprocess.DEVNULL)
    shutil.rmtree(LOGS, ignore_errors=True)
    LOGS.mkdir()

    program = HOME / "build" / preset / "journey_tests"
    runs, met = {}, collections.defaultdict(list)
    with concurrent.futures.ThreadPoolExecutor(options.jobs) as pool:
        for seed in range(options.first, options.last + 1):
            for player in options.players.split(","):
                runs[pool.submit(play, program, player, seed, options)] = f"{player}-{seed}"
        for run in concurrent.futures.as_completed(runs):
            for fault in run.result():
                kind = re.sub(r"[\d.]+", "N", fault)
                if not met[kind]:
                    print(f"{runs[run]}: {fault}", flush=True)
                met[kind].append(runs[run])

    if met:
        print("\nruns  the first\n" + "\n".join(f"{len(set(those)):4}  {those[0]}: {kind}" for kind, those in
                                             sorted(met.items(), key=lambda each: -len(set(each[1])))))
    found = {run for those in met.values() for run in those}
    print(f"{len(found)} of {len(runs)} runs found something")
    sys.exit(bool(found))


if __name__ == "__main__":
    main()
