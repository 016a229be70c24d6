/*
 * Runs searches over HTTP against the sample content and checks totals, facets and refusals. One
 * sandbox serves all tests. They only send GET requests, so they don't depend on each other's
 * order.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { openSandbox } from "#sandbox/testing";
import { contentMetadata } from "../index.ts";

interface Found {
  total: number;
  _embedded: { collection: { name: string }[] };
  facets: Record<string, Record<string, number>>;
}

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([contentMetadata].map(withSamples));
});
afterAll(() => platform.close());

/**
 * `query` is encoded here, but `more` is appended as it is and has to start with "&". The status
 * check shows the body on failure, which carries the reason for a refusal.
 */
async function search(query: string, more = ""): Promise<Found> {
  const path = `/cms/search/file/cms_file?include-total=true&query=${encodeURIComponent(query)}${more}`;
  const { status, body } = await platform.call<Found>("GET", path);
  expect(status, JSON.stringify(body)).toBe(200);
  return body;
}

// The rows pair up rules of the index. `_s` compares the whole value with its case, so `repair*`
// finds nothing, while `_txt` finds VOSS as a word in any case. A `?` stands for the space, which
// would end the term. `{82140` leaves out the bound that `[82140` takes in. 4862.40 is compared as
// a number, not as text.
test.each([
  ["cms_any.name_s:Repair?estimate?Voss.pdf", 1],
  ["cms_any.name_s:repair*", 0],
  ["cms_any__name_txt_en_split:VOSS", 1],
  ["nw_estimate.mileage_i:[82140 TO 82140]", 2],
  ["nw_estimate.mileage_i:{82140 TO 82140]", 0],
  ["nw_estimate.net_amount_d:[4862.9 TO 5318.5]", 0],
  ["nw_estimate.net_amount_d:4862.40", 1],
  ["nw_review.first.reviewer_s:s.haddad*", 1],
  ["nw_claim_document.topics_ss:/motor/police", 2],
  ["!cms_any.name_s:*.pdf", 0],
])("%s finds %i in the main claim", async (term, count) => {
  // The brackets are needed: "and" binds tighter than "or", so without them the term would narrow
  // only the last alternative.
  const scoped = `(nw_claim_document.claim_number_s:KFZ-*-08817 and cms_any.name_s:*Repair?estimate* or cms_any.name_s:Accident* or cms_any.name_s:Police?protocol*) and ${term}`;
  expect((await search(scoped)).total).toBe(count);
});

test("a day stands for all its moments", async () => {
  const files = await platform.call<{ _embedded: { collection: { update_time: string }[] } }>(
    "GET",
    "/cms/instances/file/cms_file?page=1&items-per-page=1",
  );
  const day = files.body._embedded.collection[0]?.update_time.slice(0, 10);
  const count = async (term: string) => (await search(`cms_any.update_time_dt:${term}`)).total;
  expect(await count(`${day}`)).toBeGreaterThan(0);
  const all = await count("[* TO *]");
  // The days before, the day itself and the days after must add up to everything. The closing `}`
  // and the opening `{` leave the day out of both ranges, so no moment counts twice.
  expect((await count(`[* TO ${day}}`)) + (await count(`${day}`)) + (await count(`{${day} TO *]`))).toBe(all);
});

test("values found are counted", async () => {
  const { total, facets } = await search(
    "dashcam or Brandt",
    "&facet-field=cms_any.type_rel_sys&facet-field=cms_any.created_by_s&facet-query=cms_any.name_s:*.pdf",
  );
  expect(facets["cms_any.type_rel_sys"]).toHaveProperty("nw_estimate");
  // Each file has one type and one creator, so the counts must add up to the total.
  for (const name of ["cms_any.type_rel_sys", "cms_any.created_by_s"])
    expect(Object.values(facets[name] ?? {}).reduce((sum, count) => sum + count)).toBe(total);
  expect(facets.facet_queries?.["cms_any.name_s:*.pdf"]).toBeGreaterThan(0);
});

test.each(["m.keller@nw.example", "m.keller"])("claims are found by their handler %s", async (person) => {
  const path = `/cms/instances/folder/nw_claim?include-total=true&filter=handler eq '${person}'`;
  const { body } = await platform.call<Found>("GET", path);
  expect(body.total).toBeGreaterThan(0);
});

// The first two fail in the parser, for a missing bracket and a missing term. The third can be
// parsed, but its type is unknown to the index.
test.each(["(a", "a or", "none.name_s:a"])("refuses %s", async (query) => {
  const answer = await platform.call("GET", `/cms/search/file/cms_file?query=${encodeURIComponent(query)}`);
  expect(answer).toMatchObject({ status: 400, body: { errorCode: "INVALID_QUERY" } });
});
