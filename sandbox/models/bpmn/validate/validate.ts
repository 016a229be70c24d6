/*
 * Runs named sets of rules over model JSON and returns what they find as one flat list of issues.
 * The JSON is read into a Model once, and that same Model goes to each rule. Each finding is
 * turned into an issue that carries the name of its set, and then errors are put before warnings.
 * If reading fails with a ModelProblem, that single problem is the whole result; other errors
 * reach the caller.
 */
import { type Model, ModelProblem, readModel } from "../model/model.ts";
import { type Finding, kindOf, nameOf } from "./finding.ts";
import { findStarts, findUnconnectedSteps, findWrongFlows, findWrongMessages } from "./flow-rules.ts";
import { findEndlessWaits, findMissingConditions, findWrongConditions } from "./gateway-rules.ts";
import type { ValidationIssue } from "./issue.ts";
import { findReplaced, findWrongExpressions, findWrongKey } from "./process-rules.ts";
import { findBrokenReferences, findUnknownShapes, findWrongIds } from "./reference-rules.ts";
import { findIncomplete } from "./step-rules.ts";

type Rule = (model: Model) => Iterable<Finding>;

/**
 * The keys become validatorSetName in the issues. Sets and rules run in the order written here,
 * which is also the order of the issues among the errors and among the warnings.
 */
const processRules: Record<string, Rule[]> = {
  Process: [findWrongKey, findStarts],
  Elements: [findReplaced, findUnknownShapes, findWrongIds, findBrokenReferences],
  Flow: [findUnconnectedSteps, findWrongFlows, findWrongMessages, findMissingConditions, findEndlessWaits],
  Steps: [findIncomplete],
  Expressions: [findWrongConditions, findWrongExpressions],
};

/** Finds what would make a model fail when it runs. Errors come first. */
export const validateModel = (json: unknown): ValidationIssue[] =>
  validateWith(json, "Process", processRules);

/** Applies sets of rules. @param subject names a model that has no name */
export function validateWith(
  json: unknown,
  subject: string,
  sets: Record<string, Rule[]>,
): ValidationIssue[] {
  let model: Model;
  try {
    model = readModel(json);
  } catch (error) {
    if (error instanceof ModelProblem) return [unreadable(error, subject)];
    throw error;
  }
  // A rule may be a generator, so the spread runs it to its end before the next rule starts.
  const issues = Object.entries(sets).flatMap(([name, rules]) =>
    rules.flatMap((rule) => [...rule(model)].map((finding) => issueOf(model, subject, name, finding))),
  );
  const errors = issues.filter(({ warning }) => !warning);
  // A step's warnings are reported only if it has no errors.
  const wrong = new Set(errors.map(({ activityId }) => activityId));
  // Findings without a shape share one id, so an error about the whole model hides other warnings
  // about the whole model, but not those of its steps.
  return [...errors, ...issues.filter(({ warning, activityId }) => warning && !wrong.has(activityId))];
}

function issueOf(
  model: Model,
  subject: string,
  set: string,
  { shape, problem, text, isWarning = false }: Finding,
): ValidationIssue {
  const { name } = model.properties;
  const modelName = typeof name === "string" && name ? name : subject;
  return {
    activityId: shape ? shape.id : (model.record.resourceId ?? ""),
    activityName: shape
      ? nameOf(shape) || kindOf(shape).replace(/^./, (letter) => letter.toUpperCase())
      : modelName,
    defaultDescription: text,
    warning: isWarning,
    validatorSetName: set,
    problem,
    xmlLineNumber: 0,
    xmlColumnNumber: 0,
  };
}

/**
 * There is no model to take ids or names from here, so the subject stands in for the name of the
 * set.
 */
const unreadable = ({ message }: ModelProblem, subject: string): ValidationIssue => ({
  activityId: "",
  activityName: "",
  defaultDescription: `${message}.`,
  warning: false,
  validatorSetName: subject,
  problem: "MODEL_UNREADABLE",
  xmlLineNumber: 0,
  xmlColumnNumber: 0,
});
