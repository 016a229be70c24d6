/*
 * Checks over HTTP how letters are generated and fulfilled and how communications are edited. All
 * tests share one sandbox with sample content. Some of them change it, so the two that edit each
 * use a communication of their own. Generating goes through `generate`, which builds on
 * `orchestrate`.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { communications } from "#sandbox/services/communications";
import { openSandbox } from "#sandbox/testing";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([communications].map(withSamples));
});
afterAll(() => sandbox.close());

const RESOURCES = "/design/api/v1/resources/nordwind";
/**
 * The angle brackets in the name show whether a format escapes its data.
 */
const data = { customer: { name: "<Ann>" }, claim: { number: "K-1", amount: 12.5 }, handler: "Bo" };

/**
 * Headers passed in come last and replace the defaults, which is how a test sends a foreign
 * driver.
 */
const orchestrate = <T = string>(path: string, body: object, headers: Record<string, string>) =>
  sandbox.call<T>("POST", `/orchestration/api/v1/inputs/${path}`, body, {
    headers: {
      communicationId: "settlement-offer",
      driverDataSource: "claims",
      tovrelUser: "ann",
      ...headers,
    },
  });
const generate = <T = string>(accept: string, body: object = data, headers = {}) =>
  orchestrate<T>("ondemand/nordwind/generate", body, { accept, ...headers });

test("a letter holds the given data, escaped where it is HTML", async () => {
  expect((await generate("text/plain;charset=UTF-8")).body).toMatch(/K-1.*Dear <Ann>.*12\.5 EUR/s);
  expect((await generate("text/html")).body).toContain("Dear &lt;Ann&gt;");
});

test("a gap in the data, a foreign driver and an unknown format are refused", async () => {
  // The name is an empty object, which counts as no value. The message must give the full path to
  // the gap.
  const gap = await generate("text/plain", { ...data, customer: { name: {} } });
  expect(gap.body).toMatchObject({ message: "The data has no value for customer.name" });
  expect((await generate("text/plain", data, { driverDataSource: "other" })).status).toBe(400);
  expect((await generate("image/png")).status).toBe(406);
});

test("a generated document can be fulfilled as long as it is preserved", async () => {
  const { body } = await generate<object>("application/json");
  const statuses = [];
  // The header decides whether the document outlives the call. The first run keeps it, so the
  // second succeeds; the second doesn't keep it, so the third gets a 404. The runs must therefore
  // follow one another.
  for (const preserveDocuments of ["true", "false", "false"]) {
    const headers = { accept: "text/plain", preserveDocuments };
    statuses.push((await orchestrate("fulfillment/ondemand/nordwind/fulfill", body, headers)).status);
  }
  expect(statuses).toEqual([200, 200, 404]);
});

test("an edited communication is a draft, which can't skip its review", async () => {
  const moveTo = async (state: string) =>
    (await sandbox.call("PUT", `${RESOURCES}/renewal-offer/state`, { state })).status;
  await sandbox.call("PUT", "/design/editor/nordwind/renewal-offer", { subject: "New", body: "Text" });
  // The calls are awaited from left to right. Approval straight from the draft gives 409; after
  // the move to review the same request succeeds.
  expect([await moveTo("APPROVED"), await moveTo("REVIEW"), await moveTo("APPROVED")]).toEqual([
    409, 200, 200,
  ]);
});

test("the editor's save doesn't replace what somebody else has saved meanwhile", async () => {
  const save = async (subject: string, earlier: string) => {
    // `earlier` is the text that the editor started from, which the service compares with what is
    // stored.
    const fields = { subject, body: "Text", earlier: { subject: earlier, body: "Text" } };
    return (await sandbox.call("PUT", "/design/editor/nordwind/claim-receipt", fields)).status;
  };
  // Saved without `earlier`, this sets the starting text for the steps below.
  await sandbox.call("PUT", "/design/editor/nordwind/claim-receipt", { subject: "A", body: "Text" });
  // B replaces A. Sending it again succeeds although `earlier` is outdated, as B is already
  // stored. C based on A is a conflict, since B is there now; C based on B goes through.
  expect([await save("B", "A"), await save("B", "A"), await save("C", "A"), await save("C", "B")]).toEqual([
    200, 200, 409, 200,
  ]);
});
