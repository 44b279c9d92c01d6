import assert from "node:assert/strict";
import { test } from "node:test";
import { cpuTime } from "../../../../test/cpu_time.ts";
import { redact } from "./redaction.ts";

const cases: [text: string, expected: string][] = [
  ["gave @Ugr$ZCm/&tH!t{K to Bob", "gave [redacted serial] to Bob"],
  ["gave @Ugy<3L`>b}cgb!l|1, @Uab", "gave [redacted serial]|1, [redacted serial]"],
  [
    "<code>@Ua<b</code><UserName>Bob B</UserName>",
    "<code>[redacted serial]</code><UserName>[redacted]</UserName>",
  ],
  ["Authorization: Bearer abc def\r\nnext", "Authorization: [redacted]\r\nnext"],
  ["Set-Cookie = a=b; c=d", "Set-Cookie: [redacted]"],
  ["API-key=x, Access_Token : y", "API-key: [redacted]"],
  ['{"action":"give","bulk_loot_password":"hunter2"}', '{"action":"give","bulk_loot_password: [redacted]'],
  ["the password is required", "the password is required"],
  ["DisplayName=Bob Smith<br>on", "DisplayName: [redacted]<br>on"],
  ["LogInit: Command Line: -epicusername=Bob", "LogInit: Command Line: [redacted]"],
  [
    "LogInit: Computer: BOBS-PC\nLogInit: User: bob",
    "LogInit: Computer: [redacted]\nLogInit: User: [redacted]",
  ],
  [
    "[2026.01.02-03.04.05:678][  9]LogOnline: Warning: STEAM: Failed to obtain steam user stats, user: Bob B [0x1] error: 2",
    "[2026.01.02-03.04.05:678][  9]LogOnline: Warning: STEAM: Failed to obtain steam user stats, user: [redacted]",
  ],
  // The player's own words.
  ["My computer: 32 GB RAM\nUser: presses twice", "My computer: 32 GB RAM\nUser: presses twice"],
  [
    "LogNet: Join request: /Game/Map?Name=Bob B?Count=1\nLogNet: Join succeeded: Bob B\nBob B left the party",
    "LogNet: Join request: /Game/Map?Name=[redacted]?Count=1\nLogNet: Join succeeded: [redacted]\n[redacted player] left the party",
  ],
  [
    "Login request: ?Name=Cara userId: x\nCara fell",
    "Login request: ?Name=[redacted]\n[redacted player] fell",
  ],
  ["<UserName>Bob</UserName><OS>x</OS>", "<UserName>[redacted]</UserName><OS>x</OS>"],
  ["<LoginId type='a'>1\n2</LoginId>", "<LoginId type='a'>[redacted]</LoginId>"],
  ["<UserId/><OS>x</OS>", "<UserId/><OS>x</OS>"],
  ["<CommandLine><![CDATA[-a <b> c]]></CommandLine>", "<CommandLine>[redacted]</CommandLine>"],
  [String.raw`at d:\users\Zoë Smith\a.log`, String.raw`at C:\Users\[redacted]\a.log`],
  [String.raw`"C:\\Users\\Bob\\a.log"`, String.raw`"C:\Users\[redacted]\\a.log"`],
  ["file:///C:/Users/Bob%20S/a.js:1:2", String.raw`file:///C:\Users\[redacted]/a.js:1:2`],
  ["(/home/bob/a.js:1:2)", "(/home/[redacted]/a.js:1:2)"],
  [String.raw`Z:\home\bob\Games`, String.raw`Z:\home\[redacted]\Games`],
  ["/Users/bob/Library /run/media/bob/SSD", "/Users/[redacted]/Library /run/media/[redacted]/SSD"],
  [String.raw`open '\\BOBS-PC\Games\a.log'`, String.raw`open '\\[redacted]\Games\a.log'`],
  [
    String.raw`"\\\\BOBS-PC\\Games", \\?\UNC\BOBS-PC\a`,
    String.raw`"\\\\[redacted]\\Games", \\?\UNC\[redacted]\a`,
  ],
  [String.raw`"D:\\Games\\a.log" \\.\pipe\a`, String.raw`"D:\\Games\\a.log" \\.\pipe\a`],
  ["file://BOBS-PC/Games/a.js:1:2", "file://[redacted]/Games/a.js:1:2"],
  [
    "Mounted //BOBS-PC/Games/a.pak // and https://a.example/b",
    "Mounted //[redacted]/Games/a.pak // and https://a.example/b",
  ],
  ["mail zoë.b+c@mail.example.org now", "mail [redacted email] now"],
  ["0123456789abcdef0123456789ABCDEF 0123456789abcdef", "[redacted identifier] 0123456789abcdef"],
  ["SaveGames/76561198000000001/1.sav", "SaveGames/[redacted identifier]/1.sav"],
  ["10.0.0.1:80, version 1.2.3", "[redacted IP]:80, version 1.2.3"],
  ["NetVersion mismatch from 81.23.45.67", "NetVersion mismatch from [redacted IP]"],
  ["[2001:db8::8a2e:370:7334]:7777, fe80::1%12", "[[redacted IP]]:7777, [redacted IP]%12"],
  ["2001:db8:0:1:1:1:1:1 ::ffff:10.0.0.1", "[redacted IP] ::ffff:[redacted IP]"],
  ["RemoteAddr:2001:db8::1 ok", "RemoteAddr:[redacted IP] ok"],
  ["[12:30:45:123] UFace::Add, Face::Add", "[12:30:45:123] UFace::Add, Face::Add"],
  ["ZORV mod version (running): 1.2.3.4", "ZORV mod version (running): 1.2.3.4"],
  [Buffer.from("UserId=5", "utf16le").toString(), "UserId: [redacted]"],
];

test("what tells who the player is, or opens an account, is taken out", () => {
  for (const [text, expected] of cases) assert.equal(redact(text), expected);
});

test("players whom the game has named are taken out, whatever they are called", () => {
  const players = ["Dan", "Dan (2)", "小明", "password"];
  const cases: [text: string, expected: string][] = [
    ["2|dan is in danger, DAN (2) not", "2|[redacted player] is in danger, [redacted player] not"],
    ["玩家小明不在", "玩家[redacted player]不在"],
    ["password=secret", "[redacted player]: [redacted]"],
  ];
  for (const [text, expected] of cases) assert.equal(redact(text, players), expected);
});

test("no text takes long, whatever it holds", async () => {
  const parts = [
    "a",
    "a.",
    "a@",
    "a@b.",
    "1.",
    "@U",
    "/",
    "\\",
    " ",
    "<",
    "f",
    "password",
    "user id ",
    "password  ",
    "<UserId>",
    "<UserId ",
    "<UserId a",
    "C:\\",
    "C:\\Users\\",
    "/home/",
    "/home",
    "7656119",
    "_",
    "ë",
    "?name=",
    "join succeeded: ",
    "LogInit: ",
    "@Ua</",
    "</a",
    "::",
    "1:",
    "a::1:",
    " \\\\",
    " \\\\a",
    "file://",
  ];
  for (const start of ["", "password", "<UserId ", "a@", "C:", "/home"]) {
    for (const part of parts) {
      const text = start + part.repeat(65_536 / part.length);
      const time = await cpuTime(() => redact(text));
      assert.ok(time < 500, `${start}${part}… takes ${time} ms`);
    }
  }
});
