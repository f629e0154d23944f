#!/usr/bin/env python3
"""Compiles every file by itself, headers too, and lists those that miss an include.

Builds compile the files of a folder as one (cmake/layers.cmake), so nobody notices a file that only compiles beside its
neighbours, until one of them moves. This goes through all of them, or through those below the folders that are named:

    tools/alone/check.py [FOLDER…]
"""
import concurrent.futures
import json
import os
import pathlib
import re
import shlex
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parents[2]
BUILD = ROOT / "build/alone"
PRECOMPILED = re.compile(r"-include-pch -Xclang (\S+)")
OUTPUT = re.compile(r" -o \S+ -c \S+$")


def commands():
    """What compiles each source, without the source, and the precompiled headers that this takes."""
    subprocess.run(["cmake", "--preset", "development", "-B", BUILD, "-D", "MARIGALE_BY_FOLDER=OFF"],
                   cwd=ROOT, check=True, stdout=subprocess.DEVNULL)
    entries = json.loads((BUILD / "compile_commands.json").read_text())
    found = {pathlib.Path(entry["file"]): OUTPUT.sub(" -fsyntax-only", entry["command"]) for entry in entries}
    headers = {name for command in found.values() for name in PRECOMPILED.findall(command)}
    subprocess.run(["cmake", "--build", BUILD, "--target", *(os.path.relpath(name, BUILD) for name in headers)],
                   check=True, stdout=subprocess.DEVNULL)
    return {file: command for file, command in found.items() if ROOT in file.parents and BUILD not in file.parents}


def is_first_of(header, source):
    first = re.search(r'^#include "(.*)"', source.read_text(), re.M)
    return first and header.as_posix().endswith("/" + first[1])


def headers(sources):
    """Each header that no source of its name includes first, with what compiles the nearest source."""
    for header in (file for folder in {file.relative_to(ROOT).parts[0] for file in sources}
                   for file in (ROOT / folder).rglob("*.hpp")):
        own = header.with_suffix(".cpp")
        if "browser" in header.parts or own in sources and is_first_of(header, own):
            continue
        folder = next(folder for folder in header.parents if any(folder in source.parents for source in sources))
        yield header, next(command for source, command in sources.items() if folder in source.parents)


def compile(file, command):
    end = ["-include", file, "-x", "c++", "/dev/null"] if file.suffix == ".hpp" else [file]
    result = subprocess.run([*shlex.split(command), *end], cwd=BUILD, capture_output=True, text=True)
    return result.returncode and file, result.stderr


def main():
    sources = commands()
    wanted = [pathlib.Path(name).resolve() for name in sys.argv[1:]] or [ROOT]
    work = [(file, command) for file, command in [*sources.items(), *headers(sources)]
            if any(folder == file or folder in file.parents for folder in wanted)]
    jobs = int(os.environ.get("CMAKE_BUILD_PARALLEL_LEVEL") or os.cpu_count())
    wrong = 0
    with concurrent.futures.ThreadPoolExecutor(jobs) as pool:
        for file, why in pool.map(lambda pair: compile(*pair), work):
            if file:
                wrong += 1
                print(f"{file.relative_to(ROOT)} does not compile by itself:\n{why}", flush=True)
    print(f"{len(work)} files, {wrong} of them wrong")
    return 1 if wrong else 0


if __name__ == "__main__":
    sys.exit(main())
