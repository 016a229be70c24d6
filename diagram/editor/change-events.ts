import { type DiagramChange, Shape } from "#diagram/shapes";
import type { Editor } from "./editor.ts";
import type { EditorEvent } from "./events.ts";

/** Raises the events of all that an edit, an undo, a redo or a new model has changed. */
export function raiseChangeEvents(editor: Editor, change: DiagramChange): void {
  // What listeners change at once belongs to the edit, whose commands are told last.
  if (change.kind === "edit") editor.diagram.extendStep(() => raiseShapeEvents(editor, change));
  else raiseShapeEvents(editor, change);
  const { label, commands } = change;
  if (change.kind === "edit") editor.handleEvents({ type: "executeCommands", label, commands });
  if (change.kind === "undo") editor.handleEvents({ type: "undo.rollback", label });
  if (change.kind === "redo") editor.handleEvents({ type: "undo.execute", label });
}

function raiseShapeEvents(editor: Editor, change: DiagramChange): void {
  for (const shape of change.shapes) {
    if (!(shape instanceof Shape)) continue;
    const parent = change.previous(shape, "parent");
    // A shape that only moves to another parent isn't removed.
    if (parent && !shape.parent) editor.handleEvents({ type: "shaperemoved", shape, parent });
    if (shape.parent && shape.parent !== parent) editor.handleEvents({ type: "shapeadded", shape });
    raisePropertyEvents(editor, shape, change);
  }
  const isDone = ["edit", "part", "redo"].includes(change.kind);
  for (const type of isDone ? change.announced : []) editor.handleEvents({ type } as EditorEvent);
}

/** By event, the shapes whose new values have led to it through the answers of listeners. */
const causes = new WeakMap<object, ReadonlySet<Shape>>();

function raisePropertyEvents(editor: Editor, shape: Shape, { previous, forced }: DiagramChange): void {
  const values = previous(shape, "properties");
  const earlier = editor.heardEvent && causes.get(editor.heardEvent);
  // Listeners that answer each other's values would hear of that, and so on without end.
  if (values === shape.properties || earlier?.has(shape)) return;
  for (const [name, value] of shape.properties) {
    const oldValue = values.get(name);
    if (value === oldValue && !forced.some((one) => one.shape === shape && one.key === name)) continue;
    const event = { type: "propertyChanged", elements: [shape], name, value, oldValue } as const;
    causes.set(event, new Set(earlier).add(shape));
    editor.handleEvents(event, shape);
  }
}
