import { type Answer, type Call, HttpError, type Route, type Store } from "#sandbox/kernel";
import { activate, type Command, suspend, terminateInstance } from "#sandbox/models/engine";
import { addComment, drawInstance, historyIn, instanceView, variableView } from "#sandbox/services/history";
import { after, answerList, before, equals, like, on } from "#sandbox/services/lists";
import { findInstance, instancesOf } from "../instance-queries.ts";
import {
  asFields,
  attempt,
  bodyFields,
  malformed,
  missing,
  optionalText,
  readVariables,
} from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";

export const INSTANCES = "/workflow/v1/process-instances";

/** Running process instances. One that has ended is left to the history. */
export const instanceRoutes = (runtime: Runtime, store: Store): Route[] => [
  {
    method: "GET",
    path: INSTANCES,
    answer: (call) =>
      answerList(
        call,
        instancesOf(runtime, call).map(({ instance }) => show(store, call, instance.id)),
        {
          key: "process-instances",
          filters: {
            nameLikeIgnoreCase: like("name"),
            startedAfter: after("startTime"),
            startedBefore: before("startTime"),
            dueAfter: after("dueDate"),
            dueBefore: before("dueDate"),
            dueOn: on("dueDate"),
            startedBy: equals("startUserId"),
          },
        },
      ),
  },
  { method: "POST", path: INSTANCES, answer: (call) => begin(runtime, store, call) },
  {
    method: "GET",
    path: `${INSTANCES}/:id`,
    answer(call) {
      const { instance } = findInstance(runtime, call.caller, call.params.id);
      return { status: 200, body: show(store, call, instance.id) };
    },
  },
  { method: "PUT", path: `${INSTANCES}/:id`, answer: (call) => act(runtime, store, call) },
  {
    method: "GET",
    path: `${INSTANCES}/:id/diagram`,
    answer({ caller, params }) {
      const { instance } = findInstance(runtime, caller, params.id);
      return drawInstance(store, instance.id);
    },
  },
];

function show(store: Store, { query }: Pick<Call, "query">, id: string): object {
  const record = historyIn(store).instances.get(id);
  if (!record) throw new HttpError(404, `The history has lost the process instance ${id}`);
  const hasVariables = query.get("includeProcessVariables") === "true";
  return { ...instanceView(record), ...(hasVariables && { variables: record.variables.map(variableView) }) };
}

/** Answers when the instance waits for something, or has ended. */
async function begin(runtime: Runtime, store: Store, call: Call): Promise<Answer> {
  const given = await bodyFields(call);
  const { caller } = call;
  const [key, id] = [optionalText(given, "processDefinitionKey"), optionalText(given, "processDefinitionId")];
  const model = key ? runtime.models.latest(caller, key) : runtime.models.find(caller, id ?? "");
  if (!model) throw missing("process definition", key || (id ?? ""));
  const variables = readVariables(given.variables);
  const instanceId = attempt(() =>
    runtime.begin(model, caller, {
      name: optionalText(given, "name") ?? "",
      businessKey: optionalText(given, "businessKey"),
      variables,
      debugMode: given.debugMode === true,
    }),
  );
  if (given.async !== true) await runtime.settled(instanceId);
  const query = new URLSearchParams({ includeProcessVariables: "true" });
  return { status: 201, body: show(store, { query }, instanceId) };
}

const actions: Record<string, (message: string) => Command> = {
  suspend: () => suspend,
  activate: () => activate,
  terminate: terminateInstance,
};

async function act(runtime: Runtime, store: Store, call: Call): Promise<Answer> {
  const given = await bodyFields(call);
  const { instance } = findInstance(runtime, call.caller, call.params.id);
  const action = String(given.action);
  const command = Object.hasOwn(actions, action) ? actions[action] : undefined;
  if (!command) throw malformed(`action must be one of ${Object.keys(actions).join(", ")}`);
  const message = optionalText(asFields(given.comment ?? {}, "comment"), "message") ?? "";
  if (message) addComment(store, instance.id, call.caller, message);
  runtime.change(instance.id, command(message || `Terminated by ${call.caller.userId}`));
  return { status: 200, body: show(store, call, instance.id) };
}
