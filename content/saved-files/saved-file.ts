import type { Icon } from "@phosphor-icons/react";
import { readJson } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { cmsCondition } from "#content/cms";
import {
  type ContentObject,
  confirmNewVersion,
  createObject,
  createVersion,
  expectCollection,
  fetchObject,
  joinFilters,
  latestVersionPath,
  readContentObject,
} from "#content/objects";
import { storeContent } from "#content/upload";
import { notify } from "#shell/context";
import { expectFile, request, serviceRequest } from "#shell/net";
import { askToConfirm } from "#shell/widgets";

/** Something that the app keeps as JSON files in the library, such as searches. */
export interface SavedKind {
  /** By this description its files are found. */
  description: string;
  names: { one: string; many: string };
  icon: Icon;
}

export const filesPath = "/cms/instances/file/cms_file";

/** A link names the version that was current when it was copied; it leads to the latest one. */
export async function readLatestVersion(
  id: string,
  signal?: AbortSignal,
): Promise<Result<ContentObject> & { status?: number }> {
  const file = await fetchObject(`${filesPath}/${encodeURIComponent(id)}`, { signal });
  if (!file.ok || file.data.latest) return file;
  const versions = await request(
    serviceRequest("get", latestVersionPath(file.data), { signal }),
    expectCollection(readContentObject),
  );
  return mapResult(versions, ([latest]) => latest ?? file.data);
}

/** The parsed content at a file's download address; null if there is no address, or the content isn't JSON. */
export async function downloadJson(url: string, signal?: AbortSignal): Promise<Result<unknown>> {
  if (url === "") return success(null);
  const content = await request(serviceRequest("get", url, { responseType: "blob", signal }), expectFile());
  if (!content.ok) return content;
  return success(readJson(await content.data.text()) ?? null);
}

/** The file of this kind that has the name already, if any. */
export async function findNamesake(description: string, name: string): Promise<Result<ContentObject | null>> {
  const filter = joinFilters(
    cmsCondition("description", "eq", description),
    cmsCondition("name", "eq", name),
    "latest eq 'true'",
  );
  const found = await request(
    serviceRequest("get", `${filesPath}?page=1&items-per-page=1&filter=${filter}`),
    expectCollection(readContentObject),
  );
  return mapResult(found, ([namesake]) => namesake ?? null);
}

type Question = Parameters<typeof askToConfirm>[0];

/** Asks whether to go on with saving. "No" is a failure. */
async function confirmSaving<Data>(question: Question, data: Data): Promise<Result<Data>> {
  return (await askToConfirm(question)) ? success(data) : failure("Nothing was saved.");
}

/** The version to go on from: the latest one of `target`. Null if that file is gone, and a new one may take its place. */
async function findLatest(target: ContentObject, name: string): Promise<Result<ContentObject | null>> {
  const latest = await confirmNewVersion(target, name);
  if (!latest.ok || latest.data) return latest;
  const content = "It was deleted after you opened it.";
  return confirmSaving({ title: `Save ${target.name} as a new file`, verb: "Save", content }, null);
}

/** The file that a new one of this name would double, if the user lets it be replaced; else null. */
async function findReplaced(description: string, name: string): Promise<Result<ContentObject | null>> {
  const namesake = await findNamesake(description, name);
  if (!namesake.ok || !namesake.data) return namesake;
  const content = "This name is taken. Yours becomes the latest version of that file.";
  return confirmSaving({ title: `Replace ${name}`, verb: "Replace", content }, namesake.data);
}

/**
 * Saves a value as the next version of `target`, else in a new file. The outcome shows in the notification bar.
 * @param typedName that of `target` keeps the name that the file has by now
 * @param signal that of the dialog. Once it has aborted, nothing is saved.
 */
export async function saveJson(
  { description }: SavedKind,
  typedName: string,
  value: unknown,
  target: ContentObject | null,
  signal?: AbortSignal,
): Promise<Result<ContentObject>> {
  let latest = target ? await findLatest(target, typedName) : success(null);
  const name = (latest.ok && typedName === target?.name && latest.data?.name) || typedName;
  if (latest.ok && !latest.data) latest = await findReplaced(description, name);
  if (!latest.ok) return latest;
  const fileName = `${name}.json`;
  const text = new Blob([JSON.stringify(value, null, 2)], { type: "application/json" });
  const content = await storeContent(text, fileName);
  if (!content.ok) {
    notify("error", `${name} could not be saved.|${content.reason}`);
    return content;
  }
  if (signal?.aborted) return failure("Nothing was saved.");
  const members = {
    name,
    description,
    renditions: [{ name: fileName, rendition_type: "primary", ...content.data }],
  };
  const file = await (latest.data
    ? createVersion(latest.data, members)
    : createObject("file", "cms_file", members));
  if (file.ok) notify("success", `${name} is saved.`);
  return file;
}
