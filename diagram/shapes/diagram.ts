import { failure, messageOf, type Result, success } from "#base/result";
import { Bounds, I18N, Log, type Rules, type Size, type StencilSet, StencilSets } from "#diagram/core";
import { Canvas } from "./canvas.ts";
import type { Changes } from "./changes.ts";
import { Edit, type EditCommand } from "./edit.ts";
import type { DiagramJson } from "./model-json.ts";
import { addShapeObjects, readCanvasProperties } from "./model-reader.ts";
import { canvasStencil, checkStencils, ModelError, readBounds } from "./model-records.ts";
import { writeDiagram } from "./model-writer.ts";
import { renewResourceIds } from "./renew-ids.ts";
import { AbstractShape, provideId, Shape } from "./shape.ts";
import { ShapeIndex } from "./shape-index.ts";
import { StencilHooks } from "./stencil-hooks.ts";

/** What happened to the diagram, reported once after each edit, undo and redo. */
export interface DiagramChange {
  /**
   * A preview shows a gesture under way, which may still be canceled. A part belongs to the edit before it, whose
   * listeners have made it.
   */
  readonly kind: "load" | "edit" | "part" | "amend" | "undo" | "redo" | "preview";
  readonly label: string;
  /** What an edit has executed; one that stands for the whole edit if it was made without commands. */
  readonly commands: readonly EditCommand[];
  /** What the edit announced. */
  readonly announced: readonly string[];
  readonly forced: Edit["forced"];
  /** All that has new values, shapes that came or went included. */
  readonly shapes: ReadonlySet<AbstractShape>;
  /** The value that the field had until now. */
  previous<Target extends AbstractShape, Field extends keyof Target>(
    target: Target,
    field: Field,
  ): Target[Field];
}

/** One entry of the history. */
interface Step {
  readonly label: string;
  readonly changes: Changes;
  readonly selectedBefore: readonly Shape[];
  readonly selectedAfter: readonly Shape[];
  readonly commands: EditCommand[];
  readonly announced: readonly string[];
  readonly forced: Edit["forced"];
}

interface DiagramOptions {
  readonly stencilSet: StencilSet;
  /** Of the drawing area; it grows to hold the shapes of a model. */
  readonly size: Size;
  /** Names the canvas in the model. */
  readonly id?: string | undefined;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  onChange(change: DiagramChange): void;
  onSelect(): void;
  /** Takes the changes that are made on the shapes themselves, in place of the diagram. */
  apply?(label: string, change: (edit: Edit) => void): void;
}

/**
 * The document of an editor: a canvas with its shapes, the selection and the history. It needs no page.
 *
 * Every change goes through `apply`, so undo, the unsaved mark and all change events have one source.
 */
export class Diagram {
  readonly stencilSets: StencilSets;
  readonly shapes = new ShapeIndex();
  readonly hooks = new StencilHooks();
  /** By the names under which stencils ask for them. */
  readonly layoutRules = this.hooks.layout;
  /** Run in order after the change of every edit, before the layout rules. Loading a model doesn't run them. */
  readonly editRules: ((edit: Edit) => void)[] = [];
  readonly #options: DiagramOptions;
  #canvas: Canvas;
  #selection: readonly Shape[] = [];
  #undoable: Step[] = [];
  #undone: Step[] = [];
  #running: Edit | undefined;
  #preview: Step | undefined;
  /** The step to which further edits are added. */
  #extended: Step | undefined;

  /** Throws for a stencil set without stencils. */
  constructor(options: DiagramOptions) {
    this.#options = options;
    this.stencilSets = new StencilSets(options.stencilSet);
    this.#canvas = this.#newCanvas({});
  }

  /** The set of the canvas, which names the model's language. */
  get stencilSet(): StencilSet {
    return this.stencilSets.first;
  }

  get rules(): Rules {
    return this.stencilSets.rules;
  }

  get canvas(): Canvas {
    return this.#canvas;
  }

  get selection(): readonly Shape[] {
    return this.#selection;
  }

  /** Whether an edit is running, or the last one is being extended. */
  get isChanging(): boolean {
    return this.#running !== undefined || this.#extended !== undefined;
  }

  /** The name of the edit that `undo` would revert. */
  get undoLabel(): string | undefined {
    return this.#undoable.at(-1)?.label;
  }

  get redoLabel(): string | undefined {
    return this.#undone.at(-1)?.label;
  }

  /** Identifies the state of the history: two equal revisions mean that nothing differs. */
  get revision(): unknown {
    return this.#undoable.at(-1)?.changes;
  }

