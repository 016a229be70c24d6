/*
 * Starts, lists, steers and ends capture workflows through HTTP calls to the workflow service,
 * made with the caller's authorization. A start checks the files, finds the model, joins several
 * files into one PDF and posts a process instance. Only then is a session stored, which ties an id
 * made here to that of the instance. Later calls find the instance by that session, within the
 * caller's contract. History lists are passed through from the workflow service without being
 * stored.
 */
import { randomUUID } from "node:crypto";
import { DocumentError } from "#sandbox/documents";
import {
  asFields,
  type Call,
  type Collection,
  HttpError,
  malformed,
  type Route,
  requireText,
  type Store,
} from "#sandbox/kernel";
import { type RequestItem, readItems, sourcePages, textSetting } from "./envelope.ts";
import { mergePages } from "./imaging.ts";
import type { SessionFiles } from "./session-files.ts";

/** A run of a capture workflow, which is a process instance. */
interface WorkflowSession {
  /**
   * Made here, and the id that the paths of this API name.
   */
  workflowSessionId: string;
  /**
   * The workflow service's own id, needed to act on the instance.
   */
  processInstanceId: string;
  /**
   * The model's name, even when the request gave its key.
   */
  name: string;
  batchName: string;
  profile: string;
  env: string;
  owner: string;
  created: string;
}

const WORKFLOW = "/workflow/v1";
const INSTANCES = `${WORKFLOW}/process-instances`;

/** Where each list of the workflow history comes from. */
const historyPaths = new Map([
  ["historic-process-instances", "/workflow-history/v1"],
  ["historic-activity-instances", "/workflow-history/v1"],
  ["failedasync-jobs", `${INSTANCES}/administration`],
  ["workflow-definitions", `${WORKFLOW}/definition`],
]);

interface Model {
  key: string;
  name: string;
}

