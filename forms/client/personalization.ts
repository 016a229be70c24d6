/** The part of the designer's personalization that counts before there is a designer. */
import { type JsonRecord, readJson, readRecord } from "#base/json";
import { withStorage } from "#base/storage";
import { getNestedProperty, mergeObjects } from "#forms/definition";

const storageKey = "KZRDDesignerPersonalization";

const readStored = (): JsonRecord =>
  readRecord(readJson(withStorage((storage) => storage.getItem(storageKey))));

/** The form locale that the user chose last, in any designer. */
export function getPersonalizationLocale(): string | undefined {
  const locale = getNestedProperty(readStored(), "designer.mainWindow.formLocale");
  return typeof locale === "string" ? locale : undefined;
}

/** The next form opens in this locale, as if the user had chosen it in a designer. */
export function setPersonalizationLocale(formLocale: string): void {
  const personalization = mergeObjects(readStored(), { designer: { mainWindow: { formLocale } } });
  withStorage((storage) => storage.setItem(storageKey, JSON.stringify(personalization)));
}
