/*
 * Turns a request body into items, runs a capture service on them one after another, and wraps the
 * outcomes in one response. `readItems` merges the settings, `runService` passes each item to
 * `runItem`, and that stores or encodes the files the service returns. A service can call
 * `sourcePages` to get the pages of its item's files. An `ItemFailure` or `DocumentError` becomes
 * an error entry for its item, while other errors end the whole request.
 */
import { randomUUID } from "node:crypto";
import { DocumentError, inspect, type PageInfo } from "#sandbox/documents";
import { asFields, type Fields, malformed, optionalList, optionalText, requireText } from "#sandbox/kernel";
import type { DocumentTypes } from "./document-types.ts";
import { extensionOf, type FileReference, type SessionFiles } from "./session-files.ts";

/** Resolution of converted pages, and of all boxes that refer to their pixels. */
export const PAGE_DPI = 200;

/** What a service works with. */
export interface ServiceContext {
  files: SessionFiles;
  types: DocumentTypes;
  /** Those of the reader, as the browser sends them. */
  languages?: string;
}

/** One item of a request. Its `settings` are the request's properties and its own values, by lower-case name. */
export interface RequestItem {
  settings: Map<string, unknown>;
  files: Pick<FileReference, "name" | "value">[];
}

export interface SourcePage extends PageInfo {
  /** Of the file. */
  name: string;
  path: string;
  /**
   * Counts from 0 within its own file, so it starts again with the next file of the item.
   */
  index: number;
}

export interface ItemResult {
  values?: Fields;
  files?: { name: string; bytes: Uint8Array; mimeType: string }[];
}

export type CaptureService = (item: RequestItem, context: ServiceContext) => Promise<ItemResult>;

/** Fails one item of a request; the others go on. */
export class ItemFailure extends Error {
  constructor(
    message: string,
    readonly code = "ER1001",
  ) {
    super(message);
  }
}

export function readItems(body: Fields, properties: "serviceProps" | "workflowProps"): RequestItem[] {
  const items = optionalList(body, "requestItems").map((given) => asFields(given, "A request item"));
  if (!items.length) throw malformed("requestItems must not be empty");
  return items.map((item) => ({
    settings: new Map([...readPairs(body, properties), ...readPairs(item, "values")]),
    files: optionalList(item, "files").map((given) => {
      const file = asFields(given, "A file");
      const value = requireText(file, "value");
      return { name: optionalText(file, "name") || value, value };
    }),
  }));
}

function readPairs(fields: Fields, list: string): [string, unknown][] {
  return optionalList(fields, list).map((given) => {
    const pair = asFields(given, `An entry of ${list}`);
    // `textSetting` lowers the name it looks up as well, so both sides must keep doing so for a
    // setting to be found.
    return [requireText(pair, "name").toLowerCase(), pair.value];
  });
}

export const textSetting = ({ settings }: RequestItem, name: string): string =>
  String(settings.get(name.toLowerCase()) ?? "");

/**
 * The boolean `true` and the text "True" both count as on; a missing setting reads as an empty
 * text and is off, as is "1".
 */
export const isSwitchedOn = (item: RequestItem, name: string): boolean =>
  textSetting(item, name).toLowerCase() === "true";

/** The pages of all the item's files. */
export async function sourcePages(item: RequestItem, files: SessionFiles): Promise<SourcePage[]> {
  if (!item.files.length) throw new ItemFailure("The request item has no files");
  const pages: SourcePage[] = [];
  for (const { name, value } of item.files) {
    const file = files.get(value);
    if (!file) throw new ItemFailure(`The file ${value} does not exist`, "ER1044");
    const path = await files.locate(file);
    const document = await inspect(path);
    // Content recognised as plain text is accepted just for files whose type maps to `DAT`.
    // Otherwise the item fails, even if its earlier files were read.
    if (document.format === "text" && extensionOf(file.mimeType) !== "DAT")
      throw new DocumentError(`${name} is neither an image nor a PDF`);
    pages.push(...document.pages.map((page, index) => ({ ...page, name, path, index })));
  }
  return pages;
}

/** Runs a service on each item of a request, and gives the service response. */
export async function runService(
  serviceName: string,
  service: CaptureService,
  body: Fields,
  context: ServiceContext,
) {
  const start = performance.now();
  const resultItems = [];
  // The whole body is read before the first service runs, so a malformed item stops the request
  // before any work. `nodeId` counts from 1 in request order, also for failed items.
  for (const [index, item] of readItems(body, "serviceProps").entries()) {
    resultItems.push({ nodeId: index + 1, ...(await runItem(service, item, context)) });
  }
  return {
    id: randomUUID(),
    serviceName,
    executionMilliSeconds: Math.round(performance.now() - start),
    resultItems,
  };
}

async function runItem(service: CaptureService, item: RequestItem, context: ServiceContext) {
  try {
    const result = await service(item, context);
    const files: FileReference[] = [];
    for (const { name, bytes, mimeType } of result.files ?? []) {
      const fileType = extensionOf(mimeType).toLowerCase();
      // `value` holds either the base64 content or the id of a file added to the session,
      // depending on the item's setting.
      const value = isSwitchedOn(item, "ReturnFileDataInline")
        ? Buffer.from(bytes).toString("base64")
        : (await context.files.add(bytes, mimeType)).id;
      files.push({ name: `${name}.${fileType}`, value, contentType: mimeType, fileType });
    }
    const values = Object.entries(result.values ?? {}).map(([name, value]) => ({ name, value }));
    return { errorCode: "", errorMessage: "", values, files };
  } catch (error) {
    // Anything else is thrown on, and the results of items already finished are then not returned.
    if (!(error instanceof ItemFailure || error instanceof DocumentError)) throw error;
    const errorCode = error instanceof ItemFailure ? error.code : "ER1002";
    // A failed item has null for `values` and `files`, whereas a successful one has lists that may
    // be empty.
    return { errorCode, errorMessage: error.message, values: null, files: null };
  }
}
