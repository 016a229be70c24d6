import { isOn, isRecord, type Properties, recordOf, textOf } from "#sandbox/models/bpmn";
import type { Element, Metamodel } from "./metamodel.ts";

/*
 * The properties of shapes that CMMN has a place for. Reading gives only those that are set, so that all others
 * can come from our extension element.
 */

type Create = Metamodel["create"];

/** The rules of an item control, and how the keys of their properties begin. */
const rules = [
  ["repetitionRule", "cmmn:RepetitionRule", "repetition"],
  ["requiredRule", "cmmn:RequiredRule", "required"],
  ["manualActivationRule", "cmmn:ManualActivationRule", "manualactivation"],
] as const;

/** The attribute that names what a task calls, and its property, by the task's type. */
const references: Record<string, ["processRef" | "caseRef" | "decisionRef", string] | undefined> = {
  "cmmn:ProcessTask": ["processRef", "processreference"],
  "cmmn:CaseTask": ["caseRef", "casereference"],
  "cmmn:DecisionTask": ["decisionRef", "decisiontablereference"],
};

export const writeDescription = (create: Create, properties: Properties) => ({
  name: rawText(properties, "name"),
  documentation: [rawText(properties, "documentation")].flatMap((text) =>
    text ? create("cmmn:Documentation", { text }) : [],
  ),
});

export const readDescription = ({ name, documentation = [] }: Element): Properties =>
  onlySet({ name, documentation: documentation.map(({ text = "" }) => text).join("\n") });

export function writeControl(create: Create, properties: Properties): Element | undefined {
  const members = rules
    .filter(([, , key]) => isOn(properties, `${key}enabled`))
    .map(([member, type, key]) => [
      member,
      create(type, { condition: writeExpression(create, properties, `${key}rulecondition`) }),
    ]);
  return members.length > 0 ? create("cmmn:PlanItemControl", Object.fromEntries(members)) : undefined;
}

export const readControl = (control: Element | undefined): Properties =>
  onlySet(
    Object.fromEntries(
      rules.flatMap(([member, , key]) => [
        [`${key}enabled`, control?.[member] && true],
        [`${key}rulecondition`, control?.[member]?.condition?.body],
      ]),
    ),
  );

export function writeDefinition(create: Create, type: string, properties: Properties): Element {
  const [attribute, key = ""] = references[type] ?? [];
  const reference = recordOf(properties[key]);
  const called = isRecord(reference) ? textOf(reference, "key") || textOf(reference, "id") : "";
  return create(type, {
    ...writeDescription(create, properties),
    ...(isOn(properties, "autocompleteenabled") && { autoComplete: true }),
    ...(textOf(properties, "isblocking") === "false" && { isBlocking: false }),
    // The attribute takes only an XML name. Any other id travels in our extension alone.
    ...(attribute && /^[A-Za-z_][\w.-]*$/.test(called) && { [attribute]: called }),
    timerExpression: writeExpression(create, properties, "timerexpression"),
  });
}

export const readDefinition = (definition: Element): Properties => ({
  ...readDescription(definition),
  ...onlySet({
    autocompleteenabled: definition.autoComplete || undefined,
    isblocking: definition.isBlocking === false ? false : undefined,
    timerexpression: definition.timerExpression?.body,
  }),
});

/** The standard has only roles, so tools name the people of a human task in attributes of their own. */
export const isPeopleAttribute = ({ $type }: Element, name: string): boolean =>
  $type === "cmmn:HumanTask" && /:(assignee|candidateUsers|candidateGroups)$/.test(name);

export function readPeople(definition: Element): Properties {
  const said = Object.entries(definition.$attrs ?? {}).filter(([name]) =>
    isPeopleAttribute(definition, name),
  );
  if (said.length === 0) return {};
  const textIn = (role: string) => said.find(([name]) => name.endsWith(`:${role}`))?.[1] ?? "";
  const listIn = (role: string) =>
    textIn(role)
      .split(/\s*,\s*/)
      .flatMap((value) => (value ? { value } : []));
  const assignment = {
    assignee: textIn("assignee"),
    candidateUsers: listIn("candidateUsers"),
    candidateGroups: listIn("candidateGroups"),
    type: "static",
    initiatorCanCompleteTask: false,
  };
  return { assignment: { assignment } };
}

/** What a task calls. A file names it by its key, or by a declaration that has the key as its external reference. */
export function readReference(definition: Element, declarations: readonly Element[]): Properties {
  const [attribute, property = ""] = references[definition.$type] ?? [];
  const called = attribute && localName(definition[attribute]);
  if (!called) return {};
  const declaration = declarations.find(({ id }) => id === called);
  const key = localName(declaration?.externalRef) ?? called;
  return { [property]: { id: key, name: declaration?.name ?? key, key } };
}

const localName = (qualifiedName: string | undefined) => qualifiedName?.replace(/^[\w.-]+:/, "");

export function writeExpression(create: Create, properties: Properties, key: string): Element | undefined {
  const body = rawText(properties, key);
  return body ? create("cmmn:Expression", { body }) : undefined;
}

export const rawText = (properties: Properties, key: string): string | undefined =>
  textOf(properties, key) ? String(properties[key]) : undefined;

export const onlySet = (properties: Properties): Properties =>
  Object.fromEntries(Object.entries(properties).filter(([, value]) => (value ?? "") !== ""));
