import type { Box, Point } from "../model/geometry.ts";
import { isTrue, type XmlElement } from "../xml/index.ts";

/** What a file's diagrams say about one element. */
export interface Drawn {
  readonly box?: Box;
  readonly line: readonly Point[];
  readonly label?: Box;
  readonly isExpanded: boolean | undefined;
  readonly isVertical: boolean;
  /** The element whose inside the diagram shows. Each has coordinates of its own. */
  readonly plane: string;
  readonly order: number;
}

/** Diagram information by element id. If an element is drawn twice, the first drawing counts. */
export function readDrawings(definitions: XmlElement): Map<string, Drawn> {
  const drawings = new Map<string, Drawn>();
  for (const diagram of definitions.all("bpmndi:BPMNDiagram")) {
    for (const plane of diagram.all("bpmndi:BPMNPlane")) {
      for (const element of plane.children) {
        const id = idOf(element);
        if (!id || drawings.has(id)) continue;
        const box = boxIn(element);
        const label = element.child("bpmndi:BPMNLabel");
        const labelBox = label && boxIn(label);
        const isExpanded = element.get("isExpanded");
        drawings.set(id, {
          ...(box && { box }),
          ...(labelBox && { label: labelBox }),
          line: element.all("di:waypoint").flatMap((point) => pointIn(point) ?? []),
          isExpanded: isExpanded === undefined ? undefined : isTrue(isExpanded),
          isVertical: element.get("isHorizontal") === "false",
          plane: idOf(plane),
          order: drawings.size,
        });
      }
    }
  }
  return drawings;
}

/** Coordinates beyond this limit are treated as errors in the file. */
const farthest = 100_000;

const isNear = (value: number): boolean => Math.abs(value) <= farthest;

/** Some tools put a namespace prefix before the id. */
const idOf = (element: XmlElement): string => (element.get("bpmnElement") ?? "").trim().replace(/^.*:/, "");

function boxIn(element: XmlElement): Box | undefined {
  const bounds = element.child("dc:Bounds");
  const corner = bounds && pointIn(bounds);
  const [width, height] = [Number(bounds?.get("width")), Number(bounds?.get("height"))];
  const isBox = width >= 0 && height >= 0 && isNear(width) && isNear(height);
  return corner && isBox ? { ...corner, width, height } : undefined;
}

function pointIn(element: XmlElement): Point | undefined {
  const [x, y] = [Number.parseFloat(element.get("x") ?? ""), Number.parseFloat(element.get("y") ?? "")];
  return isNear(x) && isNear(y) ? { x, y } : undefined;
}
