import axios, { type AxiosRequestConfig } from "axios";
import { onTestFinished } from "vitest";
import { readJson } from "#base/json";

export interface SentCall {
  /** Method and address without the host, such as "GET /workflow/v1/tasks?offset=0". */
  line: string;
  url: URL;
  headers: NonNullable<AxiosRequestConfig["headers"]>;
  /** The value of a JSON text; any other body as it is. */
  body: unknown;
}

/** A JSON body, a status without a body, or a whole response. */
export type Answer = object | number | Response;

/**
 * Until the test ends, `answer` stands in for the network. What it throws is a failed connection.
 *
 * @returns The list that collects the calls.
 */
export function answerCalls(answer: (call: SentCall) => Answer): SentCall[] {
  const sent: SentCall[] = [];
  const { adapter } = axios.defaults;
  onTestFinished(() => {
    axios.defaults.adapter = adapter;
  });
  axios.defaults.adapter = async (config) => {
    const url = new URL(config.url ?? "", location.href);
    const line = `${config.method?.toUpperCase()} ${url.pathname}${url.search}`;
    const call = { line, url, headers: config.headers, body: readJson(config.data) ?? config.data };
    sent.push(call);
    const given = toResponse(answer(call));
    const { status, statusText } = given;
    const data = config.responseType === "arraybuffer" ? await given.arrayBuffer() : await given.blob();
    const response = { status, statusText, data, headers: Object.fromEntries(given.headers), config };
    if (config.validateStatus?.(status) !== false) return response;
    throw new axios.AxiosError(`Status ${status}`, "ERR_BAD_RESPONSE", config, undefined, response);
  };
  return sent;
}

function toResponse(answer: Answer): Response {
  if (answer instanceof Response) return answer;
  return typeof answer === "number" ? new Response(null, { status: answer }) : Response.json(answer);
}
