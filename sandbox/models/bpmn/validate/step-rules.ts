/*
 * Finds steps whose settings are missing, unreadable or in conflict. Two tables say which
 * properties a step needs, by its stencil or by its event definition, and findIncomplete looks
 * them up for each shape before it hands the shape to the checks for its kind. Those checks stay
 * silent about a value that the tables already report as missing, so that one gap doesn't give two
 * findings. Texts with an expression in them aren't judged as times, since their value is known
 * only when the process runs.
 */
import { isRecord, recordOf } from "../model/json-value.ts";
import type { Model, Shape } from "../model/model.ts";
import type { Properties } from "../model/model-json.ts";
import { stencils } from "../model/stencils.ts";
import { faultInScript } from "./expression.ts";
import { call, type Finding, nameInSentence } from "./finding.ts";
import { isGiven, textOf } from "./property.ts";
import { timeForms } from "./time.ts";

/**
 * What a step can't do without, with the words for the message if it is missing.
 */
interface Need {
  /** One of them is enough. */
  readonly anyOf: readonly string[];
  /** What is missing, after "has no". */
  readonly missing: string;
  /**
   * Becomes a sentence of its own; the full stop is added to it, so it is written without one.
   */
  readonly advice: string;
}

/**
 * Takes the property names as one text, separated by single spaces. Their order matters: the first
 * one names the problem, so a mail task without recipients gives MAILTASKTO_MISSING, whichever of
 * the three fields the user meant to fill in.
 */
const need = (anyOf: string, missing: string, advice: string): Need => ({
  anyOf: anyOf.split(" "),
  missing,
  advice,
});

/** Required properties by stencil. */
const needs = new Map<string, Need>([
  ["ScriptTask", need("script", "script", "Write one under Script")],
  [
    "ServiceTask",
    need(
      "classname expression delegateexpression",
      "implementation",
      "Fill in Class, Expression or Delegate expression",
    ),
  ],
  ["MailTask", need("mailtaskto mailtaskcc mailtaskbcc", "recipient", "Fill in To")],
  ["HttpTask", need("httptaskrequesturl", "address to call", "Fill in URL")],
  ["DecisionTask", need("decisiontablereference", "decision table", "Choose one under Decision table")],
  ["CaseTask", need("casereference", "case to start", "Choose one under Case")],
  ["CallActivity", need("calledelement processreference", "process to call", "Choose one under Process")],
  ["CMSContentTask", need("operation", "operation", "Choose a category and an operation")],
  ["SignatureTask", need("signatureoperation", "operation", "Choose one under Operation")],
  ["TesselCaptureTask", need("operation", "operation", "Choose one under Operation")],
  ["SendEventTask", need("eventkey", "event to send", "Fill in Event key")],
  ["StartEventRegistryEvent", need("eventkey", "event to wait for", "Fill in Event key")],
  ["EndErrorEvent", need("errorref", "error to raise", "Fill in Error code")],
]);

/** Required properties by event definition. */
const triggerNeeds = new Map<string, Need>([
  [
    "timerEventDefinition",
    need("timeduration timedate timecycle", "time", "Fill in Duration, Date or Cycle"),
  ],
  ["messageEventDefinition", need("messageref", "message", "Choose one under Message")],
  ["signalEventDefinition", need("signalref", "signal", "Choose one under Signal")],
  ["escalationEventDefinition", need("escalationref", "escalation", "Choose one under Escalation")],
  ["conditionalEventDefinition", need("condition", "condition", "Fill in Condition")],
]);

/**
 * Reports in the order of the shapes, after the due date of the process itself, which has no shape
 * to point to. Inside the loop, `properties` are those of the shape and hide those of the process.
 */
