/*
 * Serves the open user tasks of one workflow family: listing them, reading one, acting on one and
 * changing its assignments. Reads take the instances that belong to the call, turn their open
 * tasks into rows and add variables only on the way out. Writes build an engine command from the
 * body and pass it to `runtime.change`, which replaces the instance's record, so a task found
 * earlier is stale afterwards. Both writes await the body before they look up the task, so that no
 * other request can change it between lookup and command.
 */
import { type Answer, type Call, type Caller, HttpError, type Route, type Store } from "#sandbox/kernel";
import { type Command, changeTask, completeTask, type UserTask } from "#sandbox/models/engine";
import { Directory } from "#sandbox/services/admin";
import { historyIn, variableView } from "#sandbox/services/history";
import {
  after,
  answerList,
  before,
  equals,
  type Filter,
  least,
  like,
  most,
  on,
} from "#sandbox/services/lists";
import { type Family, includes, inTermsOf, type RunningInstance } from "#sandbox/services/workflow-records";
import { instancesOf, type LocatedTask, openTasksOf, type RouteContext } from "../instance-queries.ts";
import {
  asFields,
  attempt,
  bodyFields,
  conflict,
  type Fields,
  malformed,
  missing,
  optionalList,
  optionalText,
  readVariables,
} from "../reading.ts";
import { taskView } from "../views.ts";

export const tasksPath = ({ root }: Family): string => `${root}/tasks`;

type TaskRow = ReturnType<typeof taskView>;

/** Open user tasks. */
export function taskRoutes(context: RouteContext): Route[] {
  const { runtime, store, family } = context;
  const path = tasksPath(family);
  return [
    {
      method: "GET",
      path,
      answer: (call) =>
        answerList(call, instancesOf(context, call).flatMap(rowsOf), {
          key: `${family.listPrefix}tasks`,
          untold: true,
          view: (task) => withVariables(context, call, task),
          filters: {
            // Only the text "true" filters; with "false" or another text every task passes.
            unassigned: (task: TaskRow, text) => text !== "true" || !task.assignee,
            candidateUser: candidateFilter(store, call.caller),
            // Compares the group's name alone and doesn't look up its members. A task with an
            // assignee is no longer on offer, so it drops out.
            candidateGroup: (task, group) => !task.assignee && task.candidateGroups.includes(group),
            assigneeLike: like("assignee"),
            ownerLike: like("owner"),
            nameLike: like("name"),
            nameLikeIgnoreCase: like("name"),
            createdBefore: before("createTime"),
            createdOn: on("createTime"),
            createdAfter: after("createTime"),
            dueBefore: before("dueDate"),
            dueOn: on("dueDate"),
            dueAfter: after("dueDate"),
            minimumPriority: least("priority"),
            maximumPriority: most("priority"),
            [`${family.name}DefinitionKey`]: equals("processDefinitionKey"),
            [`${family.name}InstanceId`]: equals("processInstanceId"),
          },
        }),
    },
    {
      method: "GET",
      path: `${path}/:id`,
      answer: (call) => ({
        status: 200,
        body: withVariables(context, call, taskView(findTask(context, call))),
      }),
    },
    { method: "POST", path: `${path}/:id`, answer: (call) => act(context, call) },
    {
      method: "PUT",
      path: `${path}/:id/assignments`,
      async answer(call) {
        const given = await bodyFields(call);
        const { record, task } = findTask(context, call);
        runtime.change(record.instance.id, changeTask(task.id, readAssignments(given)));
        // The task is looked up again because `task` still holds the assignments from before the
        // change.
        return { status: 200, body: withVariables(context, call, taskView(findTask(context, call))) };
      },
    },
  ];
}

export function findTask(context: RouteContext, call: Call): LocatedTask {
  const found = instancesOf(context, call)
    .flatMap(openTasksOf)
    .find(({ task }) => task.id === call.params.id);
  if (!found) throw missing("open task", call.params.id);
  return found;
}

/** Every change of an instance replaces its record, so the rows made of one stay true. */
const rowsByRecord = new WeakMap<RunningInstance, TaskRow[]>();

/**
 * Keeps the rows for as long as the record object itself lives; the weak key lets both go
 * together. Rows are shared between calls, so they must not be modified: `withVariables` copies
 * the row instead.
 */
function rowsOf(record: RunningInstance): TaskRow[] {
  const rows = rowsByRecord.get(record) ?? openTasksOf(record).map(taskView);
  rowsByRecord.set(record, rows);
  return rows;
}

/** A task with the variables that the query asks for. */
function withVariables({ runtime, store, family }: RouteContext, { query }: Call, task: TaskRow) {
  // Process variables come from the history, local ones from the running execution that holds the
  // task. If both are asked for, a name that exists in both places is listed twice, the process
  // one first.
  const process = historyIn(store).instances.get(task.processInstanceId)?.variables ?? [];
  const executions = runtime.running.get(task.processInstanceId)?.instance.executions;
  const local = executions?.find(({ id }) => id === task.executionId)?.variables ?? [];
  const variables = [
    ...(includes(family, query, "Variables") ? process : []),
    ...(query.get("includeTaskLocalVariables") === "true" ? local : []),
  ];
  return inTermsOf(family, { ...task, variables: variables.map(variableView) });
}

