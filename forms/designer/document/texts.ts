/** The texts that controls show in each form locale. */
import {
  type ControlModel,
  type DesignControl,
  getNestedProperty,
  isValidPropertyName,
  type JsonSchema,
  type LocalizationObject,
} from "#forms/definition";
import { getParentConfig } from "./controls.ts";
import type { FormDocument } from "./form-document.ts";
import {
  extractLocalizedPropertyFromSchemaPropertyObject,
  extractPropertyValueInDesignControlObject,
  getOwnTexts,
  getTextKey,
  type LocalizableKey,
  removeLocalizedDesignProperty,
  setLocalizedDesignProperty,
  type TextKey,
} from "./localizable-texts.ts";
import { getComputedPlaceholder } from "./placeholders.ts";
import { getLocalizedFormSchemaProperty, getSchemasForPropertyFromAnyWhere } from "./properties.ts";
import {
  getCurrentFormLocale,
  getDefaultLocale,
  getLocalizedSchemaPropertyObject,
  getSupportedLocales,
} from "./record.ts";

export const controlsWithNoLocalizations = ["canvas", "form-container", "responsive-form-grid"];

/** From the control's design texts, the form schema or the model schema; failing those, in the default locale. */
export function findText(
  form: FormDocument,
  locale: string,
  { id, runtime }: DesignControl,
  key: TextKey,
): string | undefined {
  return findLocalizedValue(form, locale, runtime.propertyPath, id, key) as string | undefined;
}

export function findLocalizedValue(
  form: FormDocument,
  locale: string,
  path: string,
  id: string,
  key: LocalizableKey,
): unknown {
  const inSchema = (property?: JsonSchema) => extractLocalizedPropertyFromSchemaPropertyObject(property, key);
  const search = (locale: string) =>
    extractPropertyValueInDesignControlObject(form.texts[locale]?.[id], key) ??
    inSchema(getLocalizedFormSchemaProperty(form, locale, path)) ??
    inSchema(getLocalizedSchemaPropertyObject(form, locale, path));
  return search(locale) ?? search(getDefaultLocale(form));
}

/** The locale's value, else the default locale's, else that of the schemas themselves. */
export function getLocalisedPropertyValueFromAnyWhere(
  form: FormDocument,
  propertyPath: string,
  locale: string,
  config: DesignControl,
  key: LocalizableKey,
  schemas = getSchemasForPropertyFromAnyWhere(form, propertyPath, config),
): unknown {
  return (
    findLocalizedValue(form, locale, propertyPath, config.id, key) ??
    extractLocalizedPropertyFromSchemaPropertyObject(schemas.formSchemaProperty, key) ??
    extractLocalizedPropertyFromSchemaPropertyObject(schemas.modelSchemaProperty, key)
  );
}

/** Texts that a property of the form itself says. A form that is filled in finds them only among the design texts. */
export function getFormSchemaTexts(
  form: FormDocument,
  control: DesignControl,
  locale: string,
): LocalizationObject {
  const property = getLocalizedFormSchemaProperty(form, locale, control.runtime.propertyPath);
  const texts: LocalizationObject = {};
  for (const [key] of property ? getLocalizableTexts(form, control) : []) {
    const text = extractLocalizedPropertyFromSchemaPropertyObject(property, key);
    if (typeof text === "string") setLocalizedDesignProperty(key, texts, text);
  }
  return texts;
}

/** Of the form containers, only a tab's or accordion's panel has a text that users see: its title. */
export function getLocalizableTexts(
  form: FormDocument,
  control: DesignControl,
): [key: TextKey, text: string][] {
  const texts = getOwnTexts(control);
  if (!controlsWithNoLocalizations.includes(control.runtime.type)) return texts;
  const parentType = getParentConfig(form, control)?.runtime.type;
  const isPanel = parentType === "tabs" || parentType === "accordion";
  return isPanel ? texts.filter(([key]) => key === "title.text") : [];
}

/** Writes the locale's texts into the control. */
export function processControl(form: FormDocument, control: DesignControl, locale: string): void {
  const pattern = control.runtime.useDefaultPlaceholder
    ? getComputedPlaceholder(form, control, locale)
    : undefined;
  if (pattern) control.runtime.placeholder = pattern;
  for (const [key, own] of getLocalizableTexts(form, control))
    setLocalizedDesignProperty(key, control.runtime, findText(form, locale, control, key) ?? own);
}

