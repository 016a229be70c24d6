// The tables' dialogs are built for one use, from the fields below.

import type { HtmlEditor } from "#richtext/core";
import {
  createDivElement,
  createInputElement,
  createSelectElement,
  createSpanElement,
  createTaggedElement,
  EditorPopup,
  type EditorPopupOptions,
} from "#richtext/ui";

export interface Choice {
  value: string;
  label: string;
}

/**
 * The open dialogs of each editor, for `destroyDialogs`. The weak keys don't keep an editor alive.
 */
const dialogsByEditor = new WeakMap<HtmlEditor, Set<EditorPopup>>();

/** Shows a popup that is destroyed when it closes. */
export function openDialog(editor: HtmlEditor, options: EditorPopupOptions): EditorPopup {
  const dialogs = dialogsByEditor.get(editor) ?? new Set();
  // Reads `dialog`, which is assigned only once the constructor below has returned, so it can't
  // run before that.
  const onClose = () => {
    dialogs.delete(dialog);
    dialog.destroy();
  };
  // `onClose` comes after the spread and so replaces one given in the options.
  const dialog = new EditorPopup(editor, { ...options, onClose });
  dialogsByEditor.set(editor, dialogs.add(dialog));
  dialog.show();
  return dialog;
}

/**
 * For an editor that goes away with dialogs still open. Without any, it does nothing.
 */
export function destroyDialogs(editor: HtmlEditor): void {
  for (const dialog of dialogsByEditor.get(editor) ?? []) dialog.destroy();
  dialogsByEditor.delete(editor);
}

export interface SettingsDialog {
  title: string;
  className: string;
  contentId: string;
  /** The fields by the heading of their section. */
  sections: [heading: string, ...fields: HTMLElement[]][];
  /**
   * Apply runs only this. To close the dialog as well, the caller can hide the popup that
   * `openSettingsDialog` returns.
   */
  onApply(): void;
}

export function openSettingsDialog(editor: HtmlEditor, settings: SettingsDialog): EditorPopup {
  const { title, className, contentId, sections, onApply } = settings;
  const content = createDivElement("space-y-4");
  for (const [heading, ...fields] of sections) {
    const section = createTaggedElement("fieldset", "table-settings-section");
    section.append(createTaggedElement("legend", "font-semibold mb-2", heading), ...fields);
    content.append(section);
  }
  const dialog = openDialog(editor, {
    title,
    className,
    items: [{ type: "custom", id: contentId, content }],
    buttons: [
      { label: editor.t("Apply"), variant: "primary", onClick: onApply },
      { label: editor.t("Cancel"), onClick: () => dialog.hide() },
    ],
  });
  return dialog;
}

/** Makes labeled controls that show and change the values of one record. A value changes only when the user edits it. */
export function fieldsOf<Key extends string>(values: { [key in Key]?: string }) {
  const store = (key: Key) => (value: string) => {
    values[key] = value;
  };
  // The name lets a control be found by its key.
  const named = (key: Key, control: HTMLElement) => Object.assign(control, { name: key });
  return {
    select(label: string, key: Key, choices: readonly Choice[]) {
      // An unset value shows the first choice, but the record stays without it until the user
      // changes the selection.
      const select = createSelectElement(choices, values[key] ?? choices[0]?.value, store(key));
      return labeled(label, named(key, select));
    },
    text(label: string, key: Key, placeholder: string) {
      return labeled(label, named(key, createInputElement("text", placeholder, values[key], store(key))));
    },
    color(label: string, key: Key, whenUnset = "#000000") {
      // `||` lets an empty string count as unset too.
      const shown = toHexColor(values[key] || whenUnset);
      return labeled(label, named(key, createInputElement("color", "", shown, store(key))));
    },
  };
}

export function createCheckbox(label: string, checked: boolean, onChange: (checked: boolean) => void) {
  const box = Object.assign(createTaggedElement("input", "form-checkbox"), { type: "checkbox", checked });
  // Fires for the user's changes only. Code that sets `box.checked` must update its own state.
  box.addEventListener("change", () => onChange(box.checked));
  const text = createSpanElement("text-sm", label);
  const element = createTaggedElement("label", "flex items-center gap-2 cursor-pointer");
  element.append(box, text);
  return { element, box, text };
}

/**
 * The control lies inside its label, which ties the two together without an id.
 */
export function labeled(label: string, control: HTMLElement): HTMLElement {
  const element = createTaggedElement("label", "block text-sm");
  element.append(createSpanElement("block font-medium text-gray-700 mb-1", label), control);
  return element;
}

/** A color input takes only "#rrggbb", the form in which a canvas reports any opaque color. */
function toHexColor(color: string): string {
  const context = document.createElement("canvas").getContext("2d");
  if (!context) return color;
  // A canvas reports translucent colors as "rgba(…)", so the alpha is cut off first: "rgba(255, 0,
  // 0, 0.5)" becomes "rgb(255, 0, 0)" and is read back as "#ff0000". A color it can't parse is
  // ignored, which leaves its initial black.
  context.fillStyle = color.replace(/^rgba\((.*),[^,]*\)$/, "rgb($1)");
  return context.fillStyle;
}
