import { updateAppContext } from "#shell/context";
import { type Answer, answerCalls, type SentCall } from "#shell/net/testing";

let platforms = 0;

/** Answers every request to the platform with what `answer` returns. Returns the list that collects the calls. */
export function fakeService(answer: (call: SentCall) => Answer): SentCall[] {
  // Another platform each time, of which nothing is remembered.
  const baseUrl = `https://platform-${++platforms}.example`;
  updateAppContext({ baseUrl, useProxy: false, userId: "me" });
  return answerCalls(answer);
}

/** The page of `rows` that a call asks for, from a service that doesn't count them. */
export function pageOf(name: string, rows: readonly object[], { url }: SentCall): object {
  const offset = Number(url.searchParams.get("offset"));
  const end = offset + Number(url.searchParams.get("count"));
  return {
    _embedded: { [name]: rows.slice(offset, end) },
    _links: end < rows.length ? { next: "further rows" } : {},
  };
}
