import { Edge, type Edit, type Shape } from "#diagram/shapes";

const mark = "diagram-showdiamondmarker";

export const isGateway = ({ stencil }: Shape): boolean => stencil.groups.includes("Gateways");

/** A flow with a condition begins with a diamond, unless a gateway tells already that there is a choice. */
export function updateConditionMarker(edit: Edit, flow: Shape): void {
  // What comes with a model stays as it was stored.
  if (!(flow instanceof Edge) || edit.changes.before(flow, "parent") === undefined) return;
  const isConditional = flow.property("diagram-conditiontype") === "Expression";
  const shows = isConditional && !(flow.source && isGateway(flow.source));
  if ((`${flow.property(mark)}` === "true") !== shows) edit.setProperty(flow, mark, shows);
}
