/*
 * Checks the detectors directly on short texts and the API through a sandbox that runs only the
 * risk service. One letter, sent as plain text or as a PDF, serves most API cases, and `send`
 * builds the upload form for them. The last group makes sure that what can't be analyzed is
 * reported as such and not as a document without findings.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { layOutText, writePdf } from "#sandbox/documents";
import { risk } from "#sandbox/services/risk";
import { openSandbox } from "#sandbox/testing";
import { entitySets, findEntities } from "./analysis.ts";

/**
 * Holds one finding for each kind of check: two Health keywords (surgery, hospital), an address
 * with a capital letter that has to be normalized, and a card number with a valid check digit.
 */
const letter =
  "After the surgery in hospital, write to Ann@x.example and charge the card 4111 1111 1111 1111.";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
let pdf: Buffer;
beforeAll(async () => {
  sandbox = await openSandbox([risk]);
  pdf = await writePdf(layOutText([{ text: letter }]));
});
afterAll(() => sandbox.close());

function send(path: string, content: string | Buffer, profile?: string) {
  const form = new FormData();
  // The file name has no extension, so it gives no hint whether the content is text or a PDF.
  form.append("File", new Blob([Buffer.from(content)]), "letter");
  // Without a profile the part is left out entirely, which selects the default.
  if (profile) form.append("parameters", new Blob([JSON.stringify({ profile })]), "parameters.json");
  return sandbox.call("POST", path, form);
}

// Two spellings of one card give one entity, as values are compared in normal form. The number
// ending in 1112 has the Luhn sum 31, not a multiple of 10. The address inside the URL isn't
// reported again, because the URL detector runs first, and a date counts only after words like
// "born on".
test.each([
  ["4111-1111-1111-1111 12/28, again 4111111111111111", ["CreditCard 4111111111111111"]],
  ["3782 822463 10005", ["CreditCard 378282246310005"]],
  ["4111 1111 1111 1112 and DE03 1203 0000 0000 2020 51 have wrong check digits", []],
  [
    "DE02 1203 0000\n0000 2020 51 or GB82WEST12345698765432",
    ["IBAN DE02120300000000202051", "IBAN GB82WEST12345698765432"],
  ],
  ["(see https://x.example/a?to=bo@x.example).", ["URL https://x.example/a?to=bo@x.example"]],
  ["born on 14.03.1981, insured on 01.02.2020", ["BirthDate 14.03.1981"]],
  ["Call +49 (40) 555-0142 about CL-24180", ["Phone +49405550142"]],
])("the entities in %j", (text, expected) => {
  expect(findEntities(text, entitySets).map(({ name, value }) => `${name} ${value}`)).toEqual(expected);
});

test("the risks of a PDF come from its text, and a clean text has none", async () => {
  expect((await send("/kwv-vigilor/api/v1/process", pdf)).body).toMatchObject({
    header: { documentRiskStatus: "high" },
    result: { pii: [{ value: "ann@x.example" }, { value: "4111111111111111" }], psi: [{ name: "Health" }] },
  });
  // A date without such words is no birth date, so both lists are empty and the status is "low".
  expect((await send("/kwv-vigilor/api/v1/process", "See you on 12.05.2026.")).body).toMatchObject({
    header: { documentRiskStatus: "low" },
    result: { pii: [], psi: [] },
  });
});

// The Health score is 2 / 4 = 0.5. The letter counts as English because it has three of the common
// words: the, and, to.
test.each([
  ["process?action=risk-extraction", "payment", { pii: [{ name: "CreditCard" }], psi: [] }],
  ["extract?action=entities&entities=contact", undefined, { pii: [{ name: "Email" }] }],
  ["extract?action=text", undefined, { text: letter }],
  ["classify", undefined, { psi: [{ name: "Health", score: 0.5 }] }],
  ["detect?action=language", undefined, { language: "en" }],
])("%s with the profile %s", async (path, profile, result) => {
  expect((await send(`/api/v1/${path}`, letter, profile)).body).toMatchObject({ result });
});

// The same unreadable content is sent with and without an action, as the two differ in how they
// report failure. "video" is known but unsupported, hence a failure in the body, while
// "constructor" is no action and gives 400.
test.each([
  ["process", "\0", undefined, { status: 422 }],
  ["process?action=risk-extraction", "\0", undefined, { body: { status: { message: "FAILURE" } } }],
  ["classify?action=video", letter, undefined, { body: { status: { message: "FAILURE" } } }],
  ["detect?action=constructor", letter, undefined, { status: 400 }],
  ["extract?action=entities&entities=", letter, undefined, { status: 400 }],
  ["process", letter, "other", { status: 400 }],
])("%s doesn't pass for clean what it can't analyze (%#)", async (path, content, profile, reply) => {
  expect(await send(`/api/v1/${path}`, content, profile)).toMatchObject(reply);
});
