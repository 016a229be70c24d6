import { randomUUID } from "node:crypto";
import {
  asFields,
  type Call,
  type Collection,
  HttpError,
  malformed,
  type Route,
  type Store,
} from "#sandbox/kernel";
import { type RequestItem, readItems, textSetting } from "./envelope.ts";
import type { SessionFiles } from "./session-files.ts";

/** A run of a capture workflow, which is a process instance. */
interface WorkflowSession {
  workflowSessionId: string;
  processInstanceId: string;
  name: string;
  batchName: string;
  profile: string;
  env: string;
  owner: string;
  created: string;
}

interface ModelList {
  _embedded?: { models: { key: string; name: string }[] };
}

export function workflowRoutes(store: Store, files: SessionFiles, address: string): Route[] {
  const sessionsOf = ({ caller }: Call): Collection<WorkflowSession> =>
    store.collection(`capture/${caller.contractId}/workflows`);
  const counters = store.collection<number>("capture/batch-counters");

  /** Calls the workflow service in the caller's name. Undefined for what it doesn't have. */
  async function ask<T>(
    { headers }: Call,
    method: string,
    path: string,
    body?: object,
  ): Promise<T | undefined> {
    const response = await fetch(`${address}/workflow/v1/${path}`, {
      method,
      headers: { authorization: headers.authorization ?? "", "content-type": "application/json" },
      body: body && JSON.stringify(body),
    });
    const answer = (await response.json()) as T & { message?: string };
    if (response.status === 404) return undefined;
    if (!response.ok) throw new HttpError(response.status, `The workflow service refused: ${answer.message}`);
    return answer;
  }

  async function start(call: Call, items: RequestItem[]): Promise<WorkflowSession> {
    const [first] = items;
    const [file] = first?.files ?? [];
    if (!first || !file) throw malformed("The request item has no files");
    const gone = items.flatMap(({ files }) => files).find(({ value }) => !files.get(value));
    if (gone) throw malformed(`The file ${gone.value} does not exist`);
    const [name = "", env = "", profile = "", schema = ""] = [
      "Name",
      "Env",
      "Profile",
      "BatchNameSchema",
    ].map((key) => textSetting(first, key));
    const list = await ask<ModelList>(
      call,
      "GET",
      `runtime/models?latestVersion=true&count=1000&category=${encodeURIComponent(env)}`,
    );
    const model = list?._embedded?.models.find((model) => model.name === name || model.key === name);
    if (!model) throw new HttpError(404, `There is no workflow "${name}" in the environment ${env}`);

    const number = (counters.get(call.caller.contractId) ?? 0) + 1;
    counters.put(call.caller.contractId, number);
    const batchName = (schema || "Batch_{NextId}").replace("{NextId}", String(number));
    const workflowSessionId = randomUUID();
    const variables = {
      requestItems: items.map(({ files }, index) => ({ nodeId: index + 1, values: null, files })),
      fileId: file.value,
      fileName: file.name,
      instanceName: batchName,
      imageProfile: profile,
      project: "default",
      includeOcrData: "false",
      wf_session: workflowSessionId,
      workflowName: model.name,
      captureFlow: model.key,
      processOwner: call.caller.userId,
      Status: "Running",
    };
    const instance = await ask<{ id: string }>(call, "POST", "process-instances", {
      processDefinitionKey: model.key,
      name: batchName,
      async: true,
      variables: Object.entries(variables).map(([name, value]) => ({
        name,
        type: typeof value === "string" ? "string" : "json",
        value,
      })),
    });
    if (!instance) throw new HttpError(404, `The workflow "${name}" is no longer deployed`);
    const [owner, created] = [call.caller.userId, new Date().toISOString()];
    return {
      workflowSessionId,
      processInstanceId: instance.id,
      name: model.name,
      batchName,
      profile,
      env,
      owner,
      created,
    };
  }

  return [
    {
      method: "POST",
      path: "/workflow",
      async answer(call) {
        const session = await start(
          call,
          readItems(asFields(await call.body(), "The body"), "workflowProps"),
        );
        sessionsOf(call).put(session.workflowSessionId, session);
        return { status: 200, body: { content: session } };
      },
    },
    {
      method: "GET",
      path: "/workflow",
      answer(call) {
        const wanted = call.query.get("env");
        const response = [...sessionsOf(call).values()].filter(({ env }) => !wanted || env === wanted);
        return { status: 200, body: { content: { response } } };
      },
    },
    {
      method: "DELETE",
      path: "/workflow/:id",
      async answer(call) {
        const { id = "" } = call.params;
        const session = sessionsOf(call).get(id);
        if (!session) throw new HttpError(404, `There is no workflow session ${id}`);
        await ask(call, "PUT", `process-instances/${session.processInstanceId}`, { action: "terminate" });
        sessionsOf(call).delete(id);
        return { status: 200 };
      },
    },
  ];
}
