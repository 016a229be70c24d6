import type { JsonRecord } from "#base/json";
import { isSameJson } from "#base/json";
import type { EditorVariant } from "#modelers/frame";
import {
  findConditionError,
  findOutcomeError,
  type Outcomes,
  readOutcomes,
  writeCondition,
  writeOutcomes,
} from "./outcomes.ts";
import {
  collectionVariableOf,
  emptyParticipant,
  isAssigned,
  isMultiInstance,
  type Participation,
  readParticipation,
  writeAssignment,
  writeLoop,
} from "./participants.ts";

export interface AssignmentDraft extends Participation, Outcomes {
  readonly tab: "assignments" | "outcomes";
}

type AssignmentRules = EditorVariant["assignment"];

interface Written {
  readonly value: unknown;
  /** The task's multi-instance and outcome properties, by id. */
  readonly otherProperties?: JsonRecord;
}

/**
 * @param task the task's properties, as in the model JSON
 * @returns `undefined` for an unreadable value
 */
export function readDraft(
  value: unknown,
  task: JsonRecord,
  rules: AssignmentRules,
): AssignmentDraft | undefined {
  const participation = readParticipation(value, task);
  if (!participation) return undefined;
  const needsRow = rules.startsWithBlankRow && !isAssigned(participation);
  return {
    ...participation,
    ...(needsRow && { participants: { items: [{ ...emptyParticipant }], selected: 0 } }),
    ...readOutcomes(task),
    tab: "assignments",
  };
}

/** Without an edit the stored values stay as they are, whatever their form. An error names the tab to show. */
export function writeDraft(
  draft: AssignmentDraft,
  value: unknown,
  task: JsonRecord,
  rules: AssignmentRules,
): Written | { readonly error: string; readonly draft: AssignmentDraft } {
  if (draft.enableMultiInstanceVariable && collectionVariableOf(draft) === "") {
    return { error: "Enter the name of the collection variable.", draft: { ...draft, tab: "assignments" } };
  }
  const error =
    isAssigned(draft) && (findOutcomeError(draft) || (isMultiInstance(draft) && findConditionError(draft)));
  if (error) return { error, draft: { ...draft, tab: "outcomes" } };

  // The blank row counts as an edit: saving it assigns the task.
  const initial = readDraft(value, task, { ...rules, startsWithBlankRow: false });
  const written = serialize(draft, value);
  return initial && isSameJson(serialize(initial, value), written) ? { value } : written;
}

function serialize(draft: AssignmentDraft, previous: unknown): Written {
  const keptCondition = draft.keepsCustomLoop ? {} : { multiinstance_condition: "" };
  return {
    value: writeAssignment(draft, previous),
    otherProperties: {
      ...writeLoop(draft),
      tasktype: draft.taskType,
      ...(isAssigned(draft) ? writeOutcomes(draft) : { outcomevariable: "", possibleoutcomes: "" }),
      ...(isMultiInstance(draft) ? { multiinstance_condition: writeCondition(draft) } : keptCondition),
    },
  };
}
