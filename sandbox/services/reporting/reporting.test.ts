/*
 * Checks the query engine on four fixed rows and the reporting routes on sample data. The query
 * tests prefix each fragment with a data source header, then parse, read and run it without a
 * server. The last test opens one shared sandbox with the content service beside reporting,
 * because it compares a report's figures with what that service lists.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { contentMetadata } from "#sandbox/services/cms";
import { reporting } from "#sandbox/services/reporting";
import { secondSubscription } from "#sandbox/tenant";
import { openSandbox } from "#sandbox/testing";
import { parseQuery, readQuery, runQuery } from "./query.ts";

const orders = `apiVersion: 1.0.0
datasources: [{ datamodelName: Sample Orders Model, path: SampleOrders.data, version: 2 }]
`;
const byCountry = "columns: [{ columnName: COUNTRY }]\n";
const measure = (aggregation: string) =>
  `measures: [{ columnName: CREDITLIMIT, aggregation: ${aggregation} }]\n`;

/**
 * The credit limits are chosen to tell numeric order from text order: as texts, "10" and "100"
 * would come before "9". The null shows how aggregates treat a missing value: France's average is
 * (10 + 100) / 2 = 55, and its count is 2, not 3.
 */
const rows = [
  { COUNTRY: "Spain", CREDITLIMIT: 9 },
  { COUNTRY: "France", CREDITLIMIT: 10 },
  { COUNTRY: "France", CREDITLIMIT: 100 },
  { COUNTRY: "France", CREDITLIMIT: null },
];
/**
 * Being async, it turns an error thrown at any of the three stages into a rejection, which the
 * refusal cases wait for.
 */
const run = async (text: string) => runQuery(readQuery(await parseQuery(orders + text)), rows).data;

test.each([
  [byCountry + measure("avg"), "France,55,Spain,9"],
  [`${byCountry + measure("max")}sort: [{ columnName: CREDITLIMIT }]\nlimit: 1`, "Spain,9"],
  [`${measure("sum")}filters: [{ columnName: CREDITLIMIT, operator: "<", value: [100] }]`, "19"],
  [`${measure("count")}filters: [{ expression: '[COUNTRY] < "Spain"' }]`, "2"],
  [`${measure("count")}filters: [{ expression: '[COUNTRY] = "Peru"' }]`, "0"],
])("a query groups, filters and sorts: %#", async (text, cells) => {
  // Joining flattens the nested rows, so [["France", 55], ["Spain", 9]] reads "France,55,Spain,9".
  expect((await run(text)).join()).toBe(cells);
});

test.each([
  ["columns: [", "not YAML"],
  ["columns: [{ columnName: CITY }]", "no column CITY"],
  ["measures: [{ columnName: COUNTRY, aggregation: sum }]", "holds texts"],
  [`${byCountry}filters: [{ expression: '[COUNTRY] = "A" OR [COUNTRY] = "B"' }]`, "one comparison"],
  [`${byCountry}filters: [{ columnName: CREDITLIMIT, operator: "=", value: [ten] }]`, "with a number"],
])("%s is refused", (text, message) => expect(run(text)).rejects.toThrow(message));

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  sandbox = await openSandbox([contentMetadata, reporting].map(withSamples));
});
afterAll(() => sandbox.close());

test("a report counts the files of the caller's own library", async () => {
  const reported = async (claims = {}) => {
    const body = { name: "/Reports/Documents.report", values: { TYPE: "nw_estimate" } };
    const answer = await sandbox.call<{ data: unknown[][] }[]>("POST", "/bireportingjs/zenthal/run", body, {
      claims,
    });
    // The first section groups by TYPE, so the filter on TYPE leaves at most one row, whose second
    // cell is the document count.
    return answer.body[0]?.data.map(([, count]) => count);
  };
  const listed = await sandbox.call<{ total: number }>(
    "GET",
    "/cms/instances/file/nw_estimate?include-total=true",
  );
  expect(await reported()).toEqual([listed.body.total]);
  // Without documents there is no group and hence no row, unlike a query with measures alone,
  // which still answers 0.
  expect(await reported({ contract_id: secondSubscription.id })).toEqual([]);
});
