/** Constants and small tests that the parts of the client share. */
import type { JsonRecord } from "#base/json";
import {
  defaultUploadPresets,
  type ExportConfiguration,
  getMember,
  isInArray,
  isValidArrayOf,
} from "#forms/definition";
import { themeNames } from "#forms/themes";

/** The names that `sortBy` accepts, to the service's names. */
export type SortFields = Record<string, string>;

const sameNames = (...names: string[]): SortFields => Object.fromEntries(names.map((name) => [name, name]));

export const ACL_SORT_FIELDS = sameNames("name", "displayName", "description", "shared", "updateTime");

export const THEME_SORT_FIELDS = sameNames(
  "namespace",
  "name",
  "displayName",
  "description",
  "owner",
  "status",
);

export const FORM_SORT_FIELDS = {
  ...THEME_SORT_FIELDS,
  ...sameNames("versionLabels", "defaultLocale", "createdBy", "createTime", "updatedBy", "updateTime"),
};

export const SORT_ORDERS = { asc: "asc", ascending: "asc", desc: "desc", descending: "desc" };

export const DEFAULT_COMMON_CONFIG = { controls: { upload: { presets: defaultUploadPresets } } };

/** The host's presets replace the default ones of the same name. */
export const getUploadPresets = (commonConfig?: ExportConfiguration) =>
  defaultUploadPresets.map(
    (preset) => commonConfig?.controls?.upload?.presets?.find(({ name }) => name === preset.name) ?? preset,
  );

const statuses = ["DRAFT", "PUBLISHED"];

const actionTypes = ["show", "hide", "enable", "disable", "validate", "clearErrors", "rebind"] as const;

export type FormActionType = (typeof actionTypes)[number];

export const isOutOfTheBoxTheme = (name: string): boolean => isInArray(name, themeNames);

/** In any case. The empty text stands for any status. */
export function isValidStatus(status: unknown): string | undefined {
  if (typeof status !== "string") return "status must be a string";
  return status === "" ? undefined : oneOf("status", status.toUpperCase(), statuses);
}

export function isValidSortBy(sortBy: unknown, fields: SortFields): string | undefined {
  if (typeof sortBy !== "string" && !isValidArrayOf(sortBy, "string"))
    return "sortBy must be a string or an array of strings";
  return splitSortBy(sortBy)
    .map(
      ({ field, order = "asc" }) =>
        oneOf("sortBy field", field, Object.keys(fields)) ??
        oneOf("sortBy order", order, Object.keys(SORT_ORDERS)),
    )
    .find(Boolean);
}

export const isValidThemeName = (name: unknown, supportedThemes: JsonRecord): string | undefined =>
  oneOf("themeName", name, Object.keys(supportedThemes));

export const isValidActionType = (type: unknown): string | undefined => oneOf("type", type, actionTypes);

/** Skips fields that the table lacks, and orders that are unknown. */
export function mapSortbyToFormServiceSort(fields: SortFields, sortBy: unknown): string {
  return splitSortBy(sortBy)
    .filter(({ field }) => Object.hasOwn(fields, field))
    .map(({ field, order = "" }) => [fields[field], getMember(SORT_ORDERS, order)].filter(Boolean).join(" "))
    .join(", ");
}

/** Evaluates a JSONata expression, such as a dotted path, on a response. */
export async function getValueFromExpression(expression: string, response: unknown): Promise<unknown> {
  const { default: jsonata } = await import("jsonata");
  return jsonata(expression).evaluate(response);
}

/** Reads "name desc, status" or ["name desc", "status"]. */
function splitSortBy(sortBy: unknown): { field: string; order?: string }[] {
  const entries = typeof sortBy === "string" ? sortBy.split(",") : [sortBy].flat();
  return entries.flatMap((entry) => {
    const [field, order] = typeof entry === "string" ? entry.trim().split(/ +/) : [];
    return field ? [{ field, order: order?.toLowerCase() }] : [];
  });
}

function oneOf(path: string, value: unknown, allowed: readonly string[]): string | undefined {
  return isInArray(value, allowed) ? undefined : `${path} must be one of ${allowed.join(", ")}`;
}
