import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { closeModel, keepChanges, nameOf, openModel, useOpenModel } from "./open-model.ts";
import { readStoredModel } from "./stored-model.ts";

const named = (name: string) => ({ properties: { name, category: "Claims" } });
const origin = { deploymentSpace: "SUBSCRIPTION", sourceType: null, version: 3 };

afterEach(closeModel);

function Opened() {
  const model = useOpenModel();
  return model && nameOf(model);
}

test("what was open is there after a reload, with its changes and where it came from", () => {
  updateAppContext({ baseUrl: "https://a.example", tenantId: "a" });
  openModel(named("Payout"), origin);
  keepChanges({ json: named("Payout of claims"), isChanged: true });
  window.dispatchEvent(new Event("pagehide"));
  expect(readStoredModel()).toEqual({
    ...origin,
    json: named("Payout of claims"),
    category: "Claims",
    isChanged: true,
    baseUrl: "https://a.example",
    tenantId: "a",
  });
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  localStorage.setItem("lib-openmodelcopy", "{broken");
  expect(readStoredModel()).toBeNull();
  expect(localStorage.getItem("lib-openmodel")).toBeNull();
});

test("a model is open only where it was opened, so that it can't be saved into another tenant", async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const box = document.createElement("div");
  const show = (tenantId: string) => act(async () => updateAppContext({ tenantId }));
  await show("a");
  openModel(named("Payout"), origin);
  await act(async () => createRoot(box).render(<Opened />));
  expect(box.textContent).toBe("Payout");
  await show("b");
  expect(box.textContent).toBe("");
  await show("a");
  expect(box.textContent).toBe("Payout");
});
