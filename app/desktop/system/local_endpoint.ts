import { connect, createServer, type Server } from "node:net";
import { codeOf } from "../../shared/errors.ts";

/** Without an answer by then, somebody is there, but busy. */
const ANSWER_MS = 1000;

/**
 * A name that one process of this computer can have at a time. However the process ends, the system frees the name at
 * once: no file is left behind that would have to be judged. Only Linux and Windows have such names.
 */
const addressOf = (name: string): string =>
  process.platform === "win32" ? `\\\\.\\pipe\\${name}` : `\0${name}`;

/** Takes the name until the server closes; none when somebody has it, be it this process. */
export function takeName(name: string): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => socket.destroy());
    server.once("error", (error) => (codeOf(error) === "EADDRINUSE" ? resolve(undefined) : reject(error)));
    server.listen(addressOf(name), () => resolve(server));
    server.unref();
  });
}

/** Whether a process has the name. */
export function isNameTaken(name: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const socket = connect(addressOf(name));
    const answer = (taken: boolean) => {
      socket.destroy();
      resolve(taken);
    };
    socket.once("connect", () => answer(true));
    socket.setTimeout(ANSWER_MS, () => answer(true));
    socket.once("error", (error) => {
      if (["ENOENT", "ECONNREFUSED"].includes(codeOf(error))) answer(false);
      else reject(error);
    });
  });
}
