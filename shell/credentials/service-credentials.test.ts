import { describe, expect, test } from "vitest";
import { defaultConfig } from "#shell/config";
import type { DemoAccounts } from "#shell/context";
import { readCommunicationsSettings } from "./communications-settings.ts";
import { encryptCredentials, readServiceCredentials } from "./service-credentials.ts";

const secretKey = "open sesame";
const details = { url: "https://sign.kzr.example", username: "m.keller", tovrelUrl: "https://old" };
const stored = encryptCredentials(details, secretKey);
const config = {
  ...defaultConfig,
  signature: { ...defaultConfig.signature, signatureDetails: stored },
  communications: { ...defaultConfig.communications, serverDetails: stored, domain: "nordwind" },
};
const accounts = { Signature: { Url: "https://demo" }, Capture: null } as DemoAccounts;

const own = { config, isDemoEnv: false, demoAuthAccounts: null, secretKey };
const demo = { ...own, isDemoEnv: true, demoAuthAccounts: accounts };

describe("credentials of a service", () => {
  test("are the stored ones, or none", () => {
    expect(readServiceCredentials("signature", own)).toEqual(details);
    expect(readServiceCredentials("capture", own)).toEqual({ mirn: true });
    expect(readServiceCredentials("notification", own)).toEqual({});
    expect(readServiceCredentials("cms", own)).toEqual({});
    expect(readServiceCredentials("signature", { ...own, secretKey: "other" })).toEqual({});
  });

  test("are the demo's accounts in a demo, whatever is stored", () => {
    expect(readServiceCredentials("signature", demo)).toEqual({ Url: "https://demo" });
    expect(readServiceCredentials("capture", demo)).toEqual({});
  });

  test("take editor and domain of the communications service from its perspective's settings", () => {
    expect(readCommunicationsSettings(own)).toEqual({ ...details, tovrelUrl: "", domain: "nordwind" });
    const unstored = { ...config, communications: { ...config.communications, serverDetails: "" } };
    expect(readCommunicationsSettings({ ...own, config: unstored })).toEqual({
      tovrelUrl: "",
      domain: "nordwind",
    });
    const Communications = { Url: "https://demo", SubscriptionId: "s1" };
    const given = { ...demo, demoAuthAccounts: { ...accounts, Communications } };
    expect(readCommunicationsSettings(given)).toEqual({
      url: "https://demo",
      subscriptionId: "s1",
      tovrelUrl: "https://demo",
      domain: "nordwind",
      username: "",
    });
  });
});
