/** What a form must be before the client uses it, and how one from outside becomes so. */
import { isRecord } from "#base/json";
import { type DesignControl, type FormDefinition, FormsCommon, isValidObject } from "#forms/definition";
import { preprocessFormDefinition } from "./preprocessor.ts";

export function requireUsableForm(form: FormDefinition): FormDefinition {
  const design = form.content?.design;
  const hasControls =
    FormsCommon.isValidDesign(design) &&
    design.controls.every((model) => isRecord(model?.data?.runtime) && isRecord(model.data.designer));
  if (!hasControls) throw new Error("Invalid form design");
  if (!isValidObject(form.content.schema)) throw new Error("Invalid form schema");
  return form;
}

/** In place: wraps the bare controls of an old design in models, and rewrites the schemas into the dialect. */
export function convertToCurrentForm(form: FormDefinition): FormDefinition {
  const { content } = form;
  if (content?.design && FormsCommon.isOldDesign(content.design)) {
    const controls = content.design.controls.filter(isRecord) as unknown as DesignControl[];
    content.design = { controls: controls.map(FormsCommon.toModel) };
    content.designSchemaId = FormsCommon.designSchemaId;
  }
  preprocessFormDefinition(form);
  return form;
}
