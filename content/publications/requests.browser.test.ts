/*
 * Checks the requests that publishing and clean-up send, and what they make of the answers. An
 * axios adapter stands in for the network: it records each request in `sent` and replies from the
 * list given to `answerWith`, so a test sets its answers first, makes the call, then inspects both
 * the result and `sent`.
 */
import axios, { type InternalAxiosRequestConfig } from "axios";
import { beforeEach, expect, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { type ApiCallStep, runCleanUpStep } from "./clean-up.ts";
import { createPublication, followPublication } from "./requests.ts";

/** The platform: it gives its answers in turn, and remembers what was sent. */
const sent: InternalAxiosRequestConfig[] = [];
function answerWith(...answers: { status?: number; body?: object }[]) {
  axios.defaults.adapter = async (config) => {
    sent.push(config);
    // Answers are used up until one is left, which then repeats for further requests. An answer
    // without a status counts as 200, and one without a body as an empty object.
    const { status = 200, body = {} } = answers.length > 1 ? (answers.shift() ?? {}) : (answers[0] ?? {});
    const headers = { "content-type": "application/json" };
    return { status, statusText: "", data: new Blob([JSON.stringify(body)]), headers, config };
  };
}

beforeEach(() => {
  // Emptied in place, because the adapter pushes to this same array and the tests read `sent[0]`
  // as their own first request.
  sent.length = 0;
  updateAppContext({ baseUrl: "https://a.example", cssUrl: "https://css.example", useProxy: false });
});

test.each([
  ["FILE_ID", "/v3/files/b1/stream", "css-v3://upload?authzPolicy=delegateToSource"],
  [undefined, "/v2/content/b1/download", "https://css.example/v2/content/b1/renditions"],
] as const)("publishes content of the storage with the source %s", async (source, path, target) => {
  answerWith({ status: 201, body: { id: "p1", status: "Pending" } });
  // With an empty `download_url` the address is built from the blob id and `source`, which is what
  // the two rows tell apart.
  const object = { id: "o1", download_url: "" };
  const publication = await createPublication(
    { object, name: "Call.MSG", content: { blob_id: "b1", source } },
    "on-demand",
  );
  expect(publication).toMatchObject({ id: "p1", status: "Pending" });
  // The adapter receives the body after axios has turned it into a JSON string, hence the parsing.
  const { tags, featureSettings } = JSON.parse(sent[0]?.data);
  expect(tags).toEqual([{ dev: "on-demand", objectId: "o1" }]);
  expect(featureSettings[0].value).toEqual([
    {
      url: `https://css.example${path}`,
      formatHint: "application/vnd.ms-outlook",
      filenameHint: "Call.MSG",
    },
  ]);
  expect(featureSettings[1].value).toBe(target);
});

test("follows a publication until it is complete", async () => {
  vi.useFakeTimers();
  answerWith(
    { body: { status: "Pending" } },
    { body: { status: "Active" } },
    { body: { status: "Complete" } },
  );
  const states: string[] = [];
  const followed = followPublication("p1", ({ status }) => states.push(status), new AbortController().signal);
  await vi.waitFor(async () => {
    // Each attempt moves the fake clock on, so the pauses between reads take no real time.
    await vi.advanceTimersByTimeAsync(2_000);
    expect(states).toEqual(["Pending", "Active", "Complete"]);
  });
  await followed;
  vi.useRealTimers();
});

// The first row expects the payload of a DELETE not to be sent; the second expects a lowercase
// method to work and its payload to arrive as JSON.
test.each<[ApiCallStep, number, ApiCallStep["status"], string | undefined]>([
  [{ method: "DELETE", url: "https://a.example/x", payload: { a: 1 } }, 204, "done", undefined],
  [{ method: "post", url: "https://a.example/x", payload: { a: 1 } }, 200, "done", '{"a":1}'],
  [{ method: "DELETE", url: "https://a.example/x" }, 404, "error", undefined],
])("runs the step %o, which is answered with %i", async (step, status, expected, body) => {
  answerWith({ status });
  const done = await runCleanUpStep(step);
  expect(done).toMatchObject({ ...step, status: expected });
  expect(done.err?.status).toBe(expected === "error" ? status : undefined);
  expect(sent[0]?.data).toBe(body);
});
