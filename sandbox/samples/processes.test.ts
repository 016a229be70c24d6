/*
 * Writes the sample processes into a store in a temporary folder and checks that the models are
 * valid and that running, failed and ended instances are all present.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { FolderStore } from "#sandbox/kernel";
import { validateModel } from "#sandbox/models/bpmn";
import { historyIn } from "#sandbox/services/history";
import { definitionsIn, modelsIn, runningIn } from "#sandbox/services/workflow-records";
import { writeProcesses } from "./processes.ts";

const folder = mkdtempSync(join(tmpdir(), "seed-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("sample models are faultless, and their instances tell a story that fits them", () => {
  const store = new FolderStore(folder);
  writeProcesses(store);
  // A model keeps its drawing in `content`, a definition in `definition`, and both kinds must
  // pass.
  const issues = [...modelsIn(store).values(), ...definitionsIn(store).values()].flatMap((model) =>
    validateModel("content" in model ? model.content : model.definition),
  );
  expect(issues).toEqual([]);
  const running = [...runningIn(store).values()];
  expect(running.length).toBeGreaterThan(25);
  const failed = running.flatMap(({ instance }) =>
    instance.executions.filter(({ wait }) => wait?.for === "retry"),
  );
  // An array here must also match in length, so exactly one execution may be waiting for a retry.
  expect(failed).toMatchObject([{ wait: { message: "The policy system didn't answer in 30000 ms" } }]);
  const ended = [...historyIn(store).instances.values()].filter(({ endTime }) => endTime);
  expect(ended.length).toBeGreaterThan(50);
  // Comes before the folder is removed by the hook above.
  store.close();
});
