/*
 * Checks that withLastingTraits drops the traits whose definition limits them to one version, and
 * keeps the others.
 */
import { expect, test } from "vitest";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { withLastingTraits } from "./definitions.ts";

test("the next version takes over only the traits that are for all", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  // This answer stands for the list of trait definitions, which the function loads before it
  // decides.
  answerCalls(() => ({
    total: 2,
    _embedded: {
      collection: [
        { system_name: "approval", include_on_version: false },
        { system_name: "customer", include_on_version: true },
      ],
    },
  }));
  // No definition in the answer names the trait unknown. Only traits known to be of one version
  // are removed, so it stays.
  const traits = { approval: { first: { accepted: true } }, customer: { one: {} }, unknown: { one: {} } };
  const file = readContentObject({ id: "1", category: "file", traits }) as ContentObject;
  const result = await withLastingTraits(file);
  expect(result.ok && Object.keys(result.data.traits)).toEqual(["customer", "unknown"]);
});
