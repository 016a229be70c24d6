import { dueDateOf } from "../execution/due-date.ts";
import type { StepContext } from "../execution/step-context.ts";
import type { Properties } from "../model/properties.ts";
import { recordOf, rowsOf, textOf } from "../model/properties.ts";
import type { UserTask } from "../state/user-task.ts";
import type { Behavior } from "./behavior.ts";

const usualPriority = 50;

/** Creates a user task. Its life cycle and listeners are in execution/stages.ts. */
export const userTask: Behavior = {
  enter(visit) {
    const { run, execution, element } = visit;
    execution.task = {
      id: run.newId(),
      name: visit.filled("name") || element.id,
      description: visit.filled("documentation"),
      ...receiversOf(visit),
      owner: null,
      createTime: run.now.toISOString(),
      claimTime: null,
      dueDate: dueDateOf(visit, "duedatedefinition"),
      priority: usualPriority,
      delegationState: null,
      formKey: formOf(visit),
    };
    run.go(execution, "creating");
  },
};

type Receivers = Pick<UserTask, "assignee" | "candidateUsers" | "candidateGroups">;

function receiversOf(visit: StepContext): Receivers {
  const assignment = recordOf(recordOf(visit.element.properties, "assignment"), "assignment");
  const isForInitiator = textOf(recordOf(assignment, "idm"), "type") === "initiator";
  return {
    assignee: isForInitiator ? visit.run.instance.startUserId : visit.filled("assignee", assignment) || null,
    candidateUsers: candidates(visit, assignment, "candidateUsers"),
    candidateGroups: candidates(visit, assignment, "candidateGroups"),
  };
}

/** Each entry may hold several names: as a list, or with commas between them. */
const candidates = (visit: StepContext, assignment: Properties, key: string): string[] =>
  rowsOf(assignment, key, key).flatMap((row) =>
    [visit.value("value", row) ?? ""]
      .flat()
      .flatMap((names) => String(names).split(","))
      .map((name) => name.trim())
      .filter(Boolean),
  );

/** Written as key and version, which models store apart or in one. */
function formOf(visit: StepContext): string | null {
  const [key, version] = [visit.text("formkeydefinition"), visit.text("formversionid")];
  return [key, version].filter(Boolean).join("|") || null;
}
