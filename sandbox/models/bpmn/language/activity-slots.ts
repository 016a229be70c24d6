/*
 * Lists of slots that tie properties of activities in the model to places in a BPMN element:
 * `read` takes a value out of the element and `write` puts one in. Plain cases come from the
 * helpers of `slot.ts`, while multiple instances, called processes, due dates and assignments have
 * their own functions because their two forms differ. Those functions read undefined when the
 * element says nothing, and their writes pass over values that they can't express. An assignment
 * goes out as formal expressions in the shape that its own reader takes apart again.
 */
import { isRecord } from "../model/json-value.ts";
import { isTrue, XmlElement } from "../xml/index.ts";
import {
  attribute,
  choice,
  content,
  expression,
  flag,
  inside,
  type Slot,
  text,
  vendorAttribute,
  vendors,
} from "./slot.ts";

const loop = "multiInstanceLoopCharacteristics";

/**
 * These share one loop element, whose presence alone makes an activity run several times. They are
 * spread into `activitySlots`.
 */
const instances: Slot[] = [
  {
    property: "multiinstance_type",
    read: (element) => {
      const characteristics = element.child(loop);
      if (!characteristics) return undefined;
      // With a loop element there is always an answer: whatever `isTrue` doesn't accept counts as
      // "Parallel".
      return isTrue(characteristics.get("isSequential")) ? "Sequential" : "Parallel";
    },
    write: (element, value) => {
      // Any other value is ignored, so it doesn't bring a loop element into an activity that runs
      // once.
      if (value === "Sequential" || value === "Parallel") {
        element.need(loop).set("isSequential", `${value === "Sequential"}`);
      }
    },
  },
  text("multiinstance_cardinality", inside(loop, expression("loopCardinality"))),
  text("multiinstance_variable", inside(loop, inputDataItem()), inside(loop, vendors("elementVariable"))),
  text("multiinstance_condition", inside(loop, expression("completionCondition"))),
  {
    property: "multiinstance_collection",
    read: (element) => {
      const characteristics = element.child(loop);
      // The vendor attribute comes first. The `||` also passes over an empty one, so the standard
      // reference still gets its turn.
      return (
        characteristics &&
        (vendorAttribute(characteristics, "collection") || characteristics.child("loopDataInputRef")?.text)
      );
    },
    // BPMN can only refer to data of the process here, but collections are expressions.
    write: () => {},
  },
];

function inputDataItem() {
  return {
    get: (element: XmlElement) => element.child("inputDataItem")?.get("name"),
    set: (element: XmlElement, name: string) => element.need("inputDataItem").set("name", name),
  };
}

export const activitySlots: Slot[] = [
  flag("isforcompensation", attribute("isForCompensation")),
  flag("asynchronousdefinition", vendors("async", "asyncBefore")),
  text("skipexpression", vendors("skipExpression")),
  ...instances,
];

export const serviceSlots: Slot[] = [
  text("classname", vendors("class")),
  text("expression", vendors("expression")),
  text("delegateexpression", vendors("delegateExpression")),
  text("responsevariablename", vendors("resultVariable", "resultVariableName")),
];

export const scriptSlots: Slot[] = [
  text("scriptformat", attribute("scriptFormat")),
  text("script", content("script")),
  text("responsevariablename", vendors("resultVariable", "resultVariableName")),
];

/** An expression may stand for the name of the called process; BPMN holds names alone. */
export const callSlots: Slot[] = [
  {
    property: "calledelement",
    read: (element) => element.get("calledElement") || undefined,
    write: (element, value) => {
      // Only letters, digits, underscores, dots and hyphens pass: "order-check.v2" is written,
      // "${target}" is not, and the attribute then stays as it was.
      if (typeof value === "string" && /^[\w.-]+$/.test(value)) element.set("calledElement", value);
    },
  },
];

export const adHocSlots: Slot[] = [
  choice("ordering", attribute("ordering"), "Parallel", "Sequential"),
  text("completioncondition", expression("completionCondition")),
  flag("cancelremaininginstances", attribute("cancelRemainingInstances")),
];

