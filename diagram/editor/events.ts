import type { Point } from "#diagram/core";
import type { AbstractShape, DiagramJson, Edge, Parent, Shape } from "#diagram/shapes";

/** A press, move or release of the pointer. */
interface PointerEntry {
  readonly event: MouseEvent;
  /** Nothing on the bare canvas. */
  readonly shape: Shape | undefined;
  /** On the canvas. */
  readonly point: Point;
}

/** Marks shapes; each id has one mark, and a new request takes the place of the last. */
export interface Highlight {
  readonly highlightId: string;
  readonly elements: readonly AbstractShape[];
  /** A band inside the border in place of marks at the corners. */
  readonly style?: "rectangle";
  readonly color?: string;
  readonly opacity?: number;
  readonly strokewidth?: number;
}

export type OverlayPosition = "NW" | "N" | "NE" | "E" | "SE" | "S" | "SW" | "W" | "START" | "END";

/** Changes the look of shapes, or puts something on them, until it is hidden by its id. */
export interface Overlay {
  readonly id: string;
  readonly shapes: readonly Shape[];
  readonly attributes?: Readonly<Record<string, string>>;
  readonly node?: SVGElement;
  readonly nodePosition?: OverlayPosition;
}

/** What the editor and its plugins tell each other, by type. Modelers pass some of it on to their hosts. */
export interface EditorEvents {
  mousedown: PointerEntry;
  mousemove: PointerEntry;
  mouseup: PointerEntry;
  mouseover: PointerEntry;
  mouseout: PointerEntry;
  dblclick: PointerEntry;

  /** Plugins and model are there. */
  editorloaded: object;
  "editor.init.completed": object;
  selectionchanged: {
    readonly elements: readonly Shape[];
    readonly subSelection: Shape | undefined;
    /** After each change of the diagram, also if the selection is the same. */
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
  shaperemoved: { readonly shape: Shape; readonly parent: Parent };

  /** One for each edit, one for each undo and one for each redo. */
  executeCommands: { readonly label: string };
  "undo.rollback": { readonly label: string };
  "undo.execute": { readonly label: string };
  /** A command's mode has started or ended. */
  "commands.changed": object;
  /** The host has stored the model. */
  editorSaved: object;

  /** Shapes are on their way with the pointer, whether or not something will take them. */
  "dragdrop.start": object;
  "dragdrop.end": object;
  /** An end of the edge has been taken to a shape. Changes that listeners make belong to the same step. */
  "dragDocker.docked": { readonly parent: Edge; readonly target: Shape };
  "resize.start": object;
  "resize.end": object;

  "highlight.showHighlight": Highlight;
  "highlight.hideHighlight": { readonly highlightId: string };
  "overlay.show": Overlay;
  "overlay.hide": { readonly id: string };
  "loading.enable": { readonly text?: string };
  "loading.disable": object;
  /** A notice that goes by itself, after 2 seconds or the given milliseconds. */
  "loading.status": { readonly text: string; readonly timeout?: number };
  "canvas.scroll": object;
}
