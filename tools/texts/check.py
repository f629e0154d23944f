#!/usr/bin/env python3
"""Checks the texts of the game in all languages. Exits with 1 and a list when something is off."""
import collections
import csv
import json
import pathlib
import re
import sys

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"
LANGS = ["en", "de", "fr", "es", "it"]
LIMIT = {"button": 14, "word": 14, "label": 20, "title": 26, "name": 26, "plural": 30, "mission": 48, "quip": 90,
         "text": 260}
STRICT = {"button", "title"}          # German at most 130 percent of the English length, or two letters more
KEY = re.compile(r"[a-z][a-z0-9]*(_[a-z0-9]+)*")
ODD_KEYS = {"Source.TIME_SINGULAR", "Source.TIME_PLURAL", "Source.BALLS_CALLED", "JACKPOT"}  # the game asks for them so
SPEAKERS = {"sidonie", "tilde", "ombry", "perpetua", "henrik", "cosima", "otto"}
GLYPHS = set(map(chr, range(0x20, 0x7F))) | set(map(chr, range(0xA0, 0x100))) | set("ŒœŸ–—‘’‚“”„…•€™")

faults = []
ids = collections.defaultdict(list)


def fault(where, text):
    faults.append(f"{where}: {text}")


def slots(text):
    return sorted(re.findall(r"\{[^{}]*\}", text))


def check_text(where, kind, texts):
    for lang in LANGS:
        text = texts.get(lang)
        if not text or text != text.strip():
            fault(where, f"{lang} is missing or has blanks at an end")
            continue
        if len(text) > LIMIT[kind]:
            fault(where, f"{lang} has {len(text)} characters, {kind} allows {LIMIT[kind]}: {text}")
        if slots(text) != slots(texts["en"]):
            fault(where, f"{lang} has other placeholders than en: {text}")
        if not set(text) <= GLYPHS:
            fault(where, f"{lang} has characters that the typefaces lack: {set(text) - GLYPHS}")
        if "'" in text or '"' in text or "  " in text:
            fault(where, f"{lang} has straight quotes or double blanks: {text}")
        if lang == "fr" and re.search(r"[^\u00a0][»;?!]|«[^\u00a0]|[^\u00a0]: ", text):
            fault(where, f"fr needs a no-break space at its marks: {text}")
        blank = "\u00a0" if lang in ("de", "fr", "es") else ""
        if any(found != blank for found in re.findall(r"[\d}](\s*)%", text)):
            fault(where, f"{lang} writes percentages otherwise: {text}")
        if lang == "es" and (text.count("¿") != text.count("?") or text.count("¡") != text.count("!")):
            fault(where, f"es opens and closes its marks unequally: {text}")
    if kind in STRICT and len(texts["de"]) > max(1.3 * len(texts["en"]), len(texts["en"]) + 2):
        fault(where, f"de is too long beside en: {texts['en']} / {texts['de']}")


def walk(node, where, table):
    if isinstance(node, list):
        for entry in node:
            walk(entry, where, table)
    elif isinstance(node, dict):
        if "id" in node:
            ids[table].append(node["id"])
            where = f"{where}/{node['id']}"
            if not KEY.fullmatch(node["id"]):
                fault(where, "id is not snake_case")
        for field, value in node.items():
            if isinstance(value, dict) and "en" in value:
                kind = "mission" if table == "missions" else field
                check_text(f"{where}.{field}", kind if kind in LIMIT else "text", value)
            else:
                walk(value, where, field)


def check_json():
    tables = {}
    for name in ("stories.json", "content.json"):
        try:
            tables.update(json.loads((CONTENT / "world" / name).read_text("utf-8")))
        except ValueError as error:
            fault(name, str(error))
    for table, rows in tables.items():
        walk(rows, table, table)
    for table, found in ids.items():
        for doubled in [i for i, n in collections.Counter(found).items() if n > 1]:
            fault(table, f"id {doubled} is used twice")


def check_tables():
    keys = collections.Counter()
    for path in sorted((CONTENT / "texts").glob("*.tsv")):
        with open(path, encoding="utf-8", newline="") as file:
            rows = list(csv.DictReader(file, delimiter="\t", quoting=csv.QUOTE_NONE))
        for row in rows:
            keys[row["key"]] += 1
            if not KEY.fullmatch(row["key"]) and row["key"] not in ODD_KEYS:
                fault(path.name, f"{row['key']} is not snake_case")
            if row.get("speaker", "tilde") not in SPEAKERS:
                fault(row["key"], "unknown speaker")
            check_text(row["key"], row.get("kind", "quip"), row)
    for key, number in keys.items():
        if number > 1:
            fault(key, "key is used twice")


def main():
    check_json()
    check_tables()
    print("\n".join(faults) or "All texts are in order.")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
