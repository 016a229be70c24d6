import { copyJson } from "#base/json";
import { dataOr } from "#base/result";
import { type Point, type Rules, readStencilSet, type StencilSet } from "#diagram/core";
import {
  type Canvas,
  Diagram,
  type DiagramChange,
  type DiagramJson,
  type Edit,
  type EditCommand,
  provideId,
  renewResourceIds,
  type SerializedEntry,
  Shape,
} from "#diagram/shapes";
import type { StencilSetJson } from "#diagram/stencilsets";
import { CanvasView } from "#diagram/view";
import type { AbstractPlugin } from "./abstract-plugin.ts";
import { raiseChangeEvents } from "./change-events.ts";
import type { Command } from "./command.ts";
import { createShape, type ShapeOptions } from "./create-shape.ts";
import { EventQueue, type QueuedEvent } from "./event-queue.ts";
import type { EditorEvents, EventSubject } from "./events.ts";
import { listenForInput, raiseKeyEvent } from "./input-events.ts";
import type { Plugin, PluginDescriptor } from "./plugin.ts";
import { type ActivationCallback, PluginHost } from "./plugin-host.ts";
import { type PluginOffer, registerOnKeyEvents } from "./plugin-offer.ts";
import { readEntries } from "./read-entries.ts";
import { addOperations, type RecordOperations } from "./record-operations.ts";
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
  /** Called when the model is read, or refused. Listeners that are added here also hear of each of its shapes. */
  onLoaded?(editor: Editor): void;
}

/** Made only once: an error keeps what was running when it was made, such as the editor that replaces this one. */
const closed = new DOMException("The editor was closed.", "AbortError");

/** A diagram in the page that can be edited. Several can stand side by side. */
export class Editor extends EventQueue<EditorEvents, EventSubject> {
  readonly host: HTMLElement;
  readonly variant: Variant;
  readonly diagram: Diagram;
  readonly view: CanvasView;
  /** What the host knows about the model: `new` if it has never been saved. */
  modelMetaData: { readonly new?: boolean } | undefined;
  readonly ss_extensions_def: ExtensionDefinition | undefined;
  /** Tells the user why something didn't work. */
  readonly showProblem: (text: string) => void;
  /** What plugins have offered. */
  readonly pluginsData: PluginOffer[] = [];
  readonly #plugins: PluginHost;
  readonly #end = new AbortController();
  readonly #commands = new Map<string, Command>();
  #gestures = new AbortController();
  #isReadOnly = false;
  #subSelection: Shape | undefined;

