import { Edge, type Edit, type Shape } from "#diagram/shapes";

const mark = "diagram-showdiamondmarker";

export const isGateway = ({ stencil }: Shape): boolean => stencil.groups.includes("Gateways");

/** A conditional flow begins with a diamond, unless its source is a gateway. */
export function updateConditionMarker(edit: Edit, flow: Shape): void {
  // Loaded and pasted flows keep their stored value.
  if (!(flow instanceof Edge) || edit.changes.before(flow, "parent") === undefined) return;
  const isConditional = flow.property("diagram-conditiontype") === "Expression";
  const source = flow.getSource();
  const shows = isConditional && !(source && isGateway(source));
  if ((`${flow.property(mark)}` === "true") !== shows) edit.setProperty(flow, mark, shows);
}
