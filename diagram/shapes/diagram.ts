import { newId } from "#base/id";
import { Bounds, type Size, type StencilSet } from "#diagram/core";
import { Canvas } from "./canvas.ts";
import type { Changes } from "./changes.ts";
import { Edit, type LayoutRule } from "./edit.ts";
import type { DiagramJson } from "./model-json.ts";
import { findUnsupported, readBounds, readCanvasProperties, readShapes } from "./model-reader.ts";
import { writeDiagram } from "./model-writer.ts";
import { renewResourceIds } from "./renew-ids.ts";
import { AbstractShape, type Shape } from "./shape.ts";
import { ShapeIndex } from "./shape-index.ts";

/** A new name for a shape in the model. */
export const newResourceId = (): string => `sid-${newId().toUpperCase()}`;

/** What happened to the diagram, told once after each edit, undo and redo. */
export interface DiagramChange {
  /** A preview shows a gesture under way, which may still be taken back. */
  readonly kind: "load" | "edit" | "undo" | "redo" | "preview";
  readonly label: string;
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
}

export interface DiagramOptions {
  readonly stencilSet: StencilSet;
  /** Of the drawing area; it grows to hold the shapes of a model. */
  readonly size: Size;
  /** Names the canvas in the model. */
  readonly id?: string | undefined;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  onChange(change: DiagramChange): void;
  onSelect(): void;
}

/**
 * The document of an editor: a canvas with its shapes, the selection and the history. It needs no page.
 *
 * Nothing changes but through `apply`, so undo, the unsaved mark and all change events have one source.
 */
export class Diagram {
  readonly stencilSet: StencilSet;
  readonly shapes = new ShapeIndex();
  /** By the names under which stencils ask for them. */
  readonly layoutRules = new Map<string, LayoutRule>();
  /** Run in order after the change of every edit, before the layout rules. Loading a model doesn't run them. */
  readonly editRules: ((edit: Edit) => void)[] = [];
  readonly #options: DiagramOptions;
  #canvas: Canvas;
  #selection: readonly Shape[] = [];
  #undoable: Step[] = [];
  #undone: Step[] = [];
  #running: Edit | undefined;
  #preview: Step | undefined;

  constructor(options: DiagramOptions) {
    this.#options = options;
    this.stencilSet = options.stencilSet;
    this.#canvas = this.#newCanvas();
  }

  get canvas(): Canvas {
    return this.#canvas;
  }

  get selection(): readonly Shape[] {
    return this.#selection;
  }

  /** The name of the edit that `undo` would take back. */
  get undoLabel(): string | undefined {
    return this.#undoable.at(-1)?.label;
  }

  get redoLabel(): string | undefined {
    return this.#undone.at(-1)?.label;
  }

