import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { defaultConfig, readBrowserConfig } from "#shell/config";
import { appContext } from "#shell/context";
import { render } from "../widgets/testing/render.tsx";
import { LoginForm } from "./login-form.tsx";

const settings = {
  base_url: "https://eu.api.kzr.example/",
  tenant_id: " t1 ",
  client_public_id: "c1",
  login_mode: "popup",
  config: { ...defaultConfig, view: { enabled: false } },
};
const file = (content: string) => new File([content], "team.json", { type: "application/json" });
const upload = (content: string) => userEvent.upload(page.getByLabelText("Settings file"), file(content));
const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  render(<LoginForm />);
});

test("a settings file fills the form, and counts once it is saved", async () => {
  await upload(JSON.stringify(settings));
  await expect.element(page.getByLabelText("Client ID")).toHaveValue("c1");
  expect(localStorage.length).toBe(0);

  await button("Save").click();
  await expect.element(page.getByText("The login settings are saved.")).toBeVisible();
  expect(localStorage.getItem("lib-appbaseurl")).toBe("https://eu.api.kzr.example");
  expect(appContext()).toMatchObject({ tenantId: "t1", cssUrl: "https://css.eu.api.kzr.example" });
  expect(appContext().config.view.enabled).toBe(false);
  expect(JSON.parse(readBrowserConfig(appContext()) ?? "")).toEqual(appContext().config);
});

test("a file that is none changes nothing and says so", async () => {
  await page.getByLabelText("Tenant ID").fill("mine");
  await upload("{");
  await expect.element(page.getByRole("alert")).toHaveTextContent("team.json is no settings file.");
  await expect.element(page.getByLabelText("Tenant ID")).toHaveValue("mine");
});

test("a region's address can be chosen, and what is missing is named", async () => {
  await button("select region").click();
  const regions = page.getByRole("menuitem");
  await expect.element(regions.first()).toHaveTextContent("United States (us)");
  await expect.element(regions.last()).toHaveTextContent("North America (na-1)");
  await page.getByText("Canada").click();
  await expect.element(page.getByLabelText("Base URL")).toHaveValue("https://ca.api.kzr.example");
  await button("Sign in").click();
  await expect.element(page.getByText("Enter the ID of the tenant.")).toBeVisible();
});
