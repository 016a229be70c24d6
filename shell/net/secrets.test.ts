import { expect, test } from "vitest";
import { maskSecrets, restoreSecrets } from "./secrets.ts";

test.each([
  [
    { client_id: "a", client_secret: "s3", inner: [{ password: "p" }] },
    { client_id: "a", client_secret: "********", inner: [{ password: "********" }] },
  ],
  ["grant_type=password&password=a%26b&scope=openid", "grant_type=password&password=********&scope=openid"],
  ['{"user":"a","password" : "x\\"y&z"}', '{"user":"a","password" : "********"}'],
  ["just text", "just text"],
])("hides the secrets of %j", (body, masked) => {
  expect(maskSecrets(body)).toEqual(masked);
});

test("copies nothing that holds no secret", () => {
  const body = { variables: [{ name: "password", value: "open" }] };
  expect(maskSecrets(body)).toBe(body);
});

test("an edited body keeps its secrets unless they were edited too", () => {
  const sent = JSON.stringify({ client_id: "a", client_secret: "s3", password: "p" }, null, 2);
  const edited = maskSecrets(sent)
    .replace('"a"', '"b"')
    .replace('"password": "********"', '"password": "new"');
  expect(JSON.parse(restoreSecrets(edited, sent))).toEqual({
    client_id: "b",
    client_secret: "s3",
    password: "new",
  });
});
