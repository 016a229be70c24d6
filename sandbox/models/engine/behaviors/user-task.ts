/*
 * Builds the task for people that a step stands for, attaches it to the step's execution and moves
 * that execution to the creating stage, where the life cycle takes over. The participants are
 * either whoever started the instance or the users and groups that the model lists, whose entries
 * are evaluated and flattened into names.
 */
import { Problem } from "#sandbox/models/expressions";
import { dueDateOf } from "../execution/due-date.ts";
import type { StepContext } from "../execution/step-context.ts";
import { formDeclarations, requireReadable } from "../model/declared-variables.ts";
import { isOn, isRecord, parsed, recordOf, textOf } from "../model/properties.ts";
import type { UserTask } from "../state/user-task.ts";
import type { Behavior } from "./behavior.ts";

const defaultPriority = 50;

export const userTask: Behavior = {
  enter(visit) {
    const { properties } = visit.element;
    const nature = textOf(recordOf(properties, "tasknature"), "deliveryType");
    // This check and the next come before createTask, so a refused step leaves no task on its
    // execution.
    if (nature) throw new Problem(`The sandbox doesn't link tasks by the task nature ${nature}`);
    requireReadable(formDeclarations(properties));
    createTask(visit, participantsOf(visit));
  },
};

/** Creates a user task. Its life cycle and listeners are in execution/stages.ts. */
export function createTask(visit: StepContext, participants: Participants): void {
  const { run, execution, element } = visit;
  execution.task = {
    id: run.newId(),
    name: visit.filled("name") || element.id,
    description: visit.filled("documentation"),
    ...participants,
    owner: null,
    createTime: run.now.toISOString(),
    claimTime: null,
    dueDate: dueDateOf(visit, "duedatedefinition"),
    priority: defaultPriority,
    delegationState: null,
    formKey: formOf(visit),
  };
  run.go(execution, "creating");
}

type Participants = Pick<
  UserTask,
  "assignee" | "candidateUsers" | "candidateGroups" | "initiatorCanCompleteTask"
>;

function participantsOf(visit: StepContext): Participants {
  const assignment = recordOf(recordOf(visit.element.properties, "assignment"), "assignment");
  // When the switch is off this is false, and spreading false adds nothing, so the key is then
  // absent from the task.
  const initiator = isOn(assignment, "initiatorCanCompleteTask") && { initiatorCanCompleteTask: true };
  if (assignment.type === "idm") {
    // A missing type counts as the initiator, and every other one is refused. Candidates that the
    // model also holds are ignored in this case.
    const type = textOf(recordOf(assignment, "idm"), "type") || "initiator";
    if (type !== "initiator") throw new Problem(`The sandbox has no assignments of the type ${type}`);
    return {
      assignee: visit.run.instance.startUserId,
      candidateUsers: [],
      candidateGroups: [],
      ...initiator,
    };
  }
  // An empty assignee becomes null, so the task starts out unassigned. Names that occur twice
  // among the candidates stay twice, as nothing here removes them.
  return {
    assignee: visit.filled("assignee", assignment) || null,
    candidateUsers: candidates(visit, assignment.candidateUsers),
    candidateGroups: candidates(visit, assignment.candidateGroups),
    ...initiator,
  };
}

/** An entry is a text or `{ value }`. It may give several names: as a list, or with commas between them. */
export const candidates = (visit: StepContext, entries: unknown): string[] =>
  [parsed(entries)]
    .flat()
    .flatMap((entry) => visit.value("value", isRecord(entry) ? entry : { value: entry }) ?? [])
    .flatMap((names) => String(names).split(","))
    .map((name) => name.trim())
    .filter(Boolean);

/** Written as key and version, which models store apart or in one. */
function formOf(visit: StepContext): string | null {
  // The key "leave" with the version "2" gives "leave|2". A key that already holds both passes
  // unchanged if the version is empty, and with neither the result is null.
  const [key, version] = [visit.text("formkeydefinition"), visit.text("formversionid")];
  return [key, version].filter(Boolean).join("|") || null;
}
