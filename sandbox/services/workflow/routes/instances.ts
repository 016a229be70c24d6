/*
 * Starts, lists, shows, draws and steers instances that are running. Instances are found through
 * the runtime's side, with findInstance and instancesOf, but show builds the answer from the
 * history record with the same id. That is why begin and act change the instance first and call
 * show last: the answer then holds the new state.
 */
import { type Answer, type Call, HttpError, type Route } from "#sandbox/kernel";
import { activate, type Command, suspend, terminateInstance } from "#sandbox/models/engine";
import { addComment, drawInstance, historyIn, instanceView, variableView } from "#sandbox/services/history";
import { after, answerList, before, equals, like, on } from "#sandbox/services/lists";
import { includes, inTermsOf } from "#sandbox/services/workflow-records";
import { findInstance, instancesOf, instancesPath, type RouteContext } from "../instance-queries.ts";
import {
  asFields,
  attempt,
  bodyFields,
  malformed,
  missing,
  optionalText,
  readVariables,
} from "../reading.ts";

/** Running instances. One that has ended is left to the history. */
export function instanceRoutes(context: RouteContext): Route[] {
  const { store, family } = context;
  const path = instancesPath(family);
  return [
    {
      method: "GET",
      path,
      // The filters work on the rows that show has built, so names such as startTime and dueDate
      // are those of the answer.
      answer: (call) =>
        answerList(
          call,
          instancesOf(context, call).map(({ instance }) =>
            show(context, instance.id, includes(family, call.query, "Variables")),
          ),
          {
            key: `${family.name}-instances`,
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
    { method: "POST", path, answer: (call) => begin(context, call) },
    {
      method: "GET",
      path: `${path}/:id`,
      answer(call) {
        const { instance } = findInstance(context, call.caller, call.params.id);
        return { status: 200, body: show(context, instance.id, includes(family, call.query, "Variables")) };
      },
    },
    {
      method: family.name === "case" ? "POST" : "PUT",
      path: `${path}/:id`,
      // A case takes its action by POST and a process by PUT; act serves both.
      answer: (call) => act(context, call),
    },
    {
      method: "GET",
      path: `${path}/:id/diagram`,
      answer({ caller, params }) {
        const { instance } = findInstance(context, caller, params.id);
        return drawInstance(store, instance.id);
      },
    },
  ];
}

function show({ store, family }: RouteContext, id: string, hasVariables: boolean): object {
  const record = historyIn(store).instances.get(id);
  if (!record) throw new HttpError(404, `The history has lost the ${family.name} instance ${id}`);
  // Spreading false adds nothing, so without hasVariables the answer has no variables field at
  // all, which differs from an empty list.
  return inTermsOf(family, {
    ...instanceView(record),
    ...(hasVariables && { variables: record.variables.map(variableView) }),
  });
}

/** Answers when the instance waits for something, or has ended. */
async function begin(context: RouteContext, call: Call): Promise<Answer> {
  const {
    runtime,
    family: { name },
  } = context;
  const given = await bodyFields(call);
  const { caller } = call;
  // The field names follow the family: for a process they are processDefinitionKey and
  // processDefinitionId.
  const [key, id] = [optionalText(given, `${name}DefinitionKey`), optionalText(given, `${name}DefinitionId`)];
  // A key wins over an id and picks the latest version. The id is used only when the key is absent
  // or empty.
  const model = key ? runtime.models.latest(caller, key, name) : runtime.models.find(caller, id ?? "", name);
  if (!model) throw missing(`${name} definition`, key || (id ?? ""));
  // Read before the instance is begun, so a malformed variable starts nothing.
  const variables = readVariables(given.variables);
  const instanceId = attempt(() =>
    runtime.begin(model, caller, {
      name: optionalText(given, "name") ?? "",
      businessKey: optionalText(given, "businessKey"),
      variables,
      debugMode: name === "process" && given.debugMode === true,
    }),
  );
  // Only a strict true in async skips the wait. The answer then shows the instance as far as it
  // has come.
  if (given.async !== true) await runtime.settled(instanceId);
  return { status: 201, body: show(context, instanceId, true) };
}

/**
 * Makes the engine command for each action. Suspend and activate ignore the message;
 * terminateInstance takes it as its argument.
 */
const actions: Record<string, (message: string) => Command> = {
  suspend: () => suspend,
  activate: () => activate,
  terminate: terminateInstance,
};

async function act(context: RouteContext, call: Call): Promise<Answer> {
  const { runtime, store, family } = context;
  const given = await bodyFields(call);
  const { instance } = findInstance(context, call.caller, call.params.id);
  const action = String(given.action);
  // The check for an own key keeps out names that every object inherits: "toString" would
  // otherwise yield a function. A missing action becomes the text "undefined", which is no key
  // either.
  const command = Object.hasOwn(actions, action) ? actions[action] : undefined;
  if (!command) throw malformed(`action must be one of ${Object.keys(actions).join(", ")}`);
  const message = optionalText(asFields(given.comment ?? {}, "comment"), "message") ?? "";
  if (message) addComment(store, instance.id, call.caller, message);
  // The fallback text goes to the command alone. A comment is added to the history only when the
  // caller wrote a message.
  runtime.change(instance.id, command(message || `Terminated by ${call.caller.userId}`));
  return { status: 200, body: show(context, instance.id, includes(family, call.query, "Variables")) };
}
