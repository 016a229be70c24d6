/*
 * Covers the search filters, the draft that follows an earlier request, and the options of the
 * signing popup, through the real helpers and without mocks. The popup test writes its token, user
 * and config into the app context, which all tests here share. The reset after each test restores
 * the initial fields, so no test depends on the one before it.
 */
import { afterEach, expect, test } from "vitest";
import { buildDocumentFilter, checkSigners, readDocument } from "#perspectives/services/clients/signature";
import { defaultConfig } from "#shell/config";
import { updateAppContext, useAppContext } from "#shell/context";
import { encryptCredentials } from "#shell/credentials";
import { draftAfter } from "./request-draft.ts";
import { popupOptions } from "./sign-popup.ts";

afterEach(() => useAppContext.setState(useAppContext.getInitialState()));

test("filters become the service's search parameters", () => {
  const filters = [
    { column: "name", operator: "like", filter: "inv" },
    { column: "signer_emails", operator: "eq", filter: "x y" },
    { column: "uuid", operator: "like", filter: "7" },
  ];
  // The name filter travels as "q" and the value is percent-encoded, while the "uuid" filter
  // leaves no trace in the result.
  expect(buildDocumentFilter(filters)).toBe("&q=inv&signer_emails=x%20y");
});

test("a new request asks the signers of the earlier one again, once its groups are chosen anew", () => {
  const ann = { email: "ann@x.example", full_name: "Ann", order: 2 };
  const requestOf = (...signers: object[]) =>
    draftAfter(readDocument({ signature_request: { signers, subject: "Lease" } }));
  // A signer who is merely notified is not copied, so the group moves up from third place to
  // second, which is the number that the message below names.
  const copied = { email: "cy@x.example", notify_only: true };
  const again = requestOf(ann, copied, { email: "bo@x.example", group_name: "Legal" });
  expect(again).toMatchObject({
    usesPopup: false,
    signers: [ann, { isGroup: true, group_name: "Legal", email: "" }],
    subject: "Lease",
  });
  expect(checkSigners(again.signers)).toBe("Choose the group of signer 2.");
  expect(requestOf()).toMatchObject({ usesPopup: true, subject: "" });
});

test("the popup signs in as the developer or the stored account, and returns through a configured proxy", () => {
  const token = `e30.${btoa(JSON.stringify({ tenant_id: "t1", contract_id: "c1" }))}.`;
  updateAppContext({ token, userId: "me", baseUrl: "https://elsewhere.example", secretKey: "key" });
  const back = "?id=UUID|7&action=popupredirect&autologin=true";
  expect(popupOptions("UUID|7")).toMatchObject({
    site: "t1",
    subscription_id: "c1",
    region: "us",
    qvds_username: "me",
    redirect_url: encodeURIComponent(location.origin + back),
  });

  // Encrypted with the same key that the context holds as secretKey, so that popupOptions can read
  // the account back.
  const signatureDetails = encryptCredentials(
    { url: "https://sign.example", username: "bot", tenant_id: "t2" },
    "key",
  );
  const signature = { ...defaultConfig.signature, signatureDetails, redirectProxy: "https://proxy.example" };
  updateAppContext({ config: { ...defaultConfig, signature } });
  const options = popupOptions("UUID|7");
  expect(options).toMatchObject({
    host: "https://sign.example",
    site: "t2",
    qvds_username: "bot",
    redirect_url: encodeURIComponent(`https://proxy.example${back}&redirect=${btoa(location.origin)}`),
  });
  // toMatchObject ignores extra properties, so the absence of this one needs a check of its own.
  expect(options).not.toHaveProperty("subscription_id");
});
