/*
 * Checks a case model with small rules, grouped under the headings that the issues are listed by.
 * Many rules look at one shape and return one problem or nothing, and eachShape runs them over the
 * whole model. No rule relies on another having passed, so each copes by itself with a missing
 * host, parent or source. Associations and timers are judged by the same helpers that the XML
 * writer uses to find source items, events and triggers.
 */
import {
  call,
  type Finding,
  findIncomplete,
  findWrongExpressions,
  findWrongIds,
  findWrongKey,
  isExpression,
  isGiven,
  isOn,
  type Model,
  nameInSentence,
  type Shape,
  textOf,
  timeForms,
  type ValidationIssue,
  validateWith,
} from "#sandbox/models/bpmn";
import { sourceItemOf, standardEventOf, startTriggerOf, transitions } from "./sentries.ts";
import { isContainer, isCriterion, isListener, isOccurrence, isPlanItem, otherStencils } from "./stencils.ts";

/** Finds what would make a case fail when it runs. Errors come first. */
export const validateCase = (json: unknown): ValidationIssue[] =>
  validateWith(json, "Case", {
    Case: [(model) => findWrongKey(model, "case"), findPlanModel],
    Elements: [eachShape(checkPlace), findWrongIds],
    Sentries: [eachShape(checkCriterion), eachShape(checkOutcome), eachShape(checkAssociation)],
    "Plan items": [
      findIncomplete,
      eachShape(checkProcessTask),
      eachShape(checkTimer),
      eachShape(checkRepetition),
    ],
    Expressions: [eachShape(checkConditions), findWrongExpressions],
  });

/** Gives the problem's name and its text, or nothing. */
type Check = (shape: Shape, model: Model) => [problem: string, text: string, isWarning?: boolean] | undefined;

/**
 * Lifts a check of one shape to a rule for the model. A check reports at most one problem for each
 * shape, and it counts as an error unless the check says otherwise.
 */
const eachShape = (check: Check) => (model: Model) =>
  model.shapes.flatMap((shape): Finding[] => {
    const found = check(shape, model);
    if (!found) return [];
    const [problem, text, isWarning = false] = found;
    return [{ shape, problem, text, isWarning }];
  });

function* findPlanModel({ shapes }: Model): Iterable<Finding> {
  // The first plan model counts as the real one, as it does in the XML writer, and each further
  // one is reported.
  const [planModel, ...others] = shapes.filter(({ kind }) => kind === "CasePlanModel");
  if (!planModel) {
    // This finding has no shape, since there is none to point at.
    yield { problem: "PLAN_MODEL_MISSING", text: "The case has no plan model. Add one from the palette." };
  } else if (!planModel.children.some(({ kind }) => isPlanItem(kind))) {
    const text = "The plan model is empty, so the case ends at once. Add a task.";
    yield { shape: planModel, problem: "PLAN_MODEL_EMPTY", text, isWarning: true };
  }
  for (const shape of others) {
    yield { shape, problem: "PLAN_MODEL_REPEATED", text: "A case has only one plan model. Delete this one." };
  }
}

const checkPlace: Check = (shape) => {
  const { kind, parent } = shape;
  if (!isPlanItem(kind) && !otherStencils.includes(kind)) {
    return [
      "ELEMENT_UNKNOWN",
      `${call(shape)} is of an unknown kind, ${kind}. Replace it by an element of the palette.`,
    ];
  }
  // Criteria, associations and annotations aren't held to this rule. A plan item without a parent
  // fails it, because the empty kind is no container.
  if (!isPlanItem(kind) || isContainer(parent?.kind ?? "")) return undefined;
  return ["ITEM_OUTSIDE", `${call(shape)} is outside the plan model. Drag it inside.`];
};

const checkCriterion: Check = (shape) => {
  const { kind, host, incoming, properties } = shape;
  if (!isCriterion(kind)) return undefined;
  const isEntry = kind === "EntryCriterion";
  // An entry criterion fits any plan item but a listener. An exit criterion needs something that
  // can be active, so milestones and listeners are ruled out and the plan model is allowed.
  const fits = (host: string) =>
    isEntry
      ? isPlanItem(host) && !isListener(host)
      : host === "CasePlanModel" || (isPlanItem(host) && !isOccurrence(host));
  if (!host || !fits(host.kind)) {
    const hosts = isEntry ? "a task, a stage or a milestone" : "a task, a stage or the plan model";
    return ["CRITERION_UNATTACHED", `${call(shape)} belongs on the border of ${hosts}. Drag it there.`];
  }
  // One incoming association from a plan item is enough, and so is a condition alone.
  if (incoming.some(sourceItemOf) || textOf(properties, "condition")) return undefined;
  return [
    "SENTRY_EMPTY",
    `${call(shape)} of ${nameInSentence(host)} waits for nothing. Connect a plan item to it, or fill in Condition.`,
  ];
};

