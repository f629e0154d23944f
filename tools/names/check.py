#!/usr/bin/env python3
"""Checks that every name has two ends: what somebody names is there, and what is there is named by somebody.

Texts, templates, pictures, sounds, rows and commands are found by names in strings. This reads the strings of all
sources, templates, tutorials, tables and prepared players, and exits with 1 and a list when one leads nowhere, or when
nobody asks for what there is. A feature needs no entry here.

Components are held to the same: each stands on a template of the game or of the developer menu, or is made by code, and
each of their fields that is none by itself is given something by a template.

A name may be put together in code, "quip_" + kind: it then counts as named when its other part is a string as well, or
a number. The members of a family, "quip_shop_01", may be named together, "quip_shop". Rows are also named by their ids.
"""
import collections
import csv
import json
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parents[2]
CONTENT, TABLES = ROOT / "content", ROOT / "server/tables"

COMMENT = re.compile(r'("(?:\\.|[^"\\\n])*")|//[^\n]*|/\*.*?\*/|^#include[^\n]*', re.S | re.M)
RAW_STRING = re.compile(r'R"(\w*)\((.*?)\)\1"', re.S)
STRING = re.compile(r'(\+\s*)?"((?:\\.|[^"\\\n])*)"(\s*\+)?')
ASKED = re.compile(r'\b(\w+)(?:<[^<>;]*>)?[({]\s*"([^"\\\n]*)"(?!\s*\+)')
OPENED = re.compile(r'(?:\b(?:Make|[oO]pen\w*|\w*Prefab\w*)(?:<[^<>;]*>)?\([^;]*?|[kK]ey = )"(modal_\w+)"(?!\s*\+)')
WORD = re.compile(r"[\w./-]+")
JOINED = re.compile(r"[a-z][a-z0-9]*((_|(?=[A-Z]))[A-Za-z0-9]+)+")  # button_play, tutorialWelcome
PATH = re.compile(r"[A-Za-z][\w-]*(/[\w-]+)+")

# Components: who registers, what a class holds, who makes one, and which fields the code finds by itself.
CLASS_INFO = re.compile(r'const ClassInfo [^;(]*?\binfo\(\s*"([\w.]+)",\s*&?([\w:]+)::info,(.*?)\);\n', re.S)
CLASS_BODY = re.compile(r"^(?:class|struct) (\w+)\b[^;{]*\{(.*?)\n\};", re.S | re.M)
MADE = re.compile(r"\b(?:add|make)<(\w+)>\(")  # add<Puppet>(); who only looks for one does not make it
ALIAS = re.compile(r"^using (\w+) = (?:\w+::)*(\w+);", re.M)
FOUND = re.compile(r"\b(_?\w+)(?: = | \? |\.push_back\()")

# What these functions are asked for. What has a path needs no entry: it is told by its first folder.
KINDS = {"StringLocalized": "texts", "TextLocalized": "texts", "Select": "tables"}
# Stands in the tables of commands above those that wait for another game, table or server.
NEVER_SENT = "// Today's game never sends these."
# Columns by which a row is named.
NAMES = {"prefabs": "key", "settings": "name", "tutorials": "key_name"}


def rows(path):
    with open(path, encoding="utf-8", newline="") as file:
        return list(csv.DictReader(file, delimiter="\t", quoting=csv.QUOTE_NONE))


def read_cell(cell):
    try:
        return json.loads(cell) if cell[0] in "[{" else cell
    except ValueError:
        return cell


def strings(node, key=""):
    """All strings of a tree, each with the key under which it stands; the keys themselves stand under none."""
    if isinstance(node, dict):
        for name, value in node.items():
            yield "", name
            yield from strings(value, name)
    elif isinstance(node, list):
        for value in node:
            yield from strings(value, key)
    elif isinstance(node, str):
        yield key, node


def files(folder, ending, without=0):
    """By their names in the game: their paths without the ending, and without the first folders."""
    for path in sorted(folder.rglob("*" + ending)):
        yield "/".join(path.relative_to(folder).parts[without:])[: -len(ending)], path


