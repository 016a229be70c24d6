/*
 * Lists the content of a file that didn't make it into the model, each entry with the element and
 * a sentence for the reader. `findLeftOut` compares the file with the elements of the pieces,
 * collects entries from one helper for each kind of loss, and then hands over to `findUnread` for
 * the rest. Elements are compared by identity throughout, so the pieces must hold the very objects
 * that the file returns.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import type { Piece } from "../layout/piece.ts";
import type { XmlElement } from "../xml/index.ts";
import { type LeftOut, quotedName } from "./import-notes.ts";
import { linkOf } from "./link-events.ts";
import { hasSteps } from "./processes.ts";
import { findUnread } from "./unread.ts";

/** What a file says about behavior outside the elements that became shapes. It must run after all reading. */
export function findLeftOut(file: BpmnFile, pieces: readonly Piece[]): LeftOut[] {
  const imported = new Set(pieces.map(({ element }) => element));
  // One direct child with a shape is enough for a process to count as shown.
  const shown = file.roots("process").filter(({ children }) => children.some((child) => imported.has(child)));
  const processes = file
    .roots("process")
    .filter((process) => hasSteps(process, file) && !shown.includes(process));
  // Matches `globalTask` itself as well as names such as `globalUserTask`.
  const globalTasks = file.definitions.children.filter(({ name }) => /^global\w*Task$/.test(name));
  // Ignoring case covers both `conversation` and compound names such as `subConversation`.
  const conversations = file
    .roots("collaboration")
    .flatMap(({ children }) => children.filter(({ name }) => /conversation$/i.test(name)));
  const parts = [
    ...processes.map((element) => ({
      element,
      text: `The called process ${quotedName(element)} was left out. It needs a model of its own.`,
    })),
    ...globalTasks.map((element) => ({
      element,
      text: `The global task ${quotedName(element)} was left out. Calls of it need a process to call.`,
    })),
    ...[...file.roots("choreography"), ...conversations].map((element) => ({
      element,
      text: `The ${element.name === "choreography" ? element.name : "conversation"} ${quotedName(element)} was left out.`,
    })),
    ...cutMessageFlows(file, imported),
    ...hiddenDataAssociations(file, imported),
    ...unmatchedLinks(file, pieces),
    ...withoutShape(file, [...shown, ...imported], imported),
  ];
  // `findUnread` also receives the elements that already have an entry, so `parts` must be
  // complete before this call.
  return [...parts, ...findUnread(file, imported, new Set(parts.map(({ element }) => element)))];
}

const cutMessageFlows = (file: BpmnFile, imported: ReadonlySet<XmlElement>): LeftOut[] =>
  file.all("messageFlow").flatMap((element) =>
    [element.get("sourceRef"), element.get("targetRef")].flatMap((reference) => {
      // Each end is checked separately, so a flow that lost both gives two entries. A reference
      // that leads nowhere gives none, because there is no element to name.
      const end = file.find(reference);
      if (!end || imported.has(end)) return [];
      return { element, text: `The message flow ${quotedName(element)} lost its end at ${quotedName(end)}.` };
    }),
  );

/** Those that the file's diagram doesn't show. */
const hiddenDataAssociations = (file: BpmnFile, imported: ReadonlySet<XmlElement>): LeftOut[] =>
  ["dataInputAssociation", "dataOutputAssociation"]
    .flatMap((name) => file.all(name))
    .flatMap((element) => {
      const ends = [...element.all("sourceRef"), ...element.all("targetRef")].map(({ text }) =>
        file.find(text),
      );
      // The first end that became a shape lends its name to the entry. If no end did, the
      // association isn't reported here.
      const data = ends.find((end) => end && imported.has(end));
      if (!data || imported.has(element)) return [];
      return {
        element,
        text: `A data association of ${quotedName(data)} was left out, as in the file's diagram.`,
      };
    });

/** Jumps for which `joinLinkEvents` found no target. */
function unmatchedLinks(file: BpmnFile, pieces: readonly Piece[]): LeftOut[] {
  // Pieces other than sequence flows add `false`, and flows without a source piece add
  // `undefined`. Neither equals a piece, so the lookup below isn't affected.
  const sources = new Set(
    pieces.map((piece) => piece.kind === "SequenceFlow" && !piece.isNode && piece.source.piece),
  );
  // A throwing event that has an outgoing sequence flow leads somewhere and needs no entry. The
  // flows made for matching links must therefore be among the pieces.
  return pieces
    .filter((piece) => piece.element.name === "intermediateThrowEvent" && !sources.has(piece))
    .filter(({ element }) => linkOf(element, file))
    .map(({ element }) => ({
      element,
      text: `The link event ${quotedName(element)} has no matching event, so its path ends there.`,
    }));
}

/** Data objects get a shape only through a diagram or a reference, and lanes only in pools. */
function withoutShape(
  file: BpmnFile,
  scopes: readonly XmlElement[],
  imported: ReadonlySet<XmlElement>,
): LeftOut[] {
  // An imported reference also marks the data object it points to as shown, so that object gets no
  // entry of its own.
  const shown = new Set(
    [...imported].flatMap((element) => [element, file.find(element.get("dataObjectRef"))]),
  );
  const entries = (noun: string, elements: readonly XmlElement[]) =>
    elements
      .filter((element) => !shown.has(element))
      .map((element) => ({ element, text: `The ${noun} ${quotedName(element)} was left out.` }));
  // The scopes include each imported element, so data objects and lanes inside an imported
  // sub-process are checked as well.
  return scopes.flatMap((scope) => [
    ...entries("data object", scope.all("dataObject")),
    ...entries(
      "lane",
      scope.all("laneSet").flatMap((set) => set.all("lane")),
    ),
  ]);
}
