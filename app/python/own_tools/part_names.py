"""What the game calls the kinds of items and their parts, which a code names by numbers."""

import functools
import json
from pathlib import Path

RESOURCES = Path(__file__).parents[2] / "resources"
# The same as for the items' names, in the same order.
FOLDERS = (
    "sdkmod_data",
    "mod_extracted/Plovrin",
    "external_app/v22_parts_codes_fixed/resources",
    "docs/data",
)


@functools.lru_cache(maxsize=None)
def parts_map():
    """The game's own, wherever it lies, before the one that the repository has invented."""
    paths = [RESOURCES / folder / "qeb_parts_map.json" for folder in FOLDERS]
    return min(map(read_map, filter(Path.exists, paths)), key=is_invented, default={})


def read_map(path):
    try:
        return json.loads(path.read_text("utf-8-sig"))
    except (OSError, ValueError):
        # The numbers alone say something as well.
        return {}


@functools.lru_cache(maxsize=None)
def tables():
    return kinds_in(parts_map())


def is_invented(names):
    """A real code names its parts by the same numbers."""
    return isinstance(names, dict) and "invented" in names


def kinds_in(rows):
    """By the number of each kind: its name, and the names of its parts by their numbers. All else is passed over."""
    kinds = {}
    for row, parts in rows.items() if isinstance(rows, dict) else ():
        number, _, name = row.partition("|")
        if isinstance(parts, dict):
            names = {part: text for part, text in parts.items() if isinstance(text, str)}
            kinds[number.strip()] = name.strip(), names
    return kinds


def type_name(type_id):
    """Empty for one that nobody has named."""
    return tables().get(type_id, ("", {}))[0]


def part_name(type_id, part_id):
    return tables().get(type_id, ("", {}))[1].get(part_id, "")