  /**
   * Changes the diagram in one step of the history. An edit that throws leaves everything as it was. Called from
   * within an edit, the change becomes part of that one.
   */
  apply(label: string, change: (edit: Edit) => void): void {
    if (this.#running) {
      change(this.#running);
      return;
    }
    this.cancelPreview();
    this.#commit(this.#run(label, change));
  }

  /** Edits that are made during the action become part of the last one, and are undone with it. */
  extendStep(action: () => void): void {
    const outer = this.#extended;
    this.#extended = this.#undoable.at(-1);
    try {
      action();
    } finally {
      this.#extended = outer;
    }
  }

  /**
   * Changes the diagram without a step of the history: the change is undone and redone with the step before it, and
   * doesn't count as unsaved. For what follows from looking at a diagram. Within an edit it is a part of that one.
   */
  amend(change: (edit: Edit) => void): void {
    if (this.#running) {
      change(this.#running);
      return;
    }
    this.cancelPreview();
    const step = this.#run("", change);
    if (step.changes.isEmpty) return;
    this.#undoable.at(-1)?.changes.append(step.changes);
    // Another order of the same shapes doesn't stand in the way of what was undone.
    if (hasNewParents(step.changes)) this.#undone = [];
    this.#notify("amend", step);
  }

  /** Shows what an edit would give while a gesture goes on. Each preview takes the place of the one before. */
  preview(label: string, change: (edit: Edit) => void): void {
    const last = this.#undoPreview();
    try {
      this.#preview = this.#run(label, change);
    } finally {
      this.#notify("preview", this.#preview, last);
    }
  }

  /** Makes what the last preview shows a step of the history. */
  commitPreview(): void {
    const step = this.#preview;
    this.#preview = undefined;
    if (step) this.#commit(step);
  }

  cancelPreview(): void {
    this.#notify("preview", this.#undoPreview());
  }

  undo(): void {
    this.cancelPreview();
    const step = this.#undoable.pop();
    if (!step) return;
    this.#undone.push(step);
    this.#repeat(step.commands.toReversed(), (command) => command.rollback?.());
    step.changes.undo();
    this.#selection = step.selectedBefore;
    this.#notify("undo", step);
  }

  redo(): void {
    this.cancelPreview();
    const step = this.#undone.pop();
    if (!step) return;
    this.#undoable.push(step);
    this.#repeat(step.commands, (command, edit) => command.execute(edit));
    step.changes.redo();
    this.#selection = step.selectedAfter;
    this.#notify("redo", step);
  }

  clearHistory(): void {
    this.#undoable = [];
    this.#undone = [];
  }

  /** The canvas itself is never selected. Within an edit, this is what is selected when it is done. */
  select(shapes: readonly Shape[]): void {
    if (this.#running) {
      this.#running.selection = [...new Set(shapes)].filter((shape) => shape?.parent);
      return;
    }
    const present = [...new Set(shapes)].filter((shape) => shape && this.shapes.find(shape.resourceId));
    const isSame =
      present.length === this.#selection.length && present.every((shape) => this.#selection.includes(shape));
    if (isSame) return;
    this.#selection = present;
    this.#options.onSelect();
  }

  /**
   * Opens a model in place of the present one. A model that can't be read, or has shapes that the stencil set lacks, is
   * refused whole: then the result says why, and the diagram stays.
   */
  load(json: DiagramJson): string | undefined {
    let edit: Edit;
    try {
      edit = this.#read(json);
    } catch (error) {
      return refusalFor(error);
    }
    this.cancelPreview();
    this.#canvas = edit.canvas;
    this.#selection = [];
    this.clearHistory();
    this.shapes.clear();
    this.#notify("load", {
      label: "Open",
      changes: edit.changes,
      commands: [],
      announced: [],
      forced: [],
      selectedBefore: [],
      selectedAfter: [],
    });
    return undefined;
  }

  /**
   * Adds copies of the shapes of a model, with new resource ids, and selects them. Where a record names a parent that is
   * there, it goes into that one. A model that doesn't fit is refused whole.
   */
  insert(label: string, json: DiagramJson, isSelected = true): Result<readonly Shape[]> {
    const { stencilSet } = this;
    const namespace = json.stencilset?.namespace;
    if (namespace && namespace !== stencilSet.namespace) {
      const names = [namespace, stencilSet.namespace];
      return failure(I18N.JSONImport.wrongSS.replace(/\{(\d)\}/g, (_, index) => names[index] ?? ""));
    }
    const takenIds = new Set(
      this.#canvas
        .getChildShapes(true)
        .flatMap((shape) => [shape.resourceId, shape.property("diagram-overrideid")]),
    );
    try {
      checkStencils(json, this.stencilSets);
      const renewed = renewResourceIds(json, provideId, (id) => takenIds.has(id));
      let added: readonly Shape[] = [];
      this.apply(label, (edit) => {
        added = addShapeObjects(edit, renewed, this.stencilSets, (id) => this.shapes.find(id));
        if (isSelected) edit.selection = added;
        edit.updateSize();
      });
      return success(added);
    } catch (error) {
      // Within another edit, what was read so far is only undone if that edit fails too.
      if (this.#running && !(error instanceof ModelError)) throw error;
      return failure(refusalFor(error));
    }
  }

  /** What a preview shows isn't part of the model yet. */
  toJson(): DiagramJson {
    const preview = this.#preview?.changes;
    preview?.undo();
    const json = writeDiagram(this.#canvas, this.stencilSet);
    preview?.redo();
    return json;
  }

  /** Builds the model on a canvas of its own. */
  #read(json: DiagramJson): Edit {
    const { keepsStructure } = this.#options;
    const canvas = this.#newCanvas(json);
    checkStencils(json, this.stencilSets);
    const edit = new Edit(canvas, this.rules, this.hooks);
    addShapeObjects(edit, json, this.stencilSets, () => undefined);
    readCanvasProperties(edit, json, keepsStructure);
    edit.resizeCanvas(canvas.bounds.include(readBounds(json.bounds) ?? canvas.bounds));
    edit.finish();
    edit.updateSize();
    return edit;
  }

  #newCanvas(json: DiagramJson): Canvas {
    const { id, stencilSet, size, apply = this.apply.bind(this) } = this.#options;
    const bounds = Bounds.at({ x: 0, y: 0 }, size);
    return new Canvas(id ?? provideId(), canvasStencil(json, stencilSet), bounds, apply);
  }