class Names:
    """What there is, and who says which word."""

    def __init__(self):
        self.sources = {}  # path: text without comments
        self.content = []  # (path, key or column, string)
        self.said = collections.defaultdict(set)  # a word in lower case: the files that say it
        self.beginnings, self.endings, self.after_numbers = set(), set(), set()  # of words that code puts together
        self.listed = set()  # all that begin like these are asked for at once
        self.there = collections.defaultdict(dict)  # kind: name: (path, what it is called beside that)
        self.packed, self.objects = set(), set()
        self.numbers = set()  # in templates, as ids

    def say(self, text, path):
        for word in {text, *WORD.findall(text)}:
            self.said[word.lower().removeprefix("texts/")].add(path)
        if "{0}" in text:
            self.beginnings.add(text.lower().split("{0}")[0])
        if text.startswith("replace_"):  # for each story: s1_, s2_ …
            self.beginnings.add("s")
            self.after_numbers.add(text.removeprefix("replace"))

    def read_sources(self):
        for folder in ("src", "server"):
            for path in sorted((ROOT / folder).rglob("*.[ch]pp")):
                text = COMMENT.sub(lambda found: found[1] or " ", path.read_text("utf-8"))
                for _, string in RAW_STRING.findall(text):
                    self.say(string, path)
                self.sources[path] = text = RAW_STRING.sub('""', text)
                for before, string, after in STRING.findall(text):
                    self.say(string, path)
                    if after or string.endswith(("_", "-")):
                        self.beginnings.add(string.lower())
                    if before:
                        self.endings.add(string.lower())
                    elif string.startswith("_"):
                        self.after_numbers.add(string.lower())
                self.listed.update(re.findall(r'paths\("(\w+/)"\)', text))
                for number in re.findall(r"\b\d\d+\b", text.replace("'", "")):
                    self.said[number].add(path)

    def read_content(self):
        for path in sorted(CONTENT.rglob("*.json")) + sorted((ROOT / "server/players").rglob("*.json")):
            text = path.read_text("utf-8")
            self.numbers.update(re.findall(r'"_\w+Id": (\d+)', text))
            for key, string in strings(json.loads(text)):
                self.say(string, path)
                self.content.append((path, key, string))
                if key == "name":
                    self.objects.add(string)
                if key.endswith("Folder"):
                    self.listed.add(string + "/")
                if string.endswith("_"):  # all that begin like that
                    self.listed.add(string)

    def read_tables(self):
        for path in sorted(TABLES.rglob("*.tsv")):
            self.there["tables"][path.stem] = path, ()
            with open(path, encoding="utf-8") as file:
                header = file.readline().rstrip("\n").split("\t")
            for column in header:
                own, _, other = column.partition(">")  # "group>groups" names another table
                self.say(other, path)
                if own not in ("id", "note"):
                    self.there["columns"][f"{path.stem}.{own}"] = path, [own]
            for row in rows(path):
                name = NAMES.get(path.stem)
                if name and row[name]:
                    self.there[path.stem][row[name]] = path, [row["id"]]
                    if row.get("parent_node") or (row.get("path") or "").startswith("modal/"):
                        self.say(row[name], path)  # it is found by its parent, or opens from the developer menu
                for column, cell in row.items():
                    if cell and column not in ("id", "note", name):
                        for key, string in strings(read_cell(cell), column):
                            if path.stem != "sound_effects":  # has all of them, for others to choose from
                                self.say(string, path)
                            self.content.append((path, key, string))
                        for number in re.findall(r"\d\d+", cell):
                            self.said[number].add(path)

    def read_files(self):
        for path in sorted((CONTENT / "texts").glob("*.tsv")):
            for row in rows(path):
                self.there["texts"][row["key"]] = path, ()
        puppets = dict(files(CONTENT / "puppets", ".json"))
        for name, path in files(CONTENT / "art", ".svg"):
            drawn = name.split("/")[-1]
            self.there["pictures"][name] = path, [name + "-soft", *([drawn] if drawn in puppets else [])]
        for name, path in files(CONTENT / "sound", ".ogg"):
            if not name.startswith("voices/"):  # they say what is called
                self.there["sounds"][name] = path, ()
        for name, path in files(CONTENT / "templates", ".json", 1):
            self.there["templates"][name] = path, ()
        for kind in ("animations", "materials", "particles", "puppets", "tutorials"):
            for name, path in files(CONTENT / kind, ".json"):
                self.there[kind][name] = path, [f"{kind}/{name}"]
        for path in sorted((CONTENT / "packs").iterdir()):
            if path.is_dir():
                self.there["packs"][path.name] = path, ()
        for ending in (".svg", ".json", ".ogg"):
            for name, path in files(CONTENT / "packs", ending, 1):
                self.packed.add(re.sub(r"^(art|templates|puppets)/", "", name))

    def named(self, name, by=None):
        """Whether anybody but that file says this name, or its parts."""
        name = name.lower()
        if self.said.get(name, set()) - {by}:
            return True
        family = re.sub(r"_\d+$", "", name)
        if family != name and self.named(family, by):
            return True
        for i in range(1, len(name)):
            start, end = name[:i], name[i:]
            if start in self.beginnings and (end.isdigit() or self.named(end, by)):
                return True
            if (end in self.endings or end in self.after_numbers and start[-1].isdigit()) and self.named(start, by):
                return True
        return False


