/*
 * Sends scripts through one shared ScriptRunner and checks the result, the recorded variable
 * changes, the text of errors and the limits on time, memory and stack. Since the tests share the
 * runner, each failing script is followed by a small one that must still get its answer.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { toVariable } from "#sandbox/models/engine";
import { ScriptRunner } from "./script-runner.ts";

/**
 * A runaway script uses up its whole limit, so a value below the usual 1000 ms also keeps these
 * tests short.
 */
const runner = new ScriptRunner({ timeLimit: 300 });
/** The thread takes its time to start on a busy machine. */
beforeAll(() => run("1"), 30_000);
afterAll(() => runner.stop());

const variables = [
  toVariable("amount", 4862.4),
  toVariable("due", "2030-05-01", "date"),
  toVariable("policy", { holder: "T. Brandt" }),
];
const run = (script: string) =>
  runner.run(script, { variables, instanceId: "i", executionId: "e", activityId: "a", task: undefined });

test("a script reads and sets variables, and its last value is the result", async () => {
  const script = `
    const total = execution.getVariable("amount") * 2;
    execution.setVariable("total", total);
    execution.setVariableLocal("next", new Date(due.getTime() + 86400000));
    policy.holder.length`;
  // "T. Brandt" has 9 characters, 4862.4 doubled is 9724.8, and 86400000 ms move the date on by
  // one day.
  expect(await run(script)).toEqual({
    value: 9,
    changes: [
      { name: "total", value: 9724.8, isLocal: false, isDate: false },
      { name: "next", value: "2030-05-02T00:00:00.000Z", isLocal: true, isDate: true },
    ],
  });
});

test("a script writes amounts and days as a region does", async () => {
  const script = `
    const euros = Number("19007.25").toLocaleString("fr-FR", { style: "currency", currency: "EUR" });
    [euros, due.toLocaleDateString("fr-FR", { timeZone: "UTC" })].join(", ")`;
  // French formatting puts U+202F between the thousands and U+00A0 before the euro sign; in a
  // failure's output both look like plain spaces.
  expect((await run(script)).value).toBe("19\u202f007,25\u00a0€, 01/05/2030");
});

// In the first case `a.b` is undefined on a number, so reading `c` throws on the third line of the
// script.
test.each([
  ["an error names its line", "let a = 1;\n\na.b.c", /line 3: TypeError: cannot read property 'c'/],
  ["no way leads to the machine", "process.exit()", /'process' is not defined/],
  ["an endless loop ends", "while (true) {}", /longer than 300 ms/],
  ["a greedy pattern ends", "/(a+)+$/.test('a'.repeat(40) + 'b')", /longer than 300 ms/],
  ["memory has an end", "const all = []; while (true) all.push(new Array(1e5).fill(1))", /memory|longer/],
  ["so has the stack", "const dig = () => dig() + 1; dig()", /stack/i],
])("%s", async (_, script, message) => {
  await expect(run(script)).rejects.toThrow(message);
  // A script that was cut off must not spoil the runner for the next one.
  expect((await run("1 + 1")).value).toBe(2);
});
