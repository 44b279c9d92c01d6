"""
Reads and changes the missions and the map fog in the text of a character's save, for the mission replay.

The text is YAML, but it is never written anew: the lines of the missions and of the fog are exchanged, and all others
stay as the game wrote them. `practice/character_save.ts` tells what stands where; any other form is refused.
"""

import hashlib
import json
import re
from typing import NamedTuple

MEMBER = re.compile(r"""(['"]?)(.+?)\1:(?: +(.*))?$""")
SCALAR = re.compile(r"""(['"]?)([\w-]*)\1""")
GUID = re.compile("[0-9a-f]{32}")
FOG = re.compile("[0-9a-f]+")
MISSION_NAME = re.compile(r"\w+", re.ASCII)
# An anchor or an alias: the other end of it may stand anywhere in the save.
REFERENCE = re.compile(r"^.*[:-] +[&*]", re.MULTILINE)

MISSIONS = "missions"
MAP_FOG = "map_fog"
RECORD = ["status", "checkpoint", "objectives"]
# Each digit stands for four places of a map, which the character has seen or not.
FOG_DIGITS = {"clear": "f", "restore": "0"}


class SaveError(ValueError):
    """Tells the player in a sentence why a save can't be used."""


class Member(NamedTuple):
    """A member of a mapping, by where its lines are in the text."""

    start: int
    # What stands beside the name.
    value: str
    # Where the lines below the name begin.
    body: int
    end: int


def unknown_form(what):
    return SaveError(f"This save has a form that is not known here, at: {what[:60]}")


def members(text, depth=0, start=0, end=None):
    """The members of the mapping that is written there, so many blanks from the left."""
    end = len(text) if end is None else end
    found = {}
    name = None
    for line in re.compile(rf"^( {{0,{depth}}})([^ \n].*)$", re.MULTILINE).finditer(text, start, end):
        indent, content = line.groups()
        if content.startswith("#") or (content == "---" and not found):
            continue
        # The entries of a list may stand as far left as its name.
        if name and len(indent) == depth and content.startswith("- "):
            continue
        member = len(indent) == depth and MEMBER.match(content)
        if not member or member[2] in found:
            raise unknown_form(content)
        if name:
            found[name] = found[name]._replace(end=line.start())
        name = member[2]
        found[name] = Member(line.start(), member[3] or "", line.end() + 1, end)
    return found


def scalar(parts, name):
    value = SCALAR.fullmatch(parts[name].value) if name in parts else None
    if not value:
        raise unknown_form(name)
    return value[2]


class Save:
    """A save's text, which is never changed: a change makes another save."""

    def __init__(self, text):
        self.text = text
        self.blocks = members(text)
        if not text.endswith("\n"):
            raise unknown_form("the end of its last line")
        for name in (MISSIONS, MAP_FOG):
            if REFERENCE.search(self.lines_of(self.part(self.blocks, name))):
                raise SaveError(
                    "Another program wrote this save: a change would break it. Let the game save it first."
                )

    def part(self, parts, name):
        if name not in parts:
            raise unknown_form(name)
        return parts[name]

    def lines_of(self, part):
        return self.text[part.start : part.end]

    def members_of(self, part, depth):
        if part.value not in ("", "{}"):
            raise unknown_form(self.lines_of(part).strip())
        return members(self.text, depth, part.body, part.end)

    def replaced(self, start, end, lines):
        return Save(self.text[:start] + lines + self.text[end:])

    @property
    def guid(self):
        state = self.members_of(self.part(self.blocks, "state"), 2)
        guid = scalar(state, "char_guid").replace("-", "").lower()
        if not GUID.fullmatch(guid):
            raise unknown_form("char_guid")
        return guid

    @property
    def records(self):
        """Where the missions' records are."""
        return self.part(self.members_of(self.blocks[MISSIONS], 2), "records")

    def progress(self, mission):
        """How far the mission is, and its status; for one that was never begun, neither."""
        record = self.members_of(self.records, 4).get(mission)
        if not record:
            return None, ""
        parts = self.members_of(record, 6)
        # With members that nobody here knows, an earlier checkpoint may contradict them.
        if list(parts) != RECORD or not scalar(parts, "checkpoint").isdecimal():
            raise unknown_form(mission)
        return int(scalar(parts, "checkpoint")), scalar(parts, "status")

    def other_blocks(self):
        """A checksum for each block that a replay leaves alone."""
        return {
            name: hashlib.sha256(self.lines_of(part).encode()).hexdigest()
            for name, part in self.blocks.items()
            if name not in (MISSIONS, MAP_FOG)
        }


