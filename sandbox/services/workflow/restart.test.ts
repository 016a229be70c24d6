/*
 * Checks that a runtime opened on a copy of another runtime's folder carries on with the work that
 * was waiting. An outer process forks into a timer, an HTTP call and a called process, and the
 * folder is copied before the first runtime stops. The second runtime resumes from the copy, and
 * the test then completes the remaining user task and expects the outer instance to end.
 */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { afterAll, expect, test } from "vitest";
import { FolderStore, Tokens } from "#sandbox/kernel";
import { completeTask } from "#sandbox/models/engine";
import { drawModel, flow, step } from "#sandbox/models/sketch";
import { historyIn } from "#sandbox/services/history";
import { Runtime } from "./runtime/runtime.ts";

const folder = mkdtempSync(join(tmpdir(), "restart-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Each name gets its own folder below the temporary one. The token key is random on every call, so
 * the second runtime shares nothing with the first but the copied files.
 */
function open(name: string) {
  const store = new FolderStore(join(folder, name));
  const runtime = new Runtime({ store, tokens: new Tokens(randomBytes(32)), address: "http://localhost:1" });
  runtime.resume();
  return { store, runtime };
}

test("what waited when the sandbox was killed goes on: people, times, calls and called processes", async () => {
  let calls = 0;
  // The first call is still open when the sandbox dies.
  const server = createServer((_, response) => {
    // The first request raises the count to 1 and is left hanging. The second, sent after the
    // restart, raises it to 2 and is answered.
    if (++calls > 1) response.end("here");
  }).listen(0, "127.0.0.1");
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;

  const caller = { userId: "m.keller", email: "", tenantId: "t", contractId: "c", roles: [] };
  const before = open("before");
  const deploy = (content: ReturnType<typeof drawModel>) =>
    before.runtime.deploy(caller, { content, deploymentSpace: "TENANT", sourceType: null });
  deploy(
    drawModel({
      key: "inner",
      name: "",
      steps: [step("StartNoneEvent", "s"), step("UserTask", "decide")],
      flows: [flow("s", "decide")],
    }),
  );
  const branches = [
    step("CatchTimerEvent", "later", "", { timeduration: "PT0.2S" }),
    step("HttpTask", "call", "", { httptaskrequesturl: `http://localhost:${port}` }),
    step("CallActivity", "inner", "", { calledelement: "inner" }),
  ];
  // Each branch adds a flow from the fork and one to the join, so three branches give six flows
  // besides the one from s to fork.
  const model = deploy(
    drawModel({
      key: "outer",
      name: "",
      steps: [
        step("StartNoneEvent", "s"),
        step("ParallelGateway", "fork"),
        ...branches,
        step("ParallelGateway", "join"),
      ],
      flows: [flow("s", "fork"), ...branches.flatMap(({ id }) => [flow("fork", id), flow(id, "join")])],
    }),
  );
  const id = before.runtime.begin(model, caller, {});
  await expect.poll(() => calls).toBe(1);
  // The pause is shorter than the timer's 0.2 seconds, so that the copy can be taken while the
  // timer still waits.
  await pause(100);
  cpSync(join(folder, "before"), join(folder, "after"), { recursive: true });
  before.runtime.stop();

  const { store, runtime } = open("after");
  const arrived = () => {
    const { instance } = runtime.running.get(id) ?? {};
    return instance?.executions.filter(({ wait }) => wait?.for === "flows").length;
  };
  // Two branches reach the join without help, the timer and the repeated call. The third is held
  // by the user task in the called process.
  await expect.poll(arrived).toBe(2);
  const variables = historyIn(store).instances.get(id)?.variables;
  expect(variables).toContainEqual({ name: "responseBody", type: "string", value: "here" });

  const [inner] = [...runtime.running.values()].filter(({ instance }) => instance.caller?.instanceId === id);
  const task = inner?.instance.executions.find((execution) => execution.task)?.task;
  // Completing the task ends the called process and lets the third branch arrive, so the outer
  // instance has its end time as soon as change returns.
  runtime.change(inner?.instance.id ?? "", completeTask(task?.id ?? "", "", []));
  expect(historyIn(store).instances.get(id)?.endTime).toBeDefined();
  runtime.stop();
  for (const opened of [before.store, store]) opened.close();
  // The first request was never answered, and its open connection would keep the server from
  // closing.
  server.closeAllConnections();
  server.close();
});
