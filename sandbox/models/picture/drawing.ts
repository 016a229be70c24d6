/*
 * Turns a stored diagram into the text of an SVG. The shapes are split into nodes and edges, and
 * the extent of both sets the view. Nodes are written first, so flows and their names lie on top
 * of them. A flow becomes a rounded path, with an arrow unless it is an association, and marks are
 * looked up by the id of a shape.
 */
import type { DiagramJson } from "#sandbox/models/bpmn";
import { boundingBox, isEdge, lineOf, type Point, readModel, type Shape } from "#sandbox/models/bpmn";
import { figure } from "./figures.ts";
import { roundedPath } from "./lines.ts";
import { type Mark, marks, paint } from "./paint.ts";
import { drawText } from "./text.ts";

const margin = 30;

export function drawSvg(json: DiagramJson, marked: ReadonlyMap<string, Mark>): string {
  const { shapes } = readModel(json);
  const edges = shapes.filter(({ kind }) => isEdge(kind));
  const nodes = shapes.filter(({ kind }) => !isEdge(kind));
  const lines = new Map(edges.map((edge) => [edge, lineOf(edge)]));
  // Without any extent the fallback applies, and the view becomes -30 -30 160 175.
  const { x, y, width, height } = boundingBox([
    ...nodes.flatMap(({ box }) => box ?? []),
    ...[...lines.values()].flat(),
  ]) ?? {
    x: 0,
    y: 0,
    width: 100,
    height: 100,
  };
  // Names below the lowest steps need some room too.
  const view = [x - margin, y - margin, width + 2 * margin, height + 2 * margin + 15];
  const drawn = [
    ...nodes.map((node) => figure(node, marked.get(node.id))),
    ...edges.map((edge) => flow(edge, lines.get(edge) ?? [], marked.get(edge.id))),
  ];
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${view.join(" ")}" width="${view[2]}" height="${view[3]}"` +
    ` font-family="IBM Plex Sans" font-size="12"><rect x="${view[0]}" y="${view[1]}" width="100%" height="100%"` +
    ` fill="${paint.paper}"/>${drawn.join("")}</svg>`
  );
}

function flow({ kind, properties }: Shape, line: Point[], mark: Mark | undefined): string {
  const [end, before] = [line.at(-1), line.at(-2)];
  // The arrow takes its direction from the last two points, so a shorter line can't be drawn.
  if (!end || !before) return "";
  const color = mark ? marks[mark].line : paint.flow;
  const isPlain = kind === "SequenceFlow";
  const path =
    `<path d="${roundedPath(line)}" fill="none" stroke="${color}" stroke-width="${mark ? 3 : 1.5}"` +
    `${isPlain ? "" : ' stroke-dasharray="3 4"'}/>`;
  const name = typeof properties.name === "string" ? properties.name : "";
  // Flows that leave a step on the same side part at the first bend.
  const [from = end, to = end] = line.length > 2 ? line.slice(1) : line;
  // The longer direction of the stretch decides where the name goes. From (100, 50) to (200, 50)
  // it is level, so the name begins at x 108 and grows upwards from y 46; on an upright stretch it
  // stands 6 to the right.
  const isLevel = Math.abs(to.y - from.y) < Math.abs(to.x - from.x);
  const at = isLevel
    ? { x: from.x + (to.x > from.x ? 8 : -8), y: from.y - 4, grows: "up" as const }
    : { x: from.x + 6, y: from.y + (to.y > from.y ? 4 : -19), grows: "down" as const };
  const label = name ? drawText(name, { ...at, width: 200, align: "start", color: paint.note }) : "";
  return path + (kind === "Association" ? "" : arrow(before, end, color)) + label;
}

function arrow(from: Point, to: Point, color: string): string {
  const angle = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  // The tip is drawn at the zero point facing right, so it must be turned before it is moved to
  // the end of the line.
  return `<path d="M1 0L-9 4.5V-4.5Z" fill="${color}" transform="translate(${to.x} ${to.y}) rotate(${angle})"/>`;
}
