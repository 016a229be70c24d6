import { textOfFile } from "#base/file";
import { isRecord, type JsonRecord, parseExactJson, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, messageOf, type Result, success } from "#base/result";
import { appContext } from "#shell/context";
import { readCommunicationsSettings } from "#shell/credentials";
import { type Expected, expectFile, expectFilledFile, expectJson, isHtmlPage } from "#shell/net";
import {
  callCommunications,
  type DesignResource,
  expectResources,
  partTypes,
  resourceIdFilter,
  resourcePath,
} from "./resources.ts";

export interface SampleData {
  text: string;
  contentType: string;
}

/** What the resources linked to a communication say about generating it. */
export interface GenerationSetup {
  sample: SampleData;
  driverDataSource: string;
  /** The data source is a driver of the document editor, whose documents are fulfilled in a second step. */
  isEditorDriver: boolean;
  /** The resources that say in which formats it can be generated. */
  outputs: DesignResource[];
}

export interface GenerationTarget {
  communicationId: string;
  driverDataSource: string;
  accept: string;
}

/** A file, or the service's data where `accept` asks for no file. */
export type Generated = { file: Blob; name: string } | { json: unknown };

const formats = [
  { outputFormat: 4, type: "application/pdf", extension: "pdf" },
  {
    outputFormat: 24,
    type: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
    extension: "docx",
  },
  { outputFormat: 26, type: "text/html", extension: "html" },
  { outputFormat: 28, type: "application/json" },
  { outputFormat: 30, type: "text/plain", extension: "txt" },
];

const utf8CharSet = 11;

export function acceptType({ outputFormat, charSet }: JsonRecord): string {
  const type = formats.find((format) => format.outputFormat === outputFormat)?.type ?? "*/*";
  return type === "text/plain" && charSet === utf8CharSet ? `${type};charset=UTF-8` : type;
}

export async function loadGenerationSetup(
  id: string,
  signal?: AbortSignal,
): Promise<Result<GenerationSetup>> {
  const ids = await loadLinkedResources(id, signal);
  if (!ids.ok) return ids;
  const linked = await loadResourcesByIds(ids.data, signal);
  if (!linked.ok) return linked;
  const ofType = (wanted: string) => linked.data.filter(({ type }) => type === wanted);
  const [sampleFile, set] = [ofType("samplefile").at(-1), ofType("lumbxcommunicationset").at(-1)];
  const [sample, driver] = await Promise.all([
    sampleFile
      ? loadSampleData(sampleFile.id, signal)
      : success({ text: "{}", contentType: "application/json" }),
    set ? loadDriverDataSource(set.id, signal) : success(""),
  ]);
  if (!sample.ok) return sample;
  if (!driver.ok) return driver;
  return success({
    sample: sample.data,
    driverDataSource: driver.data,
    isEditorDriver: ofType("lumbxdatasource").at(-1)?.subtype === "tovrelDriver",
    outputs: ofType("lumbxoutput"),
  });
}

/** Sends nothing if the data claims to be JSON and isn't. */
export async function generateCommunication(
  target: GenerationTarget,
  { text, contentType }: SampleData,
): Promise<Result<Generated>> {
  let data: unknown = text;
  try {
    if (isJsonType(contentType)) data = parseExactJson(text);
  } catch (error) {
    return failure(`The data isn't valid JSON. ${messageOf(error)}`);
  }
  const appCtx = appContext();
  const tovrelUser = readCommunicationsSettings(appCtx).username || appCtx.userId;
  // Whatever the file was in, its text goes out in UTF-8.
  const sentType = isJsonType(contentType) ? contentType : `${contentType.split(";")[0]};charset=UTF-8`;
  const headers = { tovrelUser, "Content-Type": sentType };
  return orchestrate((domain) => `ondemand/${domain}/generate`, target, headers, data);
}

/** Makes the final output of a generated document. Unless it is preserved, the service then forgets it. */
export const fulfillCommunication = (
  target: GenerationTarget,
  document: unknown,
  preserveDocuments: boolean,
): Promise<Result<Generated>> =>
  orchestrate(
    (domain) => `fulfillment/ondemand/${domain}/fulfill`,
    target,
    { preserveDocuments: String(preserveDocuments) },
    { documents: [document] },
  );

