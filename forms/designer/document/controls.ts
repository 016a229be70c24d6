/**
 * The controls of the form. The design is what hangs below the canvas. A control joins and leaves it by a change of
 * "runtime.parentId", and its model stays until another form is loaded, so that undo can bring it back.
 */
import { type ControlModel, type DesignControl, FormsCommon } from "#forms/definition";
import type { FormDocument } from "./form-document.ts";

/** Those in the design, and the deleted ones that undo may bring back. */
export function getAllControlModels({ itemManager }: FormDocument): ControlModel[] {
  return FormsCommon.getAllControlModels(itemManager.models);
}

/** The live record: what is written into it is written into the design, though not into the history. */
export function getConfig({ itemManager }: FormDocument, controlId: string): DesignControl | undefined {
  return FormsCommon.getAllControlModels([itemManager.models[controlId]])[0]?.data;
}

export function getParentConfig(form: FormDocument, config: DesignControl): DesignControl | undefined {
  return getConfig(form, config.runtime.parentId);
}

/** The direct children; panels and table columns in the order of their index. */
export function getConfigsByParentId(form: FormDocument, parentId: string): DesignControl[] {
  const panelIndex = ({ runtime }: DesignControl) => Number(runtime.panelIndex) || 0;
  return getAllControlModels(form)
    .map((model) => model.data)
    .filter((config) => config.runtime.parentId === parentId)
    .sort((a, b) => panelIndex(a) - panelIndex(b));
}

/** The container, then its descendants. */
export function getAllModelsThatBelongToContainer(
  { itemManager }: FormDocument,
  containerId: string | undefined,
): ControlModel[] {
  return FormsCommon.getAllModelsThatBelongToContainer(itemManager.models, containerId);
}

export function getCanvasIds(form: FormDocument): string[] {
  return getAllControlModels(form)
    .filter((model) => model.data.runtime.type === "canvas")
    .map((model) => model.id);
}

/** The design: the canvas and all that hangs below it. */
export function getCanvasModels(form: FormDocument): ControlModel[] {
  return getAllModelsThatBelongToContainer(form, getCanvasIds(form)[0]);
}

export function getAllModelsThatHasSamePropertyPath(
  form: FormDocument,
  propertyPath: string,
): ControlModel[] {
  return getCanvasModels(form).filter((model) => model.data.runtime.propertyPath === propertyPath);
}
