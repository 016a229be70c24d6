import { expect, test } from "vitest";
import type { JsonRecord } from "#base/json";
import { failure, success } from "#base/result";
import { updateAppContext, useNotification } from "#shell/context";
import { serviceRequest } from "./api-request.ts";
import { changeOnce, createListed, createOnce, loadList, removeOnce } from "./create-once.ts";
import { expectJson } from "./expected.ts";
import { answerCalls } from "./testing/index.ts";

const note = { text: "Call back", labels: ["urgent"], days: 2, due: "2026-03-01T00:00:00Z" };

const timeFromNow = (milliseconds: number) => new Date(Date.now() + milliseconds).toISOString();

/** Sends the note once; its answer is lost, and `found` is there afterwards. Then sends it again. */
async function createTwice(found: JsonRecord[]) {
  updateAppContext({
    baseUrl: "https://a.example",
    useProxy: false,
    userId: "a.okafor",
    email: "a.okafor@nw.example",
    cmsUsers: [],
  });
  const made = timeFromNow(60_000);
  const sent = answerCalls(({ line }) => {
    if (line.startsWith("GET")) return { rows: found.map((row) => ({ made, ...row })) };
    if (sent.filter((call) => call.line.startsWith("POST")).length > 1) return { id: "second" };
    throw new Error("cut");
  });
  const create = () =>
    createOnce({
      request: serviceRequest("post", "/notes", { data: note }),
      expected: expectJson(({ id }) => id as string),
      lookup: {
        load: loadList(
          "/notes",
          expectJson(({ rows }) => rows as JsonRecord[]),
        ),
        madeAt: "made",
        madeBy: "author",
        read: ({ id }) => id as string,
      },
    });
  const outcome = async () => {
    const created = await create();
    return created.ok ? created.data : (useNotification.getState().current?.text ?? "");
  };
  return [await outcome(), await outcome()];
}

const mine = { id: "mine", author: "a.okafor", ...note };

test.each<[string, JsonRecord[], string | RegExp]>([
  [
    "the user's, as the service writes it",
    [{ ...mine, days: "2", due: "2026-03-01T01:00:00+01:00" }],
    "mine",
  ],
  ["the same from somebody else", [{ ...mine, author: { email: "m.keller@nw.example" } }], /^cut/],
  ["one of a minute before", [{ ...mine, made: timeFromNow(-30_000) }], /look before you try again/],
  ["one from an unknown id", [{ ...mine, author: "7f3c" }], /look before you try again/],
  ["an older one", [{ ...mine, made: "2020-01-01T00:00:00Z" }], /^cut/],
  ["one with another text", [{ ...mine, text: "Call" }], /look before you try again/],
  ["one that isn't told whole", [{ id: "short", author: "a.okafor" }], /look before you try again/],
  ["one from nobody", [{ ...mine, author: undefined }], /look before you try again/],
  ["nothing", [], /^cut/],
])("after a lost answer, the service has %s", async (_case, found, first) => {
  const outcomes = await createTwice(found);
  expect(outcomes[0]).toMatch(first);
  if (first !== "mine") expect(outcomes[1]).toBe("second");
});

test.each([
  ["what others may have done since isn't taken for the user's", success(true as const)],
  ["a refused look-up doesn't stop the user for ever", { ...failure("Refused"), status: 403 }],
])("%s", async (name, found) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const sent = answerCalls(() => {
    if (sent.length === 1) throw new Error("cut");
    return {};
  });
  let isFirstLook = true;
  const complete = async () => {
    const done = await changeOnce({
      request: serviceRequest("post", "/tasks/1", { data: { name } }),
      expected: expectJson(() => true as const),
      isOpenToOthers: true,
      async find() {
        const isFirst = isFirstLook;
        isFirstLook = false;
        return isFirst ? success(null) : found;
      },
    });
    return done.ok || done.reason;
  };
  expect(await complete()).toBe("cut");
  expect(await complete()).toMatch(/look before you try again/);
  expect(sent).toHaveLength(1);
  expect(await complete()).toBe(true);
});

test.each<[string, "cut" | 404, boolean | undefined, boolean]>([
  ["an unknown entry is a failure", 404, undefined, false],
  ["one that a list no longer holds is gone", 404, true, true],
  ["one that a list still holds is there", 404, false, false],
  ["after a lost answer, the list tells", "cut", true, true],
  ["after a lost answer, nobody can tell", "cut", undefined, false],
])("of removals, %s", async (name, answer, gone, isDone) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const sent = answerCalls(() => {
    if (answer === "cut" && sent.length === 1) throw new Error("cut");
    return 404;
  });
  const remove = async () => {
    const { ok } = await removeOnce({
      request: serviceRequest("delete", `/notes/${name}`),
      isGone: gone === undefined ? undefined : async () => success(gone),
    });
    return ok;
  };
  expect(await remove()).toBe(isDone);
  // The first attempt has removed it.
  if (!isDone && answer === "cut") {
    expect(await remove()).toBe(true);
    expect(useNotification.getState().current?.text).toMatch(/^cut/);
  }
});

test("what is canceled while the list is read isn't created", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const dialog = new AbortController();
  const sent = answerCalls(() => {
    dialog.abort();
    return { rows: [] };
  });
  const isCreated = await createListed({
    request: serviceRequest("post", "/notes", { data: note }),
    expected: expectJson((body) => body),
    path: "/notes",
    rows: expectJson(({ rows }) => rows as JsonRecord[]),
    signal: dialog.signal,
  });
  expect(isCreated).toBe(false);
  expect(sent.map(({ line }) => line)).toEqual(["GET /notes"]);
});