def with_mission(save, mission, checkpoint, objectives):
    """The save with this mission under way; the others stay as they are."""
    is_known = save.progress(mission) != (None, "")
    lines = (
        f"    {mission}:\n"
        "      status: Active\n"
        f"      checkpoint: {checkpoint}\n"
        f"      objectives: {json.dumps(objectives)}\n"
    )
    records = save.records
    if is_known:
        record = save.members_of(records, 4)[mission]
        return save.replaced(record.start, record.end, lines)
    if records.value:
        return save.replaced(records.start, records.end, "  records:\n" + lines)
    return save.replaced(records.end, records.end, lines)


def with_snapshot(save, snapshot, sha256):
    """The save with all missions as they were when the player set the bookmark."""
    if hashlib.sha256(snapshot.encode()).hexdigest() != sha256 or list(members(snapshot)) != [MISSIONS]:
        raise SaveError("This bookmark was changed after it was saved.")
    missions = save.blocks[MISSIONS]
    return save.replaced(missions.start, missions.end, snapshot)


def with_fog(save, digit):
    block = save.blocks[MAP_FOG]
    maps = save.members_of(block, 2)
    lines = []
    for name in maps:
        fog = scalar(maps, name)
        if not FOG.fullmatch(fog):
            raise unknown_form(f"{MAP_FOG}, {name}")
        lines.append(f"  {name}: '{digit * len(fog)}'\n")
    return save.replaced(block.body, block.end, "".join(lines))


def point_of(spec):
    """The mission that is meant, and how far into it."""
    mission, checkpoint = spec.get("mission"), spec.get("section", {}).get("checkpoint")
    if not MISSION_NAME.fullmatch(str(mission)) or type(checkpoint) is not int or checkpoint < 0:
        raise SaveError("The game did not tell which point of which mission is meant.")
    return mission, checkpoint


def identity(save, _spec):
    return {"guid": save.guid}


def inspect(save, spec):
    cursor, status = save.progress(point_of(spec)[0])
    return {"guid": save.guid, "cursor": cursor, "mission_status": status}


def edit(save, spec):
    mission, checkpoint = point_of(spec)
    if spec.get("kind") == "bookmark":
        edited = with_snapshot(save, spec.get("bookmark_snapshot", ""), spec.get("snapshot_sha256"))
    else:
        edited = with_mission(save, mission, checkpoint, spec["section"].get("initial_objectives", []))
    digit = FOG_DIGITS.get(spec.get("fog_mode"))
    if digit:
        edited = with_fog(edited, digit)
    kept = save.other_blocks()
    if edited.progress(mission) != (checkpoint, "Active") or edited.other_blocks() != kept:
        raise SaveError("This save can't be brought to the chosen point of the mission. It was left as it is.")
    return {"yaml": edited.text, "receipt": {"kept": kept}}


def bookmark_capture(save, spec):
    mission, checkpoint = point_of(spec)
    if save.progress(mission) != (checkpoint, "Active"):
        raise SaveError("The save is not as far as the game yet. Let the game autosave, then bookmark again.")
    snapshot = save.lines_of(save.blocks[MISSIONS])
    sha256 = hashlib.sha256(snapshot.encode()).hexdigest()
    return {"spec": {**spec, "kind": "bookmark", "snapshot_sha256": sha256}, "snapshot": snapshot}


ACTIONS = {action.__name__: action for action in (identity, inspect, edit, bookmark_capture)}


def dispatch(request):
    """Answers one request of the replay; what it refuses says why in `message`, and has no text."""
    try:
        return {"ok": True, **ACTIONS[request["action"]](Save(request["yaml"]), request.get("spec") or {})}
    except SaveError as error:
        return {"ok": False, "message": str(error)}
