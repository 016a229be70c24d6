/** The design of a form for one locale. A control's texts come from its property, then from its own entry. */

import { findSchemaWithId, getSchemaProperty, type JsonSchema } from "../schema.ts";
import { deepCopy, getPropertyObject, isNonEmptyString, isValidObject } from "../values.ts";
import type { DesignControl } from "./design-control.ts";
import { isValidDesign } from "./design-tree.ts";
import {
  type ControlModel,
  type Design,
  type FormDefinition,
  type LocaleOverlay,
  type LocalizationObject,
  requireContent,
  requireDefaultLocale,
} from "./form-definition.ts";

type Schemas = readonly JsonSchema[] | undefined;

export function generateLocalizedDesign(
  definition: FormDefinition,
  locale?: string,
  fallbackDesign?: Design,
): Design {
  const content = requireContent(definition);
  // A design with an empty control list gives way to the fallback. The fallback only has to be an
  // object, so one without controls is accepted and returned as a copy.
  const design = isValidDesign(content.design) ? content.design : fallbackDesign;
  if (!isValidObject(design)) throw new Error("Design is invalid");
  // The result isn't used; the call is there to throw when the definition has no default locale.
  requireDefaultLocale(definition);
  const overlay = getPropertyObject(content.localizations, locale);
  return localizeDesign(design, content.schema, content.additionalSchemas, overlay);
}

/** Returns a copy. */
export function localizeDesign(
  design: Design,
  schema: JsonSchema | undefined,
  additionalSchemas: Schemas,
  overlay?: LocaleOverlay,
): Design {
  if (!isValidObject(design)) return design;
  const copy = deepCopy(design);
  // The texts are written into the copy, so the stored design keeps its base texts. Without an
  // overlay the copy is returned unchanged.
  if (overlay && isValidDesign(copy)) localizeModels(copy.controls, schema, additionalSchemas, overlay);
  return copy;
}

/** Changes the models in place. */
export function localizeModels(
  models: ControlModel[],
  schema: JsonSchema | undefined,
  additionalSchemas: Schemas,
  overlay: LocaleOverlay,
): ControlModel[] {
  for (const model of models) {
    const control = model?.data;
    // Entries without control data are passed over, which includes the bare controls of an old
    // design.
    if (!control?.runtime) continue;
    const property = findSchemaLocalization(control.runtime.propertyPath, schema, additionalSchemas, overlay);
    // The control's own texts are looked up by the id in its data, not by the id of the model
    // around it.
    localizeControl(control, property, getPropertyObject(overlay.design, control.id));
  }
  return models;
}

/** What the overlay's model schemas say of the property at a dotted path. */
export function findSchemaLocalization(
  propertyPath: string | undefined,
  schema: JsonSchema | undefined,
  additionalSchemas: Schemas,
  overlay: LocaleOverlay | undefined,
): JsonSchema | undefined {
  if (!isNonEmptyString(propertyPath)) return undefined;
  // For "address.street" the walk covers `address`, and `street` is the name looked up at the end.
  const parents = propertyPath.split(".");
  const name = parents.pop() ?? "";
  // A path without dots belongs to the main schema, whose overlay is held apart from the
  // additional ones and needs no search by `$id`.
  if (parents.length === 0) return getSchemaProperty(overlay?.schema, name);
  // The walk uses the base schemas, since an overlay may hold texts without any `$ref`. In the
  // example, `address` refers to "Address", which becomes the next holder.
  const container = parents.reduce((holder, parent) => {
    const property = getSchemaProperty(holder, parent);
    // A property that is a list has its reference on `items`, so a path can also lead through the
    // rows of a grid.
    return findSchemaWithId(property?.$ref || property?.items?.$ref, additionalSchemas);
  }, schema);
  // Only here does the search move to the overlay: the schema with the same `$id` as the container
  // supplies the property, so an overlay schema without that `$id` has no effect.
  return getSchemaProperty(findSchemaWithId(container?.$id, overlay?.additionalSchemas), name);
}

export function localizeControl(
  control: DesignControl,
  property?: JsonSchema,
  texts?: LocalizationObject,
): void {
  // The order decides which text wins: the control's own texts are written second and replace
  // those of the property. A text missing from `texts` leaves the property's text in place.
  if (property) localizeControlFromSchema(control, property);
  if (texts) localizeControlFromDesign(control, texts);
}

export function localizeControlFromSchema(control: DesignControl, { title, qvFormat }: JsonSchema): void {
  // One title serves as display name, label and title text. Members that the schema lacks arrive
  // as undefined and are ignored by `setText`.
  localizeControlFromDesign(control, {
    displayName: title,
    label: { text: title },
    title: { text: title },
    placeholder: qvFormat?.placeholder,
    tooltip: qvFormat?.tooltip,
  });
}

/** Gives no control a label, title, table or upload record that it lacks. */
export function localizeControlFromDesign({ runtime }: DesignControl, texts: LocalizationObject): void {
  setText(runtime, "displayName", texts.displayName);
  // A control without a label passes undefined as the holder, and `setText` then does nothing.
  setText(runtime.label, "text", texts.label?.text);
  setText(runtime.title, "text", texts.title?.text);
  setText(runtime, "placeholder", texts.placeholder);
  setText(runtime, "tooltip", texts.tooltip);
  setText(runtime.table, "noRecordsFoundMessage", texts.table?.noRecordsFoundMessage);
  setText(runtime.fileUpload?.dragAndDropText, "text", texts.fileUpload?.dragAndDropText?.text);
  setText(runtime.fileUpload?.button, "text", texts.fileUpload?.button?.text);
}

/**
 * `NoInfer` lets `key` alone decide the type parameter, so the compiler refuses a holder that has
 * no string member of that name.
 */
function setText<Key extends string>(
  holder: Record<NoInfer<Key>, string> | undefined,
  key: Key,
  text: unknown,
): void {
  // An empty string counts as a text and clears the old one; undefined, null and other types keep
  // it.
  if (holder && typeof text === "string") holder[key] = text;
}
