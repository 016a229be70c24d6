import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { parseArgs } from "node:util";

/** Prints a message to standard error. Standard output is reserved for lines that programs read. */
export const say = (text) => console.error(text);

/** Ends the command with a reason instead of a stack. */
export class Stop extends Error {}

/** Makes relative paths refer to the checkout, wherever the command was started. */
const enterCheckout = () => process.chdir(fileURLToPath(new URL("..", import.meta.url)));

/** The files of the checkout that match git pathspecs, including new ones and without ignored ones. */
export function listFiles(...patterns) {
  const list = execFileSync("git", ["ls-files", "-zco", "--exclude-standard", ...patterns], {
    encoding: "utf8",
  });
  return list.split("\0").filter((file) => existsSync(file));
}

/**
 * Parses the command line. `--help` prints the usage and each option's `help` text, and exits.
 *
 * @param {string} usage
 * @param {Record<string, { type: "boolean" | "string", default?: string, help: string }>} options
 */
export function readOptions(usage, options) {
  let result;
  try {
    result = parseArgs({
      options: { ...options, help: { type: "boolean", short: "h" } },
      allowPositionals: true,
    });
  } catch (error) {
    throw new Stop(`${error.message.split(". ")[0]}.\n\n${helpText(usage, options)}`);
  }
  if (!result.values.help) return result;
  console.log(helpText(usage, options));
  process.exit();
}

function helpText(usage, options) {
  const lines = Object.entries(options).map(([name, option]) => {
    const form = option.type === "string" ? `--${name} <value>` : `--${name}`;
    return `  ${form.padEnd(24)}${option.help}${option.default ? ` Default: ${option.default}` : ""}`;
  });
  return [`Usage: ${usage}`, "", ...lines].join("\n");
}

export async function runCommand(command) {
  enterCheckout();
  try {
    return await command();
  } catch (error) {
    console.error(error instanceof Stop ? error.message : error);
    process.exit(1);
  }
}
