import { isRecord, type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";
import type { EditedList } from "#modelers/kit";
import { formatCount, isTrue, variableIn, variableNameOf } from "#modelers/values";

/** The candidates are comma-separated lists, as typed. */
export interface ParticipantRow {
  readonly assignee: string;
  readonly candidateUsers: string;
  readonly candidateGroups: string;
}

/** Who works on a task, and whether it runs once for each of them. */
export interface Participation {
  readonly participants: EditedList<ParticipantRow>;
  readonly assignToInitiator: boolean;
  readonly initiatorCanCompleteTask: boolean;
  readonly enableMultiInstanceVariable: boolean;
  readonly multiInstanceCollectionVariable: string;
  readonly isParallelTask: boolean;
  /**
   * Whether a single assignment keeps multi-instance settings that another tool has written.
   * `undefined` if the task has none.
   */
  readonly keepsCustomLoop: boolean | undefined;
}

export const emptyParticipant: ParticipantRow = { assignee: "", candidateUsers: "", candidateGroups: "" };

/** The variable that holds an instance's participant. */
const loopVariable = "assignment";

export const isMultiAssignmentViaTable = ({ participants }: Participation): boolean =>
  participants.items.length > 1;

export const isMultiInstance = (state: Participation): boolean =>
  isMultiAssignmentViaTable(state) || state.enableMultiInstanceVariable;

export const isAssigned = (state: Participation): boolean =>
  state.participants.items.length > 0 || state.assignToInitiator || state.enableMultiInstanceVariable;

/**
 * @param task the task's properties, as in the model JSON
 * @returns `undefined` for an unreadable value
 */
export function readParticipation(value: unknown, task: JsonRecord): Participation | undefined {
  const stored = storedValue(value) || {};
  if (!isRecord(stored)) return undefined;
  const assignment = storedValue(stored.assignment) || {};
  if (!isRecord(assignment)) return undefined;
  if (assignment.type === "idm" && (readRecord(assignment.idm).type ?? "initiator") !== "initiator")
    return undefined;

  // A change of the task's kind keeps its collection, but not its assignment.
  const collection = stored.assignment ? readCollection(task) : undefined;
  const isSingle = collection === undefined;
  const assignToInitiator = isSingle && assignment.type === "idm";
  const hasRow = isSingle && !assignToInitiator && Object.keys(assignment).length > 0;
  const items = Array.isArray(collection) ? collection : hasRow ? [rowOf(assignment)] : [];
  const hasLoop = /^(Parallel|Sequential)$/.test(readText(task.multiinstance_type));
  return {
    participants: { items, selected: items.length > 0 ? 0 : -1 },
    assignToInitiator,
    initiatorCanCompleteTask: isTrue(assignment.initiatorCanCompleteTask),
    enableMultiInstanceVariable: typeof collection === "string",
    multiInstanceCollectionVariable: typeof collection === "string" ? collection : "",
    isParallelTask: task.multiinstance_type === "Parallel",
    keepsCustomLoop: isSingle && (hasLoop || task.multiinstance_collection) ? true : undefined,
  };
}

/** The value of the assignment property. Unknown members of `previous` are kept. */
export function writeAssignment(state: Participation, previous: unknown): JsonRecord {
  const { assignment: stored, ...others } = readRecord(storedValue(previous));
  if (!isAssigned(state)) return others;
  const { assignee, candidateUsers, candidateGroups, type, idm, initiatorCanCompleteTask, ...unknown } =
    readRecord(storedValue(stored));
  return { assignment: { ...assignmentOf(state), ...unknown }, ...others };
}

/** The multi-instance properties of the task. */
export function writeLoop(state: Participation): Record<string, string> {
  const settings = (type: string, collection: string, variable: string, handler: string) => ({
    multiinstance_type: type,
    multiinstance_collection: collection,
    multiinstance_variable: variable,
    multiinstance_collection_class: handler,
    // A cardinality from another tool would override the collection.
    ...(state.keepsCustomLoop !== undefined && { multiinstance_cardinality: "" }),
  });
  if (!isMultiInstance(state)) return state.keepsCustomLoop ? {} : settings("", "", "", "");
  const type = state.isParallelTask ? "Parallel" : "Sequential";
  return state.enableMultiInstanceVariable
    ? settings(type, `\${${collectionVariableOf(state)}}`, loopVariable, "")
    : settings(type, JSON.stringify(state.participants.items), loopVariable, "$JSONHANDLER");
}

export const collectionVariableOf = (state: Participation): string =>
  variableNameOf(state.multiInstanceCollectionVariable);

/** Says who gets the task. `undefined` if it has no assignment. */
export function summarize(state: Participation, subject: string): string | undefined {
  const { items } = state.participants;
  const order = state.isParallelTask ? "parallel" : "sequential";
  if (state.enableMultiInstanceVariable) return `Each of ${collectionVariableOf(state)}, ${order}`;
  if (isMultiAssignmentViaTable(state)) return `${formatCount(items.length, "participant")}, ${order}`;
  if (state.assignToInitiator) return `${subject} initiator`;
  const [row] = items;
  if (!row) return undefined;
  const candidates = [row.candidateUsers, row.candidateGroups].flatMap(splitNames).filter(Boolean);
  return row.assignee.trim() || candidates.join(", ") || "Configured";
}

/** The name of the collection variable, or the rows. `undefined` for any other collection. */
function readCollection(task: JsonRecord): string | ParticipantRow[] | undefined {
  if ((task.multiinstance_variable || loopVariable) !== loopVariable) return undefined;
  const collection = storedValue(task.multiinstance_collection);
  if (!Array.isArray(collection)) return variableIn(readText(collection));
  if (!collection.every(isRecord)) return undefined;
  return collection.map(({ assignee, candidateUsers, candidateGroups, ...unknown }) => ({
    ...rowOf({ assignee, candidateUsers, candidateGroups }),
    ...unknown,
  }));
}

const rowOf = ({ assignee, candidateUsers, candidateGroups }: JsonRecord): ParticipantRow => ({
  assignee: readText(assignee),
  candidateUsers: joinNames(candidateUsers),
  candidateGroups: joinNames(candidateGroups),
});

function assignmentOf(state: Participation): JsonRecord {
  const { participants, assignToInitiator, initiatorCanCompleteTask } = state;
  if (isMultiInstance(state)) {
    const field = (name: keyof ParticipantRow) => `\${${loopVariable}.${name}}`;
    return {
      assignee: field("assignee"),
      candidateUsers: [{ value: field("candidateUsers") }],
      candidateGroups: [{ value: field("candidateGroups") }],
    };
  }
  if (assignToInitiator) return { type: "idm", idm: { type: "initiator" }, initiatorCanCompleteTask };
  const [row = emptyParticipant] = participants.items;
  return {
    assignee: row.assignee,
    candidateUsers: splitNames(row.candidateUsers).map((value) => ({ value })),
    candidateGroups: splitNames(row.candidateGroups).map((value) => ({ value })),
    type: "static",
    initiatorCanCompleteTask,
  };
}

/** A comma inside an expression doesn't separate. */
const splitNames = (text: string): string[] => text.split(/,(?![^{]*\})/).map((name) => name.trim());

const joinNames = (names: unknown): string =>
  readText(names) ||
  readList(names)
    .map((name) => readText(isRecord(name) ? name.value : name))
    .join(",");
