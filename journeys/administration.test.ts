/*
 * Drives one running app through its administration screens: the data model, retention holds, and
 * the members of groups and roles. The tests share the app that beforeAll starts, and each calls
 * signIn for the page it works on. Small locators find controls by their accessible names, while
 * choose and confirm also wait until the list or dialog has gone, so that the next step can't act
 * on the old one. Some confirmations have a failure armed for the next POST, and the dialog must
 * close all the same. What a test creates first, such as a namespace or a group, is picked by name
 * in its later steps.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { failNext, loseResponse } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openAdmin } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * Several buttons can share a name, as "Create" or "Add new" may, so the last one in document
 * order is taken.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const tab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true });
const dialog = (page: Page) => page.getByRole("dialog").last();
/**
 * The anchors keep "Name" from matching "Group name", and the optional ending accepts "Name *"
 * too. The label goes into the pattern unescaped, so characters such as parentheses would act as
 * pattern syntax.
 */
const field = (page: Page, label: string) => dialog(page).getByLabel(new RegExp(`^${label}( \\*)?$`));
/**
 * A string name matches any part of the row's name and ignores case, so "okafor" is enough to find
 * a row that shows a whole e-mail address.
 */
const row = (page: Page, name: string) => page.getByRole("row", { name });

async function choose(choice: Locator, name: string | RegExp): Promise<void> {
  await choice.click();
  await choice.page().getByRole("option", { name, exact: true }).click();
  // The next choice looks for its option on the whole page, so a list that is still closing could
  // offer an option of the same name.
  await choice.page().getByRole("listbox").waitFor({ state: "detached" });
}

/** Presses the dialog's main button, and waits until it has closed. */
async function confirm(page: Page, verb: string): Promise<void> {
  await button(page, verb).click();
  // A dialog that stays open, for instance to show an error, makes this wait time out, so each
  // call also checks that the action went through.
  await page.getByRole("dialog").waitFor({ state: "detached" });
}

const dataTypes =
  "string integer id date boolean double decimal currency numeric bigint localdate user".split(" ");

test("a document of a new type is found by its attribute, and a hold keeps it", async () => {
  const page = await app.signIn();
  await tab(page, "Namespaces").click();
  await button(page, "Add new").click();
  await field(page, "Name").fill("legal");
  await field(page, "Prefix").fill("lg");
  await confirm(page, "Create");

  await tab(page, "Traits").click();
  await button(page, "Add new").click();
  await field(page, "Name").fill("signed");
  await choose(field(page, "Namespace"), "legal lg");
  await button(page, "Add attribute").click();
  // The keys go to whatever has the focus, so this works only if adding an attribute moves the
  // focus to its name.
  await page.keyboard.type("witness");
  await confirm(page, "Create");

  await tab(page, "Types").click();
  await button(page, "Add new").click();
  await field(page, "Name").fill("contract");
  await choose(field(page, "Namespace"), "legal lg");
  for (const type of dataTypes) {
    await button(page, "Add attribute").click();
    await page.keyboard.type(`my_${type}`);
    // Each attribute adds another "Data type" field, and the last belongs to the one just added.
    // The exact option name matters here: "date" is also a part of "localdate".
    await choose(field(page, "Data type").last(), type);
    // Zero is a default that a plain truth test would drop. The form of the new document has to
    // show it as "0" further down.
    if (type === "integer") await field(page, "Default value").last().fill("0");
  }
  await button(page, "Add required trait").click();
  await page.keyboard.type("first");
  await choose(field(page, "Trait"), /lg_signed/);
  // Armed directly before the button is pressed, so that no earlier POST uses up the failure.
  await failNext(page, /^POST/, loseResponse);
  await confirm(page, "Create");
  await row(page, "lg_contract").waitFor();

  await tab(page, "Browse").click();
  await button(page, "New document").click();
  await choose(dialog(page).getByRole("combobox").first(), /lg_contract/);
  const file = { name: "Lease.txt", mimeType: "text/plain", buffer: Buffer.from("Lease") };
  await page.locator("input[type=file]").setInputFiles(file);
  // This field comes from the trait that the type requires and the next one from the type itself,
  // so the form has to join both.
  await field(page, "witness").fill("Voss");
  await field(page, "my_string").fill("L-17");
  expect(await field(page, "my_integer").inputValue()).toBe("0");
  await confirm(page, "Create");

  await button(page, "Retention").click();
  await tab(page, "Holds").click();
  await button(page, "Add new").click();
  await field(page, "Title").fill("Lease dispute");
  await failNext(page, /^POST/, loseResponse);
  await confirm(page, "Create");

  await button(page, "Library").click();
  await tab(page, "Types").click();
  await row(page, "lg_contract").hover();
  await button(page, "Instances").click();
  await page.getByLabel("Add condition").fill("my_string");
  await page.getByRole("option", { name: "my_string" }).click();
  await page.keyboard.type("L-17");
  // The wait starts before the keys are pressed, or a quick answer could be missed. The search is
  // recognized by the qvproxyurl header, which has to hold both the attribute and the value.
  const search = page.waitForResponse((answer) =>
    /my_string.*L-17/.test(answer.request().headers().qvproxyurl ?? ""),
  );
  await page.keyboard.press("ControlOrMeta+Enter");
  expect((await (await search).json()).total).toBe(1);
  await row(page, "Lease.txt").getByText("Lease.txt").click();
  await page.getByRole("tab", { name: /^Policies/ }).click();
  await button(page, "Add hold").click();
  await choose(dialog(page).getByRole("combobox"), "Lease dispute");
  await confirm(page, "Add");
  await row(page, "Lease.txt").press("Delete");
  await dialog(page)
    .getByRole("button", { name: /^(Delete|Recycle)$/ })
    .click();
  // The refusal has to name the hold by its title, which shows that the hold created above is the
  // one in force.
  await page.getByText("Lease.txt must be kept: Lease dispute").waitFor();
}, 120_000);

