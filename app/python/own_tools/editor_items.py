"""Reads items for the editor, from their codes or written out."""

from .item_code import PREFIX, change_level, read_item, write_code
from .item_text import ItemError
from .pasted_text import pasted_items, without_backticks


def read_items(items, level=None):
    """Takes a list of them, or a text as players paste it. With a level, they get that one."""
    try:
        sources = pasted_items(items).values() if isinstance(items, str) else items
    except ItemError as error:
        return {"ok": False, "message": str(error)}
    return {"ok": True, "items": [item_of(source, level) for source in sources]}


def item_of(source, level):
    """One that can't be read has its reason."""
    try:
        pasted = without_backticks(source.strip()).strip()
        item = read_item(pasted)
        code = pasted if pasted.startswith(PREFIX) else write_code(item)
        if level is not None:
            code = change_level(code, level)
            item = read_item(code)
        return {"code": code, "text": item.text, "level": item.level, "problem": ""}
    except ItemError as error:
        return {"code": source, "text": "", "level": 0, "problem": str(error)}
