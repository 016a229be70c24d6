/** Fetches what a step's inputs name from the content, storage and capture services. */
import { fileNameFromHeader } from "#base/file";
import { type JsonRecord, readText } from "#base/json";
import { dataOr, failure, success } from "#base/result";
import { type ObjectRef, objectPath } from "#content/objects";
import { locateContentBlob } from "#content/publications";
import { captureFileTypes, getCaptureSessionFile } from "#perspectives/services/clients/capture";
import { isTokenFailure } from "#perspectives/services/clients/tokens";
import { expectFile, expectJson } from "#shell/net";
import { failedBecause, type StepResult, type StepRun, stepRequest } from "./step-run.ts";

/** Stands for a file without a name of its own. */
export const unnamedFile = "tempfile";

/** Holds a text as it is, and the JSON of any other value. */
export const jsonFile = (value: unknown, name: string, type = "text/plain"): File =>
  new File([typeof value === "string" ? value : JSON.stringify(value, null, 2)], name, { type });

export const objectFile = (object: JsonRecord): File => jsonFile(object, "cms_response.json");

const expectObjectJson = expectJson((body) => (readText(body.id) ? body : null));

const referenceTo = ({ id, category, type }: JsonRecord): ObjectRef => ({
  id: readText(id),
  category: readText(category),
  type: readText(type),
});

/** An object as the service sends it. Only a second read, by its own type, gives all its values. */
export async function readCmsObject(run: StepRun, id: string): Promise<StepResult<JsonRecord>> {
  const read = (object: ObjectRef) => stepRequest(run, "get", objectPath(object), expectObjectJson);
  const found = await read({ category: "any", type: "cms_any", id });
  if (!found.ok) return failedBecause(`CMS object_id not found.${id}`, found);
  const { category, type } = referenceTo(found.data);
  const object = await read({ category, type, id });
  return object.ok
    ? object
    : failedBecause(`CMS did not return a result for /${category}/${type}/${id}`, object);
}

/** The file name of an object. A file's is that of its primary content, which is found at `url`. */
export async function readCmsContent(
  run: StepRun,
  { id, category, type }: ObjectRef,
): Promise<StepResult<{ name: string; url?: string }>> {
  const isFile = category === "file";
  const content = await stepRequest(
    run,
    "get",
    isFile
      ? `${objectPath({ id, category, type: "cms_file" })}/contents`
      : objectPath({ id, category, type }),
    expectJson((body) => {
      if (body._embedded) return locateContentBlob(body);
      return body.id ? { name: `${readText(body.name) || "untitled"}.${category}` } : null;
    }),
  );
  return content.ok
    ? content
    : failedBecause("CMS did not return any contents nodes or object information", content);
}

/** The primary content of a file object, and the JSON of any other. */
export async function readCmsFile(run: StepRun, id: string): Promise<StepResult<File>> {
  const object = await readCmsObject(run, id);
  if (!object.ok) return object;
  if (object.data.category !== "file") return success(objectFile(object.data));
  const content = await readCmsContent(run, referenceTo(object.data));
  if (!content.ok) return content;
  const { name, url } = content.data;
  return url ? downloadStorageFile(run, name, url, readText(object.data.mime_type)) : failure(noDocument);
}

const noDocument = "CSS did not return any document.";

/** Without a name of its own, the file gets the one that the service sends. `mimeType` admits a web page. */
export async function downloadStorageFile(
  run: StepRun,
  name: string,
  url: string,
  mimeType = "",
): Promise<StepResult<File>> {
  const options = { responseType: "blob" } as const;
  const content = await stepRequest(run, "get", url, expectFile(mimeType), options, run.progress("download"));
  if (!content.ok) return failedBecause(noDocument, content);
  const { data, headers } = content;
  if (data.size === 0) return failure(noDocument);
  const ownName = name === unnamedFile ? "" : name;
  const fileName = ownName || fileNameFromHeader(headers["content-disposition"]) || unnamedFile;
  return success(new File([data], fileName, { type: headers["content-type"] ?? "text/plain" }));
}

const captureOptions = ({ signal, progress }: StepRun) => ({
  isAction: true,
  signal,
  ...progress("download"),
});

const noCaptureFile = "Capture did not return any document.";

/** The id of a capture file ends in its kind. */
export async function readCaptureFileInput(run: StepRun, fileId: string): Promise<StepResult<File>> {
  const content = await getCaptureSessionFile(fileId, "blob", captureOptions(run));
  if (!content.ok) {
    const reason = isTokenFailure(content) ? "Error getting a valid Capture token." : noCaptureFile;
    return failedBecause(reason, content);
  }
  if (content.data.size === 0) return failure(noCaptureFile);
  const name = `capture_result.${fileId.slice(-3).toLowerCase()}`;
  const type = dataOr(captureFileTypes(name), null)?.contentType ?? "text/plain";
  return success(new File([content.data], name, { type }));
}

/** Pixels per inch of an image that names none, or different ones across and down. */
const defaultResolution = 300;

/** Resolution and size in pixels of the first page of a capture file. */
export async function readTiffDetails(run: StepRun, fileId: string): Promise<StepResult<JsonRecord>> {
  const noTiff = failure(`Input file is not a TIFF result. ${fileId}`);
  if (!fileId.endsWith("TIF")) return noTiff;
  const content = await getCaptureSessionFile(fileId, "arraybuffer", captureOptions(run));
  if (!content.ok) {
    const reason = isTokenFailure(content)
      ? "Cannot get Capture token."
      : `Capture did not return a document for id.${fileId}`;
    return failedBecause(reason, content);
  }
  const { readTiff } = await import("#base/tiff");
  const [page] = readTiff(content.data);
  if (!page) return noTiff;
  const { x, y } = page.resolution ?? {};
  return success({
    resolution: x && x === y ? x : defaultResolution,
    height: page.height,
    width: page.width,
  });
}
