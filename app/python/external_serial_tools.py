"""Converts items between code and text, for the host's short programs."""

from own_tools.item_code import PREFIX, change_level, read_item, write_code
from own_tools.item_text import NUMBER, ItemError, kind, read_text
from own_tools.part_names import is_invented, part_name, parts_map, type_name
from own_tools.pasted_text import pasted_items


def convert_serial_tool(text):
    """Converts a list as well: each output then has all its items, in their order."""
    try:
        items = pasted_items(text)
    except ItemError as error:
        return refusal(error)
    if len(items) < 2:
        return convert("".join(items.values()))
    replies = {place: convert(item) for place, item in items.items()}
    converted = {place: reply for place, reply in replies.items() if reply["ok"]}
    message = f"{len(items):,} items converted."
    if len(converted) < len(items):
        # The text of one item may be spread over several lines.
        whole = convert(text.strip())
        if whole["ok"]:
            return whole
        place, failed = next((place, reply) for place, reply in replies.items() if not reply["ok"])
        message = f"{len(converted):,} of {len(items):,} items converted. {place}: {failed['message']}"
    return {
        "ok": len(converted) == len(items),
        "deserialized": "\n".join(reply["deserialized"] for reply in converted.values()),
        "serialized": "\n".join(reply["serialized"] for reply in converted.values()),
        "breakdown": "\n\n".join(f"{place}\n{reply['breakdown']}" for place, reply in converted.items()),
        "message": message,
    }


def convert(text):
    is_code = text.startswith(PREFIX)
    try:
        item = read_item(text)
        # A code that was given stays as it is, also where we would have written its numbers differently.
        code = text if is_code else write_code(item)
    except ItemError as error:
        return refusal(error)
    return {
        "ok": True,
        "deserialized": item.text,
        "serialized": code,
        "breakdown": breakdown(item),
        "message": "Item code decoded." if is_code else "Item encoded.",
    }


def refusal(error):
    return {"ok": False, "deserialized": "", "serialized": "", "breakdown": "", "message": str(error)}


def human_to_serial(text):
    return write_code(read_text(text))


def rewrite_item_level(code, level):
    return change_level(code.strip(), level)


def serial_parts_breakdown_for_value(value):
    return breakdown(read_item(value))


def breakdown(item):
    values = [token for token in item.tokens if kind(token) in '0"']
    parts = [describe_part(part, item.type_id) for part in item.parts]
    # One part that no invented item has shows that the names are those of other items' parts.
    are_others = is_invented(parts_map()) and not all(all(names) for _, names in parts)
    return "\n".join(
        [
            named(f"Type: {item.type_id}", type_name(item.type_id)),
            f"Level: {item.level}",
            f"Other values: {', '.join(values[1:3] + values[4:])}",
            "",
            f"Parts: {len(item.parts)}",
            *(named(text, "" if are_others else ", ".join(filter(None, names))) for text, names in parts),
        ]
    )


def describe_part(part, type_id):
    """What it is by its numbers, and the names that go with them."""
    first, colon, second = part[1:-1].partition(":")
    if colon:
        # Several of one kind stand in a list.
        names = dict.fromkeys(part_name(first, part_id) for part_id in NUMBER.findall(second))
        return f"Part {second} of type {first}", list(names)
    return f"Part {first}", [part_name(type_id, first)]


def named(text, name):
    return f"{text} | {name}" if name else text
