import type { Point } from "#diagram/core";
import type { AbstractShape, DiagramJson, Edge, Parent, Shape } from "#diagram/shapes";

/** A press, move or release of the pointer. */
interface PointerEntry {
  readonly event: MouseEvent;
  /** Undefined on the empty canvas. */
  readonly shape: Shape | undefined;
  /** In canvas units. */
  readonly point: Point;
}

/** Marks shapes. A request replaces the previous one with the same id. */
export interface Highlight {
  readonly highlightId: string;
  readonly elements: readonly AbstractShape[];
  /** Draws a band inside the border instead of corner marks. */
  readonly style?: "rectangle";
  readonly color?: string;
  readonly opacity?: number;
  readonly strokewidth?: number;
}

export type OverlayPosition = "NW" | "N" | "NE" | "E" | "SE" | "S" | "SW" | "W" | "START" | "END";

/** Restyles shapes or adds an element to them, until it is hidden by its id. */
export interface Overlay {
  readonly id: string;
  readonly shapes: readonly Shape[];
  readonly attributes?: Readonly<Record<string, string>>;
  /** Each shape gets a copy of it. */
  readonly node?: SVGElement;
  /** Places the node itself, with its listeners; for a single shape. */
  readonly dontCloneNode?: boolean;
  readonly nodePosition?: OverlayPosition | Lowercase<OverlayPosition>;
}

/** The events of the editor and its plugins, by type. Modelers forward some to their hosts. */
export interface EditorEvents {
  mousedown: PointerEntry;
  mousemove: PointerEntry;
  mouseup: PointerEntry;
  mouseover: PointerEntry;
  mouseout: PointerEntry;
  dblclick: PointerEntry;

  /** The plugins have started and the model is loaded. */
  editorloaded: object;
  "editor.init.completed": object;
  /** An extension has changed the stencil set. */
  stencilSetLoaded: object;
  selectionchanged: {
    readonly elements: readonly Shape[];
    readonly subSelection: Shape | undefined;
    /** True after each change of the diagram, even if the selection is the same. */
    readonly force: boolean;
  };
  propertyChanged: {
    readonly elements: readonly AbstractShape[];
    /** The key, such as "diagram-name". */
    readonly name: string;
    readonly value: unknown;
    readonly oldValue: unknown;
  };
  shapeadded: { readonly shape: Shape };
  /** The pasted shapes are selected. Changes that listeners make belong to the same undo step. */
  shapespasted: { readonly source: DiagramJson };
  /** Shapes were cut or deleted. */
  "delete.action.completed": object;
  shaperemoved: { readonly shape: Shape; readonly parent: Parent };

  /** One for each edit, one for each undo and one for each redo. */
  executeCommands: { readonly label: string };
  "undo.rollback": { readonly label: string };
  "undo.execute": { readonly label: string };
  /** A command has run, or its mode has started or ended, so other commands may be available. */
  "commands.changed": object;
  /** The host has stored the model. */
  editorSaved: object;

  /** A drag of shapes has started, whether or not it ends in a drop. */
  "dragdrop.start": object;
  "dragdrop.end": object;
  /** An end of the edge was docked to a shape. Changes that listeners make belong to the same undo step. */
  "dragDocker.docked": { readonly parent: Edge; readonly target: Shape };
  "resize.start": object;
  "resize.end": object;

  "highlight.showHighlight": Highlight;
  "highlight.hideHighlight": { readonly highlightId: string };
  "overlay.show": Overlay;
  "overlay.hide": { readonly id: string };
  "loading.enable": { readonly text?: string };
  "loading.disable": object;
  /** A notice that hides itself after `timeout` milliseconds, by default 2000. Without a text nothing happens. */
  "loading.status": { readonly text?: string; readonly timeout?: number };
  "canvas.scroll": object;
}
