/** The records that go with a form: its list entry, its export file, its ACL and its theme. */
import { newId } from "#base/id";
import type { JsonRecord } from "#base/json";
import { deepCopy, type FormDefinition, schemaBase } from "#forms/definition";

/** Marks a file as an exported form. */
export const UI_COMPONENT_SCHEMA_ID = `${schemaBase}/kzr/mirn/ui/2.0.0/UIComponent`;

/** What only the service sets of a form. */
export const serviceMembers = [
  "id",
  "versionId",
  "status",
  "createdBy",
  "createTime",
  "updatedBy",
  "updateTime",
] as const;

const exportedMembers = [
  "namespace",
  "name",
  "displayName",
  "description",
  "versionLabels",
  "defaultLocale",
  "content",
  "localizations",
] as const;

const versionMembers = [
  "displayName",
  "description",
  "createdBy",
  "createTime",
  "updatedBy",
  "updateTime",
  "defaultLocale",
  "localizations",
] as const;

export interface FormMetadata extends Pick<FormDefinition, "id" | "namespace" | "name" | "aclId"> {
  version: Pick<FormDefinition, (typeof versionMembers)[number]> & {
    id?: string;
    versionLabels: string[];
    status: string;
  };
  /** Only in the service's list. */
  owner?: string;
  /** Only in the local list. */
  hasUnsavedChanges?: boolean;
}

export interface FormExportFile {
  id: string;
  schemaId: string;
  data: Pick<FormDefinition, (typeof exportedMembers)[number] | "aclId">;
  serviceName: "ui";
}

export interface AclDefinition {
  id?: string;
  name: string;
  displayName?: string;
  description?: string;
  permits: JsonRecord[];
  shared: boolean;
  updateTime?: string;
  /** Only on drafts. */
  hasUnsavedChanges?: boolean;
}

export type AclMetadata = Omit<AclDefinition, "permits">;

export type ThemeMetadata = Pick<
  FormDefinition,
  | "id"
  | "aclId"
  | "namespace"
  | "name"
  | "displayName"
  | "description"
  | "status"
  | "versionLabels"
  | "localizations"
> & { owner?: string };

export interface ThemeDefinition extends ThemeMetadata {
  theme?: unknown;
}

/** The key of a draft. It starts with a letter, so it can serve as an element's id. */
export const newLocalReference = (): string => `a${newId()}`;

export function mapFormDefinitionToFormMetadata(form: FormDefinition): FormMetadata {
  return {
    ...pick(form, ["id", "namespace", "name", "aclId"]),
    version: {
      id: form.versionId,
      ...pick(form, versionMembers),
      versionLabels: form.versionLabels ?? [],
      status: form.status ?? "DRAFT",
    },
  };
}

export function toExportFile(form: FormDefinition): FormExportFile {
  const data = { ...deepCopy(pick(form, exportedMembers)), aclId: "" };
  return { id: newId(), schemaId: UI_COMPONENT_SCHEMA_ID, data, serviceName: "ui" };
}

/** A copy without any ids or times that the file may hold: they would address another form of the service. */
export function fromExportFile({ data }: FormExportFile): FormDefinition {
  return deepCopy(pick(data, [...exportedMembers, "aclId"]));
}

export function toAclMetadata({ permits: _, ...metadata }: AclDefinition): AclMetadata {
  return metadata;
}

/** The named members that the record has. */
export function pick<T extends object, Name extends keyof T>(
  record: T,
  names: readonly Name[],
): Pick<T, Name> {
  const entries = names.map((name) => [name, record[name]]).filter(([, value]) => value !== undefined);
  return Object.fromEntries(entries);
}