  /** Tells whether the diagram is as it was at some moment: two equal marks mean that nothing differs. */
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
    this.#keep(this.#run(label, change));
  }

  /** Shows what an edit would give while a gesture goes on. Each preview takes the place of the one before. */
  preview(label: string, change: (edit: Edit) => void): void {
    const last = this.#takeBackPreview();
    try {
      this.#preview = this.#run(label, change);
    } finally {
      this.#announce("preview", this.#preview, last);
    }
  }

  /** Makes what the last preview shows a step of the history. */
  commitPreview(): void {
    const step = this.#preview;
    this.#preview = undefined;
    if (step) this.#keep(step);
  }

  cancelPreview(): void {
    this.#announce("preview", this.#takeBackPreview());
  }

  undo(): void {
    this.cancelPreview();
    const step = this.#undoable.pop();
    if (!step) return;
    this.#undone.push(step);
    step.changes.undo();
    this.#selection = step.selectedBefore;
    this.#announce("undo", step);
  }

  redo(): void {
    this.cancelPreview();
    const step = this.#undone.pop();
    if (!step) return;
    this.#undoable.push(step);
    step.changes.redo();
    this.#selection = step.selectedAfter;
    this.#announce("redo", step);
  }

  clearHistory(): void {
    this.#undoable = [];
    this.#undone = [];
  }

  /** The canvas itself is never selected. */
  select(shapes: readonly Shape[]): void {
    const present = [...new Set(shapes)].filter(({ resourceId }) => this.shapes.find(resourceId));
    const isSame =
      present.length === this.#selection.length && present.every((shape) => this.#selection.includes(shape));
    if (isSame) return;
    this.#selection = present;
    this.#options.onSelect();
  }

  /**
   * Opens a model in place of the present one. A model with shapes that the stencil set doesn't offer is refused
   * whole: then the result says why, and the diagram stays.
   */
  load(json: DiagramJson): string | undefined {
    const problem = findUnsupported(json, this.stencilSet);
    if (problem) return problem;
    this.cancelPreview();
    const canvas = this.#newCanvas();
    const edit = new Edit(canvas, this.stencilSet.rules, this.layoutRules);
    readShapes(edit, json, this.stencilSet, () => undefined);
    readCanvasProperties(edit, json, this.#options.keepsStructure);
    edit.resizeCanvas(canvas.bounds.include(readBounds(json.bounds) ?? canvas.bounds));
    edit.finish();
    this.#canvas = canvas;
    this.#selection = [];
    this.clearHistory();
    this.shapes.clear();
    this.#announce("load", { label: "Open", changes: edit.changes, selectedBefore: [], selectedAfter: [] });
    return undefined;
  }

  /**
   * Adds copies of the shapes of a model, under new names, and selects them. Where a record names a parent that is
   * there, it goes into that one. A model that doesn't fit is refused whole: then the result says why.
   */
  insert(label: string, json: DiagramJson): string | undefined {
    const { stencilSet } = this;
    const namespace = json.stencilset?.namespace;
    if (namespace && namespace !== stencilSet.namespace) {
      return `The stencil set of the imported file (${namespace}) does not match to the loaded stencil set (${stencilSet.namespace}).`;
    }
    const problem = findUnsupported(json, stencilSet);
    if (problem) return problem;
    const takenIds = new Set(
      [...this.#canvas.descendants()].flatMap((shape) => [
        shape.resourceId,
        shape.property("diagram-overrideid"),
      ]),
    );
    const renewed = renewResourceIds(json, newResourceId, (id) => takenIds.has(id));
    this.apply(label, (edit) => {
      edit.selection = readShapes(edit, renewed, stencilSet, (id) => this.shapes.find(id));
    });
    return undefined;
  }

  /** What a preview shows isn't part of the model yet. */
  toJson(): DiagramJson {
    const preview = this.#preview?.changes;
    preview?.undo();
    const json = writeDiagram(this.#canvas, this.stencilSet.namespace);
    preview?.redo();
    return json;
  }

  #newCanvas(): Canvas {
    const { id, stencilSet, size } = this.#options;
    return new Canvas(id ?? newResourceId(), stencilSet.root, Bounds.at({ x: 0, y: 0 }, size));
  }

  #run(label: string, change: (edit: Edit) => void): Step {
    const selectedBefore = this.#selection;
    const edit = new Edit(this.#canvas, this.stencilSet.rules, this.layoutRules, selectedBefore);
    this.#running = edit;
    try {
      change(edit);
      for (const rule of this.editRules) rule(edit);
      edit.finish();
    } catch (error) {
      edit.changes.undo();
      throw error;
    } finally {
      this.#running = undefined;
    }
    return { label, changes: edit.changes, selectedBefore, selectedAfter: edit.selection };
  }

  #keep(step: Step): void {
    if (step.changes.isEmpty) {
      this.select(step.selectedAfter);
      return;
    }
    this.#undoable.push(step);
    this.#undone = [];
    this.#selection = step.selectedAfter;
    this.#announce("edit", step);
  }

  #takeBackPreview(): Step | undefined {
    const step = this.#preview;
    this.#preview = undefined;
    step?.changes.undo();
    return step;
  }

  /** Also tells of the shapes of a preview that was taken back. */
  #announce(kind: DiagramChange["kind"], step: Step | undefined, takenBack?: Step): void {
    const all = [step, takenBack].filter((each) => each !== undefined);
    if (all.length === 0) return;
    for (const { changes } of all) this.shapes.update(this.#canvas, changes);
    const targets = all.flatMap(({ changes }) => [...changes.targets]);
    const side = kind === "undo" ? "after" : "before";
    this.#selection = this.#selection.filter(({ resourceId }) => this.shapes.find(resourceId));
    this.#options.onChange({
      kind,
      label: step?.label ?? "",
      shapes: new Set(targets.filter((target) => target instanceof AbstractShape)),
      previous: (target, field) => (step ? step.changes[side](target, field) : target[field]),
    });
  }
}
