"""What the editor's page asks for, as `editor_api.ts` has it: saves, items, and their way to the players."""

import base64

from editor_tools import EditorTools, ToolError
from external_serial_tools import rewrite_item_level
from item_code import PREFIX, read_item, write_code
from item_text import ItemError
from mission_save_replay import SaveError
from pasted_text import pasted_items
from save_text import SaveText, changed_save

# Whom the game's commands reach without one player being named first. Nothing else is chosen until somebody does so.
TARGETS = ("local", "all", "nonhost")


class AccountError(SaveError):
    """Another account may open the save."""


REFUSALS = (ToolError, ItemError, SaveError)


class EditorService:
    def __init__(self, tools: EditorTools):
        self.tools = tools
        self.target = TARGETS[0]

    def codec(self, request):
        """Saves as their text, and back."""
        account = str(request.get("steamid", ""))
        if request.get("command") == "encrypt":
            text = request["yaml_content"]
            return {"sav_data": self.tools.ask("encrypt", {"text": text, "account": account})}
        return {"yaml_content": self.decrypted(request["sav_data"], account)}

    def api(self, request):
        commands = {
            "open_save": self.open_save,
            "change_save": self.change_save,
            "read_items": self.read_items,
        }
        command = commands.get(request.get("command"))
        if not command:
            raise SaveError("Unknown editor command.")
        return command(request)

    def open_save(self, request):
        save = SaveText(self.text_of(request["save"]))
        lists = [
            {"path": path, "slots": [{"slot": item.slot.name, "code": item.code} for item in items]}
            for path, (_, items) in save.lists.items()
        ]
        codes = dict.fromkeys(slot["code"] for each in lists for slot in each["slots"])
        return {
            "character": {
                "name": save.name,
                "levels": [{"type": track, "level": level} for track, level, _ in save.levels],
            },
            "lists": lists,
            "items": self.described(codes),
        }

    def change_save(self, request):
        save = request["save"]
        text = changed_save(self.text_of(save), request["changes"])
        # It may get another name, and with it the other form.
        if is_sealed(request):
            return {"data": self.tools.ask("encrypt", {"text": text, "account": save["account"]})}
        return {"data": base64.b64encode(text.encode()).decode()}

    def read_items(self, request):
        items = request["items"]
        sources = pasted_items(items).values() if isinstance(items, str) else items
        return {"items": self.described(sources, request.get("level"))}

    def text_of(self, save):
        if is_sealed(save):
            return self.decrypted(save["data"], save["account"])
        try:
            return base64.b64decode(save["data"]).decode()
        except UnicodeDecodeError:
            raise SaveError("This file holds no text.") from None

    def decrypted(self, data, account):
        sealed = {"data": data, "account": account}
        problem = self.tools.ask("save_problem", sealed)
        if problem:
            raise SaveError(problem)
        if not account:
            raise AccountError("Enter the Steam or Epic account ID used by this save.")
        try:
            return self.tools.ask("decrypt", sealed)
        except ToolError as error:
            raise AccountError(str(error)) from None

    def described(self, sources, level=None):
        """The items of codes or texts; one that can't be read has its reason."""
        items = [self.item_of(source, level) for source in sources]
        readable = [item for item in items if not item["problem"]]
        facts = self.tools.ask("describe_items", [item["text"] for item in readable])
        for item, known in zip(readable, facts):
            item.update(known)
        return items

    def item_of(self, source, level):
        nothing = {"code": source, "text": "", "level": 0, "name": "", "rarity": "", "type": "", "problem": ""}
        try:
            item = read_item(source)
            code = source.strip() if source.strip().startswith(PREFIX) else write_code(item)
            if level is not None:
                code = rewrite_item_level(code, level)
                item = read_item(code)
            return {**nothing, "code": code, "text": item.text, "level": item.level}
        except ItemError as error:
            return {**nothing, "problem": str(error)}

    def item_data(self, query):
        return self.tools.ask("item_data", int(query.get("kind", 0)))

    def delivery_status(self, _query):
        return {**self.tools.ask("delivery_status"), "target": self.target}

    def choose_target(self, request):
        if request.get("target") not in TARGETS:
            raise SaveError("Choose who gets the items.")
        self.target = request["target"]
        return {"target": self.target}

    def deliver(self, request):
        for code in request["codes"]:
            read_item(code)
        order = {"codes": request["codes"], **self.choose_target(request)}
        return {"message": self.tools.ask("deliver", order)}


def is_sealed(named):
    return named["name"].lower().endswith(".sav")
