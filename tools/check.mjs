/*
 * Runs the checks and exits with 1, printing the problems, if there are any.
 */
import { runChecks } from "./checks.mjs";
import { runCommand, Stop, say } from "./command.mjs";

await runCommand(async () => {
  const problems = await runChecks();
  if (problems) throw new Stop(problems);
  say("Types, layers, lint and the search for unused code pass.");
});
