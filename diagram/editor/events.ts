import type { AbstractShape, DiagramJson, Docker, Edge, EditCommand, Parent, Shape } from "#diagram/shapes";
import type { QueuedEvent } from "./event-queue.ts";

/** Marks shapes. A request replaces the previous one with the same id. */
export interface Highlight {
  readonly highlightId: string;
  /** Without any, the marks disappear. */
  readonly elements?: readonly AbstractShape[];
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

/** Changes the stacking order of the selected shapes. */
interface Arrangement {
  /** Makes no undo step. */
  readonly excludeCommand?: boolean;
}

/** The events of the editor and its plugins, by type. Modelers forward some to their hosts. */
export interface EditorEvents {
  /** Listeners for the pointer also get what is under it: a shape, or the canvas. */
  mousedown: MouseEvent;
  mousemove: MouseEvent;
  mouseup: MouseEvent;
  mouseover: MouseEvent;
  mouseout: MouseEvent;
  click: MouseEvent;
  dblclick: MouseEvent;
  /** Each key raises "key.event", the action, the modifiers and the key's number: "key.event.down.metactrl.shift.90". */
  [keys: `key.event.${string}`]: { readonly event: KeyboardEvent };
  /** Never raised; disabling one of these two switches off what keys do. */
  keydown: object;
  keyup: object;

  /** The plugins have started and the model is loaded. */
  editorloaded: object;
  "editor.init.completed": object;
  /** A stencil set or an extension was loaded. */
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
  /** For property editors of hosts, after they have changed a value. */
  "propertyWindow.propertyChanged": {
    readonly elements: readonly AbstractShape[];
    readonly key: string;
    readonly value: unknown;
  };
  shapeadded: { readonly shape: Shape };
  /** The pasted shapes are selected. Changes that listeners make belong to the same undo step. */
  shapespasted: { readonly source: DiagramJson };
  /** Shapes were cut or deleted. */
  "delete.action.completed": object;
  shaperemoved: { readonly shape: Shape; readonly parent: Parent };

  /** One for each edit, one for each undo and one for each redo. */
  executeCommands: { readonly label: string; readonly commands: readonly EditCommand[] };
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
  "dragDocker.docked": { readonly docker: Docker; readonly parent: Edge; readonly target: Shape };
  /** Starts the drag of the docker that the event is raised with. */
  dragTheDocker: { readonly uiEvent: PointerEvent };
  "arrangement.setToTop": Arrangement;
  "arrangement.setToBack": Arrangement;
  "arrangement.setForward": Arrangement;
  "arrangement.setBackward": Arrangement;
  /** Gives edges their right-angled routes, as far as their kinds have such. */
  "layout.dolayout": { readonly shapes: Shape | readonly Shape[] };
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

/** What an event concerns: for the pointer, the shape under it or the canvas. */
export type EventSubject = AbstractShape | Docker;

export type EditorEvent<Type extends keyof EditorEvents = keyof EditorEvents> = {
  [Each in Type]: QueuedEvent<EditorEvents, Each>;
}[Type];
