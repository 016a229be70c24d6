import type { Plugin } from "#diagram/editor";
import { Edge } from "#diagram/shapes";
import { route } from "../routes/route-edge.ts";

/** Routes edges anew when a plugin or a host asks for it. */
export const edgeLayouter: Plugin = {
  name: "DIAGRAM.Plugins.Layouter.EdgeLayouter",
  start(editor) {
    editor.registerOnEvent("layout.dolayout", ({ shapes }) =>
      editor.apply("Route connections", (edit) => {
        for (const edge of [shapes].flat()) if (edge instanceof Edge) route(edit, edge);
      }),
    );
  },
};