def wrong_sizes():
    """What takes turns in one frame has one size, or it would be squashed there."""
    covers = [CONTENT / f"art/books/{story['id'].replace('_', '-')}.svg"
              for story in json.loads((CONTENT / "world/stories.json").read_text("utf-8"))["stories"]]
    for kind in covers, list(CONTENT.glob("packs/puzzle-*/art/*/*.svg")):
        sizes = {path: re.findall(r'\b(?:width|height)="(\d+)"', path.read_text("utf-8").split(">")[0])
                 for path in kind if path.exists()}
        usual = max(sizes.values(), key=list(sizes.values()).count)
        for path, size in sizes.items():
            if size != usual:
                yield path, f"is {' x '.join(size)}; all others of its kind are {' x '.join(usual)}"


def unused(names):
    for kind, things in names.there.items():
        for name, (path, others) in things.items() if kind != "columns" else ():
            own = None if path.suffix == ".tsv" else path
            if not any(names.named(each, own) for each in (name, *others)) and \
               not any(name.startswith(folder) for folder in names.listed):
                yield path, f"nobody names {name}"


def unread_columns(names):
    """Code reads them by their whole names, or adds an ending: platform + "_url"."""
    endings = tuple(ending for ending in names.endings if ending.startswith("_"))
    for path, (column,) in names.there["columns"].values():
        if not any(each.suffix in (".cpp", ".hpp") for each in names.said.get(column.lower(), ())) and \
           not column.endswith(endings):
            yield path, f"nobody reads the column {column}"


def uncounted_deeds(names):
    """What missions and achievements ask for, the server counts: countDeed(call, "call_bingos")."""
    counted = {string for path, text in names.sources.items() if path.is_relative_to(ROOT / "server")
               for _, string, _ in STRING.findall(text)}
    asked = [(path, row["id"], row["deed"] or row["key"])
             for path in TABLES.rglob("missions.tsv") for row in rows(path) if row["active"] == "1"]
    asked += [(path, row["id"], deed) for path in TABLES.rglob("achievements.tsv") for row in rows(path)
              for deed in re.findall(r"=stats/total_(\w+)", row["requires"])]
    for path, number, deed in asked:
        if deed not in counted:
            yield path, f"row {number}: nobody counts {deed}"


def wrong_paths(names):
    """A string like "ui/close", whose first folder is one of the content's. In templates it may lead to an object."""
    paths = set(names.packed)
    for things in names.there.values():
        for name, (_, others) in things.items():
            paths.update((name, *others))
    folders = {path.split("/")[0] for path in paths if "/" in path}
    whole = [(path, string) for path, text in names.sources.items()
             for before, string, after in STRING.findall(text) if not before and not after]
    inside = [(path, string) for path, _, string in names.content if string.split("/")[-1] not in names.objects]
    for path, string in whole + inside:
        if PATH.fullmatch(string) and string.split("/")[0] in folders and string not in paths:
            yield path, f"there is no {string}"


def missing_texts(names):
    """What a table's cell quotes: "@texts/okay", "@daubers/marigold/name"."""
    world = {"texts": names.there["texts"]}
    for name in "content", "stories":
        world |= json.loads((CONTENT / f"world/{name}.json").read_text("utf-8"))
    for path, _, string in names.content:
        if path.suffix != ".tsv" or not string.startswith("@"):
            continue
        found = world
        for step in string[1:].split("/"):
            if isinstance(found, list):
                found = {each["id"]: each for each in found if "id" in each}
            found = found.get(step) or {}
        if not found:
            yield path, f"there is no text {string}"