test("a link opens a hold on the third page", async () => {
  const page = await app.signIn();
  await page.goto(`${app.address}?action=hold&id=hold-25`);
  expect(await field(page, "Title").inputValue()).toBe("Ombudsman complaint Albers");
  await button(page, "Cancel").click();
  // Both conditions apply to the same element: after Cancel, the row of the linked hold has to be
  // selected and also hold the focus.
  await page
    .getByRole("row", { name: "Ombudsman complaint Albers", selected: true })
    .and(page.locator(":focus"))
    .waitFor();
});

test("in the admin perspective, a group and a role get members", async () => {
  const page = await app.signIn();
  await openAdmin(page);
  await button(page, "Add new").click();
  await field(page, "Name").fill("Auditors");
  await confirm(page, "Create");
  await row(page, "Auditors").click();
  await button(page, "Add member").click();
  await field(page, "E-mail").fill("okafor");
  // No name is given, so the click fails if the typed text brings up more than one suggestion.
  await page.getByRole("option").click();
  await failNext(page, /^POST/, loseResponse);
  await confirm(page, "Add");
  const member = row(page, "okafor");
  await member.hover();
  await member.getByRole("button", { name: "Remove" }).press("Enter");
  await button(page, "Cancel").press("Enter");
  // Cancelling the removal has to give the focus back to the row itself, so that keyboard users
  // keep their place.
  await member.and(page.locator(":focus")).waitFor();

  await tab(page, "Subscription Roles").click();
  await row(page, "application_admin").click();
  await button(page, "Add member").click();
  await choose(field(page, "Type"), "Tenant group");
  await field(page, "Group name").fill("Audit");
  await page.getByRole("option", { name: "Auditors" }).click();
  await confirm(page, "Add");
  await row(page, "Auditors").waitFor();
  await button(page, "Add member").click();
  await choose(field(page, "Type"), "Tenant group");
  // No suggestion is picked this time, so the typed name alone has to be accepted.
  await field(page, "Group name").fill("Experts (nordwind partners)");
  await confirm(page, "Add");
  await row(page, "experts (Nordwind Partners)").waitFor();

  await tab(page, "Subscription Users").click();
  await row(page, "okafor").press("Delete");
  await confirm(page, "Unsubscribe");
  await row(page, "okafor").waitFor({ state: "detached" });
  await tab(page, "Tenant Users").click();
  // Unsubscribing takes the user out of the subscription only; the tenant's list still has to show
  // the same person.
  await row(page, "okafor").waitFor();
});
