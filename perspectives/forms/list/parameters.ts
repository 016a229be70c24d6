/** What the list and the create dialog ask of the forms client. */
import type { CreateFormParameters, ListParameters } from "#forms/client";
import type { FilterRow, ListQuery } from "#shell/widgets";
import type { FormSettings } from "../form-settings.tsx";
import type { Schemas } from "../schema/schema-edits.ts";

export function toListParameters({
  page,
  rowsPerPage,
  sort,
  order,
  filters,
}: Omit<ListQuery<unknown>, "scope">): ListParameters {
  return {
    ...Object.fromEntries(filters.flatMap(toFilterEntries)),
    size: rowsPerPage,
    offset: page * rowsPerPage,
    ...(sort && { sortBy: `${sort} ${order}` }),
  };
}

export function toCreateParameters(
  settings: Omit<FormSettings, "versionLabels"> & { versionLabels: string[] },
  schemas: Schemas,
  config: { gridColumnCount?: unknown; formColumnCount?: unknown },
): CreateFormParameters & { generateScaffold: true; status: null } {
  return {
    ...settings,
    gridColumnCount: readColumnCount(config.gridColumnCount, 4),
    formColumnCount: readColumnCount(config.formColumnCount, 2),
    generateScaffold: true,
    name: settings.name.trim() || "tmp",
    namespace: settings.namespace.trim() || "tmp",
    displayName: settings.displayName || "tmp_tmp",
    // What is drawn in another language would be its translation.
    currentLocale: settings.defaultLocale,
    status: null,
    schema: { defaultLocale: settings.defaultLocale, localizations: {}, ...schemas },
  };
}

function toFilterEntries({ column, operator, filter }: FilterRow): [string, string][] {
  if (operator === "eq") return [[column === "versionLabels" ? "versionLabel" : column, filter]];
  if (operator)
    console.log(`Filter operator ${operator} on column ${column} is not supported. Only supports eq.`);
  return [];
}

function readColumnCount(setting: unknown, fallback: number): number {
  const count = Number.parseInt(String(setting), 10);
  return count >= 1 && count <= 8 ? count : fallback;
}
