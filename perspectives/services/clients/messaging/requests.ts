import { fileToBase64 } from "#base/file";
import { readText } from "#base/json";
import { type Failure, failure, type Result, type Success, success } from "#base/result";
import { isTokenFailure, messagingRequest } from "#perspectives/services/clients/tokens";
import { notify } from "#shell/context";
import {
  type Expected,
  expectFile,
  expectJson,
  isHtmlPage,
  isUnconfirmed,
  request,
  serviceRequest,
} from "#shell/net";
import { type Attachment, attachmentType, type EmailDraft, emailJob, type FaxDraft, faxJob } from "./jobs.ts";

/** The id of a job that was sent. The service can't be asked for a job whose confirmation was lost. */
export type Sent = Success<string> | (Failure & { mayBeSent: boolean });

/* A success shows in the notification bar. The caller shows a failure. */

export const sendEmail = (draft: EmailDraft): Promise<Sent> =>
  sendJob(
    "emails",
    emailJob(draft),
    (id) => `Successfully sent email job. Check job ID ${id} in the Job Status area.`,
  );

export const sendFax = (draft: FaxDraft): Promise<Sent> =>
  sendJob(
    "faxes",
    faxJob(draft),
    (id) => `Successfully sent fax job. Check job ID ${id} in the Job Status area.`,
  );

/** A failure, too, shows in the notification bar. */
export async function sendSms(phone: string, text: string): Promise<Sent> {
  const sent = await sendJob(
    "sms",
    { destinations: [{ sms: phone }], sms_text: text },
    () => "Successfully sent SMS",
    expectSmsAnswer,
  );
  if (!sent.ok) notify("error", sent.reason);
  return sent;
}

const expectJob = expectJson(({ job_id }) => readText(job_id) || null);

/** For an SMS, the service names no job. */
const expectSmsAnswer: Expected<string> = { read: (response) => (isHtmlPage(response) ? null : "") };

async function sendJob(
  kind: string,
  data: object,
  successText: (id: string) => string,
  expected = expectJob,
): Promise<Sent> {
  const result = await messagingRequest(
    { method: "post", url: `/mra/v1/outbound/${kind}`, data, isAction: true },
    expected,
    { quiet: true },
  );
  if (result.ok) {
    notify("success", successText(result.data));
    return result;
  }
  if (isTokenFailure(result))
    return { ...failure(`Messaging service could not obtain token. ${result.detail}`), mayBeSent: false };
  if (!isUnconfirmed(result)) return { ...result, mayBeSent: false };
  const reason = `The service didn't confirm the job, but may have sent it. Sending it again can deliver it twice. ${result.reason}`;
  return { ...failure(reason), mayBeSent: true };
}

export async function readAttachment(content: Blob, name: string): Promise<Result<Attachment>> {
  const data = await fileToBase64(content);
  if (!data) return failure(`${name} is empty or can't be read.`);
  return success({ name, type: attachmentType(name), data });
}

export async function fetchAttachment(
  url: string,
  fileName: string,
  signal?: AbortSignal,
): Promise<Result<Attachment>> {
  const name = fileName || "attachment";
  const file = await request(
    serviceRequest("get", url, { responseType: "blob", isAction: true, signal }),
    expectFile(attachmentType(name) === "HTML" ? "text/html" : ""),
    { quiet: true },
  );
  return file.ok ? readAttachment(file.data, name) : file;
}
