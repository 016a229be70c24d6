import { keysOf } from "#base/keys";
import { linkMark, type StencilSet } from "#diagram/core";
import { Diagram, type DiagramChange, type DiagramJson, type Edit, Shape } from "#diagram/shapes";
import { CanvasView } from "#diagram/view";
import { type Command, isTyping } from "./command.ts";
import { EventQueue } from "./event-queue.ts";
import type { EditorEvents } from "./events.ts";
import { keepTouches } from "./keep-touches.ts";
import type { Plugin } from "./plugin.ts";
import { PluginHost } from "./plugin-host.ts";
import {
  type ExtensionDefinition,
  getExtensionForMetaData,
  loadSSExtensions,
} from "./stencil-set-extensions.ts";
import type { Variant } from "./variant.ts";

export interface EditorOptions {
  /** The scroll container. */
  readonly host: HTMLElement;
  readonly stencilSet: StencilSet;
  readonly variant: Variant;
  /** The canvas's resource id. */
  readonly id?: string | undefined;
  readonly model?: DiagramJson | undefined;
  /** Without it, the extensions that models name aren't loaded. */
  readonly ss_extensions_def?: ExtensionDefinition | undefined;
  /** Tells the user why something didn't work. */
  showProblem(text: string): void;
}

/** A diagram in the page that can be edited. Several can stand side by side. */
export class Editor {
  readonly host: HTMLElement;
  readonly variant: Variant;
  readonly diagram: Diagram;
  readonly view: CanvasView;
  readonly plugins: PluginHost;
  readonly ss_extensions_def: ExtensionDefinition | undefined;
  /** Tells the user why something didn't work. */
  readonly showProblem: (text: string) => void;
  readonly events = new EventQueue<EditorEvents>();
  readonly #end = new AbortController();
  readonly #commands = new Map<string, Command>();
  #gestures = new AbortController();
  #isReadOnly = false;
  #subSelection: Shape | undefined;

  constructor({ host, stencilSet, variant, id, model, ss_extensions_def, showProblem }: EditorOptions) {
    this.host = host;
    this.variant = variant;
    this.ss_extensions_def = ss_extensions_def;
    this.showProblem = showProblem;
    this.diagram = new Diagram({
      id,
      stencilSet,
      size: variant.canvasSize,
      keepsStructure: variant.keepsStructure,
      onChange: (change) => this.#onChange(change),
      onSelect: () => this.#raiseSelectionChanged(false),
    });
    this.view = new CanvasView(this.diagram, host, this.signal);
    this.#listen();
    this.plugins = new PluginHost(this);
    this.plugins.loadPlugins();
    if (model) this.loadSerialized(model);
    this.events.raiseEvent("editorloaded", {});
    this.events.raiseEvent("editor.init.completed", {});
  }

  /** Aborted by `dispose`. */
  get signal(): AbortSignal {
    return this.#end.signal;
  }

  /**
   * Aborted when a gesture that is under way can't go on: shapes are removed, another model is opened, read-only mode
   * begins, or a key starts another gesture.
   */
  get gestureSignal(): AbortSignal {
    return this.#gestures.signal;
  }

  get selection(): readonly Shape[] {
    return this.diagram.selection;
  }

  /** The selected shape that was clicked a second time. */
  get subSelection(): Shape | undefined {
    return this.#subSelection;
  }

  get isReadOnly(): boolean {
    return this.#isReadOnly;
  }

