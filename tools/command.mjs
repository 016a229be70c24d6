import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";

/** Tells the developer what happens. Standard output stays free for what programs read. */
export const say = (text) => console.error(text);

/** Ends the command with a reason instead of a stack. */
export class Stop extends Error {}

/** All paths are those of the checkout, wherever the command was given. */
export const enterCheckout = () => process.chdir(fileURLToPath(new URL("..", import.meta.url)));

/** The files of the checkout that match git pathspecs, including new ones and without ignored ones. */
export function listFiles(...patterns) {
  const list = execFileSync("git", ["ls-files", "-zco", "--exclude-standard", ...patterns], {
    encoding: "utf8",
  });
  return list.split("\0").filter((file) => existsSync(file));
}

export async function runCommand(command) {
  enterCheckout();
  try {
    await command();
  } catch (error) {
    console.error(error instanceof Stop ? error.message : error);
    process.exit(1);
  }
}
