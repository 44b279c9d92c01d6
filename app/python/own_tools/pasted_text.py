"""Items as players paste them: one a line, or several codes with blanks between, also with the backticks of a chat."""

import re

from .item_text import ItemError

# So that the tools end within the host's time limits, and their replies are short enough for the host.
MOST_ITEMS = 10_000
MOST_CHARACTERS = 1_000_000

CODE = re.compile("`*@U")


def pasted_items(text, most_items=MOST_ITEMS, most_characters=MOST_CHARACTERS):
    """Each item by its place: "Line 3", or "Line 3, item 2" where a line has several."""
    items = {}
    for number, line in enumerate(text.split("\n"), 1):
        words = line.split()
        # An item as text has blanks and bars of its own.
        is_list = "|" not in line and all(map(CODE.match, words))
        row = list(filter(None, map(without_backticks, words if is_list else [line.strip()])))
        for position, item in enumerate(row, 1):
            items[f"Line {number}, item {position}" if len(row) > 1 else f"Line {number}"] = item
    if len(items) > 1 and (len(items) > most_items or len(text) > most_characters):
        limits = f"{most_items:,} items and {most_characters:,} characters"
        raise ItemError(f"This is too much at once: the limit is {limits}.")
    return items


def without_backticks(item):
    """A code may end with a backtick of its own, so only as many go there as stand before it."""
    content = item.lstrip("`")
    marks = item[: len(item) - len(content)]
    return content[: -len(marks)] if marks and content.endswith(marks) else content