// Recording

export function updateLocalizableProperty(
  { texts }: FormDocument,
  key: TextKey,
  controlId: string,
  text: string,
  locale: string,
): void {
  if (!isValidPropertyName(controlId) || !isValidPropertyName(locale)) return;
  texts[locale] ??= {};
  texts[locale][controlId] ??= {};
  setLocalizedDesignProperty(key, texts[locale][controlId], text);
}

export function removeLocalizableProperty(
  { texts }: FormDocument,
  key: TextKey,
  controlId: string,
  locale: string,
): void {
  const own = texts[locale]?.[controlId];
  if (!own) return;
  removeLocalizedDesignProperty(key, own);
  if (Object.keys(own).length === 0) delete texts[locale]?.[controlId];
}

/** Records the control's own texts as its texts in the locale. */
export function processControlLocalization(form: FormDocument, { data }: ControlModel, locale: string): void {
  for (const [key, text] of getLocalizableTexts(form, data))
    updateLocalizableProperty(form, key, data.id, text, locale);
}

/** Records the texts that the default locale has no entry for yet, such as those of new controls. */
export function buildDefaultLocaleLocalizationObject(
  form: FormDocument,
  models: readonly ControlModel[],
): void {
  const locale = getDefaultLocale(form);
  for (const { data } of models) {
    if (data.runtime.useDefaultPlaceholder) forgetComputedPlaceholders(form, data);
    for (const [key, text] of getLocalizableTexts(form, data))
      if (findText(form, locale, data, key) === undefined) recordText(form, data, key, text, locale);
  }
}

/**
 * Records a text that the control shows in the current locale as its text in `locale`. A pattern for dates or
 * numbers, which a control keeps when it no longer uses the default placeholder, is another one in each locale.
 */
function recordText(
  form: FormDocument,
  control: DesignControl,
  key: TextKey,
  text: string,
  locale: string,
): void {
  const isComputed = key === "placeholder" && text !== "" && text === getComputedPlaceholder(form, control);
  if (!isComputed) updateLocalizableProperty(form, key, control.id, text, locale);
  else
    for (const each of new Set([locale, ...getSupportedLocales(form)])) {
      if (form.texts[each]?.[control.id]?.placeholder !== undefined) continue;
      const pattern = getComputedPlaceholder(form, control, each) ?? text;
      updateLocalizableProperty(form, key, control.id, pattern, each);
    }
}

/** The control uses the default placeholder again, so patterns and empty texts are none of its own. */
function forgetComputedPlaceholders(form: FormDocument, control: DesignControl): void {
  for (const [locale, texts] of Object.entries(form.texts)) {
    const own = texts[control.id];
    if (own?.placeholder === undefined) continue;
    if (own.placeholder !== "" && own.placeholder !== getComputedPlaceholder(form, control, locale)) continue;
    delete own.placeholder;
    if (Object.keys(own).length === 0) delete texts[control.id];
  }
}

/** Records the change of a value for the current locale, if the value is a text. */
export function recordTextChange(
  form: FormDocument,
  control: DesignControl,
  path: string,
  oldText: unknown,
  isUndoRedo: boolean,
): void {
  const key = getTextKey(path);
  if (!key || (key === "placeholder" && control.runtime.useDefaultPlaceholder)) return;
  const defaultLocale = getDefaultLocale(form);
  // A new control that is translated at once keeps its first text for the default locale.
  if (findText(form, defaultLocale, control, key) === undefined)
    recordText(form, control, key, String(oldText ?? ""), defaultLocale);
  // An emptied field arrives as null.
  const text = String(getNestedProperty(control.runtime, key) ?? "");
  setLocalizedDesignProperty(key, control.runtime, text);
  const locale = getCurrentFormLocale(form);
  if (isUndoRedo) {
    // A text that was inherited before the edit is inherited again.
    removeLocalizableProperty(form, key, control.id, locale);
    if (findText(form, locale, control, key) === text) return;
  }
  updateLocalizableProperty(form, key, control.id, text, locale);
}
