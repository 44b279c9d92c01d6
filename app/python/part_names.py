"""What the game calls the kinds of items and their parts, which a code names by numbers."""

import functools
import json
from pathlib import Path

DATA = Path(__file__).parent.parent / "resources/mod_extracted/Plovrin/qeb_parts_map.json"


@functools.lru_cache(maxsize=None)
def tables():
    """By the number of each kind: its name, and the names of its parts by their numbers."""
    try:
        rows = json.loads(DATA.read_text("utf-8"))
    except (OSError, ValueError):
        # The numbers alone say something as well.
        return {}
    kinds = {}
    for row, parts in rows.items():
        number, _, name = row.partition("|")
        kinds[number.strip()] = name.strip(), parts
    return kinds


def type_name(type_id):
    """Empty for one that nobody has named."""
    return tables().get(type_id, ("", {}))[0]


def part_name(type_id, part_id):
    return tables().get(type_id, ("", {}))[1].get(part_id, "")