export function workflowRoutes(store: Store, files: SessionFiles, address: string): Route[] {
  // Sessions are kept by contract, not by user, so people of one contract see each other's.
  const sessionsOf = ({ caller }: Call): Collection<WorkflowSession> =>
    store.collection(`capture/${caller.contractId}/workflows`);
  // One collection for all contracts, with the contract's id as the key.
  const counters = store.collection<number>("capture/batch-counters");

  /** Calls the workflow service or its history in the caller's name. Undefined for what it doesn't have. */
  async function ask<T>(
    { headers }: Call,
    method: string,
    path: string,
    body?: object,
  ): Promise<T | undefined> {
    const response = await fetch(address + path, {
      method,
      headers: { authorization: headers.authorization ?? "", "content-type": "application/json" },
      body: body && JSON.stringify(body),
    });
    // Read before the status is checked, because a refusal carries its message in the body.
    const answer = (await response.json()) as T & { message?: string };
    // Each caller gives this its own meaning: no models for findModel, an ended instance for act.
    if (response.status === 404) return undefined;
    if (!response.ok) throw new HttpError(response.status, `The workflow service refused: ${answer.message}`);
    return answer;
  }

  /** A task shows a single file, so the files of a document are joined. Gives the new file's id. */
  async function join(item: RequestItem): Promise<string> {
    try {
      // Stored without a given id, so the new one ends in .PDF, from which callers tell the
      // format.
      return (await files.add(await mergePages(await sourcePages(item, files)), "application/pdf")).id;
    } catch (error) {
      // A document that can't be read is the request's fault and is answered as malformed. Other
      // errors pass unchanged.
      throw error instanceof DocumentError ? malformed(error.message) : error;
    }
  }

  async function findModel(call: Call, name: string, env: string): Promise<Model> {
    const list = await ask<{ _embedded?: { models: Model[] } }>(
      call,
      "GET",
      `${WORKFLOW}/runtime/models?latestVersion=true&count=1000&category=${encodeURIComponent(env)}`,
    );
    // Takes the first model whose name or key is exactly the text. The environment is the model's
    // category.
    const model = list?._embedded?.models.find((model) => model.name === name || model.key === name);
    if (!model) throw new HttpError(404, `There is no workflow "${name}" in the environment ${env}`);
    return model;
  }

  /** The schema's text with the contract's next number. */
  function nextBatchName({ caller: { contractId } }: Call, schema: string): string {
    const number = (counters.get(contractId) ?? 0) + 1;
    // Nothing is awaited between reading and storing the number, so two starts at once can't get
    // the same one. A start that fails afterwards leaves a gap.
    counters.put(contractId, number);
    // With 7 as the next number, "Claims_{NextId}" gives "Claims_7" and an empty schema gives
    // "Batch_7". A schema without the mark uses up a number all the same.
    return (schema || "Batch_{NextId}").replace("{NextId}", String(number));
  }

  async function start(call: Call, items: RequestItem[]): Promise<WorkflowSession> {
    // The first item alone supplies the settings and the file to show. The others only go along in
    // requestItems.
    const [first] = items;
    const [file] = first?.files ?? [];
    if (!first || !file) throw malformed("The request item has no files");
    // Looks through the files of all items before anything is made, so a missing one costs neither
    // a number nor an instance. Content in base64 is refused too, as it is no file's id.
    const gone = items.flatMap(({ files }) => files).find(({ value }) => !files.get(value));
    if (gone) throw malformed(`The file ${gone.value} does not exist`);

    const [name, env, profile] = [
      textSetting(first, "Name"),
      textSetting(first, "Env"),
      textSetting(first, "Profile"),
    ];
    const model = await findModel(call, name, env);
    // A single file keeps its id and format. Only several are turned into a PDF.
    const fileId = first.files.length > 1 ? await join(first) : file.value;
    // Built after the model is found and the files are joined, so a failure there uses up no batch
    // number.
    const session = {
      workflowSessionId: randomUUID(),
      name: model.name,
      batchName: nextBatchName(call, textSetting(first, "BatchNameSchema")),
      profile,
      env,
      owner: call.caller.userId,
    };
    // Nodes count from 1, so the item at index 0 gets nodeId 1.
    const variables = {
      requestItems: items.map(({ files }, index) => ({ nodeId: index + 1, values: null, files })),
      fileId,
      fileName: file.name,
      instanceName: session.batchName,
      imageProfile: profile,
      project: "default",
      includeOcrData: "false",
      wf_session: session.workflowSessionId,
      workflowName: model.name,
      captureFlow: model.key,
      processOwner: session.owner,
      Status: "Running",
      // The modeler's export step reads these. Empty ones mean the export to the session's files.
      exportType: "",
      exportProfile: "",
      ftpConnection: "",
      vERozuviConnection: "",
    };
    // Texts go as "string" and anything else, here requestItems, as "json". The value "false" is a
    // text, so it goes as a string.
    const instance = await ask<{ id: string }>(call, "POST", INSTANCES, {
      processDefinitionKey: model.key,
      name: session.batchName,
      async: true,
      variables: Object.entries(variables).map(([name, value]) => ({
        name,
        type: typeof value === "string" ? "string" : "json",
        value,
      })),
    });
    // The model was found a moment ago, so a 404 here means it went away in between.
    if (!instance) throw new HttpError(404, `The workflow "${name}" is no longer deployed`);
    return { ...session, processInstanceId: instance.id, created: new Date().toISOString() };
  }

  /** Acts on the instance of the session that the path names. Undefined when that has ended. */
  function act(call: Call, action: string): Promise<object | undefined> {
    const { id = "" } = call.params;
    const session = sessionsOf(call).get(id);
    if (!session) throw new HttpError(404, `There is no workflow session ${id}`);
    return ask(call, "PUT", `${INSTANCES}/${session.processInstanceId}`, { action });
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
        // Stored only once the instance runs, so a failed start leaves no session behind.
        sessionsOf(call).put(session.workflowSessionId, session);
        return { status: 200, body: { content: session } };
      },
    },
    {
      method: "GET",
      path: "/workflow",
      answer(call) {
        const wanted = call.query.get("env");
        // Without env, or with an empty one, all sessions of the contract are listed.
        const response = [...sessionsOf(call).values()].filter(({ env }) => !wanted || env === wanted);
        return { status: 200, body: { content: { response } } };
      },
    },
    {
      method: "DELETE",
      path: "/workflow/:id",
      async answer(call) {
        // The result is ignored, so a session whose instance has already ended can still be
        // removed. If the workflow service refuses, this throws and the session stays.
        await act(call, "terminate");
        sessionsOf(call).delete(call.params.id ?? "");
        return { status: 200 };
      },
    },
    {
      method: "PUT",
      path: "/workflow/:id",
      async answer(call) {
        const body = await act(call, requireText(asFields(await call.body(), "The body"), "action"));
        // Unlike the removal above, an action needs a running instance. The session stays stored.
        if (!body) throw new HttpError(409, "The workflow has ended");
        return { status: 200, body };
      },
    },
    {
      method: "GET",
      path: "/workflow/history/:list",
      async answer(call) {
        const { list = "" } = call.params;
        // This parameter is meant for the session layer, which reads it from the call, so it isn't
        // passed on.
        const query = new URLSearchParams(
          [...call.query].filter(([name]) => name !== "suppress_response_codes"),
        );
        const path = historyPaths.get(list);
        // For workflow-definitions with page=2 this asks for
        // /workflow/v1/definition/workflow-definitions?page=2. A name outside the map gives no
        // path, so no call is made and the 404 below answers.
        const body = path && (await ask<object>(call, "GET", `${path}/${list}?${query}`));
        if (!body) throw new HttpError(404, `The sandbox has no history list ${list}`);
        return { status: 200, body };
      },
    },
  ];
}
