import { describe, expect, it } from "vitest";
import { decryptText, encryptText } from "./salted-text.ts";

const text = '{"url":"https://sign.kzr.example","password":"Käse & Öl €"}';

/** Written by `openssl enc -aes-256-cbc -md md5 -a -pass "pass:open sesame"`. */
const fromOpenssl = `U2FsdGVkX19bQik/ugVmhIOP9wQ9tDl2xtfwNk1BbbllMH2/kaBI8JJSy0q/PDOy
RnItbNi8c3WiyT90gI50QTCFxUD3P8WUcEqwLYw5VIo=
`;

describe("salted text", () => {
  it("reads what openssl wrote, and what it writes itself", () => {
    expect(decryptText(fromOpenssl, "open sesame")).toBe(text);
    expect(decryptText(encryptText(text, "open sesame"), "open sesame")).toBe(text);
  });

  it("refuses another pass phrase and other text", () => {
    expect(() => decryptText(fromOpenssl, "open barley")).toThrow();
    expect(() => decryptText("bm90IHNhbHRlZA==", "one")).toThrow("no salt");
    expect(() => decryptText("{}", "one")).toThrow();
  });
});
