/*
 * Tests publishing, polling and clean-up against a scripted service. `answerWith` queues the
 * answers and starts a fresh record of calls in `sent`, so it has to run before the code under
 * test. Polling is covered both through the hook, rendered in a small component under fake timers,
 * and through `followPublication`, whose time limit is reached by a mocked clock.
 */
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { type Answer, answerCalls, type SentCall } from "#shell/net/testing";
import { type ApiCallStep, runCleanUpStep } from "./clean-up.ts";
import { createPublication, followPublication } from "./requests.ts";
import { usePublication } from "./use-publication.ts";

/** The platform: it gives its answers in turn, and remembers what was sent. */
let sent: SentCall[];
function answerWith(...answers: Answer[]) {
  // The last answer is never removed, so it serves all further calls; with no answers at all, each
  // call gets an empty object.
  sent = answerCalls(() => (answers.length > 1 ? answers.shift() : answers[0]) ?? {});
}

beforeEach(() => {
  updateAppContext({ baseUrl: "https://a.example", cssUrl: "https://css.example", useProxy: false });
});

test.each([
  ["FILE_ID", "/v3/files/b1/stream", "css-v3://upload?authzPolicy=delegateToSource"],
  [undefined, "/v2/content/b1/download", "https://css.example/v2/content/b1/renditions"],
] as const)("publishes content of the storage with the source %s", async (source, path, target) => {
  answerWith(Response.json({ id: "p1", status: "Pending" }, { status: 201 }));
  const object = { id: "o1", download_url: "" };
  const publication = await createPublication(
    { object, name: "Call.MSG", content: { blob_id: "b1", source } },
    "on-demand",
  );
  expect(publication).toMatchObject({ id: "p1", status: "Pending" });
  const page = {
    url: `https://css.example${path}`,
    formatHint: "application/vnd.ms-outlook",
    filenameHint: "Call.MSG",
  };
  // Arrays must match in length here too, so exactly one tag and two feature settings are
  // expected, with the source first and the target second.
  expect(sent[0]?.body).toMatchObject({
    tags: [{ dev: "on-demand", objectId: "o1" }],
    featureSettings: [{ value: [page] }, { value: target }],
  });
});

/**
 * Collects statuses while rendering. The set ignores repeated renders with the same status and
 * keeps the order in which new ones appear.
 */
function Status({ states }: { states: Set<string> }) {
  const { data } = usePublication("o1");
  if (data) states.add(data.status);
  return null;
}

test("follows a publication until it is complete", async () => {
  vi.useFakeTimers();
  // The list is filtered by policy, so this entry needs one that counts as viewable. The later
  // reads go by id and need none.
  const listed = { id: "p1", policy: { name: "SimpleCantrixView" } };
  answerWith(
    { _embedded: { "p:get_publications": [listed] } },
    ...["Pending", "Active", "Complete"].map((status) => ({ id: "p1", status })),
  );
  const states = new Set<string>();
  const root = createRoot(document.createElement("div"));
  root.render(<Status states={states} />);
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(2_000);
    expect([...states]).toEqual(["Pending", "Active", "Complete"]);
  });
  // Time enough for five more polls at two seconds each. The count stays at four, one list and
  // three reads, because a complete publication sets no new timer.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sent).toHaveLength(4);
  root.unmount();
  vi.useRealTimers();
});

test.each([
  ["a failed read", 500, 0, false],
  ["a failed publication", { id: "p1", status: "Failed" }, 0, true],
  ["ten minutes", { id: "p1", status: "Active" }, 600_000, false],
])("polling ends after %s", async (_, answer, elapsed, ok) => {
  // The clock stands at 0 until the second call is sent, then jumps to `elapsed`. With 600,000 the
  // deadline of 0 + 600,000 is reached after the second read, so the loop ends with a failure and
  // no third read.
  const now = vi.spyOn(Date, "now").mockImplementation(() => (sent.length < 2 ? 0 : elapsed));
  onTestFinished(() => now.mockRestore());
  answerWith({ id: "p1", status: "Pending" }, answer);
  const outcome = await followPublication("p1", new AbortController().signal);
  // A failed publication still gives `ok`, since reading it succeeded; its status tells the
  // failure.
  expect([outcome.ok, sent.length]).toEqual([ok, 2]);
});

test("a step fails when the markup service refuses it with status 200", async () => {
  answerWith({ data: { saveMarkups: { errors: [{ error: "Not yours" }] } } });
  const step = await runCleanUpStep({ method: "POST", url: "/markup/api/v1/graphql", payload: {} });
  expect([step.status, step.err?.reason]).toEqual(["error", "Not yours"]);
});

test("a deletion that is repeated is done when nothing is left to delete", async () => {
  answerWith(504, 404);
  const first = await runCleanUpStep({ method: "DELETE", url: "https://a.example/x" });
  // The step returned by the first run goes into the second, so it carries its earlier error. That
  // makes the 404 count as done, whereas a 404 at the first attempt is an error, as the last table
  // expects.
  expect([first.status, (await runCleanUpStep(first)).status]).toEqual(["error", "done"]);
});

test("a publication whose answer is lost is found, and not an older one", async () => {
  const listed = [
    { id: "old", created: "2020-01-01T00:00:00Z" },
    { id: "new", created: "2999-01-01T00:00:00Z" },
  ];
  // The 504 leaves open whether the publication was made, so the list is searched next. Only the
  // entry created after the request can be its result; neither entry has a temporary tag, which
  // fits a source that isn't temporary.
  answerWith(504, { _embedded: { "p:get_publications": listed } });
  const source = { object: { id: "o1", download_url: "" }, name: "a.pdf", content: { blob_id: "b1" } };
  expect(await createPublication(source, "on-demand")).toMatchObject({ id: "new" });
});

// Besides the status, the rows fix what is sent: the payload goes out with a POST, even when the
// method is in lowercase, but not with a DELETE.
test.each<[ApiCallStep, number, ApiCallStep["status"], object | undefined]>([
  [{ method: "DELETE", url: "https://a.example/x", payload: { a: 1 } }, 204, "done", undefined],
  [{ method: "post", url: "https://a.example/x", payload: { a: 1 } }, 200, "done", { a: 1 }],
  [{ method: "DELETE", url: "https://a.example/x" }, 404, "error", undefined],
])("runs the step %o, which is answered with %i", async (step, status, expected, body) => {
  answerWith(status);
  const done = await runCleanUpStep(step);
  expect(done).toMatchObject({ ...step, status: expected });
  expect(done.err?.status).toBe(expected === "error" ? status : undefined);
  expect(sent[0]?.body).toEqual(body);
});
