/** The toolbar's three ways to make a template, and the question before one is deleted. */
import { readText } from "#base/json";
import type { ControlModel } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { CanvasSelection, createSnapshot } from "../canvas/index.ts";
import { createTemplate, type DesignerContext, readDesignControls } from "../services/index.ts";
import { confirmAction, createButton, createDraftDialog, secondary } from "./draft-dialog.ts";

/**
 * Each name serves as the command's name and as the key of the dialog's title among the localized
 * texts.
 */
type Action = "addTemplate" | "saveTemplate" | "saveLayoutTemplate";

/**
 * The commands share one dialog and differ only in where the models come from. An undefined source
 * makes the dialog ask for JSON instead.
 */
export function registerTemplateCommands(context: DesignerContext, signal: AbortSignal): void {
  // Functions rather than lists, because the selection has to be read when a command is tested or
  // run, not when it is registered.
  const sources: Record<Action, (() => ControlModel[]) | undefined> = {
    addTemplate: undefined,
    saveTemplate: () => getSelectedModels(context),
    saveLayoutTemplate: () => getLayoutModels(context),
  };
  for (const action of Object.keys(sources) as Action[]) {
    const getModels = sources[action];
    // A command without a source can always run; the other two need at least one model. With only
    // plain fields selected, saveTemplate may run but saveLayoutTemplate may not.
    const canRun = () => !getModels || getModels().length > 0;
    context.commands.register(
      action,
      { canRun, run: () => openTemplateDialog(context, action, getModels?.()) },
      signal,
    );
  }
}

/** Resolves with whether the user has agreed, and the template is gone. */
export async function deleteTemplate(context: DesignerContext, name: string): Promise<boolean> {
  const { delete: action } = context.strings.getLocalisationsForControl("general");
  const settings = { itemId: "delete-template", title: action, text: name, action };
  const isConfirmed = await confirmAction(context, settings);
  // Cancel, Escape and the designer leaving the page all count as a refusal, so nothing is deleted
  // then.
  if (isConfirmed) context.templates.deleteTemplate(name);
  return isConfirmed;
}

/** The selected controls, with all that they hold. */
function getSelectedModels(context: DesignerContext): ControlModel[] {
  const controls = new CanvasSelection(context).getMovableControls();
  // Containers bring their descendants along, so the result can be longer than the selection.
  return controls.flatMap(({ id }) => context.itemManagerHelper.getAllModelsThatBelongToContainer(id));
}

/** The selected containers without their fields. A table is a field. */
function getLayoutModels(context: DesignerContext): ControlModel[] {
  return getSelectedModels(context).filter(
    ({ data }) => data.designer.isContainer && data.runtime.type !== "table",
  );
}

/** Without `models`, the dialog asks for a design's JSON text. */
async function openTemplateDialog(context: DesignerContext, action: Action, models?: ControlModel[]) {
  const texts = context.strings.getLocalisationsForControl("designerToolbox");
  // The keys double as field ids and property paths, so a renamed key must be renamed in the
  // schema and in the field calls too.
  const draft = { name: "", description: "", design: "" };
  const field = (id: string, type: string, text: string, placeholder: string): ControlDefinition => ({
    id,
    type,
    propertyPath: id,
    label: { text },
    placeholder,
  });
  const form = await createDraftDialog(context, {
    itemId: "template",
    cssClass: "kzrd-template-window",
    data: draft,
    schema: {
      type: "object",
      required: ["name"],
      properties: { name: { type: "string" }, description: { type: "string" }, design: { type: "string" } },
    },
    controls: [
      { ...field("name", "text-box", texts.name, texts.saveTemplateNamePlaceholder), required: true },
      field("description", "text-box", texts.description, texts.saveTemplateDescriptionPlaceholder),
      ...(models ? [] : [field("design", "text-area", texts.designerJSON, texts.addTemplateJSONPlaceholder)]),
    ],
    buttons: [
      createButton("ok", texts.ok),
      createButton("cancel", context.strings.getLocalisationsForControl("general").cancel, secondary),
    ],
    // The checks run from cheap to costly: the question about replacing a template comes last,
    // when name and design are known to be usable. An error at any step leaves the dialog open
    // with the input intact.
    async beforeClose(buttonId) {
      // Cancel and Escape close without checks and without saving.
      if (buttonId !== "ok") return;
      // Trimmed before it is tested and compared, so " Plan " meets an existing "Plan", and a name
      // of spaces counts as missing.
      const name = readText(draft.name).trim();
      const controls = models ?? readDesignControls(readText(draft.design));
      if (!name) throw new Error(texts.saveTemplateNamePlaceholder);
      if (!controls) throw new Error(texts.invalidDesign);
      // A refusal ends as an error as well, so the user returns to this dialog and can choose
      // another name.
      if (!(await mayUseName(context, name))) throw new Error(texts.templateExists);
      const template = models ? createSnapshot(context, models) : createTemplate("", "", controls);
      // The name and description follow the spread, so they replace those the template was created
      // with.
      context.templates.saveTemplate({ ...template, name, description: readText(draft.description) });
    },
  });
  // The returned button id isn't needed, since saving has already happened in beforeClose.
  await form.open(texts[action], "width: 480px;");
}

/** The name is free, or the user agrees to replace its template. */
async function mayUseName(context: DesignerContext, name: string): Promise<boolean> {
  // The match is exact: "Plan" and "plan" are two templates.
  if (!context.templates.loadTemplates().some((template) => template.name === name)) return true;
  const { replaceTemplate, templateExists } = context.strings.getLocalisationsForControl("designerToolbox");
  // Opens over the template dialog, which stays open while its beforeClose waits for the answer.
  return confirmAction(context, {
    itemId: "replace-template",
    title: replaceTemplate,
    text: templateExists,
    action: replaceTemplate,
  });
}
