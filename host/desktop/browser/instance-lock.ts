import { createHash } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join, relative, resolve } from "node:path";
import { json } from "node:stream/consumers";

/**
 * Lets one app run for each data folder. A later start hands its command line to the first one and gets no lock.
 */
export async function takeInstanceLock(
  folder: string,
  commandLine: string[],
  onSecondStart: (commandLine: string[]) => void,
): Promise<Server | undefined> {
  const path = socketPath(folder);
  const server = createServer(async (socket) => {
    socket.on("error", () => {});
    const line: unknown = await json(socket).catch(() => undefined);
    if (Array.isArray(line)) onSecondStart(line.filter((entry) => typeof entry === "string"));
  });
  if (await listen(server, path)) return server;
  if (await handOver(folder, commandLine)) return undefined;
  // A stale socket, left by a process that was killed.
  rmSync(path, { force: true });
  return (await listen(server, path)) ? server : undefined;
}

function socketPath(folder: string): string {
  if (process.platform === "win32") {
    return `\\\\.\\pipe\\lumetry-${createHash("sha1").update(resolve(folder)).digest("hex")}`;
  }
  // Socket paths are limited to about 100 characters, and the relative path may be the shorter one.
  const path = join(resolve(folder), "instance.sock");
  const fromHere = relative(process.cwd(), path);
  return fromHere.length < path.length ? fromHere : path;
}

function listen(server: Server, path: string): Promise<boolean> {
  return new Promise((done, fail) => {
    server.once("error", (error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") done(false);
      else fail(error);
    });
    server.listen(path, () => done(true));
  });
}

/** True if an app runs for this folder and has received the command line. */
export function handOver(folder: string, commandLine: string[]): Promise<boolean> {
  return new Promise((done) => {
    const socket = connect(socketPath(folder));
    socket.on("error", () => done(false));
    socket.on("close", (failed) => done(!failed));
    socket.end(JSON.stringify(commandLine));
    socket.resume();
  });
}
