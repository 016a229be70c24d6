import { fileURLToPath } from "node:url";

/** Tells the developer what happens. Standard output stays free for what programs read. */
export const say = (text) => console.error(text);

/** Ends the command with a reason instead of a stack. */
export class Stop extends Error {}

/** All paths are those of the checkout, wherever the command was given. */
export const enterCheckout = () => process.chdir(fileURLToPath(new URL("..", import.meta.url)));

export async function runCommand(command) {
  enterCheckout();
  try {
    await command();
  } catch (error) {
    console.error(error instanceof Stop ? error.message : error);
    process.exit(1);
  }
}
