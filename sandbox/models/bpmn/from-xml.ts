/*
 * Turns the bytes of a file into a model with warnings, or into the reasons why there is none. The
 * checks build on each other: the text must parse, the root must be BPMN definitions, and
 * something must be in them. Only then does assemble build the model. Problems with the file are
 * returned, not thrown, and both result types can be told apart by `issues`.
 */
import { assemble } from "./exact/assemble.ts";
import { BpmnFile } from "./language/bpmn-file.ts";
import { noteText } from "./language/import-note.ts";
import type { DiagramJson } from "./model/model-json.ts";
import { type ParsedDiagram, parseDiagram } from "./read/document.ts";
import type { ValidationIssue } from "./validate/issue.ts";
import { decodeXml, parseXml, type XmlElement, XmlProblem } from "./xml/index.ts";

/** A model with a warning for all that the import changed or left out, or the reasons why there is no model. */
export type Import =
  | { model: DiagramJson; warnings: ValidationIssue[]; issues?: undefined }
  | { model?: undefined; warnings?: undefined; issues: ValidationIssue[] };

/** Imports a BPMN 2.0 file of any tool, and lays out what has no diagram information. */
export function fromXml(bytes: Uint8Array): Import {
  const { root: definitions, issues } = readDocument(bytes);
  if (issues) return { issues };
  if (definitions.name !== "definitions") return { issues: [noBpmn(definitions)] };
  const parsed = parseDiagram(new BpmnFile(definitions));
  // Shapes are enough, even without a process.
  if (!parsed.process && parsed.shapes.length === 0) return { issues: [noProcess(definitions)] };
  return { model: assemble(parsed), warnings: warningsOf(parsed) };
}

type Document =
  | { text: string; root: XmlElement; issues?: undefined }
  | { text?: undefined; root?: undefined; issues: ValidationIssue[] };

/** Decodes and parses a file, or tells where it is broken. */
export function readDocument(bytes: Uint8Array): Document {
  try {
    const text = decodeXml(bytes);
    return { text, root: parseXml(text) };
  } catch (error) {
    // Only a fault of the file becomes an issue. Any other error is one of the program and is
    // thrown on.
    if (error instanceof XmlProblem) return { issues: [unreadable(error)] };
    throw error;
  }
}

/**
 * Notes on imported shapes come first, then what was left out. The name is put on one line, and a
 * shape without one goes by its id.
 */
const warningsOf = ({ shapes, leftOut }: ParsedDiagram): ValidationIssue[] => [
  ...shapes.flatMap(({ element, record, notes }) =>
    notes.map((note) => ({
      ...warningAt(element, `${noteText(note)} ${note.after}`),
      activityId: record.resourceId,
      activityName: element.get("name")?.replace(/\s+/g, " ").trim() || record.resourceId,
    })),
  ),
  ...leftOut.map(({ element, text }) => warningAt(element, text)),
];

/**
 * The spread comes first, so that these two fields replace those of issueAt.
 */
const warningAt = (element: XmlElement, text: string): ValidationIssue => ({
  ...issueAt(element, text),
  warning: true,
  problem: "IMPORT_CHANGED",
});

/** Callers show `problem` alone, so it tells the place too. */
const unreadable = ({ message, line, column }: XmlProblem): ValidationIssue => ({
  ...issueAt({ line, column }, message),
  validatorSetName: "XML parsing",
  problem: `Line ${line}, column ${column}: ${message}`,
});

const noBpmn = (root: XmlElement): ValidationIssue => {
  // A name with a space holds a namespace before the element's own name. The root of another
  // language may thus be called definitions and still fail the check in fromXml.
  const [namespace, name] = root.name.includes(" ") ? root.name.split(" ") : ["", root.name];
  const found = namespace ? `${name} of ${namespace}` : name;
  return issueAt(root, `This is no BPMN 2.0 file: it begins with the element ${found}.`);
};

const noProcess = (root: XmlElement): ValidationIssue =>
  issueAt(
    root,
    `There is no process in this file${root.child("choreography") ? ", only a choreography" : ""}.`,
  );

/**
 * Describes a problem of the file as a whole, so no activity is named; warningsOf fills that in
 * for shapes.
 */
const issueAt = ({ line, column }: { line: number; column: number }, text: string): ValidationIssue => ({
  activityId: "",
  activityName: "",
  defaultDescription: text,
  warning: false,
  validatorSetName: "BPMN import",
  problem: "IMPORT_IMPOSSIBLE",
  xmlLineNumber: line,
  xmlColumnNumber: column,
});