export function* findIncomplete({ properties, shapes }: Model): Iterable<Finding> {
  // One plan model anywhere makes the whole model a case, which changes the advice for user tasks.
  const isCase = shapes.some(({ kind }) => kind === "CasePlanModel");
  yield* checkDueDate(properties);
  for (const shape of shapes) {
    const { kind, properties } = shape;
    // An unknown kind has no stencil and so gets an empty trigger, for which no table has an
    // entry.
    const trigger = stencils.get(kind)?.trigger ?? "";
    // The stencil's own entry wins over that of its event definition.
    const needed = needs.get(kind) ?? triggerNeeds.get(trigger);
    // A timer event with only a cycle passes, as one of the three times is enough. With none of
    // them, the problem is TIMEDURATION_MISSING and the text ends in "has no time. Fill in
    // Duration, Date or Cycle."
    if (needed && !needed.anyOf.some((name) => isSet(properties[name]))) {
      const problem = `${(needed.anyOf[0] ?? "").toUpperCase()}_MISSING`;
      yield { shape, problem, text: `${call(shape)} has no ${needed.missing}. ${needed.advice}.` };
    }
    if (kind === "ScriptTask") yield* checkScript(shape);
    if (kind === "CMSContentTask") yield* checkCategory(shape);
    if (kind === "UserTask") {
      yield* checkDueDate(properties, shape);
      yield* checkUserTask(shape, isCase);
      yield* checkSharedForm(shape);
    }
    // Goes by the trigger, not the kind, so that start, catching and boundary timers are covered
    // alike.
    if (trigger === "timerEventDefinition") yield* checkTimer(shape);
    yield* checkInstances(shape);
  }
}

/** A choice that wasn't made may be stored as "None". */
const isSet = (value: unknown): boolean => value !== "None" && isGiven(recordOf(value));

/**
 * Speaks up only if an operation is set. Without one, the table's advice already asks for both the
 * category and the operation.
 */
function* checkCategory(shape: Shape): Iterable<Finding> {
  const { category, operation } = shape.properties;
  if (isSet(category) || !isSet(operation)) return;
  yield {
    shape,
    problem: "CATEGORY_MISSING",
    text: `${call(shape)} has no category. Choose one under Category.`,
  };
}

/**
 * No language counts as javascript. A script in a foreign language isn't parsed, as its syntax
 * would only give a second, misleading finding.
 */
function* checkScript(shape: Shape): Iterable<Finding> {
  const { properties } = shape;
  const language = textOf(properties, "scriptformat");
  const script = textOf(properties, "script");
  if (language && !/^(java|ecma)script$/i.test(language)) {
    yield {
      shape,
      problem: "SCRIPT_LANGUAGE_UNKNOWN",
      text: `${call(shape)} is written in ${language}, which doesn't run here. Write it in javascript.`,
    };
  } else {
    // An empty script is left to the table of needs.
    const fault = script && faultInScript(script);
    if (fault) {
      yield {
        shape,
        problem: "SCRIPT_INVALID",
        text: `The script of ${nameInSentence(shape)} can't be read: ${fault}.`,
      };
    }
  }
}

/**
 * Without an assignee the task is in nobody's list. Without a form it can only be marked as done, but a case's task
 * gets its form only when it runs.
 */
function* checkUserTask(shape: Shape, isCase: boolean): Iterable<Finding> {
  // A missing form is mentioned only along with a missing assignee: once someone is assigned, the
  // method returns before it looks at forms.
  const { properties } = shape;
  if (hasAssignee(properties)) return;
  const forms = ["formversionid", "formkeydefinition", "formproperties", "possibleoutcomes"];
  const hasForm = isCase || forms.some((name) => isGiven(recordOf(properties[name])));
  yield {
    shape,
    problem: "ASSIGNEE_MISSING",
    isWarning: true,
    text: hasForm
      ? `${call(shape)} has no assignee. Choose under Assignment who does it.`
      : `${call(shape)} has neither an assignee nor a form. Choose under Assignment who does it, and under Form what is to be filled in.`,
  };
}

