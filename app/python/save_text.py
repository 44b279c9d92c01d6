"""
Reads and changes the items and the character in the text of a save, for the editor.

The text is YAML, but it is never written anew: values and slots are exchanged one by one, and all other lines stay as
the game wrote them.
"""

import json
import re
from collections import Counter
from typing import NamedTuple

from item_code import read_item
from mission_save_replay import SaveError

# A save may hold 48 MB of anything: none of these patterns looks at the same characters again and again.

# A member's name and the rest of its line; it may be the first one of an entry of a list.
MEMBER = re.compile(
    r"""^\ufeff?(\ *)(-\ +)?((['"]?)([^\s'"\#-][^:'"\n]*)\4:)(?:\ +(.*)|\r?)$""", re.MULTILINE | re.VERBOSE
)
CODE = re.compile(r"""(['"]?)(@U[^\s'"]+)\1$""")
# However it is written. Where one of these was not read as an item, the save has a form that is not known here.
ANY_CODE = re.compile(r"""\bserial['"]?\s{0,99}:\s{0,99}[^\s@]{0,99}(?=@U)""")
SLOT = re.compile(r"slot_(\d+)")
LEVEL = re.compile("[0-9]{1,9}")
LINE_OF_TEXT = re.compile(r"[^\x00-\x1f\x7f-\x9f\u2028\u2029\ufeff]+")

UNKNOWN_FORM = "This save keeps its items in a form that is not known here."

# These two are lists of items also while they are empty.
ITEM_LISTS = ("backpack", "bank")
CHARACTER = ("state", "char_name")
EXPERIENCE = ("state", "experience")
WANTED = {"serial", "char_name", "type", "level", *ITEM_LISTS}


class Member(NamedTuple):
    """A member or an entry of a list, which has its place there as its name."""

    name: object
    # How many blanks stand before it.
    column: int
    # Where its line begins, and where its value can.
    start: int
    end: int


class Item(NamedTuple):
    code: str
    # Where the code stands in the text.
    place: slice
    slot: Member
    # How many blanks stand before the code's own line, unless the slot holds a list.
    inner: object


class ItemList(NamedTuple):
    member: Member
    items: list


class SaveText:
    def __init__(self, text):
        self.text = text
        self.name = ""
        self.name_place = None
        # By the track's place in the list: its type, its level, and where that stands.
        self.tracks = {}
        self.lists = {}
        for above, value, place in self.members():
            self.add(above, value, place)
        places = {item.place.start for _, items in self.lists.values() for item in items}
        if any(code.end() not in places for code in ANY_CODE.finditer(text)):
            raise SaveError(UNKNOWN_FORM)

    def members(self):
        """What the editor wants to know: the members on the way there, the value, and where it stands."""
        above = []
        hidden = None
        for line in MEMBER.finditer(self.text):
            column = len(line[1])
            # Within a text of several lines, nothing is a member.
            if hidden is not None and column > hidden:
                continue
            value = (line[6] or "").rstrip(" \t\r")
            hidden = column if value[:1] in ("|", ">") else None
            if line[2]:
                while above and above[-1].column > column:
                    above.pop()
                # An entry may stand as far left as the name of its list.
                is_next = above and above[-1].column == column and isinstance(above[-1].name, int)
                number = above.pop().name + 1 if is_next else 0
                above.append(Member(number, column, line.start(), line.end(2)))
                column += len(line[2])
            while above and above[-1].column >= column:
                above.pop()
            above.append(Member(line[5], column, line.start(), line.end(3)))
            if line[5] in WANTED:
                yield above, value, slice(line.start(6), line.start(6) + len(value))

    def add(self, above, value, place):
        path = tuple(member.name for member in above)
        code = path[-1] == "serial" and CODE.match(value)
        at = len(path) - 2
        # A slot may hold its item as the one entry of a list.
        if at > 0 and isinstance(path[at], int) and SLOT.fullmatch(str(path[at - 1])):
            at -= 1
        if code and at > 0:
            _, items = self.lists.setdefault(path[:at], ItemList(above[at - 1], []))
            code_place = slice(place.start + code.start(2), place.start + code.end(2))
            inner = above[-1].column if at == len(path) - 2 else None
            items.append(Item(code[2], code_place, above[at], inner))
        elif path[-1] in ITEM_LISTS and value in ("", "{}"):
            self.lists[path] = ItemList(above[-1], [])
        elif path == CHARACTER and value:
            self.name, self.name_place = plain(value), place
        elif path[:2] == EXPERIENCE and len(path) == 4:
            self.tracks.setdefault(path[2], {})[path[3]] = plain(value), place

    @property
    def levels(self):
        """Each track of experience with its level, and where that stands."""
        full = (track for track in self.tracks.values() if len(track) == 2 and LEVEL.fullmatch(track["level"][0]))
        return [(track["type"][0], int(track["level"][0]), track["level"][1]) for track in full]

    def codes(self):
        return Counter(item.code for _, items in self.lists.values() for item in items)

    def end_of(self, member):
        """Where the lines that belong to it end."""
        # The entries of a list may stand as far left as its name.
        entries = "" if isinstance(member.name, int) else rf"(?! {{{member.column}}}- )"
        following = re.compile(rf"^(?! {{{member.column + 1}}}){entries} *[^ \r\n]", re.MULTILINE)
        line = following.search(self.text, member.end)
        return line.start() if line else len(self.text)


