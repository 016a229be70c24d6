/*
 * Runs a capture step in two requests: one hands the items to the service that belongs to the
 * operation, the other stores the whole response as a JSON file. The step then gives the response,
 * the file's id and a new list of request items, in a shape that readItems accepts again. A
 * refusal of either request or an error in one item fails the step, so that no variables are set.
 */
import { isFields } from "#sandbox/kernel";
import type { Work } from "#sandbox/models/engine";
import { WorkFailure } from "../failure.ts";
import type { ServiceCalls } from "./service-calls.ts";

type CaptureWork = Extract<Work, { type: "capture" }>;

interface Item {
  values?: { name: string }[] | null;
  files?: unknown[] | null;
  errorCode?: string;
  errorMessage?: string;
}

const services = new Map([
  ["CLASSIFY", "classify"],
  ["CLASSIFY_EXTRACT", "classifyextractdocument"],
  ["EXPORT_BATCH", "fullpageocr"],
  ["EXTRACT", "extractdocument"],
  ["IMAGE_ENHANCEMENT", "processimage"],
]);

/** OCR takes seconds for each page. */
const timeout = 10 * 60 * 1000;

/** Executes a capture task: gives the service's response, and the variables that hand its results on. */
export async function workOnCapture(work: CaptureWork, calls: ServiceCalls, address: string) {
  async function post<T>(path: string, body: object): Promise<T> {
    const { status, content } = await calls.send({
      method: "POST",
      url: `${address}/capture/zr-rest/v2/session/${path}`,
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
      timeout,
    });
    // Parsed before the status is looked at, because a refusal has its message in the body too.
    const answer = JSON.parse(content.toString());
    if (status < 400) return answer;
    // A status of 404 gives the code HTTP404.
    throw new WorkFailure(`The capture service refused: ${answer.message}`, `HTTP${status}`, calls.list);
  }

  const service = services.get(work.operation);
  if (!service)
    throw new WorkFailure(`The sandbox can't run the capture operation ${work.operation || "None"}`);
  const items = readItems(work.requestItems);
  const response = await post<{ resultItems: Item[] }>(`services/${service}`, {
    serviceProps: work.properties,
    requestItems: items,
  });
  // A reply with a good status can still hold failed items; the first of them fails the whole step
  // under its own code.
  const failed = response.resultItems.find(({ errorCode }) => errorCode);
  if (failed)
    throw new WorkFailure(`The capture service failed: ${failed.errorMessage}`, failed.errorCode, calls.list);

  const data = Buffer.from(JSON.stringify(response)).toString("base64");
  const { id: resultFileId } = await post<{ id: string }>("files", { data, contentType: "application/json" });
  // Results and request items are matched by position: the first result becomes node 1 and, if it
  // comes back without files, keeps those of the first request item. Of the values only the
  // document type is handed on.
  const requestItems = response.resultItems.map(({ values, files }, index) => ({
    nodeId: index + 1,
    values: values?.filter(({ name }) => name === "DocumentTypeName"),
    files: files?.length ? files : items[index]?.files,
  }));
  return { response, variables: { resultFileId, requestItems } };
}

/** A list of request items, a single one, or a file id. */
function readItems(given: unknown): Item[] {
  if (Array.isArray(given)) return given;
  if (isFields(given)) return [given];
  // The file id "f1" becomes one item with one file whose value is "f1"; an empty text goes on to
  // the failure below.
  if (typeof given === "string" && given) return [{ files: [{ value: given }] }];
  throw new WorkFailure("The step has no request items");
}
