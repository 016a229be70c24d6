/*
 * Generates diagrams of any size for measurements, as plain JSON with predictable ids. `grid`
 * lists its tasks first and its flows after them, and `hub` relies on that order when it adds more
 * flows to the first task.
 */
import type { DiagramJson, ShapeJson } from "#diagram/shapes";

/** A grid of tasks, each with a flow to its right neighbor. */
export function grid(count: number, prefix = ""): DiagramJson {
  // For 1,000 tasks this gives 39 columns and 26 rows. The last task of a row flows to the first
  // of the next one.
  const columns = Math.ceil(Math.sqrt(count * 1.5));
  const shapes: ShapeJson[] = [];
  const flows: ShapeJson[] = [];
  for (let index = 0; index < count; index++) {
    const [x, y] = [40 + (index % columns) * 160, 40 + Math.floor(index / columns) * 120];
    const hasNext = index + 1 < count;
    shapes.push({
      resourceId: `${prefix}task${index}`,
      stencil: { id: "UserTask" },
      properties: { name: `Approve the payout ${index}` },
      bounds: { upperLeft: { x, y }, lowerRight: { x: x + 100, y: y + 80 } },
      outgoing: hasNext ? [{ resourceId: `${prefix}flow${index}` }] : [],
    });
    if (!hasNext) continue;
    flows.push({
      resourceId: `${prefix}flow${index}`,
      stencil: { id: "SequenceFlow" },
      outgoing: [{ resourceId: `${prefix}task${index + 1}` }],
      target: { resourceId: `${prefix}task${index + 1}` },
      dockers: [
        { x: 50, y: 40 },
        { x: 50, y: 40 },
      ],
    });
  }
  return { childShapes: [...shapes, ...flows] };
}

/** The grid with flows from its first task to many others. */
export function hub(count: number, flows: number): DiagramJson {
  const shapes = grid(count).childShapes as ShapeJson[];
  const middle = { x: 50, y: 40 };
  for (let index = 1; index <= flows; index++) {
    const resourceId = `spoke${index}`;
    // The targets are every fifth task, so 50 flows reach up to `task250` and `count` must be
    // greater than five times `flows`.
    const target = { resourceId: `task${index * 5}` };
    shapes[0]?.outgoing?.push({ resourceId });
    shapes.push({
      resourceId,
      stencil: { id: "SequenceFlow" },
      outgoing: [target],
      target,
      dockers: [middle, middle],
    });
  }
  return { childShapes: shapes };
}