/** Applies a task action, such as claim or complete. */
const actions: Record<string, (task: UserTask, given: Fields) => Command> = {
  claim(task, given) {
    const assignee = optionalText(given, "assignee");
    // Claiming again by the same assignee passes and renews `claimTime`; a task of "ann" claimed
    // for "bob" is a conflict.
    if (task.assignee && task.assignee !== assignee) throw conflict(`${task.assignee} has the task already`);
    return changeTask(task.id, { assignee, claimTime: new Date().toISOString() });
  },
  unclaim: (task) => changeTask(task.id, { assignee: null, claimTime: null }),
  delegate(task, given) {
    const assignee = optionalText(given, "assignee");
    if (!assignee) throw malformed("Delegating a task needs an assignee");
    // An owner set earlier stays. If "ann" has a task without an owner and delegates it to "bob",
    // the owner becomes "ann"; if "bob" delegates it to "eve", the owner is still "ann", and
    // `resolve` gives it back to her.
    const owner = task.owner ?? task.assignee;
    return changeTask(task.id, { assignee, owner, delegationState: "pending" });
  },
  resolve: (task) =>
    changeTask(task.id, { assignee: task.owner ?? task.assignee, delegationState: "resolved" }),
  complete(task, given) {
    // A delegated task has to go through `resolve` first, which replaces "pending" by "resolved"
    // and returns the task to its owner.
    if (task.delegationState === "pending")
      throw conflict("The task was delegated: resolve it, so that its owner ends it");
    return completeTask(task.id, optionalText(given, "outcome") ?? "", readVariables(given.variables));
  },
};

async function act(context: RouteContext, call: Call): Promise<Answer> {
  const { runtime, family } = context;
  const given = await bodyFields(call);
  const { record, task } = findTask(context, call);
  const action = String(given.action);
  // `Object.hasOwn` keeps inherited names such as "toString" from passing as actions. A body
  // without an action gives the text "undefined", which is refused in the same way.
  const command = Object.hasOwn(actions, action) ? actions[action] : undefined;
  if (!command) throw malformed(`action must be one of ${Object.keys(actions).join(", ")}`);
  if (record.instance.suspended) throw conflict(`The ${family.name} instance is suspended`);
  // Claiming an assigned task skips this check, since `claim` itself compares the assignee and
  // answers with a conflict. The other actions aren't checked here.
  if (action === "complete" || (action === "claim" && !task.assignee))
    checkMayComplete(context.store, task, record, call.caller);
  attempt(() => runtime.change(record.instance.id, command(task, given)));
  // The answer waits until the instance and, if it has ended, its callers have settled, so that a
  // client that lists tasks next finds the follow-up ones. `settled` gives up after `maxWait`, so
  // a 204 doesn't prove that all work is done.
  await runtime.settledWithCallers(record.instance);
  return { status: 204 };
}

/** A task is left to its assignee or its candidates, to administrators and, if the model says so, to the initiator. */
function checkMayComplete(store: Store, task: UserTask, { instance }: RunningInstance, caller: Caller): void {
  const { userId, email, roles } = caller;
  const { assignee, candidateUsers, candidateGroups, initiatorCanCompleteTask } = task;
  if (initiatorCanCompleteTask && instance.startUserId === userId) return;
  if (roles.includes("tenant_admin") || roles.includes("application_admin")) return;
  const candidates = [...candidateUsers, ...candidateGroups];
  const isCandidate = candidateFilter(store, caller);
  // An assignee excludes the candidates: with assignee "ann" and candidate "bob", "bob" gets the
  // 403. Without an assignee, a task that names no candidates is open to every caller. The model
  // may name people by user id or by email, so both are tried.
  const isTheirs = assignee
    ? [userId, email].includes(assignee)
    : candidates.length === 0 || isCandidate(task, userId) || isCandidate(task, email);
  if (isTheirs) return;
  const owners = assignee ? `assigned to ${assignee}` : `offered to ${candidates.join(", ")}`;
  throw new HttpError(403, `The task is ${owners}`, { errorCode: "FORBIDDEN" });
}

/** The unassigned tasks that are offered to a person, by name or through a group of the tenant or the subscription. */
function candidateFilter(store: Store, { tenantId, contractId }: Caller): Filter<UserTask> {
  const directory = new Directory(store);
  // The undefined subscription asks for the groups of the tenant, the contract for those of the
  // subscription. They are read once, when the filter is made, and serve all tasks it is applied
  // to. A group name found in both places counts the members of both.
  const groups = [undefined, contractId].flatMap((subscriptionId) =>
    directory.memberships("group", { tenantId, subscriptionId }),
  );
  const isMember = (group: string, user: string) =>
    groups.some(({ name, members }) => name === group && members.some(({ id }) => id === user));
  return ({ assignee, candidateUsers, candidateGroups }, user) =>
    !assignee && (candidateUsers.includes(user) || candidateGroups.some((group) => isMember(group, user)));
}

/**
 * Turns the list of assignments into a partial task. A type that isn't listed leaves its field out
 * of the change, while an assignee or owner with an empty or absent user becomes null and so is
 * cleared. For an assignee "" and a candidate "ann" the result is `{ assignee: null,
 * candidateUsers: ["ann"] }`, without an owner.
 */
function readAssignments(given: Fields): Partial<UserTask> {
  const assignments = optionalList(given, "assignments").map((entry) => asFields(entry, "An assignment"));
  const users = (type: string) =>
    assignments.filter((entry) => entry.type === type).map(({ user }) => String(user ?? ""));
  // Of several assignees or owners the first one counts; candidates are all taken.
  const [assignee] = users("assignee");
  const [owner] = users("owner");
  const candidateUsers = users("candidate");
  return {
    ...(assignee !== undefined && { assignee: assignee || null }),
    ...(owner !== undefined && { owner: owner || null }),
    ...(candidateUsers.length > 0 && { candidateUsers }),
  };
}
