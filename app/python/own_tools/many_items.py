"""Does for many items in one run what the other tools do for one. An item that fails has its reason in its own row."""

import json
import re

import external_serial_tools as tools

from .item_code import PREFIX
from .item_text import LEVELS

HEADER = re.compile(r"(\s*(?:[0-9]+(?:\s*,\s*|\s+)){3})[0-9]+")


def decode_serials(codes):
    return [tried(tools.convert_serial_tool, code) for code in codes]


def tried(action, *args):
    try:
        return action(*args)
    except Exception as error:
        return {"ok": False, "message": str(error)}


def check_levels(request):
    """Tells for each line whether its item can be given the level."""
    text, level = read_request(request)
    lines = [line.strip() for line in text.split("\n") if line.strip()]
    return {"ok": True, "total": len(lines), "results": [tried(check_level, line, level) for line in lines]}


def read_request(request):
    """A text with a level of its own, or a text alone."""
    text, level = request, LEVELS[-1]
    try:
        fields = json.loads(request)
        if isinstance(fields, dict):
            level = int(fields.get("level") or LEVELS[-1])
            text = str(fields.get("text") or "")
    except (ValueError, TypeError, OverflowError):
        pass
    return text, min(max(level, LEVELS[0]), LEVELS[-1])


def check_level(line, level):
    if line.startswith(PREFIX):
        tools.rewrite_item_level(line, level)
    else:
        found = HEADER.match(line)
        if not found:
            raise ValueError("could not find leading item level in serial")
        tools.human_to_serial(f"{found[1]}{level}{line[found.end():]}")
    return {"ok": True, "message": ""}
