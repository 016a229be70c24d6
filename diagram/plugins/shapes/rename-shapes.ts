import { CONFIG, type FigureLabel, getDistancePointToPoint, type Point, type Property } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { Shape } from "#diagram/shapes";
import { openLabelField } from "./label-field.ts";

const editableTypes: readonly string[] = [
  CONFIG.TYPE_STRING,
  CONFIG.TYPE_COMPLEXSTRING,
  CONFIG.TYPE_EXPRESSION,
  CONFIG.TYPE_DATASOURCE,
];

interface LabelEditing {
  /** Writes text that is being typed into the shape, and leaves its field open. */
  commit(): void;
}

/** Lets users type into the labels of shapes: with a double click, F2 or just by typing. */
export const renameShapes: Plugin<LabelEditing> = {
  name: "DIAGRAM.Plugins.RenameShapes",
  start(editor) {
    const { view, signal } = editor;
    let commit = () => {};
    const rename = (shape: Shape, pointer?: Point) => {
      commit = openField(editor, shape, pointer) ?? commit;
    };
    editor.registerOnEvent("dblclick", (event, shape) => {
      if (shape instanceof Shape) rename(shape, editor.eventCoordinates(event));
    });
    editor.addCommand({
      id: "rename",
      label: "Rename",
      keys: ["F2"],
      canRun: ({ selection: [first] }) => first !== undefined && labelsOf(first).length > 0,
      run: ({ selection: [first] }) => first && rename(first),
    });
    // The field takes the focus before the key's character arrives, and so receives it.
    const type = (event: KeyboardEvent) => {
      const {
        selection: [first, ...others],
      } = editor;
      const isText =
        event.key.length === 1 && event.key !== " " && !event.ctrlKey && !event.metaKey && !event.altKey;
      const isFree = event.target === view.element && !event.defaultPrevented;
      if (isText && isFree && first && others.length === 0) rename(first);
    };
    view.element.addEventListener("keydown", type, { signal });
    return { commit: () => commit() };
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
        refToView.includes(label.id) && directlyEditable && !readonly && editableTypes.includes(type),
    );
    return property ? [{ label, property }] : [];
  });

/**
 * Opens the field of a label; of several, the one nearest to the pointer.
 *
 * @returns commits the text; undefined if no label can be edited
 */
function openField(editor: Editor, shape: Shape, pointer?: Point): (() => void) | undefined {
  const { view } = editor;
  view.scrollTo(shape);
  const [nearest] = labelsOf(shape)
    .flatMap(({ label, property }) => {
      const place = view.labelPlace(shape, label.id);
      return place
        ? [{ property, place, offset: pointer ? getDistancePointToPoint(place.at, pointer) : 0 }]
        : [];
    })
    .sort((a, b) => a.offset - b.offset);
  if (!nearest) return undefined;
  const {
    property: { key },
    place,
  } = nearest;
  const text = () => `${shape.property(key) ?? ""}`;
  return openLabelField(editor, {
    shape,
    place,
    text: text(),
    write(typed) {
      const isThere = editor.diagram.shapes.find(shape.resourceId) === shape;
      if (typed === text() || !isThere) return;
      editor.apply("Rename shape", (edit) => {
        edit.setProperty(shape, key, typed);
        edit.selection = [shape];
      });
    },
  });
}
