import { readList, readRecord, readText } from "#base/json";
import { appContext } from "#shell/context";
import { type ApiResult, expectData, expectJson, request, serviceRequest } from "#shell/net";
import { type QuarrowTask, quarrowPath, takesProfile } from "./quarrow-actions.ts";

export interface UploadOptions {
  signal?: AbortSignal;
  onProgress?(percent: number): void;
  /** Keeps failures out of the notification bar. */
  quiet?: boolean;
}

export interface Profile {
  name: string;
  desc: string;
}

const vigilorPath = "/kwv-vigilor";

function quarrowBase(): string {
  const { baseUrl, quarrowUrl, debug, config } = appContext();
  return debug && config.library.quarrowExtUrl === false ? baseUrl + vigilorPath : quarrowUrl;
}

/** Sends a document to the risk scan, and gives the service's answer. */
export const scanForRisks = (
  content: Blob,
  fileName: string,
  { fullTmeResult, ...options }: UploadOptions & { fullTmeResult?: boolean } = {},
): Promise<ApiResult> =>
  upload(
    `${vigilorPath}/api/v1/process${fullTmeResult ? "?fullTmeResult=true" : ""}`,
    documentForm(content, fileName),
    options,
  );

/** Sends a document to text mining. An answer can still report a failure: see `quarrowStatusText`. */
export function mineText(
  content: Blob,
  fileName: string,
  task: QuarrowTask,
  options: UploadOptions = {},
): Promise<ApiResult> {
  const form = documentForm(content, fileName);
  if (task.profile && takesProfile(task.endpoint)) {
    const parameters = JSON.stringify({ profile: task.profile }, null, 2);
    form.append("parameters", new Blob([parameters], { type: "application/json" }), "parameters.json");
  }
  return upload(quarrowBase() + quarrowPath(task), form, options);
}

/** Why the service couldn't process a document; empty unless the answer reports a failure. */
export function quarrowStatusText(answer: unknown): string {
  const { message, description } = readRecord(readRecord(answer).status);
  return message === "FAILURE" ? readText(description) || "Error processing, check logs" : "";
}

export const loadProfiles = (signal: AbortSignal): Promise<ApiResult<Profile[]>> =>
  request(
    serviceRequest("get", `${quarrowBase()}/api/v1/profiles`, { signal }),
    expectJson(({ qvcaProfilesDescriptions }) =>
      readList(qvcaProfilesDescriptions)
        .map(readRecord)
        .map(({ profileId, description }) => ({ name: readText(profileId), desc: readText(description) })),
    ),
  );

function documentForm(content: Blob, fileName: string): FormData {
  const form = new FormData();
  form.append("File", content, fileName);
  return form;
}

function upload(url: string, data: FormData, { signal, ...options }: UploadOptions) {
  const headers = { "Content-Type": "multipart/form-data" };
  return request(
    serviceRequest("post", url, { data, headers, signal, isAction: true }),
    expectData(200, 201),
    { ...options, progressKind: "upload" },
  );
}
