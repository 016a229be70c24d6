import type { Plugin } from "#diagram/editor";
import { Edge, getAbsoluteReferencePoint, type Shape } from "#diagram/shapes";
import { route } from "../routes/route-edge.ts";

interface Layouter {
  layout(shapes: Shape | readonly Shape[]): void;
}

/** Routes edges anew when a plugin or a host asks for it. */
export const edgeLayouter: Plugin<Layouter> = {
  name: "DIAGRAM.Plugins.Layouter.EdgeLayouter",
  start(editor) {
    const layout: Layouter["layout"] = (shapes) =>
      editor.apply("Route connections", (edit) => {
        for (const edge of [shapes].flat()) if (edge instanceof Edge && !isDetour(edge)) route(edit, edge);
      });
    editor.registerOnEvent("layout.dolayout", ({ shapes }) => layout(shapes));
    return { layout };
  },
};

/** Whether the edge could be straight, so that its bends are there on purpose. */
function isDetour({ dockers }: Edge): boolean {
  const [first, last] = [dockers[0], dockers.at(-1) ?? dockers[0]].map(getAbsoluteReferencePoint);
  if (!first || !last || dockers.length === 2) return false;
  return Math.abs(first.x - last.x) < 1 || Math.abs(first.y - last.y) < 1;
}
