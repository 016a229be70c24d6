import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { maskSecrets, maskTokens, restoreSecrets } from "./secrets.ts";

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

test("the value of an encrypted variable is masked, and comes back in an edited body", () => {
  const sent =
    '[{"value":{"a":[{"value":"x"}]},"encryption":true},{"encryption" : true, "name":"n", "value": 12345678901234567890 },' +
    '{"value":"open","encryption":false},{"value":null,"encryption":true}]';
  const shown =
    '[{"value":"<encrypted>","encryption":true},{"encryption" : true, "name":"n", "value": "<encrypted 2>" },' +
    '{"value":"open","encryption":false},{"value":null,"encryption":true}]';
  expect(maskSecrets(sent)).toBe(shown);
  expect(maskTokens({ variables: [{ name: "n", value: "s3cret", encryption: true }] })).toEqual({
    variables: [{ name: "n", value: "<encrypted>", encryption: true }],
  });
  expect(restoreSecrets(shown.replace("open", "new"), sent)).toBe(sent.replace("open", "new"));
  const file = '"\\'.repeat(5_000_000);
  expect(maskTokens([{ file }, { value: "s3cret", encryption: true }])).toEqual([
    { file },
    { value: "<encrypted>", encryption: true },
  ]);
});

test("the user's token is masked under any name, also after its renewal, and comes back in an edited body", () => {
  const token = "first-token-of-the-session";
  updateAppContext({ token });
  updateAppContext({ token: "second-token-of-the-session" });
  const sent = JSON.stringify({ variables: [{ name: "auth", value: `Bearer ${token}` }] });
  const shown = '{"variables":[{"name":"auth","value":"Bearer <token>"}]}';
  expect(maskSecrets(sent)).toBe(shown);
  expect(restoreSecrets(shown, sent)).toBe(sent);
  expect(restoreSecrets(shown, "{}")).toBe(shown);
});
