/** What the capture service is set up with: profiles, document types and field types. */
import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { type Result, success } from "#base/result";
import { isTokenFailure } from "#perspectives/services/clients/tokens";
import { expectJson, expectStatus } from "#shell/net";
import {
  type CaptureOptions,
  callCapture,
  environmentQuery,
  expectRecords,
  sessionPath,
} from "./envelope.ts";

const configurationPath = "/capture/zr-rest/session/configuration";

export interface ProfileTable {
  fieldNames: string[];
  rows: unknown[][];
}

export const getImageProcessingProfiles = (options?: CaptureOptions) =>
  callCapture(
    { method: "get", url: `${sessionPath}/tables/imageprocessingprofiles?${environmentQuery("Env")}` },
    expectJson(({ content }): ProfileTable | null => {
      const { fieldNames, rows } = readRecord(content);
      if (!Array.isArray(rows)) return null;
      return { fieldNames: readList(fieldNames).map(readText), rows: rows.map(readList) };
    }),
    options,
  );

export const listDocTypes = (options?: CaptureOptions) =>
  callCapture(
    { method: "get", url: `${sessionPath}/doctypes?${environmentQuery("Env")}` },
    expectRecords("_embedded", "collection"),
    options,
  );

export const saveDocumentTypes = (configuration: object, options?: CaptureOptions) =>
  callCapture(
    { method: "post", url: `${configurationPath}/documenttypes`, data: configuration },
    expectStatus(200, 201),
    options,
  );

/** A list may hold only ids. Such entries are read one by one, up to the first that is complete. */
export async function loadFieldTypes(options?: CaptureOptions): Promise<Result<JsonRecord[]>> {
  const list = await readFieldTypes("", (value) => (Array.isArray(value) ? value : null), options);
  if (!list.ok) return list;
  const types = list.data.map(readRecord);
  for (const [index, { id, name }] of types.entries()) {
    if (name) break;
    const path = `/${encodeURIComponent(readText(id))}`;
    const detail = await readFieldTypes(path, (value) => (isRecord(value) ? value : null), options);
    if (!detail.ok) return detail;
    types[index] = detail.data;
  }
  return success(types);
}

async function readFieldTypes<Data>(
  path: string,
  read: (configuration: unknown) => Data | null,
  options?: CaptureOptions,
) {
  const result = await callCapture(
    { method: "get", url: `${configurationPath}/types/fieldtypes${path}` },
    expectJson(({ configuration }) => read(configuration)),
    { ...options, quiet: false },
  );
  if (isTokenFailure(result)) console.log("Error getting a valid Capture token");
  return result;
}
