import { type ControlModel, deepCopy, type FormDefinition, mergeObjects } from "#forms/definition";
import { getCanvasModels } from "./controls.ts";
import type { FormDocument } from "./form-document.ts";
import { rebuildFormSchema } from "./form-schema.ts";
import { getDefaultLocale } from "./record.ts";
import { buildDefaultLocaleLocalizationObject, getFormSchemaTexts, processControl } from "./texts.ts";

/** Writes the current design, form schemas and texts into the record. */
export function setActiveForm(form: FormDocument): FormDefinition | undefined {
  const { record } = form;
  if (!record) return undefined;
  const models = getCanvasModels(form);
  // A design without a canvas can't be edited, and stays as it is.
  if (models.length === 0) return record;
  buildDefaultLocaleLocalizationObject(form, models);
  const controls = deepCopy(models);
  for (const { data } of controls) processControl(form, data, getDefaultLocale(form));
  record.content.design = { controls };
  record.content = rebuildFormSchema(form, record.content);
  setLocalizationsInActiveForm(form, record, controls);
  return record;
}

/** Texts that don't show stay in memory for undo, but aren't stored: those of deleted controls, and replaced placeholders. */
function setLocalizationsInActiveForm(
  form: FormDocument,
  { content }: FormDefinition,
  controls: ControlModel[],
): void {
  const overlays = { ...content.localizations };
  for (const locale of new Set([...Object.keys(form.texts), ...Object.keys(overlays)])) {
    const used = controls.flatMap(({ id, data }) => {
      const texts = form.texts[locale]?.[id] ?? {};
      const own = mergeObjects(getFormSchemaTexts(form, data, locale), deepCopy(texts));
      if (data.runtime.useDefaultPlaceholder) delete own.placeholder;
      return Object.keys(own).length > 0 ? [[id, own]] : [];
    });
    const design = used.length > 0 ? Object.fromEntries(used) : undefined;
    overlays[locale] = deepCopy({ ...overlays[locale], design });
  }
  const filled = Object.entries(overlays).filter(([, overlay]) => Object.keys(overlay).length > 0);
  if (filled.length > 0) content.localizations = Object.fromEntries(filled);
  else delete content.localizations;
}