  get commands(): readonly Command[] {
    return [...this.#commands.values()];
  }

  /** Removes the editor's elements and listeners. */
  dispose(): void {
    this.#end.abort();
    this.events.clear();
  }

  /** Replaces the model. False, with a message to the user, if the new one is refused. */
  loadSerialized(model: DiagramJson): boolean {
    loadSSExtensions(this, [model.ssextensions ?? [], getExtensionForMetaData(this) ?? []].flat());
    return this.#report(this.diagram.load(model));
  }

  /** Adds copies of a model's shapes and selects them. False, with a message to the user, if the model is refused. */
  importJSON(label: string, model: DiagramJson): boolean {
    if (this.#isReadOnly) return false;
    loadSSExtensions(this, [model.ssextensions ?? []].flat());
    return this.#report(this.diagram.insert(label, model));
  }

  getJSON(): DiagramJson {
    return this.diagram.toJson();
  }

  /** Changes the diagram in one step that can be undone. */
  apply(label: string, change: (edit: Edit) => void): void {
    if (!this.#isReadOnly) this.diagram.apply(label, change);
  }

  setSelection(shapes: readonly Shape[], subSelection?: Shape): void {
    if (this.#isReadOnly) return;
    const isOther = subSelection !== this.#subSelection;
    this.#subSelection = subSelection;
    const before = this.selection;
    this.diagram.select(shapes);
    if (isOther && this.selection === before) this.#raiseSelectionChanged(false);
  }

  addCommand(command: Command): void {
    const canRun = () => (!this.#isReadOnly || command.isViewOnly === true) && command.canRun(this);
    this.#commands.set(command.id, { ...command, canRun });
  }

  endGestures(): void {
    this.#gestures.abort();
    this.#gestures = new AbortController();
  }

  /** Until `disableReadOnlyMode`, users can scroll and zoom, but neither select nor change anything. */
  enableReadOnlyMode(): void {
    this.endGestures();
    this.setSelection([]);
    this.#setReadOnly(true);
  }

  disableReadOnlyMode(): void {
    this.#setReadOnly(false);
  }

  /** False if there is no such command, or if it can't run now. */
  run(id: string): boolean {
    const command = this.#commands.get(id);
    if (!command?.canRun(this)) return false;
    command.run(this);
    this.events.raiseEvent("commands.changed", {});
    return true;
  }

  /** What the plugin's `start` returned; undefined if it isn't running. */
  service<Service>(plugin: Plugin<Service>): Service | undefined {
    return this.plugins.service(plugin);
  }

  #setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    this.view.element.toggleAttribute("data-read-only", isReadOnly);
    this.events.raiseEvent("commands.changed", {});
  }

  #report(problem: string | undefined): boolean {
    if (problem) this.showProblem(problem);
    return problem === undefined;
  }

  #listen(): void {
    const { signal } = this;
    const { element } = this.view;
    // A press on the drawing puts the focus here, so that keys reach this editor and no other one.
    element.tabIndex = 0;
    element.addEventListener("keydown", (event) => this.#pressKey(event), { signal });
    element.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
    element.addEventListener("click", (event) => this.#followLink(event), { signal });

    const types = {
      pointerdown: "mousedown",
      pointermove: "mousemove",
      pointerup: "mouseup",
      pointerover: "mouseover",
      pointerout: "mouseout",
      dblclick: "dblclick",
    } as const;
    for (const [type, name] of Object.entries(types)) {
      const raise = (event: Event) => {
        // Tools above the drawing handle their own events.
        if (!(event instanceof MouseEvent) || this.view.isTool(event.target)) return;
        if (this.#isReadOnly && (name === "mousedown" || name === "dblclick")) return;
        const shape = this.view.shapeAt(event);
        if (name === "mousedown") this.#press(shape, event);
        const point = this.view.eventCoordinatesXY({ x: event.clientX, y: event.clientY });
        this.events.raiseEvent(name, { event, shape, point });
      };
      element.addEventListener(type, raise, { signal });
    }
    keepTouches(element, this.host, signal);
    this.host.addEventListener("scroll", () => this.events.raiseEvent("canvas.scroll", {}), {
      signal,
      passive: true,
    });
  }

  /** A press selects only that shape; with Ctrl or Shift it toggles the shape's selection. */
  #press(shape: Shape | undefined, event: MouseEvent): void {
    const { selection } = this;
    const isSelected = shape !== undefined && selection.includes(shape);
    if (!shape) this.setSelection([]);
    else if (event.ctrlKey || event.shiftKey) {
      this.setSelection(isSelected ? selection.filter((other) => other !== shape) : [...selection, shape]);
    } else if (!isSelected) this.setSelection([shape]);
    else this.setSelection(selection, shape === this.#subSelection ? undefined : shape);
  }

  #pressKey(event: KeyboardEvent): void {
    if (isTyping(event)) return;
    const keys = keysOf(event);
    const command = this.commands.find((each) => each.keys?.includes(keys) && each.canRun(this));
    if (!command) return;
    if (!command.keepsBrowserAction) event.preventDefault();
    event.stopPropagation();
    this.run(command.id);
  }

  #followLink(event: MouseEvent): void {
    const link = event.target instanceof Element ? event.target.closest(`[${linkMark}]`) : null;
    if (!link) return;
    event.preventDefault();
    const id = link.getAttribute(linkMark);
    if (id) this.variant.navigateToProcess(id);
  }

  #onChange(change: DiagramChange): void {
    // A gesture may hold shapes that have gone.
    if (change.kind === "load" || (change.kind !== "preview" && removesShapes(change))) this.endGestures();
    if (change.kind === "load") this.view.reset();
    else this.view.update(change.shapes);
    if (change.kind === "preview") return;
    if (change.kind !== "load") this.#raiseChangeEvents(change);
    this.#raiseSelectionChanged(true);
  }

  #raiseChangeEvents({ kind, label, shapes, previous }: DiagramChange): void {
    for (const shape of shapes) {
      if (shape instanceof Shape) {
        const parent = previous(shape, "parent");
        if (parent !== shape.parent && parent) this.events.raiseEvent("shaperemoved", { shape, parent });
        if (parent !== shape.parent && shape.parent) this.events.raiseEvent("shapeadded", { shape });
      }
      const values = previous(shape, "properties");
      if (values === shape.properties) continue;
      for (const [name, value] of shape.properties) {
        const oldValue = values.get(name);
        if (value !== oldValue)
          this.events.raiseEvent("propertyChanged", { elements: [shape], name, value, oldValue });
      }
    }
    const types = { edit: "executeCommands", undo: "undo.rollback", redo: "undo.execute" } as const;
    if (kind === "edit" || kind === "undo" || kind === "redo") this.events.raiseEvent(types[kind], { label });
  }

  #raiseSelectionChanged(force: boolean): void {
    const { selection } = this;
    if (this.#subSelection && !selection.includes(this.#subSelection)) this.#subSelection = undefined;
    this.events.raiseEvent("selectionchanged", {
      elements: selection,
      subSelection: this.#subSelection,
      force,
    });
  }
}

const removesShapes = ({ shapes, previous }: DiagramChange): boolean =>
  [...shapes].some((shape) => shape instanceof Shape && !shape.parent && previous(shape, "parent"));
