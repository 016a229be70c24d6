import { provideId, type Shape } from "#diagram/shapes";
import type { Editor } from "./editor.ts";
import type { EditorEvent, Overlay } from "./events.ts";
import type { PluginOffer } from "./plugin-offer.ts";

/** What a running plugin can do without code of its own. */
export class AbstractPlugin {
  /** The name under which configurations list the plugin. */
  readonly type: string;
  readonly #editor: Editor;
  readonly #overlayID: string;

  /** Called with what all plugins offer when the plugins have started, and when another one has. */
  registryChanged?: (offers: readonly PluginOffer[]) => void;
  /** Called after each change of the selection or the diagram. */
  onSelectionChanged?: (event: EditorEvent<"selectionchanged">) => void;

  constructor(editor: Editor, type: string) {
    this.#editor = editor;
    this.type = type;
    this.#overlayID = type + provideId();
  }

  /** Adds to the plugin's overlay, until `hideOverlay`. Shapes may be given by their resource ids. */
  showOverlay(
    shapes: Shape | string | readonly (Shape | string)[],
    attributes?: Overlay["attributes"],
    node?: Overlay["node"],
    nodePosition: Overlay["nodePosition"] = "NW",
  ): void {
    const { diagram } = this.#editor;
    const found = [shapes]
      .flat()
      .map((shape) => (typeof shape === "string" ? diagram.shapes.find(shape) : shape));
    this.#editor.handleEvents({
      type: "overlay.show",
      id: this.#overlayID,
      shapes: found.filter((shape) => shape !== undefined),
      attributes,
      node,
      nodePosition,
    });
  }

  hideOverlay(): void {
    this.#editor.handleEvents({ type: "overlay.hide", id: this.#overlayID });
  }

  /** Routes edges anew. */
  doLayout(shapes: Shape | readonly Shape[]): void {
    this.#editor.handleEvents({ type: "layout.dolayout", shapes });
  }

  isStencilSetExtensionLoaded(namespace: string): boolean {
    return [...this.#editor.getStencilSets().values()].some(({ extensions }) => extensions.has(namespace));
  }
}
