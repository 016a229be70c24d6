import type { BpmnFile } from "../language/bpmn-file.ts";
import type { ImportNote } from "../language/import-note.ts";
import { isOwn } from "../language/process-slots.ts";
import { readProperties } from "../language/property-slots.ts";
import { layOut } from "../layout/lay-out.ts";
import type { Piece } from "../layout/piece.ts";
import { bottom, boundingBox, right } from "../model/geometry.ts";
import type { DiagramJson, ShapeJson } from "../model/model-json.ts";
import { rootStencil, stencilNamespace } from "../model/stencils.ts";
import type { XmlElement } from "../xml/index.ts";
import { collect } from "./collect.ts";
import { readDrawings } from "./drawing.ts";
import { importNotes, type LeftOut } from "./import-notes.ts";
import { findLeftOut } from "./left-out.ts";
import { placeDrawn } from "./place.ts";
import { mainProcess } from "./processes.ts";
import { boundsOf, Records } from "./records.ts";

/** A shape as read from standard BPMN. */
export interface ParsedShape {
  readonly element: XmlElement;
  readonly record: ShapeJson;
  readonly parent: string | undefined;
  readonly notes: readonly ImportNote[];
}

export interface ParsedDiagram {
  /** The canvas without its shapes. */
  readonly canvas: DiagramJson;
  readonly process: XmlElement | undefined;
  /** In the order in which they are drawn. */
  readonly shapes: readonly ParsedShape[];
  readonly leftOut: readonly LeftOut[];
}

/** Reads the standard BPMN of a file, without this converter's extension elements. */
export function parseDiagram(file: BpmnFile): ParsedDiagram {
  const drawings = readDrawings(file.definitions);
  const all = collect(file, drawings);
  const process = mainProcess(file);
  const isOurs = process !== undefined && isOwn(process);
  placeDrawn(all, drawings);
  const lanes = all.flatMap(
    ({ kind, element }) => (/Pool|Lane/.test(kind) && drawings.get(element.id ?? "")) || [],
  );
  layOut(all, { isVertical: lanes.length > 0 && lanes.every((lane) => lane.isVertical), isExact: isOurs });
  const drawn = all.toSorted((a, b) => (isOurs ? 0 : layerOf(a) - layerOf(b)) || a.order - b.order);

  const idOf = nameShapes(file, drawn);
  // Engines test the flows of a step in the order of the file, not in that of its drawing.
  const records = new Records(file, all, idOf);
  return {
    canvas: readCanvas(file, process, all),
    process,
    shapes: drawn.map((piece) => ({
      element: piece.element,
      record: records.of(piece),
      parent: piece.isNode && piece.parent ? idOf(piece.parent) : undefined,
      notes: importNotes(piece, file),
    })),
    leftOut: findLeftOut(file, all),
  };
}

/** Shapes have the ids of their elements, unless the file says that they had others. */
function nameShapes(file: BpmnFile, pieces: readonly Piece[]): (piece: Piece) => string {
  const ids = new Map<XmlElement, string>();
  const taken = new Set<string>();
  for (const { element } of pieces) {
    const { id = "" } = element;
    // A file may use an id twice. Models don't.
    ids.set(element, element.get("lumetry:resourceId") ?? (taken.has(id) ? file.claimId(id) : id));
    taken.add(id);
  }
  return ({ element }) => ids.get(element) ?? "";
}

/** The z-layer: containers, then nodes, then boundary events, then edges. */
function layerOf(piece: Piece): number {
  if (!piece.isNode) return 3;
  return piece.host ? 2 : /Pool|Lane|SubProcess/.test(piece.kind) ? 0 : 1;
}

/** As large as the modeler's own canvas, or as the drawing needs. */
const minCanvas = { width: 1600, height: 1050 };
const margin = 50;

function readCanvas(file: BpmnFile, process: XmlElement | undefined, pieces: readonly Piece[]): DiagramJson {
  const drawing = boundingBox(pieces.flatMap((piece) => (piece.isNode && piece.box) || []));
  const properties = process ? readProperties(process, file) : {};
  const name = properties.name ?? file.definitions.get("name");
  return {
    resourceId: process?.get("lumetry:canvas") ?? "canvas",
    properties: { ...properties, ...(name !== undefined && { name }) },
    stencil: { id: rootStencil },
    childShapes: [],
    bounds: boundsOf({
      x: 0,
      y: 0,
      width: Math.max(minCanvas.width, drawing ? right(drawing) + margin : 0),
      height: Math.max(minCanvas.height, drawing ? bottom(drawing) + margin : 0),
    }),
    stencilset: { namespace: stencilNamespace },
  };
}
