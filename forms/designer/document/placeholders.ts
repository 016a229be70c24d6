/** The patterns of dates and numbers that controls show as placeholders. */
import type { DesignControl, QvFormat } from "#forms/definition";
import { doesControlSupportsPrecision, doesControlSupportsScale } from "../schema/index.ts";
import type { FormDocument } from "./form-document.ts";
import { getSchemasForPropertyFromAnyWhere } from "./properties.ts";
import { getCurrentFormLocale } from "./record.ts";

export function getPlaceholderForNumerics(
  form: FormDocument,
  config: DesignControl,
  precision?: number,
  scale?: number,
): string {
  return buildPlaceholder(form, getCurrentFormLocale(form), getNumericFormat(form, config, precision, scale));
}

/** The placeholder that a control with `useDefaultPlaceholder` shows; nothing for the others. */
export function getDefaultPlaceholder(form: FormDocument, config: DesignControl): string | undefined {
  return config.runtime.useDefaultPlaceholder === true ? getComputedPlaceholder(form, config) : undefined;
}

/** The pattern of a date or number in a form locale, whether or not the control shows it. */
export function getComputedPlaceholder(
  form: FormDocument,
  config: DesignControl,
  locale = getCurrentFormLocale(form),
): string | undefined {
  const { type, dataType } = config.runtime;
  if (doesControlSupportsPrecision(dataType))
    return buildPlaceholder(form, locale, getNumericFormat(form, config));
  if (type !== "date" && type !== "datetime") return undefined;
  return buildPlaceholder(form, locale, { dataType: (dataType ?? type).toLowerCase() });
}

function getNumericFormat(
  form: FormDocument,
  config: DesignControl,
  precision?: number,
  scale?: number,
): QvFormat {
  const { propertyPath, dataType } = config.runtime;
  const schemas = getSchemasForPropertyFromAnyWhere(form, propertyPath, config);
  const saved = { ...schemas.modelSchemaProperty?.qvFormat, ...schemas.formSchemaProperty?.qvFormat };
  return {
    dataType,
    precision: precision ?? saved.precision,
    scale: scale ?? (doesControlSupportsScale(dataType) ? saved.scale : undefined),
  };
}

function buildPlaceholder({ itemManager }: FormDocument, locale: string, qvFormat: QvFormat): string {
  return itemManager.getDefaultPlaceholder(locale, { schemaRoot: { qvFormat } });
}
