import { DefaultDrdModel } from "../default-drd-model.ts";
import {
  type Drd,
  type DrdJson,
  type DrdNode,
  decisionSize,
  getNodeById,
  sections,
} from "../model/drd-json.ts";
import { connect } from "../model/edits.ts";

/** A decision labeled with its id. In the default sections, it is an output decision if `y` is less than 150. */
export const decision = (id: string, x: number, y: number, more?: Partial<DrdNode>): DrdNode => ({
  id,
  type: "custom",
  data: { label: id },
  position: { x, y },
  parent: (y < 150 ? sections.output : sections.encapsulated).id,
  ...decisionSize,
  ...more,
});

/** The default model with these decisions, and requirements written as "source>target". */
export function diagram(decisions: readonly DrdNode[], requirements: readonly string[] = []): DrdJson {
  const model = DefaultDrdModel.getdefaultModel();
  let drd: Drd = { nodes: [...model.drd.nodes, ...decisions], edges: [] };
  for (const requirement of requirements) {
    const [source, target] = requirement.split(">").map((id) => getNodeById(id, drd.nodes));
    const connected = source && target && connect(drd, source, target);
    if (!connected) throw new Error(`${requirement} is refused.`);
    drd = connected;
  }
  return { ...model, drd };
}