/** A criterion that remembers its event would also take the outcome that another task gives the variable later. */
const checkOutcome: Check = (shape, { shapes }) => {
  const { kind, host, incoming, properties } = shape;
  if (!isCriterion(kind) || !host || textOf(properties, "triggermode") === "onEvent") return undefined;
  // These are the tasks with possible outcomes whose variable the condition mentions. A task that
  // names no variable is looked up by `$OUTCOME`, so several such tasks match the same condition.
  const deciding = shapes.filter(
    (task) =>
      textOf(task.properties, "possibleoutcomes") &&
      textOf(properties, "condition").includes(textOf(task.properties, "outcomevariable") || "$OUTCOME"),
  );
  const sources = incoming.map(sourceItemOf);
  // Say tasks A and B both match the condition. With an association from A alone, `other` is B and
  // the trigger mode is the advice; with A and B both connected, separate variables are advised
  // instead.
  const other = deciding.find((task) => task !== sources[0]);
  // The warning needs a deciding task among the sources. A criterion that waits for none of them
  // isn't reported.
  if (!other || !deciding.some((task) => sources.includes(task))) return undefined;
  return [
    "OUTCOME_SHARED",
    `${call(shape)} of ${nameInSentence(host)} also takes the outcome of ${nameInSentence(other)}. ${
      sources.length === 1
        ? "Choose onEvent as its trigger mode."
        : "Give each of these tasks an outcome variable of its own."
    }`,
    // It is sound where the other task always ends first.
    true,
  ];
};

const checkAssociation: Check = (shape) => {
  const { kind, source, target } = shape;
  // An association that touches an annotation at either end is a mere note, and it may lead
  // anywhere.
  if (kind !== "Association" || [source?.kind, target?.kind].includes("TextAnnotation")) return undefined;
  if (sourceItemOf(shape)) return checkStandardEvent(shape, source);
  const from = source ? ` from ${nameInSentence(source)}` : "";
  return [
    "ASSOCIATION_UNCONNECTED",
    `The association${from} must lead from a plan item to a criterion. Connect it, or delete it.`,
  ];
};

/**
 * Serves associations and timer triggers alike: `shape` is what waits, and `source` is the item
 * whose event it waits for.
 */
function checkStandardEvent(shape: Shape, source: Shape | undefined): ReturnType<Check> {
  const event = standardEventOf(shape);
  if (!transitions.has(event)) {
    const offered = [...transitions.keys()].join(", ");
    return ["EVENT_UNKNOWN", `${call(shape)} waits for the event “${event}”. Choose one of ${offered}.`];
  }
  // Milestones and listeners never become active, so waiting for their start would never end.
  if (event !== "start" || !source || !isOccurrence(source.kind)) return undefined;
  return ["EVENT_IMPOSSIBLE", `${call(shape)} waits for ${nameInSentence(source)} to start. Choose “occur”.`];
}

const checkProcessTask: Check = (shape) =>
  shape.kind === "ProcessTask" && !isGiven(shape.properties.processreference)
    ? ["PROCESSREFERENCE_MISSING", `${call(shape)} has no process to start. Choose one under Process.`]
    : undefined;

const checkTimer: Check = (shape, { shapes }) => {
  if (shape.kind !== "TimerEventListener") return undefined;
  const time = textOf(shape.properties, "timerexpression");
  // A text with `${` passes unchecked, because its value is known only when the case runs. Any
  // other text must fit one of the known forms.
  if (!time.includes("${") && !Object.values(timeForms).some(({ fits }) => fits(time))) {
    return [
      "TIMER_INVALID",
      `${call(shape)} needs a duration such as P2D, a date or a cycle such as R3/PT10H as its timer expression.`,
    ];
  }
  const triggerId = startTriggerOf(shape);
  if (!triggerId) return undefined;
  // A trigger that exists but isn't a plan item counts as lost too.
  const trigger = shapes.find(({ id, kind }) => id === triggerId && isPlanItem(kind));
  return trigger
    ? checkStandardEvent(shape, trigger)
    : ["REFERENCE_LOST", `The start trigger of ${nameInSentence(shape)} doesn't exist. Choose another one.`];
};

/** What waits neither for a person nor for a process would send its mails or calls without a pause. */
const checkRepetition: Check = (shape, { shapes }) => {
  const { kind, properties } = shape;
  // These kinds pause by themselves before they can repeat. Manual activation has the same effect
  // on the other kinds, as a person must start each round.
  const waits = ["Stage", "Task", "UserTask", "SignatureTask", "ProcessTask", "CaseTask"].includes(kind);
  if (!isOn(properties, "repetitionenabled") || waits || isOn(properties, "manualactivationenabled"))
    return undefined;
  const hasEntry = shapes.some((other) => other.host === shape && other.kind === "EntryCriterion");
  // An entry criterion or any rule text is taken as a limit. Whether the rule ever turns false
  // isn't examined.
  if (hasEntry || textOf(properties, "repetitionrulecondition")) return undefined;
  return [
    "REPETITION_ENDLESS",
    `${call(shape)} repeats without end. Enter a repetition rule, or give it an entry criterion.`,
  ];
};

/**
 * The last alternative covers the conditions of all item control rules, such as
 * `repetitionrulecondition`. Timer expressions don't match, as checkTimer handles them.
 */
const conditionKey = /^(condition|autocompletecondition|isblockingexpression|\w+rulecondition)$/;

const checkConditions: Check = (shape) => {
  const wrong = Object.keys(shape.properties)
    .filter((key) => conditionKey.test(key))
    .map((key) => textOf(shape.properties, key))
    .find((text) => !["", "true", "false"].includes(text) && !isExpression(text));
  if (wrong === undefined) return undefined;
  return [
    "CONDITION_INVALID",
    `The condition “${wrong}” of ${nameInSentence(shape)} is no expression. Write it like \${amount > 100}.`,
  ];
};
