/*
 * Runs the service client against a fake `request` function, so no network is needed. `answering`
 * builds a client with one fixed answer and records the URLs it asks for. The tests check either
 * those URLs or what the client makes of the answer, which also covers the mappers, the paging and
 * the error handling beneath it.
 */
import { expect, test, vi } from "vitest";
import type { FormClientConfig } from "../config.ts";
import { FormServiceClient } from "./form-service-client.ts";

/** A client whose every request gets the same answer. */
function answering(body: unknown, init?: ResponseInit, config?: FormClientConfig) {
  const urls: string[] = [];
  // Builds a new response for each call, because a response's body can be read only once.
  const request = async (url: string) => {
    urls.push(url.replace("base/ui/v2/", ""));
    return new Response(typeof body === "string" ? body : JSON.stringify(body), init);
  };
  // `config` is spread last, so a test can add callbacks or replace the defaults.
  return { service: new FormServiceClient({ baseUrl: "base", request, ...config }), urls };
}

const form = { namespace: "n", name: "f" };

test("filters, locales and sort orders travel as the service expects them", async () => {
  const { service, urls } = answering(form);
  await service.listForms({});
  // The size 0 and the offset -1 are raised to their minimums, 1 and 0. Of the sort orders, "name
  // desc" and a plain "owner" are expected to remain.
  await service.listThemes({
    locale: "en, de",
    size: 0,
    offset: -1,
    sortBy: "name DESC, color asc, owner up",
  });
  await service.getFormById("f1", undefined, "draft");
  // The three URLs expected below also show that the refused id led to no request.
  await expect(service.getFormById("../acls")).rejects.toThrow("Invalid resource ID: ../acls");
  expect(urls).toEqual([
    "definitions?namespace=&name=&allLocale=true&size=1&offset=0",
    "themes?locale=en%2Cde&size=1&offset=0&sortBy=name%20desc%2C%20owner",
    "definitions/f1?withContents=all&size=1&offset=0&allLocale=true&systemVersionLabels=latest%2CDRAFT",
  ]);
});

// Offset 20 plus ten entries makes 30, and a next link adds one, even if it is an empty object. A
// total in the answer takes precedence over both.
test.each([
  [{ _links: { next: {} } }, 31],
  [{ _links: {} }, 30],
  [{ _links: { next: {} }, total: 77 }, 77],
])("ten entries at offset 20 with %j count as %i", async (more, total) => {
  const { service } = answering({ definitions: Array(10).fill(form), ...more });
  expect((await service.listForms({ offset: 20, size: 10 })).total).toBe(total);
});

test("a 401 calls back and still fails; ACL failures carry their codes", async () => {
  const failedAuthenticationCallback = vi.fn();
  const { service } = answering(
    "<html>",
    { status: 401, statusText: "Unauthorized" },
    { failedAuthenticationCallback },
  );
  // "<html>" holds no message, so the error's text falls back to the status text. The callback's
  // calls are compared before `getAclById`, whose 401 would add another.
  await expect(service.listForms({})).rejects.toThrow("Unauthorized");
  expect(failedAuthenticationCallback.mock.calls).toEqual([[{ status: 401, reason: "Unauthorized" }]]);
  await expect(service.getAclById("a")).rejects.toMatchObject({
    status: 401,
    info: { code: "ACL_LOAD_ERROR" },
  });

  const missing = answering({ message: "No such route" }, { status: 404 }).service;
  await expect(missing.getAclById("a")).rejects.toMatchObject({ info: { code: "ACL_NOT_FOUND" } });
  // Even with `ignoreNotFound`, this 404 is expected to reject with the service's message.
  await expect(missing.deleteFormByVersionId("f", "v", { ignoreNotFound: true })).rejects.toThrow(
    "No such route",
  );
});

// The German overlay's only text can't be parsed, so the locale disappears, while the French one
// keeps its empty design. The form's own broken design becomes an empty object.
test("content may hold a bare schema and texts that aren't JSON", async () => {
  const localizations = [
    { locale: "de", schema: "{" },
    { locale: "fr", design: "{}" },
  ];
  const { service } = answering({
    ...form,
    content: { schema: '{"type":"object"}', design: "{", localizations },
  });
  expect((await service.getFormById("f")).content).toEqual({
    schema: { type: "object" },
    design: {},
    localizations: { fr: { design: {} } },
  });
});

test("a write's answer may lack the status and the default locale", async () => {
  const { service } = answering(form);
  const published = await service.publishForm("f");
  expect(published.status).toBe("PUBLISHED");
  // Checks that the key itself is absent, since a member set to undefined could overwrite a known
  // value when objects are spread.
  expect(published).not.toHaveProperty("defaultLocale");
});
