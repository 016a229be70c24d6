import { readStencilSet } from "#diagram/core";
import { Editor, type EditorOptions } from "#diagram/editor";
import { commonPlugins } from "#diagram/plugins";
import type { DiagramJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";

const stencilSet = readStencilSet(bpmnStencilSet);

/** An editor with the plugins of every modeler. Unless it is given a host, it replaces what the page shows. */
export function mountEditor(model: DiagramJson, options: Partial<EditorOptions> = {}): Editor {
  return new Editor({
    host: options.host ?? mountHost(),
    stencilSet,
    id: "canvas",
    variant: {
      canvasSize: { width: 1600, height: 1050 },
      keepsStructure: true,
      plugins: commonPlugins,
      navigateToProcess() {},
    },
    model,
    showProblem(text) {
      throw new Error(text);
    },
    ...options,
  });
}

function mountHost(): HTMLElement {
  const host = document.createElement("div");
  host.style.cssText = "width: 700px; height: 500px; overflow: auto";
  document.body.replaceChildren(host);
  return host;
}
