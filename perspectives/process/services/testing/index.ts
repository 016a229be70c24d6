import axios from "axios";
import { updateAppContext } from "#shell/context";

const baseUrl = "https://platform.example";

export interface FakeCall {
  /** Such as "GET /workflow/v1/tasks?offset=0". */
  line: string;
  query: URLSearchParams;
  body: unknown;
}

/** Answers every request with what `answer` returns: a JSON body, or a status. Returns the list that collects the calls. */
export function fakeService(answer: (call: FakeCall) => object | number): FakeCall[] {
  const calls: FakeCall[] = [];
  updateAppContext({ baseUrl, useProxy: false, userId: "me" });
  axios.defaults.adapter = async (config) => {
    const { method = "", url = "", data: sent } = config;
    const line = `${method.toUpperCase()} ${url.slice(baseUrl.length)}`;
    const call = { line, query: new URL(url).searchParams, body: sent && JSON.parse(sent) };
    calls.push(call);
    const given = answer(call);
    const [status, text] = typeof given === "number" ? [given, ""] : [200, JSON.stringify(given)];
    const response = { status, statusText: "", data: new Blob([text]), headers: {}, config };
    if (config.validateStatus?.(status) !== false) return response;
    throw new axios.AxiosError(`Status ${status}`, "ERR_BAD_RESPONSE", config, undefined, response);
  };
  return calls;
}

/** The page of `rows` that a call asks for, from a service that doesn't count them. */
export function pageOf(name: string, rows: readonly object[], { query }: FakeCall): object {
  const offset = Number(query.get("offset"));
  const end = offset + Number(query.get("count"));
  return {
    _embedded: { [name]: rows.slice(offset, end) },
    _links: end < rows.length ? { next: { href: "next" } } : {},
  };
}
