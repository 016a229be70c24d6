/*
 * Changes or completes a task that is waiting for a person. Both commands look the task up in the
 * run, do nothing if it isn't waiting, and otherwise send its execution to the next stage. On
 * completion the submitted values are checked, then stored, then form defaults fill the gaps, and
 * the outcome is kept before the stage changes. In a loop the votes gather on the parent
 * execution, so each iteration adds to one list.
 */
import { Problem } from "#sandbox/models/expressions";
import { isIteration } from "../execution/loops.ts";
import type { Run } from "../execution/run.ts";
import { StepContext } from "../execution/step-context.ts";
import { checkWrite, formDeclarations, formDefaults } from "../model/declared-variables.ts";
import type { Execution } from "../state/instance.ts";
import type { UserTask } from "../state/user-task.ts";
import type { Variable } from "../variables/index.ts";
import type { Command } from "./command.ts";

/** Changes a task's assignment. A new assignee triggers its listeners. */
export const changeTask =
  (taskId: string, change: Partial<UserTask>): Command =>
  (run) => {
    const execution = withTask(run, taskId);
    if (!execution?.task) return;
    // Compared before the task is overwritten below. Naming the present assignee again leads to
    // "offering", while null in place of a name is a change and leads to "assigning".
    const isAssigned = change.assignee !== undefined && change.assignee !== execution.task.assignee;
    execution.task = { ...execution.task, ...change };
    run.go(execution, isAssigned ? "assigning" : "offering");
  };

export const completeTask =
  (taskId: string, outcome: string, variables: Variable[]): Command =>
  (run) => {
    const execution = withTask(run, taskId);
    if (!execution) return;
    const { properties } = run.elementOf(execution);
    const declarations = formDeclarations(properties);
    // Checks all values before the first is assigned, so a refused value throws while the
    // variables are still untouched.
    for (const { name, value } of variables) checkWrite(declarations, name, value);
    for (const variable of variables) run.assign(execution, variable);
    // Runs after the submitted variables, so a default can't replace a value that was just given
    // or set earlier.
    for (const variable of formDefaults(properties))
      if (!run.variable(execution, variable.name)) run.assign(execution, variable);
    keepOutcome(new StepContext(run, execution), outcome);
    run.go(execution, "completing");
  };

const withTask = (run: Run, taskId: string): Execution | undefined =>
  run.executions.find(({ task, wait }) => task?.id === taskId && wait?.for === "person");

/**
 * Stores a single assignee's outcome as it is. For several assignees it stores a count for each outcome,
 * which completion conditions use.
 */
function keepOutcome(visit: StepContext, given: string): void {
  const { run, execution } = visit;
  const name = visit.text("outcomevariable") || "$OUTCOME";
  const choices = visit.text("possibleoutcomes").split(",").filter(Boolean).map(readChoice);
  const outcome = given && chosen(choices, given);
  const loop = isIteration(run, execution) ? run.parentOf(execution)?.loop : undefined;
  if (!loop) {
    if (outcome) visit.set(name, outcome);
    return;
  }
  const assignment = execution.task?.assignee ?? null;
  const taskAssignments = [...(loop.taskAssignments ?? []), { assignment, outcome }];
  loop.taskAssignments = taskAssignments;
  // Starts each known choice at 0, so a condition can also read an outcome nobody has chosen. With
  // "accept,decline" and two votes for accept, the variable holds accept 2 and decline 0.
  const counts = new Map(choices.map(({ value }) => [value, 0]));
  for (const { outcome } of taskAssignments) if (outcome) counts.set(outcome, (counts.get(outcome) ?? 0) + 1);
  visit.set(name, { taskAssignments, ...Object.fromEntries(counts) }, "json");
}

interface Choice {
  outcome: string;
  /** What it is called in this process. */
  value: string;
}

/** Approvals write a choice as "Approve:Yes". */
function readChoice(text: string): Choice {
  // "Approve:Yes" gives the outcome Approve with the value Yes; "accept" alone serves as both.
  const [outcome = "", value = outcome] = text.split(":").map((part) => part.trim());
  return { outcome, value: value || outcome };
}

function chosen(choices: Choice[], given: string): string {
  if (choices.length === 0) return given;
  const { outcome, value } = readChoice(given);
  // Values win over outcomes. With "Approve:Yes,Reject:No", a given "No" fits a value directly,
  // while "Approve" fits no value, is found by its outcome and is stored as "Yes".
  const choice =
    choices.find((known) => known.value === value) ?? choices.find((known) => known.outcome === outcome);
  if (choice) return choice.value;
  throw new Problem(
    `The task ends with ${choices.map(({ value }) => value).join(" or ")}, not with ${given}`,
  );
}
