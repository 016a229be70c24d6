/*
 * Reads a CMMN file twice, first to find broken XML and the place of the root, then with the
 * metamodel's library. `CaseReader` makes the model of the first case and records which elements
 * it used. A walk over the whole document then turns what wasn't used into warnings. A file that
 * can't be imported gives issues and no model.
 */
import { type Import, readDocument, type ValidationIssue } from "#sandbox/models/bpmn";
import { CaseReader } from "./case-reader.ts";
import { type Element, extensionType, loadMetamodel } from "./metamodel.ts";
import { isPeopleAttribute } from "./standard-properties.ts";

/**
 * Namespace and local name, so the prefix that a file uses doesn't matter.
 */
const rootName = "http://www.omg.org/spec/CMMN/20151109/MODEL definitions";

/** Imports the first case of a CMMN 1.1 file, with a warning for each element that our models lack. */
export async function caseFromXml(bytes: Uint8Array): Promise<Import> {
  // The library's own parser passes over broken XML.
  const { text, root, issues } = readDocument(bytes);
  if (issues) return { issues };
  const refuse = (reason: string): Import => ({
    issues: [{ ...issue(reason), xmlLineNumber: root.line, xmlColumnNumber: root.column }],
  });
  // Has to come before the library reads the text, since that rejects another root instead of
  // giving an issue.
  if (root.name !== rootName) return refuse("This is no CMMN 1.1 file.");
  const { definitions, warnings } = await (await loadMetamodel()).read(text);
  const [theCase] = definitions.cases ?? [];
  if (!theCase) return refuse("There is no case in this file.");
  const reader = new CaseReader(definitions);
  const model = reader.read(theCase);
  if (!model) return refuse("The file has no diagram of its case. Export it again with its diagram.");
  // `taken` is complete only after `read`. The set drops repeated texts, so two losses with the
  // same description give one warning.
  const losses = new Set([...warnings.map(describeWarning), ...leftOut(definitions, reader.taken)]);
  return {
    model,
    warnings: [...losses].map((loss) => ({ ...issue(loss), warning: true, problem: "IMPORT_CHANGED" })),
  };
}

const issue = (text: string): ValidationIssue => ({
  activityId: "",
  activityName: "",
  defaultDescription: text,
  warning: false,
  validatorSetName: "CMMN import",
  problem: "IMPORT_IMPOSSIBLE",
  xmlLineNumber: 0,
  xmlColumnNumber: 0,
});

/** Elements that mean nothing by themselves, or are read with the element that holds them. */
const parts =
  /^cmmn:(Documentation|ExtensionElements|PlanItemControl|\w+Rule|Sentry|IfPart|CaseFile|PlanningTable|CaseRoles|Process|Decision)$/;

/** The members whose expressions are read. */
const expressions = ["condition", "timerExpression"];

/** Describes all inside an element that the model doesn't hold. */
function* leftOut(element: Element, taken: ReadonlySet<Element>): Iterable<string> {
  for (const name of Object.keys(element.$attrs ?? {})) {
    if (!/^(xmlns|xsi)\b/.test(name) && !isPeopleAttribute(element, name))
      yield `The attribute ${name} of the ${describe(element)} was left out.`;
  }
  for (const { name, isReference } of element.$descriptor?.properties ?? []) {
    // References are skipped because they can lead in circles; their targets are visited where
    // they are contained.
    if (isReference || name === "CMMNDI" || expressions.includes(name)) continue;
    for (const child of [element[name as keyof Element]].flat().filter(isElement)) {
      if (child.$type === extensionType) continue;
      // A part is searched without being named. Any other element that wasn't taken is named once,
      // without its contents.
      if (taken.has(child) || parts.test(child.$type)) yield* leftOut(child, taken);
      else yield `The ${describe(child)} was left out.`;
    }
  }
}

const isElement = (value: unknown): value is Element =>
  typeof value === "object" && value !== null && "$type" in value;

/** "discretionary item “Call the witness”" */
function describe({ $type, name, id, definitionRef }: Element): string {
  // "cmmn:CaseFileItemOnPart" becomes "case file item on part".
  const kind = $type.startsWith("cmmn:")
    ? $type
        .slice("cmmn:".length)
        .replace(/(?<=[a-z])(?=[A-Z])/g, " ")
        .toLowerCase()
    : `extension ${$type}`;
  const label = name || definitionRef?.name || id;
  return label ? `${kind} “${label}”` : kind;
}

/** The library counts lines from 0. */
function describeWarning(message: string): string {
  const [, tag, line] = /^unparsable content <([^>/\s]+).*?line: (\d+)/s.exec(message) ?? [];
  return tag
    ? `The element ${tag} in line ${Number(line) + 1} couldn't be read and was left out.`
    : `Something couldn't be read and was left out: ${message.replace(/\s+/g, " ")}.`;
}