export const isJsonType = (contentType: string): boolean => /^application\/json\b/i.test(contentType);

const extensionOf = (mediaType: string): string | undefined =>
  formats.find(({ type }) => type === mediaType.split(";")[0])?.extension;

function orchestrate(
  path: (domain: string) => string,
  { accept, ...names }: GenerationTarget,
  headers: Record<string, string>,
  data: unknown,
): Promise<Result<Generated>> {
  const extension = extensionOf(accept);
  const read: Expected<Generated>["read"] = (response) => {
    const { data: answer } = response;
    if (answer instanceof Blob) {
      // It tells of a failure.
      if (isJsonType(answer.type)) return null;
      const file = expectFilledFile(accept).read(response);
      return file && { file, name: `communication.${extension ?? extensionOf(answer.type) ?? "bin"}` };
    }
    // An output of an unknown format may be any text.
    const isText = accept === "*/*" && answer !== "" && !isHtmlPage(response);
    return isText || typeof answer === "object" ? { json: answer } : null;
  };
  return callCommunications(
    (domain) => ({
      method: "post",
      url: `/orchestration/api/v1/inputs/${path(domain)}`,
      headers: { Accept: accept, ...names, ...headers },
      data,
      // A document that isn't a file yet is sent on to be fulfilled.
      exactNumbers: true,
      responseType: extension ? "blob" : undefined,
      isAction: true,
    }),
    { statuses: [200], read },
  );
}

const get = <Data>(url: (domain: string) => string, expected: Expected<Data>, signal?: AbortSignal) =>
  callCommunications((domain) => ({ method: "get", url: url(domain), signal }), expected);

const loadLinkedResources = (id: string, signal?: AbortSignal): Promise<Result<string[]>> =>
  get(
    (domain) => `/design/api/v1/links/${domain}?linkSubjectId=${encodeURIComponent(id)}&linkDepth=4`,
    expectJson(
      ({ data }) =>
        readList(data)
          .map(readRecord)
          .filter(({ typeId }) => partTypes.includes(readText(typeId)))
          .map(({ linkObjectId }) => readText(linkObjectId)),
      200,
    ),
    signal,
  );

async function loadResourcesByIds(
  ids: readonly string[],
  signal?: AbortSignal,
): Promise<Result<readonly DesignResource[]>> {
  // An empty filter would list every resource of the domain.
  if (ids.length === 0) return success([]);
  const url = (domain: string) =>
    `/design/api/v1/resources/${domain}?${resourceIdFilter(ids)}&offset=0&count=1000`;
  return mapResult(await get(url, expectResources, signal), ({ rows }) => rows);
}

async function loadSampleData(id: string, signal?: AbortSignal): Promise<Result<SampleData>> {
  const sample = await callCommunications(
    (domain) => ({ method: "get", url: `${resourcePath(domain, id)}/content`, responseType: "blob", signal }),
    {
      statuses: [200],
      read(response) {
        const file = expectFile().read(response);
        return file && { file, contentType: response.headers["content-type"] ?? "text/plain" };
      },
    },
  );
  if (!sample.ok) return sample;
  const { file, contentType } = sample.data;
  console.log(contentType);
  return success({ text: indentRecord(await textOfFile(file)), contentType });
}

/** A JSON object with its members on lines of their own. Any other text stays as it is. */
function indentRecord(text: string): string {
  try {
    const data = parseExactJson(text);
    return isRecord(data) ? JSON.stringify(data, null, 2) : text;
  } catch {
    return text;
  }
}

const loadDriverDataSource = (id: string, signal?: AbortSignal): Promise<Result<string>> =>
  get(
    (domain) => `/design/api/v1/manifests/${domain}/communication-set/${encodeURIComponent(id)}`,
    expectJson(({ dsnlist }) => {
      const sources = readList(dsnlist).map(readRecord);
      return readText(sources.findLast(({ type }) => type === "driver")?.prodDsn);
    }, 200),
    signal,
  );

/** The media type to ask for, to get an output. */
export const loadOutputType = (id: string, signal?: AbortSignal): Promise<Result<string>> =>
  get((domain) => `${resourcePath(domain, id)}/content`, expectJson(acceptType, 200), signal);
