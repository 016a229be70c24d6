/** A modal form over a draft. It has an item manager of its own, so it leaves no model, error or undo entry behind. */
import { html } from "lit-html";
import type { JsonRecord } from "#base/json";
import type { Dialog } from "#forms/controls";
import type { JsonSchema } from "#forms/definition";
import { createFormHost, type FormHost } from "#forms/items";
import type { ControlDefinition } from "#forms/protocol";
import { DATA_SOURCE } from "../document/index.ts";
import type { ContextWith } from "../services/index.ts";

type Context = ContextWith<"designer" | "strings" | "itemManagerHelper" | "formClientAPIService">;

export interface DraftDialogSettings {
  itemId: string;
  cssClass: string;
  /** Edited in place. */
  data: JsonRecord;
  schema: JsonSchema;
  additionalSchemas?: JsonSchema[];
  /** One below the other. */
  controls: ControlDefinition[];
  buttons: ControlDefinition[];
  /** Gets the id of the pressed button, if any. An error keeps the dialog open and shows its message. */
  beforeClose?(buttonId: string | undefined): unknown;
}

export interface DraftDialog extends FormHost {
  dialog: Dialog;
  /** Resolves on closing, with the id of the pressed button. It also closes when the designer leaves the page. */
  open(title: string, style: string): Promise<string | undefined>;
}

export async function createDraftDialog(
  context: Context,
  settings: DraftDialogSettings,
): Promise<DraftDialog> {
  const { designer, itemManagerHelper, formClientAPIService } = context;
  const { itemId, data, schema, additionalSchemas, controls } = settings;
  const form = formClientAPIService.activeFormData;
  const host = createFormHost({ itemId, dataSource: DATA_SOURCE, schema, additionalSchemas });
  let pressedId: string | undefined;
  const closing = new AbortController();
  const { root: dialog, sendMessageToRuntime } = await host.itemManager.createInstanceOfDialog(
    DATA_SOURCE,
    itemId,
    { id: itemId, data },
    { id: itemId, controls: [{ type: "responsive-form-grid", numberOfColumns: 1, controls }] },
    settings.cssClass,
    schema,
    settings.buttons,
    async (_dialog, button) => {
      // The host may have loaded another form meanwhile, which must not get this draft.
      if (formClientAPIService.activeFormData === form) {
        // Escape closes a dialog without leaving the focused field.
        await dialog.commitTypedText();
        await settings.beforeClose?.(button?.config.id);
        pressedId = button?.config.id;
      }
      closing.abort();
    },
    undefined,
    ...itemManagerHelper.getFormSettings(additionalSchemas),
  );
  host.connect(sendMessageToRuntime);
  const open = (title: string, style: string) =>
    new Promise<string | undefined>((resolve) => {
      const { signal } = closing;
      const discard = () => {
        dialog.remove();
        closing.abort();
      };
      signal.addEventListener("abort", () => resolve(pressedId));
      designer?.signal.addEventListener("abort", discard, { signal });
      dialog.open(title, style);
    });
  return { ...host, dialog, open };
}

/** Asks before something is lost. True when the user has pressed the button labeled `action`. */
export async function confirmAction(
  context: Context,
  { itemId, title, text, action }: Record<"itemId" | "title" | "text" | "action", string>,
): Promise<boolean> {
  const { cancel } = context.strings.getLocalisationsForControl("general");
  const { dialog, open } = await createDraftDialog(context, {
    itemId,
    cssClass: "kzrd-confirmation-dialog",
    data: {},
    schema: { type: "object", properties: {} },
    controls: [{ type: "label", label: { text }, labelStyle: "font-size: 13px;" }],
    buttons: [createButton("confirm", action), createButton("cancel", cancel, secondary)],
  });
  dialog.headerContent = renderWarning(title, "kzr-constraint-delete-warning");
  const closed = open(title, "min-width: 448px;");
  for (const bar of [dialog.dialogHeader, dialog.dialogFooter]) bar?.style.setProperty("border", "none");
  return (await closed) === "confirm";
}

export function createButton(id: string, text: string, more?: ControlDefinition): ControlDefinition {
  return { type: "button", id, label: { text, show: true }, labelStyle: "text-align: center;", ...more };
}

/** A height that doesn't follow the rows, so that the buttons stay where they are. */
export const tallDialog = "height: max(420px, 100% - 200px); margin-top: min(50px, 5vh); align-self: start;";

export const secondary = { class: "kzr-button-secondary" };

/** For a dialog's header, which has none of the designer's style sheets. */
export function renderWarning(text: string, className: string, style = ""): unknown {
  const icon =
    "flex: none; width: 18px; height: 18px; background: var(--kzr-svg-warning) center / 18px 18px no-repeat;";
  return html`<div class=${className} .style="display: flex; align-items: center; gap: 8px; min-height: 24px; ${style}">
    <span .style=${icon}></span><label>${text}</label>
  </div>`;
}