  #run(label: string, change: (edit: Edit) => void): Step {
    const selectedBefore = this.#selection;
    const edit = new Edit(this.#canvas, this.rules, this.hooks, selectedBefore);
    this.#running = edit;
    try {
      change(edit);
      for (const rule of this.editRules) rule(edit);
      edit.finish();
    } catch (error) {
      this.#repeat(edit.commands.toReversed(), (command) => command.rollback?.());
      edit.changes.undo();
      throw error;
    } finally {
      this.#running = undefined;
    }
    const { changes, commands, announced, forced, selection } = edit;
    return { label, changes, commands, announced, forced, selectedBefore, selectedAfter: selection };
  }

  #commit(step: Step): void {
    if (step.changes.isEmpty && step.commands.length === 0) {
      this.select(step.selectedAfter);
      return;
    }
    this.#selection = step.selectedAfter;
    const extended = this.#extended;
    if (extended && extended === this.#undoable.at(-1)) {
      extended.changes.append(step.changes);
      extended.commands.push(...step.commands);
      this.#notify("part", step);
      return;
    }
    this.#undoable.push(step);
    this.#undone = [];
    const commands = step.commands.length > 0 ? step.commands : [this.#commandOf(step)];
    this.#notify("edit", { ...step, commands });
  }

  /** Runs commands that keep a state of their own. What they do to the diagram counts only the first time. */
  #repeat(commands: readonly EditCommand[], run: (command: EditCommand, edit: Edit) => void): void {
    const edit = new Edit(this.#canvas, this.rules, this.hooks);
    edit.ignoreCommands();
    this.#running = edit;
    for (const command of commands) {
      try {
        if (command.rollback) run(command, edit);
      } catch (error) {
        Log.error("A command could not be undone or done again: %0", error);
      }
    }
    this.#running = undefined;
    edit.changes.undo();
  }

  /** For hosts with a history of their own. It works while the step is the next to undo or redo. */
  #commandOf(step: Step): EditCommand {
    const isNext = (steps: readonly Step[]) => !this.#running && steps.at(-1) === step;
    return {
      execute: () => isNext(this.#undone) && this.redo(),
      rollback: () => isNext(this.#undoable) && this.undo(),
    };
  }

  #undoPreview(): Step | undefined {
    const step = this.#preview;
    this.#preview = undefined;
    step?.changes.undo();
    return step;
  }

  /** Also reports the shapes of a preview that was undone. */
  #notify(kind: DiagramChange["kind"], step: Step | undefined, undone?: Step): void {
    const all = [step, undone].filter((each) => each !== undefined);
    if (all.length === 0) return;
    for (const { changes } of all) this.shapes.update(this.#canvas, changes);
    const targets = all.flatMap(({ changes }) => [...changes.targets]);
    const side = kind === "undo" ? "after" : "before";
    this.#selection = this.#selection.filter(({ resourceId }) => this.shapes.find(resourceId));
    this.#options.onChange({
      kind,
      label: step?.label ?? "",
      commands: step?.commands ?? [],
      announced: step?.announced ?? [],
      forced: step?.forced ?? [],
      shapes: new Set(targets.filter((target) => target instanceof AbstractShape)),
      previous: (target, field) => (step ? step.changes[side](target, field) : target[field]),
    });
  }
}

const hasNewParents = (changes: Changes): boolean =>
  [...changes.targets].some((target) => target instanceof Shape && changes.has(target, "parent"));

function refusalFor(error: unknown): string {
  if (error instanceof ModelError) return error.message;
  const isDamaged = error instanceof TypeError || error instanceof SyntaxError;
  if (isDamaged) Log.warn("A model can't be read: %0", error);
  return `The model can't be read. ${isDamaged ? "Parts of it are missing or damaged." : messageOf(error)}`;
}