  constructor(options: EditorOptions) {
    super();
    const { host, stencilSet, variant, id, model, ss_extensions_def, showProblem } = options;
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
      apply: (label, change) => this.apply(label, change),
    });
    this.view = new CanvasView(this.diagram, host, this.signal);
    listenForInput(this);
    this.#plugins = new PluginHost(this);
    this.#plugins.loadPlugins();
    this.holdEvents(() => {
      if (model) this.loadSerialized(model);
      options.onLoaded?.(this);
    });
    this.handleEvents({ type: "editorloaded" });
    this.handleEvents({ type: "editor.init.completed" });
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
    this.#end.abort(closed);
    this.removeListeners();
  }

  /** The running plugins by `type`, in the order in which they started. */
  get loadedPlugins(): readonly AbstractPlugin[] {
    return this.#plugins.loadedPlugins;
  }

  /** The plugin list; `engaged` tells which of them run. */
  getAvailablePlugins(): PluginDescriptor[] {
    return this.#plugins.getAvailablePlugins();
  }

  /** Starts a listed plugin, which is fetched if the build lacks it. */
  activatePluginByName(name: string, callback: ActivationCallback): void {
    this.#plugins.activatePluginByName(name, callback);
  }

  getModelMetaData(): Editor["modelMetaData"] {
    return this.modelMetaData;
  }

  getStencilSetExtensionDefinition(): Partial<ExtensionDefinition> {
    return { ...this.ss_extensions_def };
  }

  getCanvas(): Canvas {
    return this.diagram.canvas;
  }

  /** By namespace. The canvas's own set comes first. */
  getStencilSets(): Map<string, StencilSet> {
    return this.diagram.stencilSets.stencilSets();
  }

  /** Those of all stencil sets. */
  getRules(): Rules {
    return this.diagram.rules;
  }

  /** Adds a stencil set to those that are there. Throws if it is faulty. */
  loadStencilSet(stencilSet: StencilSetJson): void {
    this.diagram.stencilSets.loadStencilSet(readStencilSet(copyJson(stencilSet)));
    this.handleEvents({ type: "stencilSetLoaded" });
  }

  /** Replaces the model and gives back its shapes. Nothing, with a message to the user, if the new one is refused. */
  loadSerialized(model: DiagramJson): Shape[] | undefined {
    loadSSExtensions(this, [model.ssextensions ?? [], getExtensionForMetaData(this) ?? []].flat());
    const problem = this.diagram.load(model);
    if (problem) this.showProblem(problem);
    return problem ? undefined : this.getCanvas().getChildShapes(true);
  }

  /**
   * Adds copies of the shapes of a model, or of its JSON text, and gives them back. Nothing, with a message to the user,
   * if the model is refused.
   */
  importJSON(
    given: DiagramJson | string,
    noSelectionAfterImport = false,
    label = "Import",
  ): readonly Shape[] | undefined {
    if (this.#isReadOnly) return undefined;
    const model = typeof given === "string" ? (JSON.parse(given) as DiagramJson) : given;
    loadSSExtensions(this, [model.ssextensions ?? []].flat());
    const result = this.diagram.insert(label, model, !noSelectionAfterImport);
    if (!result.ok) this.showProblem(result.reason);
    return dataOr(result, undefined);
  }

  /** A copy of the model, or of its JSON text, in which every shape has a new id. */
  renewResourceIds(given: DiagramJson | string): DiagramJson {
    const model = typeof given === "string" ? (JSON.parse(given) as DiagramJson) : given;
    return renewResourceIds(model, provideId, () => false);
  }

  /** The model as a new record, which also finds the shapes that it describes. */
  getJSON(): DiagramJson & RecordOperations {
    return addOperations(this.diagram, this.diagram.toJson());
  }

  getSerializedJSON(): string {
    return JSON.stringify(this.getJSON());
  }

  /** Changes the diagram in one step that can be undone. */
  apply(label: string, change: (edit: Edit) => void): void {
    if (!this.#isReadOnly) this.diagram.apply(label, change);
  }

  /** Runs the commands in one step that can be undone, or as part of the step that is running. */
  executeCommands(given: EditCommand | readonly EditCommand[]): void {
    const [label, commands] = ["Edit", [given].flat()];
    const isPart = this.isExecutingCommands();
    this.apply(label, (edit) => edit.execute(commands));
    if (commands.length > 0 || isPart || this.#isReadOnly) return;
    // Who hands over a list waits for its event, also when nothing had to be done.
    this.handleEvents({ type: "executeCommands", label, commands });
    this.updateSelection();
  }

  isExecutingCommands(): boolean {
    return this.diagram.isChanging;
  }

  /** Adds a shape, whatever the rules say, and gives it back. Nothing happens in read-only mode. */
  createShape(options: ShapeOptions | { readonly serialize: readonly SerializedEntry[] }): Shape | undefined {
    if (options && "serialize" in options) {
      const record = readEntries(options.serialize);
      const isKnown = record && this.diagram.stencilSets.stencil(record.stencil.id);
      return isKnown && this.importJSON({ childShapes: [record] }, true, "Add shape")?.[0];
    }
    let shape: Shape | undefined;
    this.apply("Add shape", (edit) => {
      shape = createShape(this, edit, options);
    });
    return shape;
  }

  /** Takes a shape away with all that is inside it. Edges that led to it end where they did. */
  deleteShape(shape: Shape | undefined): void {
    if (shape?.parent) this.apply("Delete", (edit) => edit.remove(shape));
  }

  getSelection(): readonly Shape[] {
    return this.selection;
  }

  /** Selecting the same shapes again changes nothing unless it is forced. */
  setSelection(shapes: Shape | readonly Shape[] = [], subSelection?: Shape, force = false): void {
    if (this.#isReadOnly) return;
    const before = { shapes: this.selection, subSelection: this.#subSelection };
    this.#subSelection = subSelection;
    this.diagram.select([shapes].flat());
    if (this.selection !== before.shapes) return;
    if (force) this.#raiseSelectionChanged(true);
    else this.#subSelection = before.subSelection;
  }

  /** Announces the selection again, so that all that shows it is brought up to date. */
  updateSelection(): void {
    this.#raiseSelectionChanged(true);
  }

  /** Makes a plugin's action known to the others, and runs it when its keys are pressed. */
  offer(offer: PluginOffer): void {
    if (this.pluginsData.includes(offer)) return;
    this.pluginsData.push(offer);
    registerOnKeyEvents(this, offer);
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
    this.handleEvents({ type: "commands.changed" });
    return true;
  }

  /** What the plugin's `start` returned; undefined if it isn't running. */
  service<Service>(plugin: Plugin<Service>): Service | undefined {
    return this.#plugins.service(plugin);
  }

  /** The place of a pointer event, in canvas units. */
  eventCoordinates({ clientX, clientY }: MouseEvent): Point {
    return this.eventCoordinatesXY(clientX, clientY);
  }

  /** A place in the window, in canvas units. */
  eventCoordinatesXY(x: number, y: number): Point {
    return this.view.eventCoordinatesXY(x, y);
  }

  override handleEvents<Type extends keyof EditorEvents>(
    event: QueuedEvent<EditorEvents, Type>,
    target?: EventSubject,
  ): false {
    // Listeners for the press find the shape selected.
    if (event instanceof MouseEvent && event.type === "mousedown") this.#press(target, event);
    return super.handleEvents(event, target);
  }

  /** The name of `handleEvents` for plugins. */
  raiseEvent<Type extends keyof EditorEvents>(
    event: QueuedEvent<EditorEvents, Type>,
    target?: EventSubject,
  ): false {
    return this.handleEvents(event, target);
  }

  /** Tells listeners of a key, unless it isn't meant for the editor: then the result is false. */
  catchKeyDownEvents(event: KeyboardEvent): boolean {
    return raiseKeyEvent(this, event, "down");
  }

  catchKeyUpEvents(event: KeyboardEvent): boolean {
    return raiseKeyEvent(this, event, "up");
  }

  #setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    this.view.element.toggleAttribute("data-read-only", isReadOnly);
    for (const type of ["mousedown", "dblclick"] as const)
      if (isReadOnly) this.disableEvent(type);
      else this.enableEvent(type);
    this.handleEvents({ type: "commands.changed" });
  }

  /**
   * A press selects only that shape; with Ctrl or Shift it toggles the shape's selection. Which of the selected shapes
   * is the sub-selection changes without an event of its own.
   */
  #press(shape: EventSubject | undefined, event: MouseEvent): void {
    const { selection } = this;
    if (!(shape instanceof Shape)) {
      this.setSelection([]);
      return;
    }
    const isSelected = selection.includes(shape);
    if (event.ctrlKey || event.metaKey || event.shiftKey) {
      this.setSelection(isSelected ? selection.filter((other) => other !== shape) : [...selection, shape]);
    } else if (!isSelected) this.setSelection([shape]);
    else this.#subSelection = shape === this.#subSelection ? undefined : shape;
  }

  #onChange(change: DiagramChange): void {
    // A gesture may hold shapes that have gone.
    if (change.kind === "load" || (change.kind !== "preview" && removesShapes(change))) this.endGestures();
    if (change.kind === "load") this.view.reset();
    else this.view.update(change.shapes);
    if (change.kind === "preview") return;
    raiseChangeEvents(this, change);
    // Another order of the shapes changes nothing that shows with the selection.
    if (change.kind === "part") return;
    if (change.kind !== "amend" || hasNewParents(change)) this.#raiseSelectionChanged(true);
  }

  #raiseSelectionChanged(force: boolean): void {
    const { selection } = this;
    if (this.#subSelection && !selection.includes(this.#subSelection)) this.#subSelection = undefined;
    const subSelection = this.#subSelection;
    this.handleEvents({ type: "selectionchanged", elements: selection, subSelection, force });
  }
}

const hasNewParents = ({ shapes, previous }: DiagramChange): boolean =>
  [...shapes].some((shape) => shape instanceof Shape && shape.parent !== previous(shape, "parent"));

const removesShapes = ({ shapes, previous }: DiagramChange): boolean =>
  [...shapes].some((shape) => shape instanceof Shape && !shape.parent && previous(shape, "parent"));
