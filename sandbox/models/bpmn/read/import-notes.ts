/*
 * Finds what an element loses when it becomes a shape and describes each loss as a pair of texts,
 * before and after. `importNotes` runs the rules listed at the end and joins their results, so the
 * order of that list is the order of the notes. The rules don't depend on each other: each reads
 * the element, follows references through the file where it needs to, and returns an empty list if
 * nothing was lost. Only the notes are made here; the element itself is not changed by the rules'
 * own code.
 */
import { assignmentOf } from "../language/activity-slots.ts";
import type { BpmnFile } from "../language/bpmn-file.ts";
import type { ImportNote } from "../language/import-note.ts";
import type { Piece } from "../layout/piece.ts";
import { isTrue, type XmlElement } from "../xml/index.ts";
import { stencilOf } from "./stencil-of.ts";

/** A part of a file that the model lacks. */
export interface LeftOut {
  readonly element: XmlElement;
  readonly text: string;
}

/**
 * One element can give several notes under one rule, for example one for each performer.
 */
type Rule = (element: XmlElement, file: BpmnFile) => ImportNote[];

/** Notes on the semantics that an element loses on import. */
export const importNotes = ({ element }: Piece, file: BpmnFile): ImportNote[] =>
  rules.flatMap((rule) => rule(element, file));

/** An element's name in quotes, on one line; its id if it has no name. */
export const quotedName = (element: XmlElement): string =>
  quote(element.get("name")?.trim() || element.id || "");

/**
 * Names may contain line breaks, and a note is a single line of text. Each run of whitespace
 * therefore becomes one space.
 */
const quote = (text: string): string => `“${text.replace(/\s+/g, " ").trim()}”`;

/**
 * The note is made where the shape is chosen, so the text can't drift apart from that choice.
 */
const replacedType: Rule = (element, file) => {
  const note = stencilOf(element, file)?.note;
  return note ? [note] : [];
};

const standardLoop: Rule = (element) =>
  element.all("standardLoopCharacteristics").map((loop) => {
    const condition = loop.child("loopCondition")?.text.trim();
    const maximum = loop.get("loopMaximum");
    // Missing limits drop out. The condition `x < 3` with a maximum of 5 gives `while “x < 3”, at
    // most 5 times`; with neither, the note mentions just a loop.
    const limits = [condition && `while ${quote(condition)}`, maximum && `at most ${maximum} times`]
      .filter(Boolean)
      .join(", ");
    return {
      before: limits ? `Had a loop (${limits})` : "Had a loop",
      after: "It now runs once. Repeat it with a gateway and a flow that leads back.",
    };
  });

const roles = ["resourceRole", "performer", "humanPerformer", "potentialOwner"];

/** Models keep only one assignee and the candidates of a user task, and only those given by an expression. */
const performers: Rule = (element, file) =>
  roles
    .flatMap((role) => element.all(role))
    .flatMap((role) => {
      const expression = role.child("resourceAssignmentExpression")?.children.at(-1);
      const isKept =
        element.name === "userTask" &&
        (role.name === "potentialOwner" || role === assigneeOf(element)) &&
        assignmentOf(role) !== undefined;
      // The name for the note is the resource's own, else the raw reference, the text of the
      // expression or the name of the role. If the result is blank, there is no note, as it
      // couldn't say who was lost.
      const reference = role.child("resourceRef")?.text;
      const resource = file.find(reference);
      const name = resource?.get("name") ?? reference ?? expression?.text ?? role.get("name");
      if (isKept || !name?.trim()) return [];
      return { before: `Had the performer ${quote(name)}`, after: "The performer was left out." };
    });

/**
 * The first human performer with an expression wins. Later ones fail the identity check in
 * `performers` and are reported if they have a name.
 */
const assigneeOf = (task: XmlElement): XmlElement | undefined =>
  task.all("humanPerformer").find((role) => role.child("resourceAssignmentExpression"));

/** Attributes without a property in models, each with the value that models always behave by. */
const fixedAttributes = {
  startQuantity: "1",
  completionQuantity: "1",
  instantiate: "false",
  eventGatewayType: "Exclusive",
  waitForCompletion: "true",
  behavior: "All",
};

/**
 * Loop characteristics and event definitions carry some of these attributes, so such children are
 * checked along with the element.
 */
const otherAttributes: Rule = (element) =>
  [element, ...element.children.filter(({ name }) => /Characteristics$|EventDefinition$/.test(name))].flatMap(
    (holder) =>
      Object.entries(fixedAttributes).flatMap(([name, fixed]) => {
        // A missing attribute counts as the fixed value and gives no note. A `startQuantity` of 2
        // is reported, one of 1 isn't.
        const value = holder.get(name) ?? fixed;
        const isSame = /^(true|false)$/.test(fixed) ? isTrue(value) === isTrue(fixed) : value === fixed;
        if (isSame) return [];
        return { before: `Had ${name} ${quote(value)}`, after: `It now behaves as with ${quote(fixed)}.` };
      }),
  );

const dataMappings: Rule = (element) => {
  // One note covers the whole element, however many of its associations have an assignment or a
  // transformation.
  const maps = [...element.all("dataInputAssociation"), ...element.all("dataOutputAssociation")].some(
    (association) => association.child("assignment") ?? association.child("transformation"),
  );
  return maps ? [{ before: "Had data assignments", after: "They were left out." }] : [];
};

const operation: Rule = (element, file) => {
  // The reference is an attribute of the element, or text inside the message definition of an
  // event.
  const reference =
    element.get("operationRef") ?? element.child("messageEventDefinition")?.child("operationRef")?.text;
  if (!reference?.trim()) return [];
  const name = file.find(reference)?.get("name") ?? reference;
  return [{ before: `Had the operation ${quote(name)}`, after: "The operation was left out." }];
};

const instanceResults: Rule = (element) =>
  element.child("multiInstanceLoopCharacteristics")?.child("loopDataOutputRef")
    ? [{ before: "Had a collection for the results of its instances", after: "It was left out." }]
    : [];

const conditionLanguage: Rule = (element) => {
  const condition = element.child("conditionExpression");
  // A language without any condition text changes nothing, so it isn't reported.
  const language = condition?.text.trim() && condition.get("language");
  if (!language) return [];
  return [
    { before: `Had a condition in ${quote(language)}`, after: "Its text is now read as an expression." },
  ];
};

/**
 * This list must stay below the rules: they are constants and can't be read before they are
 * initialized.
 */
const rules = [
  replacedType,
  standardLoop,
  performers,
  otherAttributes,
  dataMappings,
  operation,
  instanceResults,
  conditionLanguage,
];