def plain(value):
    """A short text without its quotes."""
    if value[:1] == "'":
        return value[1:-1].replace("''", "'")
    if value[:1] == '"':
        try:
            return json.loads(value.replace("\\x", "\\u00"))
        except ValueError:
            return value[1:-1]
    return value


def changed_save(text, changes):
    """The save's text with the changes, and nothing else, in it."""
    save = SaveText(text)
    changed = exchanged(text, [*character_edits(save, changes), *item_edits(save, changes)])
    codes = save.codes()
    for change in [*changes.get("items", []), *changes.get("added", [])]:
        codes[change.get("was")] -= 1
        codes[change["code"]] += 1
    codes[None] = 0
    # The game gets nothing in which an item would be missing.
    if +codes != SaveText(changed).codes():
        raise SaveError(UNKNOWN_FORM)
    return changed


def exchanged(text, edits, start=0, end=None):
    parts = []
    done = start
    for place, new in sorted(edits, key=lambda edit: (edit[0].start, edit[0].stop)):
        parts += [text[done : place.start], new]
        done = place.stop
    return "".join([*parts, text[done:end]])


def character_edits(save, changes):
    name = changes.get("name")
    if name is not None:
        if not save.name_place or not LINE_OF_TEXT.fullmatch(name):
            raise SaveError("The character can't have this name.")
        yield save.name_place, "'" + name.replace("'", "''") + "'"
    places = {track: place for track, _, place in save.levels}
    for change in changes.get("levels", []):
        if change["type"] not in places:
            raise SaveError(f"This save has no level of the kind {change['type']}.")
        yield places[change["type"]], str(int(change["level"]))


def item_edits(save, changes):
    left = {}
    for path, (_, items) in save.lists.items():
        for item in items:
            left.setdefault((path, item.code), {})[item.slot.name] = item
    taken = {}
    for change in changes.get("items", []):
        path = tuple(change["path"])
        same = left.get((path, change["was"]))
        if not same:
            raise SaveError("An item that you have changed is no longer there.")
        # It may have changed its slot since.
        item = same.pop(change["slot"], None) or same.popitem()[1]
        if change["code"] is None:
            taken.setdefault(path, []).append(slice(item.slot.start, save.end_of(item.slot)))
        else:
            yield item.place, checked(change["code"])
    added = {}
    for change in changes.get("added", []):
        added.setdefault(tuple(change["path"]), []).append(checked(change["code"]))
    for path in {**taken, **added}:
        yield from slot_edits(save, path, taken.get(path, []), added.get(path, []))


def checked(code):
    read_item(code)
    return code


def slot_edits(save, path, taken, codes):
    if path not in save.lists:
        raise SaveError("This save has no such list of items.")
    member, items = save.lists[path]
    end = save.end_of(member)
    for place in taken:
        yield place, ""
    if codes:
        yield from added_slots(save, member, items, codes, end)
    elif not exchanged(save.text, [(place, "") for place in taken], member.end, end).strip():
        yield slice(member.end, member.end), " {}"


def added_slots(save, member, items, codes, end):
    column = items[0].slot.column if items else member.column + 2
    inner = items[0].inner if items else column + 2
    numbers = re.findall(rf"^ {{{column}}}slot_(\d{{1,9}}):", save.text[member.end : end], re.MULTILINE)
    if inner is None or (items and not numbers):
        raise SaveError("Nothing can be added to this list.")
    if not numbers:
        empty = re.compile(r" *\{\}").match(save.text, member.end)
        if empty:
            yield slice(*empty.span()), ""
    newline = "\r\n" if "\r\n" in save.text else "\n"
    lines = [
        f"{' ' * column}slot_{number}:{newline}{' ' * inner}serial: '{code}'{newline}"
        for number, code in enumerate(codes, max(map(int, numbers), default=-1) + 1)
    ]
    before = "" if save.text.endswith("\n", 0, end) else newline
    yield slice(end, end), before + "".join(lines)
