import { type JsonRecord, readRecord, readText } from "#base/json";
import { cmsCondition } from "#content/cms";

const segment = (value: unknown): string => encodeURIComponent(readText(value));

export const firstPage = "include-total=true&page=1&items-per-page=100";

export const typePath = (category: unknown, type: unknown): string =>
  `/cms/instances/${segment(category)}/${segment(type)}`;

export const objectPath = (category: unknown, type: unknown, id: unknown): string =>
  `${typePath(category, type)}/${segment(id)}`;

/** The path of an object that the service has answered with. */
export const pathOf = ({ category, type, id }: JsonRecord): string => objectPath(category, type, id);

export const anyPath = (id: unknown): string => objectPath("any", "cms_any", id);

export const filePath = (id: unknown): string => objectPath("file", "cms_file", id);

export const caseChildrenPath = (type: unknown, id: unknown): string =>
  `${objectPath("case", type, id)}/case-node-instance-children`;

/** The latest versions of what lies in a folder, or of those with a name. */
export function childrenPath(folderId: string, name?: string): string {
  const conditions = ["latest eq 'true'", cmsCondition("parent_folder_id", "eq", folderId)];
  if (name !== undefined) conditions.push(cmsCondition("name", "eq", name));
  return `${typePath("any", "cms_any")}?${firstPage}&filter=${conditions.join(" and ")}&sortby=name asc`;
}

export const versionsPath = (id: unknown, order: "asc" | "desc"): string =>
  `${filePath(id)}/versions?include-total=true&fetch-custom-attrs=true&page=1&items-per-page=100&sortby=version_no ${order}`;

export const renditionsPath = (id: unknown): string =>
  `${filePath(id)}/contents?${firstPage}&sortby=renditionType asc`;

export const renditionPath = (versionId: unknown, id: unknown): string =>
  `${filePath(versionId)}/contents/${segment(id)}`;

/** The entries of a list of the content service that have a name. */
export const namedPath = (path: string, name: unknown): string =>
  `${path}?${firstPage}&filter=${cmsCondition("name", "eq", readText(name))}`;

export const downloadLinkOf = ({ _links }: JsonRecord): string =>
  readText(readRecord(readRecord(_links)["urn:quennel:linkrel:download-media"]).href);
