/*
 * Builds the object that the toolbar's export dialog shows: nodes and edges with stencils, inside
 * the canvas size and the model's properties.
 */
import {
  type Drd,
  type DrdJson,
  dockersOf,
  getNodeById,
  type ModelerProperties,
  type Size,
  sectionKindOf,
  sections,
} from "./drd-json.ts";

export type DrdExportPayload = Omit<DrdJson, "id" | "version" | "category" | "description">;

/** The sections with their decisions and the edges, each with a stencil. An edge that lacks an end is left out. */
export function exportPayload(
  { name, namespace, key }: ModelerProperties,
  { nodes, edges }: Drd,
  { width, height }: Size,
): DrdExportPayload {
  const drd: Drd = {
    nodes: nodes.flatMap((node) => {
      const isInSection = node.parent === sections.output.id || node.parent === sections.encapsulated.id;
      const stencil = sectionKindOf(node)?.stencil ?? (isInSection && "Decision");
      // A stencil that the node already has wins, as the node is spread last. A node with neither
      // a section kind nor one of the two sections as parent drops out.
      return stencil ? [{ stencil: { id: stencil }, ...node }] : [];
    }),
    edges: edges.flatMap((edge) => {
      const [source, target] = [getNodeById(edge.source, nodes), getNodeById(edge.target, nodes)];
      if (!source || !target) return [];
      // `dockers` comes last, so that the computed points replace stored ones.
      return [{ stencil: { id: "InformationRequirement" }, ...edge, dockers: dockersOf(source, target) }];
    }),
  };
  return { width, height, name, namespace, key, position: { x: 0, y: 0 }, drd };
}