export const userTaskSlots: Slot[] = [
  { property: "assignment", read: readAssignment, write: writeAssignment },
  {
    property: "duedatedefinition",
    read: (element) => {
      const duedateExpression = vendorAttribute(element, "dueDate");
      // The model holds the expression in a record, not as a bare string.
      return duedateExpression ? { duedateExpression } : undefined;
    },
    write: () => {},
  },
];

/**
 * Gathers assignee, users and groups from standard roles and vendor attributes alike. For an owner
 * text "user(ann), group(sales), clerks" it finds the user ann and the groups sales and clerks.
 */
function readAssignment(element: XmlElement): unknown {
  // One expression may list several owners, so the text is split at commas before each part is
  // matched.
  const owners = performers(element, "potentialOwner").flatMap((said) => said.split(/\s*,\s*/));
  // `match` turns the string into a pattern, hence the doubled backslashes. Owners of another kind
  // give an empty list, which `flatMap` drops.
  const named = (kind: string) => owners.flatMap((owner) => owner.match(`^${kind}\\((.*)\\)$`)?.[1] ?? []);
  // `filter(Boolean)` is needed because splitting an empty string gives one empty name.
  const listed = (name: string) => (vendorAttribute(element, name) ?? "").split(/\s*,\s*/).filter(Boolean);
  // Owners without a `user(...)` or `group(...)` wrapper are taken as groups below.
  const plain = owners.filter((owner) => !/^(user|group)\(.*\)$/.test(owner));

  // The model has room for one assignee, so the first human performer with a text wins over the
  // vendor attribute.
  const assignee = performers(element, "humanPerformer")[0] ?? vendorAttribute(element, "assignee") ?? "";
  const users = [...named("user"), ...listed("candidateUsers")];
  const groups = [...named("group"), ...plain, ...listed("candidateGroups")];
  // Without this check, every unassigned task would get an empty assignment record.
  if (!assignee && users.length === 0 && groups.length === 0) return undefined;
  // The record sits one level down, under `assignment`, which is where `writeAssignment` looks for
  // it.
  return {
    assignment: {
      assignee,
      candidateUsers: users.map((value) => ({ value })),
      candidateGroups: groups.map((value) => ({ value })),
      type: "static",
      initiatorCanCompleteTask: false,
    },
  };
}

/** The people and groups that a task names for one role. */
const performers = (element: XmlElement, role: string): string[] =>
  element.all(role).flatMap((performer) => assignmentOf(performer)?.text.trim() || []);

/** The formal expression that names who has a role. Some tools write it as an expression of that type. */
export function assignmentOf(performer: XmlElement): XmlElement | undefined {
  const assignment = performer.child("resourceAssignmentExpression");
  const typed = assignment?.child("expression");
  // Only the end of the type is compared, since the prefix before it differs between files.
  const isFormal = typed?.get("xsi:type")?.endsWith("tFormalExpression");
  return assignment?.child("formalExpression") ?? (isFormal ? typed : undefined);
}

/**
 * Adds performers without looking for existing ones, so a second call on the same element would
 * double them.
 */
function writeAssignment(element: XmlElement, value: unknown): void {
  const assignment = isRecord(value) ? value.assignment : undefined;
  if (!isRecord(assignment)) return;
  const { assignee, candidateUsers, candidateGroups } = assignment;
  if (typeof assignee === "string" && assignee) element.add(performer("humanPerformer", assignee));
  // Users and groups share one `potentialOwner`: the user ann and the group sales become
  // "user(ann), group(sales)". The wrappers let `readAssignment` tell them apart.
  const owners = [
    ...valuesIn(candidateUsers).map((name) => `user(${name})`),
    ...valuesIn(candidateGroups).map((name) => `group(${name})`),
  ];
  if (owners.length > 0) element.add(performer("potentialOwner", owners.join(", ")));
}

/**
 * The non-empty `value` strings of a list. Other items are dropped, and something that isn't an
 * array counts as empty.
 */
const valuesIn = (list: unknown): string[] =>
  Array.isArray(list)
    ? list.flatMap((item) => (isRecord(item) && typeof item.value === "string" && item.value) || [])
    : [];

/**
 * Nests the name two levels deep, the first form that `assignmentOf` looks for.
 */
const performer = (role: string, who: string): XmlElement =>
  new XmlElement(
    role,
    {},
    new XmlElement("resourceAssignmentExpression", {}, new XmlElement("formalExpression", {}, who)),
  );
