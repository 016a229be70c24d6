import { Edge, type Edit, type LabelJson, Node, type Shape } from "#diagram/shapes";
import { type Side, sideTowards } from "../routes/route-end.ts";
import { isGateway } from "./condition-marker.ts";

/**
 * Keeps flows from running through the name of a gateway, which stands above it. With a flow at the top the name goes
 * below, or to the upper left if there is one too. A name that was placed anywhere else stays there.
 */
export function placeGatewayLabels(edit: Edit): void {
  const { changes } = edit;
  const changed = [...changes.targets].flatMap((target): unknown[] =>
    target instanceof Edge ? [target.getSource(), target.getTarget()] : [target],
  );
  edit.settle();
  for (const shape of new Set(changed)) {
    if (shape instanceof Node && shape.parent && isGateway(shape)) placeLabel(edit, shape);
  }
}

function placeLabel(edit: Edit, gateway: Node): void {
  const [label] = gateway.stencil.figure.labels;
  if (!label || !gateway.property("diagram-name")) return;
  const { width, height } = gateway.bounds;
  const ref = label.id;
  // Stored labels hold only the alignment that differs from the view's "bottom center".
  const below: LabelJson = { ref, x: width / 2, y: height + 3, valign: "top" };
  const corner: LabelJson = { ref, x: width / 4, y: height / 8, align: "right" };
  const [stored] = gateway.labels;
  const current = [below, corner].find(({ x, y }) => stored?.x === x && stored?.y === y);
  if (stored && !current) return;

  const sides = usedSides(gateway);
  const wanted = sides.has("t") ? (sides.has("b") ? corner : below) : undefined;
  if (wanted !== current) edit.setLabels(gateway, wanted ? [wanted] : []);
}

function usedSides({ incoming, outgoing, absoluteBounds }: Node): Set<Side> {
  const ends = (shapes: readonly Shape[], index: number) =>
    shapes.flatMap((shape) => (shape instanceof Edge && shape.points.at(index)) || []);
  const points = [...ends(outgoing, 0), ...ends(incoming, -1)];
  return new Set(points.map((point) => sideTowards(absoluteBounds.center, point)));
}