def wrong_words(names):
    """A word like "button_play" that is said nowhere else. Where that is usual, they are names for somebody outside."""
    known = names.objects | {name.split("/")[-1] for things in names.there.values() for name in things}
    times = collections.Counter(string for _, _, string in names.content)
    counted = set(re.findall(r"=stats/[a-z]+_(\w+)\.", "\n".join(string for _, _, string in names.content)))
    by_key = collections.defaultdict(list)
    for path, key, string in names.content:
        if key not in ("", "name") and JOINED.fullmatch(string) and not string.startswith("replace_"):
            found = string in known or string in counted or times[string] > 1 or names.said[string.lower()] - {path}
            by_key[key].append((bool(found), path, string))
    for key, words in by_key.items():
        if sum(found for found, _, _ in words) > 0.8 * len(words):
            for found, path, string in words:
                if not found:
                    yield path, f"nobody knows the {key} {string}"


def wrong_questions(names):
    for path, text in names.sources.items():
        for name in OPENED.findall(text):
            elsewhere = name in names.there["texts"] or any(each.suffix != ".cpp" for each in names.said[name])
            if name not in names.there["prefabs"] and not elsewhere:  # which may be a text or a column of that name
                yield path, f"there is no dialog {name}"
        for function, name in ASKED.findall(text):
            kind = KINDS.get(function)
            if not kind or not JOINED.fullmatch(name) or name in names.there[kind] or f'Exists("{name}")' in text:
                continue
            made = any(each.suffix == ".cpp" and "server" in each.parts for each in names.said[name.lower()])
            if not made:  # by the server, as the table of all texts is
                yield path, f"there is no {name} among the {kind}"


def wrong_settings(names):
    """Those that are read by their ids; a named one has its default in the code. Each is read, and has one constant."""
    ids = {row["id"]: (row["name"], path) for path in TABLES.rglob("settings.tsv") for row in rows(path)}
    here, anywhere = collections.defaultdict(dict), collections.defaultdict(set)
    said = collections.Counter()
    for path, text in names.sources.items():
        for constants in re.findall(r"constexpr int(?:32_t)? ([^;]*);", text):
            for constant, number in re.findall(r"(\w+) = ([\d']+)", constants):
                here[path][constant] = number
                if path.suffix == ".hpp":
                    anywhere[constant].add(number)
        said.update(re.findall(r"\b[A-Za-z]\w+\b", text))
    asked_ids, constants_of = set(), collections.defaultdict(set)
    for path, text in names.sources.items():
        for asked in re.findall(r"\b(?:setting[A-Z]\w*|getBundlePath)\(\s*(?:\w+::)*(\w+)[,)]", text):
            ours = {here[path][asked]} if asked in here[path] else anywhere[asked]
            if (asked.isdigit() and asked not in ids) or (len(ours) == 1 and not ours & set(ids)):
                yield path, f"there is no setting {asked}"
            asked_ids |= {asked} if asked.isdigit() else ours
            for number in ours if len(ours) == 1 else ():
                constants_of[number].add(asked)
    for number, constants in constants_of.items():
        if len(constants) > 1 and number in ids:
            yield ids[number][1], f"setting {number} is called {' and '.join(sorted(constants))}"
    passed_on = {number for constant, numbers in anywhere.items() if said[constant] > 1 for number in numbers}
    for number, (name, path) in ids.items():
        if number not in asked_ids | passed_on | names.numbers and not (name and names.named(name, path)):
            yield path, f"nobody reads setting {number}"