/** What is entered in a form is a variable of the whole instance. */
function* checkSharedForm(shape: Shape): Iterable<Finding> {
  // The search begins at the parent, so a task that is itself repeated doesn't count, only one
  // inside something repeated. With several repeated levels, the nearest is named.
  if (!isGiven(shape.properties.formkeydefinition)) return;
  let around = shape.parent;
  while (around && !isRepeated(around)) around = around.parent;
  if (!around) return;
  yield {
    shape,
    problem: "FORM_SHARED",
    isWarning: true,
    text: `The repetitions of ${nameInSentence(around)} share the form of ${nameInSentence(shape)}, so each entry replaces the one before. To keep them all, put the task into a process of its own, and repeat a call activity.`,
  };
}

/**
 * The setting is nested twice, as in { assignment: { assignment: { type: "idm" } } }. The type
 * "idm" is enough by itself; otherwise an assignee, a user or a group must be given. Missing
 * levels are read as empty records, so a task without the property simply has no assignee.
 */
function hasAssignee({ assignment }: Properties): boolean {
  const { assignment: value } = (recordOf(assignment) ?? {}) as { assignment?: unknown };
  const { type, assignee, candidateUsers, candidateGroups } = (recordOf(value) ?? {}) as Properties;
  return type === "idm" || [assignee, candidateUsers, candidateGroups].some(isGiven);
}

/**
 * The keys of timeForms are also the names of the properties, so a new form there is checked here
 * without further change.
 */
function* checkTimer(shape: Shape): Iterable<Finding> {
  const given = Object.entries(timeForms).filter(([name]) => textOf(shape.properties, name) !== "");
  // With two times it is unclear which one counts, so their spelling isn't checked until one is
  // left. Below this point there is at most one.
  if (given.length > 1) {
    yield {
      shape,
      problem: "TIMER_AMBIGUOUS",
      text: `${call(shape)} has several times. Keep one of Duration, Date and Cycle.`,
    };
    return;
  }
  for (const [name, { title, example, fits }] of given) {
    const text = textOf(shape.properties, name);
    if (text.includes("${") || fits(text)) continue;
    yield {
      shape,
      problem: "TIMER_INVALID",
      text: `The ${title} “${text}” of ${nameInSentence(shape)} can't be read. Write it like ${example}.`,
    };
  }
}

/** Of a user task, or of the whole process. */
function* checkDueDate({ duedatedefinition }: Properties, shape?: Shape): Iterable<Finding> {
  // The value may be a record with a duedateExpression or the bare text; the latter is wrapped so
  // that both are read the same way.
  const value = recordOf(duedatedefinition);
  const text = textOf(isRecord(value) ? value : { duedateExpression: value }, "duedateExpression");
  const { timedate, timeduration } = timeForms;
  // A date or a duration will do, but not a cycle: "P2D" passes and "R3/PT10H" is reported.
  if (!text || text.includes("${") || timedate.fits(text) || timeduration.fits(text)) return;
  yield {
    shape,
    problem: "DUE_DATE_INVALID",
    text: `The due date “${text}” of ${shape ? nameInSentence(shape) : "the process"} can't be read. Write it like ${timedate.example}.`,
  };
}

/**
 * Applies to any kind of shape. A count or a collection is enough; what they contain isn't checked
 * here.
 */
function* checkInstances(shape: Shape): Iterable<Finding> {
  const { properties } = shape;
  if (!isRepeated(shape)) return;
  if (["multiinstance_cardinality", "multiinstance_collection"].some((name) => isGiven(properties[name])))
    return;
  yield {
    shape,
    problem: "INSTANCE_COUNT_MISSING",
    text: `${call(shape)} runs several times, but doesn't say how often. Fill in Cardinality or Collection.`,
  };
}

/**
 * Upper and lower case count. Any other value, or none, means that the step runs once.
 */
const isRepeated = ({ properties }: Shape): boolean =>
  ["Parallel", "Sequential"].includes(textOf(properties, "multiinstance_type"));
