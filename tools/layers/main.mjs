/*
 * Hands the text of each listed script, keyed by its path, to findViolations, and exits with 1 if
 * that returns any.
 */
import { readFileSync } from "node:fs";
import { listFiles } from "../command.mjs";
import { findViolations } from "./rules.mjs";

const files = listFiles("*.ts", "*.tsx", "*.js", "*.mjs", "*.cjs", ":!public");
const violations = findViolations(
  Object.fromEntries(files.map((file) => [file, readFileSync(file, "utf8")])),
);
for (const violation of violations) console.error(violation);
process.exitCode = violations.length > 0 ? 1 : 0;