def wrong_commands(names):
    """Sent by code, through the functions of src/net/commands, or by a step of a template."""
    said_by_server, called, declared, awaited = set(), set(), {}, []
    for path, text in names.sources.items():
        folder = "/".join(path.relative_to(ROOT).parts[:3])
        if folder.startswith("server/"):
            said_by_server.update(string for _, string, _ in STRING.findall(text))
        elif folder != "src/net/commands":
            called.update(re.findall(r"\bServer(?:Base)?::(\w+)", text))
            called.update(re.findall(r'\b(?:syncRequest|send)\([^;]*?"([A-Z]\w+)"', text))
        awaited += [(path, name) for name in re.findall(r'\b(?:IsAsked\(|restWhileAsked\((?:[^;"]|"[a-z]\w*")*)"(\w+)"', text)]
        for name, values in re.findall(r"\bCommand<[^;]*?>\s*(\w+)\((.*?)\);", text, re.S):
            declared[name] = path, re.findall(r'Way::\w+,\s*"(\w+)"', values) or [name]
        for name, body in re.findall(r"^void Server(?:Base)?::(\w+)\(.*?\{(.*?)^\}", text, re.S | re.M):
            wire = re.findall(r'"([A-Z]\w+)"', body)[:1]
            if wire or name not in declared:  # one of several with this name may only call another
                declared[name] = path, wire
    called.update(string for _, key, string in names.content if key == "_className")
    for name, (path, wire) in declared.items():
        if name in called and not said_by_server.issuperset(wire):
            yield path, f"the server does not know the command {name}"
    sent = {each for _, wire in declared.values() for each in wire}
    for path, name in awaited:
        if name not in sent:
            yield path, f"waits for an answer to {name}, which nobody sends"
    for path in sorted((ROOT / "src/net/commands").rglob("*.hpp")):
        for table in path.read_text("utf-8").split("\nnamespace ")[1:]:
            sent, _, never = table.partition(NEVER_SENT)
            for part, wrong in (sent, "never sent"), (never, "sent"):
                for name in re.findall(r"^(?:inline const Command<[^;]*?>\s+|void )([A-Z]\w+)\(", part, re.M):
                    if (name in called) == (wrong == "sent"):
                        yield path, f"{name} is {wrong}, but stands among the others"


class Components:
    """The registered ones, and what templates make of them."""

    def __init__(self, names):
        self.base, self.fields, self.path, self.makeable = {}, {}, {}, set()
        self.bodies, self.made, self.found = {}, set(), set()  # fields that the code finds, or does without
        for path, text in names.sources.items():
            for name, base, rest in CLASS_INFO.findall(text):
                self.path[name], self.base[name] = path, base.replace("::", ".")
                self.fields[name] = re.findall(r'\bfield(?:<[^>]*>)?\("(\w+)"', rest)
                if "makes<" in rest:
                    self.makeable.add(name)
            self.bodies.update(CLASS_BODY.findall(text))
            if path.suffix == ".cpp":
                meant = dict(ALIAS.findall(text))  # using Hub = ModalLobbyProgressionBase;
                self.made.update(meant.get(name, name) for name in MADE.findall(text))
                self.found.update(FOUND.findall(text))
        self.given = collections.defaultdict(set)  # component: the fields that a template sets
        for path in sorted(CONTENT.rglob("*.json")):
            self.read(json.loads(path.read_text("utf-8")))

    def read(self, node):
        if isinstance(node, dict):
            for key, value in node.items():
                if key in self.path:
                    for one in value if isinstance(value, list) else [value]:
                        self.given[key].update(one if isinstance(one, dict) else ())
                self.read(value)
        elif isinstance(node, list):
            for value in node:
                self.read(value)

    def line(self, name):
        while name in self.base:
            yield name
            name = self.base[name]
        yield name

    def unmade(self):
        used = set(self.given) | self.made
        used.update(each for name in list(used) for each in self.line(name))
        for name, path in self.path.items():
            made = name in used or name.split(".")[-1] in self.made  # a nested one goes by its own name in the code
            if name in self.makeable and "Component" in self.line(name) and not made:
                yield path, f"no template and no code makes a {name}"

    def unset(self):
        given = collections.defaultdict(set)
        for name, fields in self.given.items():
            for each in self.line(name):
                given[each] |= fields
        for name in given:
            body = self.bodies.get(name, "")
            for field in self.fields.get(name, ()):
                none = re.search(rf"^\s*(?:std::vector<)?Ref<[^;=({{]*\b{field}\b[^;={{]*;", body, re.M)
                if none and field not in given[name] | self.found:
                    yield self.path[name], f"no template gives {name} its {field}"


def main():
    names = Names()
    names.read_sources()
    names.read_content()
    names.read_tables()
    names.read_files()
    components = Components(names)
    found = [*wrong_paths(names), *missing_texts(names), *wrong_words(names), *wrong_questions(names),
             *wrong_settings(names), *wrong_commands(names), *wrong_sizes(), *unused(names), *unread_columns(names),
             *uncounted_deeds(names), *components.unmade(), *components.unset()]
    faults = [f"{path.relative_to(ROOT)}: {fault}" for path, fault in found]
    print("\n".join(faults) or "All names lead somewhere, and nothing waits to be named.")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
