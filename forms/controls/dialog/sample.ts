/*
 * Builds a page form with two buttons and a label, and a dialog that holds a second form with its
 * own item manager and data source. A press on the page calls `afterPressCallback`, which opens
 * the dialog. When the dialog closes, its interceptor writes the pressed button into `outcome`,
 * and the label shows it.
 */
import { createFormHost } from "#forms/items";
import { ThemeManager } from "#forms/themes";
import type { ControlElement } from "../core/index.ts";
import { field, type SampleForm } from "../sample/sample-form.ts";
import type { Dialog } from "./dialog.ts";

const schema = { type: "object", properties: { reason: { type: "string" }, note: { type: "string" } } };

/** Opens a dialog with a form of its own, in the theme and language of `opener`. */
export async function openSampleDialog(
  opener: ControlElement,
  closeInterceptor: Dialog["closeInterceptor"],
  slideIn = "",
) {
  const { itemManager, itemId, dataSource, connect } = createFormHost({ schema, dataSource: "dialog" });
  const controls = [
    field("text-box", "reason", "Reason"),
    field("text-area", "note", "Note to the customer"),
  ];
  const buttons = [
    { type: "button", id: "reject", label: { text: "Reject" } },
    { type: "button", id: "cancel", label: { text: "Cancel" }, class: "kzr-button-secondary" },
  ];
  const { root: dialog, sendMessageToRuntime } = await itemManager.createInstanceOfDialog(
    dataSource,
    itemId,
    { id: itemId, data: { reason: "", note: "" } },
    { id: "dialog", controls: [{ type: "responsive-form-grid", numberOfColumns: 1, controls }] },
    undefined,
    schema,
    buttons,
    closeInterceptor,
    undefined,
    [],
    opener.dataTheme,
    opener.dataLocale,
    "./",
    { currentLocale: opener.dataLocale },
    {},
    ThemeManager.getThemes(),
  );
  // `connect` takes the sender that `createInstanceOfDialog` returns, so it can't run before that
  // call has finished.
  connect(sendMessageToRuntime);
  // An empty `slideIn` names no side, so the dialog appears without sliding.
  dialog.open("Reject claim", "width: 440px;", slideIn);
  return dialog;
}

export const dialogSample: SampleForm = {
  schema: { type: "object", properties: { outcome: { type: "string" } } },
  prepare(root, { itemManager, itemId }) {
    // Escape and the close button pass no button, which gives "Closed by: no button". Reject
    // passes itself, which gives "Closed by: Reject".
    const showOutcome = (_dialog: Dialog, button?: ControlElement) =>
      itemManager.setValue(
        "outcome",
        `Closed by: ${button?.getAriaLabel() ?? "no button"}`,
        {},
        true,
        itemId,
      );
    // `side` is the `name` of the pressed button. "Open a dialog" has none, so the default ""
    // opens it in place, while "right" slides it in.
    itemManager.afterPressCallback = (side) => openSampleDialog(root, showOutcome, side);
  },
  controls: [
    { type: "button", id: "open", label: { text: "Open a dialog" } },
    {
      type: "button",
      id: "slide",
      name: "right",
      label: { text: "Slide in a dialog" },
      class: "kzr-button-secondary",
    },
    field("label", "outcome", ""),
  ],
};
