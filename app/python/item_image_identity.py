"""Tells which items look alike, so that one picture serves them all."""

from hashlib import sha256

from own_tools.item_code import read_item
from own_tools.item_text import ItemError


def image_identities(codes):
    return [image_identity(code) for code in codes]


def image_identity(code):
    """A picture shows figures, too: alike are items of one type and level with the same parts, whatever their seed."""
    try:
        item = read_item(code)
    except ItemError:
        return None
    if not item.parts:
        return None
    look = item.tokens[item.tokens.index(item.parts[0]) :]
    # A digest, so that the identities of a whole catalog fit into one reply.
    return sha256(" ".join([item.type_id, str(item.level), *look]).encode()).hexdigest()
