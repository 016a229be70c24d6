import type { BpmnFile } from "../language/bpmn-file.ts";
import { foreignPart, type XmlElement } from "../xml/index.ts";
import { quotedName } from "./import-notes.ts";
import type { Piece } from "./piece.ts";
import { hasSteps } from "./processes.ts";

/** A part of a file for which the model has no shape. */
export interface LeftOut {
  readonly element: XmlElement;
  readonly text: string;
}

/** What a file says about behavior outside the elements that became shapes. */
export function findLeftOut(file: BpmnFile, pieces: readonly Piece[]): LeftOut[] {
  const imported = new Set(pieces.map(({ element }) => element));
  const processes = file
    .roots("process")
    .filter((process) => hasSteps(process, file) && !process.children.some((child) => imported.has(child)));
  const conversations = file
    .roots("collaboration")
    .flatMap(({ children }) => children.filter(({ name }) => /conversation$/i.test(name)));
  return [
    ...processes.map((element) => ({
      element,
      text: `The called process ${quotedName(element)} was left out. It needs a model of its own.`,
    })),
    ...[...file.roots("choreography"), ...conversations].map((element) => ({
      element,
      text: `The ${element.name === "choreography" ? element.name : "conversation"} ${quotedName(element)} was left out.`,
    })),
    ...cutMessageFlows(file, imported),
    ...foreignExtensions([...file.roots("process"), ...imported]),
  ];
}

const cutMessageFlows = (file: BpmnFile, imported: ReadonlySet<XmlElement>): LeftOut[] =>
  file.all("messageFlow").flatMap((element) =>
    [element.get("sourceRef"), element.get("targetRef")].flatMap((reference) => {
      const end = file.find(reference);
      if (!end || imported.has(end)) return [];
      return { element, text: `The message flow ${quotedName(element)} lost its end at ${quotedName(end)}.` };
    }),
  );

/** One entry for all, because most of them only hold colors and the like. */
function foreignExtensions(elements: readonly XmlElement[]): LeftOut[] {
  const extensions = elements
    .flatMap((element) => element.child("extensionElements")?.children ?? [])
    .filter(({ name }) => foreignPart(name));
  const names = [...new Set(extensions.map(({ name }) => foreignPart(name)))].join(", ");
  const [element] = extensions;
  return element ? [{ element, text: `Extensions of other tools were left out: ${names}.` }] : [];
}
