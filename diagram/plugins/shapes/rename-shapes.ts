import { distance, type FigureLabel, type Point, type Property } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import type { Shape } from "#diagram/shapes";
import { openLabelField } from "./label-field.ts";

const editableTypes = new Set(["string", "complexstring", "expression", "datasource"]);

/** Lets users type into the labels of shapes: with a double click, F2 or just by typing. */
export const renameShapes: Plugin = {
  name: "DIAGRAM.Plugins.RenameShapes",
  start(editor) {
    const { events, view, signal } = editor;
    events.on("dblclick", ({ shape, point }) => shape && rename(editor, shape, point));
    editor.addCommand({
      id: "rename",
      label: "Rename",
      keys: ["F2"],
      canRun: ({ selection: [first] }) => first !== undefined && labelsOf(first).length > 0,
      run: ({ selection: [first] }) => first && rename(editor, first),
    });
    // The field takes the focus before the key's character arrives, and so receives it.
    const type = (event: KeyboardEvent) => {
      const {
        selection: [first, ...others],
      } = editor;
      const isText =
        event.key.length === 1 && event.key !== " " && !event.ctrlKey && !event.metaKey && !event.altKey;
      const isFree = event.target === view.element && !event.defaultPrevented;
      if (isText && isFree && first && others.length === 0) rename(editor, first);
    };
    view.element.addEventListener("keydown", type, { signal });
  },
};

interface EditableLabel {
  readonly label: FigureLabel;
  readonly property: Property;
}

/** The labels that show a text which users may change. */
const labelsOf = ({ stencil }: Shape): EditableLabel[] =>
  stencil.figure.labels.flatMap((label) => {
    const property = stencil.shownProperties.find(
      ({ refToView, directlyEditable, readonly, type }) =>
        refToView.includes(label.id) && directlyEditable && !readonly && editableTypes.has(type),
    );
    return property ? [{ label, property }] : [];
  });

/** Of several labels, the one nearest to the pointer. */
function rename(editor: Editor, shape: Shape, pointer?: Point): void {
  const { view } = editor;
  view.scrollTo(shape);
  const [nearest] = labelsOf(shape)
    .flatMap(({ label, property }) => {
      const place = view.labelPlace(shape, label.id);
      return place ? [{ property, place, offset: pointer ? distance(place.at, pointer) : 0 }] : [];
    })
    .sort((a, b) => a.offset - b.offset);
  if (!nearest) return;
  const {
    property: { key },
    place,
  } = nearest;
  const text = `${shape.property(key) ?? ""}`;
  openLabelField(editor, {
    shape,
    place,
    text,
    close(typed) {
      const isThere = editor.diagram.shapes.find(shape.resourceId) === shape;
      if (typed === undefined || typed === text || !isThere) return;
      editor.apply("Rename shape", (edit) => {
        edit.setProperty(shape, key, typed);
        edit.selection = [shape];
      });
    },
  });
}
