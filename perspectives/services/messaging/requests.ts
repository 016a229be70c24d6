import { fileToBase64 } from "#base/file";
import { readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { isTokenFailure, messagingRequest } from "#perspectives/services/tokens";
import { notify } from "#shell/context";
import {
  type ApiRequest,
  expectFile,
  expectJson,
  isPlatformAddress,
  request,
  serviceRequest,
} from "#shell/net";
import { type Attachment, attachmentType, type EmailDraft, emailJob, type FaxDraft, faxJob } from "./jobs.ts";

/* Each sends a job and gives its id. The outcome also shows in the notification bar. */

export const sendEmail = (draft: EmailDraft): Promise<Result<string>> =>
  sendJob(
    "emails",
    emailJob(draft),
    (id) => `Successfully sent email job. Check job ID ${id} in the Job Status area.`,
  );

export const sendFax = (draft: FaxDraft): Promise<Result<string>> =>
  sendJob(
    "faxes",
    faxJob(draft),
    (id) => `Successfully sent fax job. Check job ID ${id} in the Job Status area.`,
  );

export const sendSms = (phone: string, text: string): Promise<Result<string>> =>
  sendJob("sms", { destinations: [{ sms: phone }], sms_text: text }, () => "Successfully sent SMS");

async function sendJob(
  kind: string,
  data: object,
  successText: (id: string) => string,
): Promise<Result<string>> {
  const result = await messagingRequest(
    { method: "post", url: `/mra/v1/outbound/${kind}`, data, isAction: true },
    expectJson(({ job_id }) => readText(job_id) || null),
  );
  if (result.ok) notify("success", successText(result.data));
  if (!isTokenFailure(result)) return result;
  notify("error", `Messaging service could not obtain token|${result.detail}`);
  return failure(`Messaging service could not obtain token. ${result.detail}`);
}

export async function readAttachment(content: Blob, name: string): Promise<Result<Attachment>> {
  const data = await fileToBase64(content);
  if (!data) return failure(`${name} is empty or can't be read.`);
  return success({ name, type: attachmentType(name), data });
}

/** Only the platform's own hosts get the app's token. */
export async function fetchAttachment(url: string, fileName: string): Promise<Result<Attachment>> {
  const anonymous: ApiRequest = { method: "get", url, headers: { Accept: "*/*" } };
  const name = fileName || "attachment";
  const file = await request(
    {
      ...(isPlatformAddress(url) ? serviceRequest("get", url) : anonymous),
      responseType: "blob",
      isAction: true,
    },
    expectFile(attachmentType(name) === "HTML" ? "text/html" : ""),
    { quiet: true },
  );
  return file.ok ? readAttachment(file.data, name) : file;
}
