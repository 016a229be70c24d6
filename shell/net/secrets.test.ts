import { expect, test } from "vitest";
import { maskSecrets, restoreSecrets } from "./secrets.ts";

test.each([
  [
    {
      client_id: "a",
      client_secret: "s3",
      inner: [{ password: 'p"q' }, { password: 1234 }, { password: "" }],
    },
    {
      client_id: "a",
      client_secret: "********",
      inner: [{ password: "********2" }, { password: "********3" }, { password: "" }],
    },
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

test("an edited body keeps each secret where its mask still stands", () => {
  const sent = { id: "a", tasks: [{ password: "one" }, { password: "two" }, { password: "three" }] };
  const edited = {
    id: "b",
    tasks: [{ password: "********3" }, { password: "new" }, { password: "********" }],
  };
  expect(JSON.parse(restoreSecrets(JSON.stringify(edited, null, 2), JSON.stringify(sent)))).toEqual({
    id: "b",
    tasks: [{ password: "three" }, { password: "new" }, { password: "one" }],
  });
  expect(restoreSecrets("password=********&x=2", "x=1&password=a%26b")).toBe("password=a%26b&x=2");
});
