/*
 * Checks how an authentication value is read into a draft and written back. The first table edits
 * the draft of a stored value and compares the results as JSON text, so the order of the members
 * counts as well. The second table checks which token source a stored value opens with.
 */
import { expect, test } from "vitest";
import { workflowEditorVariant } from "../editor-variants.ts";
import { type Authentication, readAuthentication, writeAuthentication } from "./authentication.ts";

const client = { clientId: "a", clientSecret: "s" };
const current = '{"useCurrentAuthToken":true,"useConnectionAuthToken":false}';

test.for<[string, unknown, Partial<Authentication>, unknown]>([
  ["no value stays as it is", "", {}, ""],
  ["an unedited value keeps its stored form", current, {}, current],
  ["another source drops the fields", client, { authOption: "useCurrent" }, { useCurrentAuthToken: true }],
  ["an empty connection is no value", client, { authOption: "useConnection" }, undefined],
  [
    "a named source is rewritten with its flag",
    { authTokenType: "connection", connectionName: "crm" },
    {},
    { connectionName: "crm", useConnectionAuthToken: true },
  ],
  [
    "fields are ordered, empty ones dropped, unknown ones kept",
    { useCurrentAuthToken: true },
    { authOption: "useNew", fields: { x: 1, grantType: "g", scope: "", redirectURI: "r", userId: "u" } },
    { redirectURI: "r", grantType: "g", x: 1 },
  ],
])("%s", ([, stored, edit, saved]) => {
  // The spread is shallow: an edit with `fields` replaces all stored fields, which is why the old
  // flag is gone in the last case.
  const draft = { ...readAuthentication(stored), ...edit } as Authentication;
  expect(JSON.stringify(writeAuthentication(draft, stored, workflowEditorVariant.authentication))).toBe(
    JSON.stringify(saved),
  );
});

test.for([
  [
    { useCurrentAuthToken: false, useConnectionAuthToken: true, useInitiatorAuthToken: true },
    "useConnection",
  ],
  [{ authTokenType: "initiator" }, "useInitiator"],
  [{ authTokenType: "other" }, "useNew"],
  ["{ broken", undefined],
])("%j opens as %s", ([stored, option]) => {
  // No case expects the default that is passed here, which shows that it doesn't apply to filled
  // or unreadable values.
  expect(readAuthentication(stored, "useCurrent")?.authOption).toBe(option);
});
