/*
 * Describes a demo form for the two fields with variables, and a host on the same window that
 * answers their requests, so completion also works outside an editor.
 */
import { readRecord } from "#base/json";
import { field, type SampleForm } from "../sample/sample-form.ts";
import type { EditorHost } from "./variable-stream.ts";

const variables = ["claim.number", "claim.amount", "customer.name", "customer.email", "dueDate"];

/** Stands in for the editor that would host the page. */
const vscodeApi: EditorHost = {
  // Returns the request's own `requestId`, without which the stream drops the answer.
  postMessage: (request) =>
    window.postMessage({ command: "variables", requestId: readRecord(request).requestId, variables }),
};

const placeholder = "Type ${ for a variable";

/**
 * The invalid body has 8 × 29 = 232 characters, above its limit of 200.
 */
export const completionSample: SampleForm = {
  schema: {
    type: "object",
    required: ["subject"],
    properties: { subject: { type: "string" }, body: { type: "string", maxLength: 200 } },
  },
  data: { subject: `Your claim \${claim.number}`, body: "" },
  invalidData: { subject: "", body: "Thank you for your patience. ".repeat(8) },
  controls: [
    field("text-box-with-intellisense", "subject", "Subject", { required: true, placeholder }),
    field("text-area-with-intellisense", "body", "Message", { placeholder }),
  ],
  prepare: () => Object.assign(window, { vscodeApi }),
};
